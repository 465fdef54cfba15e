/*
 * Checks how a SourcePeel loses triangles to a ball and what it keeps. Read loads the skin, each
 * Cull hands out the removed triangles and shrinks the rest, and Apply writes the remainder to a
 * mesh. The skin remembers earlier divisions, so the outcome of a Cull depends on those before it.
 */
#include <cmath>

#include "areas.h"
#include "support/near.h"

namespace App::Main::TinyModule::Peel {
namespace {

using namespace Engine;

class Skin : public testing::Test {
 protected:
  Array<SourcePeel::VertexData> Cull(const Vector3& center, float radius, int32_t division) {
    Array<SourcePeel::VertexData> cut;
    skin.Cull(center, radius, division, cut);
    return cut;
  }
  std::vector<float> Left() const {  ///< The x of the first corner of each triangle.
    Mesh mesh;
    skin.Apply(mesh);
    std::vector<float> left;
    for (size_t i = 0; i < mesh.Triangles().Length(); i += 3)
      left.push_back(mesh.Vertices()[static_cast<size_t>(mesh.Triangles()[i])].x);
    return left;
  }

  // A right triangle with legs of 4, so its area is 8.
  const std::shared_ptr<Mesh> large = MeshOf({{0, 0, 0}, {0, 4, 0}, {4, 0, 0}});
  SourcePeel skin;
};

TEST_F(Skin, LosesThePartsThatLieInsideTheBall) {
  skin.Read(*large);
  EXPECT_EQ(Cull({9, 9, 9}, 1, 1).Length(), 0u);
  EXPECT_FLOAT_EQ(skin.MeshArea(), 8);

  // One division gives four parts of area 2. Just the part at the origin lies wholly inside: the
  // middle one has a corner at (2, 2, 0), 2.83 away, and stays.
  auto cut = Cull({0, 0, 0}, 2.1f, 1);
  ASSERT_EQ(cut.Length(), 3u);
  EXPECT_EQ(cut[0].Position, (Vector3{0, 0, 0}));
  EXPECT_EQ(cut[1].Position, (Vector3{0, 2, 0}));
  EXPECT_EQ(cut[2].Position, (Vector3{2, 0, 0}));
  EXPECT_FLOAT_EQ(skin.MeshArea(), 6);

  cut = Cull({0, 4, 0}, 0.1f, 1);  // a part that was left behind goes as a whole
  ASSERT_EQ(cut.Length(), 3u);
  EXPECT_EQ(cut[1].Position, (Vector3{2, 2, 0}));
  // The ball of 0.1 reaches one corner of a part left by the first cut, yet its whole area of 2
  // goes: 6 - 2 = 4.
  EXPECT_FLOAT_EQ(skin.MeshArea(), 4);
}

TEST_F(Skin, StaysWholeWithoutDivision) {
  skin.Read(*large);
  // Without division the triangle is touched but not wholly inside, so it stays; a radius of 5
  // below holds all its corners.
  for (int32_t division : {0, -1, 0}) EXPECT_EQ(Cull({0, 0, 0}, 2.1f, division).Length(), 0u);
  EXPECT_FLOAT_EQ(skin.MeshArea(), 8);
  EXPECT_EQ(Cull({0, 0, 0}, 5, 0).Length(), 3u);
  EXPECT_EQ(skin.MeshArea(), 0);
  EXPECT_EQ(Left(), std::vector<float>());
}

TEST_F(Skin, KeepsAnOrder) {
  std::vector<Vector3> corners;
  for (float x : {0.f, 10.f, 20.f, 30.f}) corners.insert(corners.end(), {{x, 0, 0}, {x, 4, 0}, {x + 4, 0, 0}});
  skin.Read(*MeshOf(corners));
  EXPECT_EQ(Cull({10, 0, 0}, 2.1f, 1).Length(), 3u);
  // The last triangle, 30, fills the gap of the divided one, and the three parts left of that one
  // are appended. Code that relies on indices must expect this reordering.
  EXPECT_EQ(Left(), (std::vector<float>{0, 30, 20, 10, 14, 10}));
  // What is cut for the first time comes first.
  const auto cut = Cull({10, 0, 0}, 15, 0);
  // Five of the six triangles lie within 15 of x = 10; the one at 30 is 20 away.
  ASSERT_EQ(cut.Length(), 15u);
  EXPECT_EQ(cut[0].Position.x, 0);
  EXPECT_EQ(cut[3].Position.x, 20);
  for (size_t i = 6; i < 15; ++i) EXPECT_TRUE(cut[i].Position.x >= 10 && cut[i].Position.x <= 14);
}

TEST_F(Skin, KeepsItsArea) {
  skin.Read(*Mesh::Cube());
  double cutArea = 0;
  for (int i = 0; i < 40; ++i) {
    const float angle = 0.4f * static_cast<float>(i);
    // The balls wind around the unit cube, whose area is 6, with divisions from 0 to 3. After each
    // step, removed and remaining area must still add up to 6.
    const auto cut =
        Cull({0.5f * std::cos(angle), 0.5f * std::sin(angle), 0.02f * static_cast<float>(i) - 0.4f}, 0.3f, i % 4);
    cutArea += Area(cut.Length(), [&](size_t vertex) { return cut[vertex].Position; });
    for (const auto& vertex : cut) EXPECT_NEAR(vertex.Normal.Length(), 1, 1e-4f);
    EXPECT_NEAR(cutArea + skin.MeshArea(), 6, 1e-3) << i;
  }
  EXPECT_GT(cutArea, 1);
}

TEST_F(Skin, RefusesWrongMeshes) {
  skin.Read(*large);
  const auto lines = large->Copy();
  lines->SetIndices({0, 1, 2}, MeshTopology::Lines, 0);
  EXPECT_THROW(skin.Read(*lines), ArgumentException);
  const auto broken = large->Copy();
  const int32_t indices[] = {0, 1, 99};
  broken->WriteIndices(std::as_bytes(std::span(indices)), 0);
  EXPECT_THROW(skin.Read(*broken), IndexOutOfRangeException);
  for (int32_t division : {12, 16, 1000}) EXPECT_THROW(Cull({0, 0, 0}, 1, division), ArgumentOutOfRangeException);
  // Failed reads and refused divisions leave the skin read before them as it was.
  EXPECT_FLOAT_EQ(skin.MeshArea(), 8) << "nothing is lost";

  skin.Dispose();
  skin.Dispose();
  EXPECT_EQ(skin.MeshArea(), 0);
  EXPECT_THROW(skin.Read(*large), ObjectDisposedException);
}

}  // namespace
}  // namespace App::Main::TinyModule::Peel
