/*
 * Compiles a small C# program and calls it, to show that the expression and curve classes work
 * from guest code with lambdas, dictionaries, exceptions, indexers and out parameters. Each guest
 * method packs its results into one text, which the host compares.
 */
#include "engine/hot/guest.h"
#include "engine/scene/world.h"
#include "host/interaction/math/bezier_curve.h"

namespace Engine {
namespace {

constexpr std::string_view kRide = R"cs(
using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Math;

static class Ride {
  static string Calculate() {
    var expression = new MathematicalExpression(true);
    expression.AddFunction("Triple", 1, x => x[0] * 3);
    string text = expression.Evaluate("triple(x)+1", new Dictionary<string, float> {{"x", 2}}).ToString();
    try {
      expression.Evaluate("x", null);
    } catch (ArgumentException error) {
      text += " " + error.Message;
    }
    return text + " " + expression.Tokenize("max(1,2)")[0];
  }

  static string Follow(SceneObject track) {
    var curve = track.AddComponent<BezierCurve>();
    curve.AddNode();
    curve.AddNode(new BezierCurve.BezierCurveNode {origin = new Vector3(0, 0, 8)});
    curve[0].angle = 90;
    Vector3 normal, forward;
    Vector3 place = curve.GetVector(0.25f, out normal, out forward);
    return $"{place.z} {forward.z} {curve.NodeCount} {curve.CurveLength}";
  }
}
)cs";

class HotMath : public World {};

TEST_F(HotMath, IsThereForGames) {
  Guest guest(CompileGuest(kRide));
  // With x = 2 the expression gives 2 * 3 + 1 = 7. The text goes on with the message caught for
  // the missing variables and ends with the first token.
  EXPECT_EQ(guest.Call("Ride", "Calculate").As<Text>(),
            "7 couldn't evaluate variable: x, please check your varValues Function: max");
  // The nodes are 8 apart along z, so a quarter of the way is z = 2 and the direction is 1.
  EXPECT_EQ(guest.Call("Ride", "Follow", {SceneObject::Create("track")}).As<Text>(), "2 1 2 8");
}

}  // namespace
}  // namespace Engine
