/*
 * Checks places, directions and lengths on a curve built from nodes, and the helpers that work on
 * plain lists of points. The fixture puts an empty curve on an object of its own, and the tests
 * add nodes and ask for the place at a share t of the path. The nodes are chosen so that the
 * results can be worked out by hand. Code that changes a node through its pointer has to call
 * UpdateCurveData before it asks again.
 */
#include "host/interaction/math/bezier_curve.h"

#include "engine/scene/world.h"
#include "host/interaction/math/bezier_util.h"
#include "support/near.h"

namespace Lumora::Nimbra::Math {
namespace {

using namespace Engine;
using Node = BezierCurve::BezierCurveNode;
using Type = BezierCurve::ConnectionType;

class BezierCurves : public World {
 protected:
  void Add(const Node& node) { curve->AddNode(std::make_shared<Node>(node)); }
  // Nodes with nothing but an origin are joined by straight segments, which keeps lengths and
  // places easy to calculate.
  void AddCorners(std::initializer_list<Vector3> corners) {
    for (const Vector3& corner : corners) Add({.origin = corner});
  }
  Ref<BezierCurve> curve = SceneObject::Create("curve")->AddComponent<BezierCurve>();
};

TEST_F(BezierCurves, GoThroughTheirNodes) {
  curve->GetTransform()->SetPosition({0, 0, 1});
  AddCorners({{0, 0, 0}});
  EXPECT_EQ(curve->GetVector(0.5f), (Vector3{0, 0, 1})) << "one node is no path";
  EXPECT_EQ(curve->GetSegmentIndex(0.5f), -1);
  AddCorners({{3, 0, 0}, {3, 4, 0}});
  EXPECT_FLOAT_EQ(curve->CurveLength(), 7);
  // Half of the length 3 + 4 is 3.5, which is 0.5 into the second segment. The z of 1 comes from
  // the object's position.
  ExpectNear(curve->GetVector(0.5f), {3, 0.5f, 1});
  ExpectNear(curve->GetVector(-1), {0, 0, 1});
  ExpectNear(curve->GetVector(2), {3, 4, 1});
  // 3/7 is exactly the joint of the two segments and counts as the end of the first one.
  EXPECT_EQ(curve->GetSegmentIndex(3 / 7.f), 0);
  EXPECT_EQ(curve->GetSegmentIndex(0.5f), 1);

  curve->SetIsClosedLoop(true);
  EXPECT_FLOAT_EQ(curve->CurveLength(), 12);
  // A closed curve uses the fraction of t, also below zero: -1.75 is two rounds before 0.25. A
  // float still holds 1e6 + 0.25 exactly.
  for (float t : {-1.75f, 1.25f, 1e6f + 0.25f}) ExpectNear(curve->GetVector(t), curve->GetVector(0.25f));
  ExpectNear(curve->GetVector(1), {0, 0, 1});
  // These values have no usable fraction and must lead to the start, not to a place full of NaN.
  for (float t : {1e30f, INFINITY, -INFINITY, NAN}) ExpectNear(curve->GetVector(t), {0, 0, 1});
}

TEST_F(BezierCurves, BendWhereNodesHaveHandles) {
  Add({.type = Type::Linked, .handle1 = {0, 2, 0}});
  Add({.origin = {4, 0, 0}});
  // The control points are (0,0), (0,2) and (4,0), so the middle is 0.5 * (0,2) + 0.25 * (4,0) =
  // (1,1).
  ExpectNear(curve->GetVector(0.5f), {1, 1, 0});  // a quadratic one
  (*curve)[1]->type = Type::UnLinked;
  (*curve)[1]->handle0 = {0, 2, 0};
  // The node was changed behind the curve's back, so its data must be calculated again. With (4,2)
  // as the fourth point's handle the middle becomes (2,1.5).
  curve->UpdateCurveData();
  ExpectNear(curve->GetVector(0.5f), {2, 1.5f, 0});  // a cubic one
  EXPECT_EQ(curve->GetPointsInSegment(0)[2], (Vector3{4, 2, 0}));
}

TEST_F(BezierCurves, FollowTheirObject) {
  AddCorners({{0, 0, 0}, {2, 0, 0}});
  curve->GetTransform()->SetLocalScale({3, 3, 3});
  curve->GetTransform()->SetEulerAngles({0, 0, 90});
  ExpectNear(curve->GetVector(1), {0, 6, 0});
  // Scale and rotation no longer count, but the position still does: (2,0,0) + (1,0,0).
  curve->SetApplyRootTransform(false);
  curve->GetTransform()->SetPosition({1, 0, 0});
  ExpectNear(curve->GetVector(1), {3, 0, 0});
}

TEST_F(BezierCurves, HaveADirectionAndANormalEverywhere) {
  Add({.angle = 350});
  Add({.origin = {0, 0, 5}, .angle = 30});
  for (float t : {0.f, 0.5f, 1.f}) {
    Vector3 normal, forward;
    curve->GetVector(t, normal, forward);
    ExpectNear(forward, {0, 0, 1});
    // Angles take the short way round: 350 is -10, so the way to 30 is 40 degrees and passes 10 in
    // the middle.
    ExpectNear(normal, Quaternion::Euler(0, 0, -10 + 40 * t) * Vector3{0, 1, 0});
  }
  curve->SetGlobalAngle(80);
  Quaternion rotation;
  curve->GetVector(0.5f, rotation);
  // The global 80 is added to the 10 of the middle, and a quarter turn brings up to -x.
  ExpectNear(rotation * Vector3{0, 1, 0}, {-1, 0, 0});
}

TEST_F(BezierCurves, GoEvenlyInTheLinearMode) {
  Add({.type = Type::Linked, .handle1 = {0, 9, 0}});
  Add({.type = Type::Linked, .origin = {4, 0, 0}, .handle0 = {0, 1, 0}});
  // Divides the longest of ten steps by the shortest one. A result of 1 would mean a constant
  // speed.
  const auto unevenness = [&](auto place) {
    float shortest = 1e9f, longest = 0;
    for (int i = 1; i <= 10; ++i) {
      const float step = Vector3::Distance(place(static_cast<float>(i - 1) / 10), place(static_cast<float>(i) / 10));
      shortest = std::min(shortest, step);
      longest = std::max(longest, step);
    }
    return longest / shortest;
  };
  curve->SetCustomLinearModeRes(500);
  EXPECT_GT(unevenness([&](float t) { return curve->GetVector(t); }), 2);
  EXPECT_LT(unevenness([&](float t) { return curve->GetVectorLinearMode(t); }), 1.2f);
  ExpectNear(curve->GetVectorLinearMode(1), {4, 0, 0});
}

TEST_F(BezierCurves, RefuseNodesThatArentThere) {
  EXPECT_THROW(curve->RemoveNode(0), ArgumentOutOfRangeException);
  EXPECT_THROW(curve->RemoveNode(std::make_shared<Node>()), ArgumentOutOfRangeException);
  EXPECT_THROW(curve->UpdateNode(0, {}), ArgumentException);
  EXPECT_THROW((*curve)[0], ArgumentOutOfRangeException);
}

TEST(BezierUtil, SpreadsPointsAlongACurve) {
  const BezierUtil::Points line{{0, 0, 0}, {10, 0, 0}};
  const BezierUtil::Points out(5), temp(1);
  BezierUtil::DrawCurve(line, out, temp);
  // Five points are a fifth of the line apart, so the last is at 8 and the end at 10 is left out.
  for (size_t i = 0; i < 5; ++i) ExpectNear(out[i], {2 * static_cast<float>(i), 0, 0});
  EXPECT_THROW(BezierUtil::GetPoint(0, line, temp, 3), IndexOutOfRangeException);
  EXPECT_EQ(BezierUtil::GetPoint(0.5f, BezierUtil::Points(size_t{0}), temp), Vector3());
}

TEST_F(BezierCurves, TurnTheObjectsOfALine) {
  Array<Ref<Transform>> line(3);
  const Vector3 places[] = {{0, 0, 0}, {0, 1, 0}, {1, 1, 5}};
  for (size_t i = 0; i < 3; ++i) {
    line.Set(i, SceneObject::Create("point")->GetTransform());
    line[i]->SetPosition(places[i]);
  }
  BezierUtil::CheckLineRotation(line, {0, 0, 1});
  EXPECT_NEAR(line[0]->EulerAngles().z, 180, 1e-3f);
  EXPECT_NEAR(line[1]->EulerAngles().z, 270, 1e-3f);
  EXPECT_NEAR(line[2]->EulerAngles().z, 225, 1e-3f);
}

}  // namespace
}  // namespace Lumora::Nimbra::Math
