/*
 * Checks a ribbon mesh drawn along a path, a Bezier curve that is read from cached samples, and a
 * path through key positions. The ribbon tests place points, let the renderer build its mesh and
 * then count vertices and indices as more or less of the line is shown. The curve has its own
 * order of calls: add points, generate the cache, evaluate, and reset before generating again.
 */
#include "engine/drawing/camera.h"
#include "engine/scene/world.h"
#include "host/interaction/math/omber/bezier_demo.h"
#include "host/interaction/math/omber/line_renderer.h"
#include "host/interaction/math/omber/omber_path.h"
#include "support/near.h"

namespace Engine {
namespace {

using Omber::Path::OmberPath;
using Omber::Tween::BezierCurve;

class Ribbon : public World {
 protected:
  // Replaces the path with new objects at the given points and builds the mesh at once, so width,
  // camera and segment count must be set before the call.
  void Lead(std::initializer_list<Vector3> points) {
    ribbon->pathPoints = Array<Ref<Transform>>(points.size());
    for (size_t i = 0; const Vector3& point : points) {
      Ref<Transform> place = SceneObject::Create("point")->GetTransform();
      place->SetPosition(point);
      ribbon->pathPoints.Set(i++, place);
    }
    ribbon->InitWithRespectToXYPlane();
  }
  std::shared_ptr<Mesh> Shown() { return ribbon->Owner()->GetComponent<MeshFilter>()->SharedMesh(); }
  Ref<Omber::Tools::LineRenderer> ribbon = SceneObject::Create("ribbon")->AddComponent<Omber::Tools::LineRenderer>();
};

TEST_F(Ribbon, IsShownLittleByLittle) {
  ribbon->referenceCamera = SceneObject::Create("eye")->GetTransform();
  ribbon->referenceCamera->SetPosition({0, 0, -5});
  ribbon->lineWidth = 2;
  Lead({{0, 0, 0}, {10, 0, 0}});
  const Array<Vector3> vertices = Shown()->Vertices();
  // Ten segments have eleven cross-sections of two vertices each. The second pair is at x = 1,
  // half the width of 2 above and below the path.
  ASSERT_EQ(vertices.Length(), 22u);
  ExpectNear(vertices[2], {1, 1, 0});
  ExpectNear(vertices[3], {1, -1, 0});
  EXPECT_EQ(Shown()->Uv()[21], (Vector2{1, 1}));
  // The whole line has 20 triangles, or 60 indices. A part is rounded up to whole triangles: 0.52
  // * 20 = 10.4 becomes 11, which makes 33 indices. Parts outside 0 to 1 are clamped.
  for (const auto& [part, indices] :
       {std::pair(0.f, 0u), {0.5f, 30u}, {0.52f, 33u}, {1.f, 60u}, {2.f, 60u}, {-1.f, 0u}}) {
    ribbon->DisplayLine(part);
    EXPECT_EQ(Shown()->Triangles().Length(), indices) << part;
  }
  ribbon->Test();
  // Fifty steps of 0.02 make one second, after which half of the line is shown.
  for (int i = 0; i < 50; ++i) Frame::Step(0.02f);
  EXPECT_EQ(Shown()->Triangles().Length(), 30u);
  ribbon->lineSegmentCount = 2;  // fewer vertices than the shown triangles need
  ribbon->InitWithRespectToXYPlane();
  EXPECT_EQ(Shown()->VertexCount(), 6);
}

// Each build fails for a reason of its own, in the order of the messages below, and the mesh stays
// empty.
TEST_F(Ribbon, NeedsAPath) {
  ribbon->InitWithRespectToXYPlane();
  Lead({{1, 1, 1}});
  Lead({{1, 1, 1}, {1, 1, 1}});
  ribbon->lineSegmentCount = 0;
  Lead({{1, 1, 1}, {2, 1, 1}});
  EXPECT_EQ(Shown()->VertexCount(), 0);
  EXPECT_THAT(console.Take(),
              ElementsAre("Error: path is null!", "Error: path needs at least two points",
                          "Error: all points of the path are the same", "Error: the line needs at least one segment"));
}

TEST(OmberBezierCurve, IsStraightBetweenItsSamples) {
  BezierCurve curve;
  for (const Vector3& point : {Vector3{0, 0, 0}, Vector3{1, 2, 0}, Vector3{2, 0, 0}}) curve.AddPoint(point);
  EXPECT_THROW(curve.Evaluate(0), KeyNotFoundException);
  curve.GenerateCache(2);
  // The samples are (0,0), (1,1) and (2,0), and 0.25 lies halfway between the first two. The true
  // curve would have y = 0.75 there.
  EXPECT_EQ(curve.Evaluate(0.25f), (Vector3{0.5f, 0.5f, 0}));
  EXPECT_EQ(curve.Evaluate(1), (Vector3{2, 0, 0}));
  // The cache is filled once. A second filling without a Reset is an error.
  EXPECT_THROW(curve.GenerateCache(2), ArgumentException);
  ConsoleLines console;
  EXPECT_EQ(curve.Evaluate(1.5f), std::nullopt);
  curve.Reset();
  curve.GenerateCache(2);
  // Reset also drops the points, as the second message shows.
  EXPECT_THAT(console.Take(), ElementsAre("Error: t must be [0, 1]", "Error: needs at least 2 points"));
}

TEST(OmberBezierCurve, CountsCombinations) {
  // 21! does not fit into 64 bits although the result for 21 of 21 is 1, so plain factorials would
  // fail. The last case is close to the largest value that int64_t holds.
  for (const auto& [m, n, ways] :
       {std::tuple(5, 2, int64_t{10}),
        {2, 5, 0},
        {7, 0, 1},
        {21, 21, 1},
        {30, 15, 155117520},
        {66, 33, 7219428434016265740}}) {
    EXPECT_EQ(BezierCurve::GetCombination(m, n), ways) << m << " " << n;
  }
  EXPECT_THROW(BezierCurve::GetCombination(100, 50), OverflowException);
  BezierCurve curve;  // of so many points that the factors of their weights leave 64 bits
  for (int i = 0; i <= 40; ++i) curve.AddPoint({static_cast<float>(i), 1, 0});
  curve.GenerateCache(4);
  // The weights are symmetric at 0.5, so x is the middle of 0 to 40. A y of 1 means that the
  // weights still add up to 1.
  ExpectNear(*curve.Evaluate(0.5f), {20, 1, 0});
}

TEST(OmberPath, LeadsThroughPositions) {
  OmberPath path;
  path.AddKeyFrame({0, 0, 0}, 0);
  path.AddKeyFrame({4, 2, 0}, 1.7f);
  ExpectNear(path.Evaluate(0.5f), {2, 1, 0});
  // A value past the end stays at the last position.
  ExpectNear(path.Evaluate(9), {4, 2, 0});
}

TEST_F(Ribbon, DemoPutsMarkersOnACurve) {
  SceneObject::Create("demo")->AddComponent<Omber::Tween::BezierDemo>();
  Frame::Step(0.02f);
  ExpectNear(SceneObject::Find("temp15")->GetTransform()->Position(), {-3.4f, 0.12f, 0.5f});
}

}  // namespace
}  // namespace Engine
