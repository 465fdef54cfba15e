/*
 * Checks the shapes used for culling: the view of a camera with its corners, planes and cluster
 * cells, boxes against planes, the sphere around a spotlight, and the matrices that describe a
 * camera. Most expected values can be worked out by hand from the sizes chosen. Drawn gizmo lines
 * gather in a shared list that Take returns and empties, so a test has to empty it before it
 * counts its own lines.
 */
#include "host/render/math/geometry.h"

#include "engine/drawing/gizmos.h"
#include "engine/scene/world.h"
#include "support/near.h"

namespace Vesko {
namespace {

using Engine::Allocator;

constexpr Rect kWhole{0, 0, 1, 1};

TEST(Geometry, AViewHasCornersPlanesAndCells) {
  const CameraFrustum view(1, 11, 1.5707964f, 2, false);  // as high as it is deep, and twice as wide
  const auto corners = view.GetCorners(Allocator::Temporary);
  // The tangent of half the angle, 45 degrees, is 1, so half the height equals the depth and half
  // the width is twice that: 2 at the near side, 22 and 11 at the far side. Corner 0 is a near
  // one, corner 6 the far one with positive x and y.
  EXPECT_NEAR(corners[0].x, -2, 1e-5f);
  EXPECT_EQ(corners[0].z, 1) << "nothing lies before the near side";
  EXPECT_NEAR(corners[6].x, 22, 1e-4f);
  EXPECT_NEAR(corners[6].y, 11, 1e-4f);

  const auto planes = view.GetCullingPlanes(Allocator::Temporary, Matrix4x4::Identity(), kWhole);
  auto isInside = [&](const Vector3& point) {
    // The normals point inwards, so a point is inside when its distance to each plane is positive.
    return std::ranges::all_of(
        planes, [&](const Vector4& plane) { return Vector3::Dot(plane.XYZ(), point) + plane.w > 0; });
  };
  EXPECT_TRUE(isInside({0, 0, 5}));
  EXPECT_TRUE(isInside({9, 4, 5}));
  // One point beyond each of the six planes. At depth 5 the view reaches 10 to the sides and 5 up
  // and down.
  for (const Vector3& outside : {Vector3{11, 0, 5}, {-11, 0, 5}, {0, 6, 5}, {0, -6, 5}, {0, 0, 0.5f}, {0, 0, 12}}) {
    EXPECT_FALSE(isInside(outside));
  }
  // In x, (9.9 / 10 + 1) / 2 * 4 = 3.96 gives cell 3. In depth the cells are equally thick: (5 -
  // 1) / (11 - 1) * 10 = 4. Points outside the view get the nearest cell at the border, not an
  // index out of range.
  EXPECT_EQ(view.GetClusterIndex({9.9f, -4.9f, 5}, {4, 4, 10}), (Vector3Int{3, 0, 4}));
  EXPECT_EQ(view.GetClusterIndex({900, -900, 900}, {4, 4, 10}), (Vector3Int{3, 0, 9}));

  const CameraFrustum flat(1, 11, 3, 2, true);
  // A negative width marks an orthographic view. The corners still get the real size, half the
  // height times the aspect: 3 * 2 = 6.
  EXPECT_LT(flat.width, 0);
  EXPECT_EQ(flat.GetCorners(Allocator::Temporary)[6].x, 6) << "as wide at the far side";
}

TEST(Geometry, BoxesMeetPlanesAndMove) {
  const Bounds box{{0, 0, 0}, {2, 2, 2}};
  // The box reaches 1 from its centre along the normal. A plane distance of 1 still counts as
  // touching; only beyond that does the result become 1 or -1.
  EXPECT_EQ(GeometricUtils::PlaneTest(box, {{1, 0, 0}, 1}), 0) << "they touch";
  EXPECT_EQ(GeometricUtils::PlaneTest(box, {{1, 0, 0}, 1.5f}), 1);
  EXPECT_EQ(GeometricUtils::PlaneTest(box, {{1, 0, 0}, -1.5f}), -1);
  const Bounds turned = GeometricUtils::Transform(
      {{0, 0, 0}, {2, 4, 2}}, Matrix4x4::Place({5, 0, 0}, Engine::Quaternion::Euler(0, 0, 90), {1, 1, 1}));
  ExpectNear(turned.center, {5, 0, 0});
  ExpectNear(turned.size, {4, 2, 2});
  // The result holds the distance and then the weights of the first two corners; the third weight
  // is what remains to 1, here 0.25.
  ExpectNear(GeometricUtils::RayCast({0.25f, 0.5f, -3}, {0, 0, 1}, {1, 0, 0}, {0, 1, 0}, {0, 0, 0}), {3, 0.25f, 0.5f});
}

TEST(Geometry, ASphereHoldsASpotlight) {
  Spot spot;
  spot.direction = {0, 0, 1, 0};
  spot.SetRange(10);
  spot.SetAngle(1.0471976f);  // 60 degrees
  // The sphere passes through the tip and the rim of the cone. The rim's radius is 10 * tan 30 =
  // 5.77, so the sphere's is (100 + 33.3) / 20 = 6.667, which is also the distance of its centre
  // from the tip.
  EXPECT_NEAR(spot.GetSphere().z, 6.667f, 1e-3f);
  EXPECT_NEAR(spot.GetSphere().w, 6.667f, 1e-3f);
  spot.SetAngle(2.0943952f);
  // For a wide cone the radius is that of the rim, 10 * tan 60 = 17.32.
  EXPECT_NEAR(spot.GetSphere().w, 17.32f, 1e-2f);
  // The angle is cut off just below pi, where the tangent of its half would grow without bound.
  spot.SetAngle(4);
  EXPECT_EQ(spot.Angle(), 3.1241f);
  spot.SetRange(-1);
  EXPECT_EQ(spot.GetSphere().w, 0);
}

TEST(Geometry, CellsOfAViewAreDrawnAsBoxes) {
  Engine::Gizmos::Take();
  GizmosUtils::DrawBounds({{0, 0, 0}, {2, 2, 2}}, {1, 0, 0, 1});
  const auto lines = Engine::Gizmos::Take();
  ASSERT_EQ(lines.size(), 12u);
  EXPECT_EQ(lines[0].color, (Engine::Color{1, 0, 0, 1}));
  for (const auto& line : lines) EXPECT_EQ((line.from - line.to).Length(), 2);

  std::vector<Vector4> grid;
  // Two cells in a row have 3 * 2 * 2 corners, with x running fastest. A mixed-up index would join
  // corners that aren't neighbours, and the line would be longer than 1.
  for (int32_t i = 0; i < 3 * 2 * 2; ++i) {
    grid.push_back({static_cast<float>(i % 3), static_cast<float>(i / 3 % 2), static_cast<float>(i / 6), 1});
  }
  GizmosUtils::DrawCameraClusterCorners(grid, {2, 1, 1});
  for (const auto& line : Engine::Gizmos::Take()) EXPECT_EQ((line.from - line.to).Length(), 1);
  // Three cells in a row would need 4 * 2 * 2 = 16 corners, but the grid has 12, so nothing is
  // drawn.
  GizmosUtils::DrawSingleCameraClusterCorners(grid, {}, 0, {3, 1, 1});
  EXPECT_TRUE(Engine::Gizmos::Take().empty()) << "the corners belong to another grid";
}

struct Cameras : Engine::World {};

TEST_F(Cameras, AreDescribedWithTheirMatrices) {
  auto camera = Engine::SceneObject::Create("Camera")->AddComponent<Engine::Camera>();
  camera->GetTransform()->SetPosition({1, 2, 3});
  camera->GetTransform()->SetEulerAngles({0, 90, 0});
  const CameraDescriptor seen(*camera);
  // Turned by 90 degrees about y, the camera looks towards +x, and what lies ahead has a positive
  // z in its space.
  ExpectNear(seen.worldToLocalMatrix.TransformPoint({6, 2, 3}), {0, 0, 5});
  ExpectNear(seen.localToWorldMatrix.TransformPoint({0, 0, 5}), {6, 2, 3});
  EXPECT_NEAR(seen.fov, 1.0471976f, 1e-6f);
}

}  // namespace
}  // namespace Vesko
