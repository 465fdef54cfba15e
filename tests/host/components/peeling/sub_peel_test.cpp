/*
 * Checks how a SubPeel gathers cut pieces and rolls them into a spiral. Append adds triangles with
 * the centre, direction and step of their cut, and Apply bends them by their distance behind the
 * newest cut. Rolled gives the expected places for the radius and length that Shown passes in.
 */
#include "host/components/peeling/sub_peel.h"

#include <cmath>

#include "support/near.h"

namespace App::Main::TinyModule::Peel {
namespace {

using namespace Engine;

constexpr float kRadius = 1, kMaxLength = 5;

/// Where a point is rolled to that lies so far behind the newest cut.
Vector3 Rolled(float x, float length) {
  // At length 1 the distance is 0.8 and the angle 1 radian; at length 0 the point hangs straight
  // below the axis at (x, -1, 0).
  const float distance = kRadius * (1 - length / kMaxLength);
  return {x, -distance * std::cos(length / kRadius), -distance * std::sin(length / kRadius)};
}

class Strip : public testing::Test {
 protected:
  void Append(std::initializer_list<Vector3> corners, float z, float delta) {
    Array<SubPeel::VertexData> piece(corners.size());
    std::ranges::transform(corners, piece.begin(), [](const Vector3& corner) { return SubPeel::VertexData{corner}; });
    strip.Append(piece, {0, 0, z}, {0, 0, 1}, {0, 1, 0}, delta);
  }
  Array<Vector3> Shown(float tolerance = 0.8f) const {
    Mesh mesh;
    strip.Apply(mesh, kRadius, kMaxLength, tolerance);
    return mesh.Vertices();
  }

  SubPeel strip;
};

TEST_F(Strip, RollsUpBehindTheNewestCut) {
  const float cuts[] = {0, 0.1f, 0.3f, 0.6f, 1, 1.5f};
  std::vector<Vector3> corners;
  float last = -7;  // what comes before the first cut doesn't count
  for (float z : cuts) {
    Append({{0, 0, z}, {0.01f, 0, z}, {0, 0, z + 0.02f}}, z, z - last);
    // An empty piece must not count as a cut: its step of 99 would otherwise move everything
    // before it along the spiral.
    Append({}, 99, 99);
    corners.insert(corners.end(), {{0, 0, z}, {0.01f, 0, z}, {0, 0, z + 0.02f}});
    last = z;
  }
  const Array<Vector3> shown = Shown();
  ASSERT_EQ(shown.Length(), corners.size());
  // x changes sign because the strip measures it along forward × up, here (-1, 0, 0). The first
  // corner lies 1.5 behind the newest cut, so its distance is 0.7.
  for (size_t i = 0; i < corners.size(); ++i) ExpectNear(shown[i], Rolled(-corners[i].x, last - corners[i].z), 1e-5f);
  EXPECT_NEAR(strip.MeshArea(), 6 * 0.01f * 0.02f / 2, 1e-7f);

  strip.ApplyTransform(Matrix4x4::Place({3, 2, 1}, Quaternion::Euler(0, 180, 0), {1, 1, 1}));
  const Array<Vector3> moved = Shown();
  // The half turn and the offsets of 2 and 1 don't alter the roll; just the 3 along x shows.
  for (size_t i = 0; i < corners.size(); ++i) ExpectNear(moved[i], shown[i] + Vector3{3, 0, 0}, 1e-4f);
}

TEST_F(Strip, BendsATriangleBetweenFarCutsAsOnePiece) {
  Append({{0, 0, 0}, {0.1f, 0, 0}, {0, 0, 0.1f}}, 0, 0);
  // The step of 4.5 differs from the real distance of 10 so that the results can be told apart:
  // vertex 3 is placed by 10 when the triangle bends as one piece, and by 4.5 when it follows the
  // earlier cut.
  Append({{0, 0, 0}, {0.1f, 0, 0}, {0, 0, 10}}, 10, 4.5f);
  ExpectNear(Shown(0.8f)[3], Rolled(0, 10));
  ExpectNear(Shown(1)[3], Rolled(0, 4.5f));
}

TEST_F(Strip, BeginsAnew) {
  EXPECT_EQ(Shown().Length(), 0u);
  Append({{0, 0, 0}, {2, 0, 0}, {0, 0, 2}}, 0, 0);
  strip.Clear();
  EXPECT_EQ(Shown().Length(), 0u);
  // Clear drops the triangles but not the area, which goes on adding up: 2 + 1 = 3 after the next
  // piece.
  EXPECT_EQ(strip.MeshArea(), 2);
  Append({{0, 0, 3}, {2, 0, 3}, {0, 0, 4}}, 3, 1);
  ExpectNear(Shown()[0], {0, -kRadius, 0});
  EXPECT_EQ(strip.MeshArea(), 3);
  EXPECT_THROW(Append({{0, 0, 0}}, 0, 0), ArgumentException);

  Mesh mesh;
  // A radius and length of 0 must not lead to divisions that yield infinite or undefined places.
  strip.Apply(mesh, 0, 0, 1);
  for (const Vector3& vertex : mesh.Vertices()) EXPECT_TRUE(std::isfinite(vertex.x + vertex.y + vertex.z));
  strip.Dispose();
  EXPECT_THROW(Append({{0, 0, 0}, {2, 0, 0}, {0, 0, 2}}, 0, 0), ObjectDisposedException);
}

}  // namespace
}  // namespace App::Main::TinyModule::Peel
