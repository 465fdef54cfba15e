/*
 * Runs the gesture extensions from guest code: a compiled class attaches callbacks and limits to
 * balls made by the host, and the host plays the fingers. What the guest heard comes back as one
 * string, which is emptied with each reading.
 */
#include "engine/hot/guest.h"
#include "host/interaction/gestures/fingers.h"
#include "support/near.h"

namespace Engine {
namespace {

constexpr std::string_view kToyBox = R"(
using System;
using System.Collections.Generic;
using Engine;
using Lumora.Nimbra.Interaction;

static class ToyBox {
  static string heard = "";
  static readonly List<SceneObject> toys = new List<SceneObject>();

  static void Add(SceneObject toy) {
    toys.Add(toy);
    toy.OnDown(() => heard += "down ");
    toy.Transform.OnClick(click => heard += $"click {click.PointerEventData.position.x} ");
    toy.OnDrag3D(Camera.Main, null, drag => heard += "drag ", drag => heard += $"drop {drag.Owner.Name}")
        .SetAxisLimit(LimitShaft.Y)
        .SetPositionLimit(left: 100);
  }
  static void KeepOnly(SceneObject toy) =>
      GesturesExtension.CloseOtherDragEvent3D(toys, toy.GetComponent<DragEvent3D>());
  static void OpenAll() => GesturesExtension.OpenAllDragEvent3D(toys);
  static void Forget(SceneObject toy) => toy.OnDown((Action)null);
  static string Heard() {
    string all = heard.Trim();
    heard = "";
    return all;
  }
}
)";

TEST_F(Fingers, PlayWithToysOfHotCode) {
  Guest guest(CompileGuest(kToyBox));
  const auto heard = [&] { return guest.Call("ToyBox", "Heard").As<Text>(); };
  Ref<SceneObject> ball = AddBall({300, 300, 0}), other = AddBall({600, 300, 0});
  guest.Call("ToyBox", "Add", {ball});
  guest.Call("ToyBox", "Add", {other});
  // The guest's limits work together: y is held at 300, and x stops at the left limit of 100
  // instead of 50.
  Drag({{300, 300}, {50, 400}});
  EXPECT_EQ(heard(), "down drag drop ball");
  ExpectNear(ball->GetTransform()->Position(), {100, 300, 0}, 0.1f);

  // Closes the ball's drag but not its other events, so its press callback has to be removed as
  // well for silence.
  guest.Call("ToyBox", "KeepOnly", {other});
  guest.Call("ToyBox", "Forget", {ball});
  Drag({{100, 300}, {200, 300}});
  EXPECT_EQ(heard(), "");
  guest.Call("ToyBox", "OpenAll");
  // The press stays unheard, since OpenAll brings back only the drags. The drop text ends without
  // a space, so the click follows it directly.
  Drag({{100, 300}});
  EXPECT_EQ(heard(), "drop ballclick 100");
}

}  // namespace
}  // namespace Engine
