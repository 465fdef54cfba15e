/*
 * Joins small meshes, quads and rows of vertices, and checks the numbers in the result. Vertices
 * are laid one mesh after the other, so the indices of a later mesh grow by the number of vertices
 * before it; the triangles are either merged part by part or kept as one part for each mesh. The
 * tests also fix the limits: which inputs are cut to size, which give an empty result with a
 * message, and which throw.
 */
#include "host/gameplay/meshes/mesh_tool.h"

#include "engine/scene/world.h"
#include "support/csharp_checks.h"
#include "support/near.h"

namespace Lumora::GamePlay {
namespace {

using namespace Engine;

std::vector<int> Numbers(const Array<int32_t>& items) { return {items.begin(), items.end()}; }

/// Some vertices in a row, with one triangle.
PMeshData Row(size_t count) {
  // Vertex i lies at x = i, which makes a vertex easy to recognise after joining. The triangle
  // needs a count of at least 3.
  PMeshData data;
  data.vertices = Array<Vector3>(count);
  for (size_t i = 0; i < count; ++i) data.vertices[i].x = static_cast<float>(i);
  data.normals = Array<Vector3>(count);
  data.tangents = Array<Vector4>(count);
  data.uv1 = data.uv2 = Array<Vector2>(count);
  data.triangles = {0, 1, 2};
  data.SetSubMeshCount(1);
  data.subMeshes[0].indexCount = 3;
  return data;
}

class Meshes : public World {};

TEST_F(Meshes, BecomeOne) {
  PMeshData a = PMeshData::Of(Mesh::Quad()), b = a;
  a.tangents = b.tangents = {{1, 0, 0, 1}, {1, 0, 0, 1}, {1, 0, 0, 1}, {1, 0, 0, 1}};
  a.uv2 = b.uv2 = {{0.25f, 0.5f}, {}, {}, {}};
  // The second quad is moved by 5 and stretched along z, so that a wrong treatment of normals
  // shows.
  const Array<Matrix4x4> places = {Matrix4x4::Identity(), Matrix4x4::Place({5, 0, 0}, {}, {1, 1, 2})};
  const PMeshData one = PMeshTool::Combine({a, b}, places, true, {{1, 1, 0, 0}, {2, 2, 0.5f, 0}});
  EXPECT_THAT(Numbers(one.triangles), ElementsAre(0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7));
  ASSERT_EQ(one.SubMeshCount(), 1);
  EXPECT_EQ(one.subMeshes[0].indexCount, 12);
  EXPECT_EQ(one.vertices[0], a.vertices[0]);
  ExpectNear(one.vertices[4], {4.5f, -0.5f, 0});
  // Normals go through the matrix with its scale and aren't brought back to length 1: -1 becomes
  // -2. The fourth number of a placed tangent comes out as 0.
  ExpectNear(one.normals[4], {0, 0, -2});
  EXPECT_EQ(one.tangents[4], (Vector4{1, 0, 0, 0}));
  EXPECT_EQ(one.uv2[0], (Vector2{0.25f, 0.5f}));
  // Scale and offset are applied to the second set of coordinates: 0.25 * 2 + 0.5 = 1 and 0.5 * 2
  // + 0 = 1. Without them, as below, the result has no such set.
  EXPECT_EQ(one.uv2[4], (Vector2{1, 1}));
  EXPECT_FALSE(PMeshTool::Combine({a, b}).uv2);

  const PMeshData two = PMeshTool::CombineAsSub({a, b}, places);
  ASSERT_EQ(two.SubMeshCount(), 2);
  EXPECT_EQ(two.subMeshes[1].indexStart, 6);
  const auto mesh = PMeshData::ToMesh(two);
  // The indices count from the start of the whole mesh, not of the part, hence 4 and not 0.
  EXPECT_THAT(Numbers(mesh->GetIndices(1)), ElementsAre(4, 5, 6, 4, 6, 7));
  EXPECT_EQ(mesh->GetSubMesh(1).firstVertex, 4);
  ExpectNear(mesh->GetSubMesh(1).bounds.center, {5, 0, 0});
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Meshes, WithSeveralPartsAreJoinedPartByPart) {
  PMeshData a = Row(6);
  // Two parts of three indices each cover the first six. The 9 belongs to neither and names no
  // vertex, so it must not reach the result.
  a.triangles = {0, 1, 2, 3, 4, 5, 9};  // with half a triangle at the end
  a.SetSubMeshCount(2);
  a.subMeshes[1].indexStart = a.subMeshes[1].indexCount = 3;
  PMeshData b = a;
  b.triangles = {0, 1, 2, 3, 4, 5};
  const PMeshData one = PMeshTool::Combine({b, a});
  // First come the first parts of both meshes, then the second parts. The vertices of `a` begin at
  // 6, so its 0, 1, 2 turn into 6, 7, 8.
  EXPECT_THAT(Numbers(one.triangles), ElementsAre(0, 1, 2, 6, 7, 8, 3, 4, 5, 9, 10, 11));
  EXPECT_EQ(one.subMeshes[1].indexStart, 6);
  // The second mesh has one part where the first has two.
  EXPECT_THROW(PMeshTool::Combine({a, Row(3)}), IndexOutOfRangeException);
}

TEST_F(Meshes, HaveTheirLimits) {
  // 65532 + 3 is exactly the limit and still allowed. One vertex more gives an empty result and a
  // message, but no exception; `Combine` isn't bound by this limit.
  EXPECT_EQ(PMeshTool::CombineAsSub({Row(65'532), Row(3)}).VertexCount(), 65'535);
  EXPECT_FALSE(PMeshTool::CombineAsSub({Row(65'533), Row(3)}).vertices);
  EXPECT_THAT(console.Take(), ElementsAre("Error: SubMesh vertices count must be lower of 65535"));
  EXPECT_EQ(PMeshTool::Combine({Row(65'533), Row(3)}).VertexCount(), 65'536);
  // Numbers that don't fit into 16 bits are moved to the nearest end of the range and don't wrap
  // around.
  const Array<uint16_t> narrow = PMeshTool::Transfer(Array<int32_t>{70'000, -1, 5});
  EXPECT_THAT(std::vector<int>(narrow.begin(), narrow.end()), ElementsAre(65'535, 0, 5));
}

/// Whatever a downloaded scene has, nobody reads beyond an array.
TEST_F(Meshes, WithWrongNumbersAreErrors) {
  // The damaged mesh comes second, after a sound one, so that the sums over both are put to the
  // test as well.
  const auto broken = [](auto change) {
    PMeshData mesh = Row(3);
    change(mesh);
    return Array<PMeshData>{Row(3), mesh};
  };
  EXPECT_THROW(PMeshTool::Combine(broken([](PMeshData& mesh) { mesh.normals = nullptr; })), NullReferenceException);
  // A missing array is a null reference, as above, while arrays and ranges that don't fit together
  // are out of range. A start of 1 with 3 indices, for instance, would end at 4 of 3, and the
  // largest count overflows once the 3 of the first mesh are added.
  const Array<PMeshData> wrong[] = {
      broken([](PMeshData& mesh) { mesh.subMeshes[0].indexStart = 1; }),
      broken([](PMeshData& mesh) { mesh.subMeshes[0].indexCount = std::numeric_limits<int32_t>::max(); }),
      broken([](PMeshData& mesh) { mesh.subMeshes[0].indexStart = -4; }),
      broken([](PMeshData& mesh) { mesh.subMeshes = Array<SubMesh>(size_t{0}); }),
      broken([](PMeshData& mesh) { mesh.uv1 = Array<Vector2>(4); }),
  };
  for (const auto& meshes : wrong) EXPECT_THROW(PMeshTool::Combine(meshes), IndexOutOfRangeException);
  EXPECT_THROW(PMeshTool::CombineSubmesh(Row(3), false, {{0}, {1}}), IndexOutOfRangeException);
  PMeshData mesh = Row(3);
  // With three vertices the highest valid index is 2.
  mesh.triangles[1] = 3;
  EXPECT_THROW(PMeshData::ToMesh(mesh), ArgumentException);
}

TEST_F(Meshes, KeepTheirBlendShapes) {
  const auto shaped = [](size_t count) {
    PMeshData mesh = Row(count);
    // Each call makes new arrays, so the three kinds of deltas share no memory and a change to one
    // can't show up in another.
    const auto deltas = [&] {
      Array<Vector3> frame(count);
      std::ranges::fill(frame, Vector3{0, 1, 0});
      return Array<Array<Vector3>>{frame};
    };
    mesh.blendShapeInfoes = {{1, {100}, deltas(), deltas(), deltas()}};
    mesh.newBonePerVertex = Bytes(size_t{0});
    mesh.newBoneWeights = Array<BoneWeight>(size_t{0});
    return mesh;
  };
  const Array<PMeshData> meshes = {shaped(4), shaped(6)};
  for (int time = 0; time < 2; ++time) {  // the first time must leave the meshes as they were
    const SkinnedMeshInfo one = PMeshTool::SkinnedCombine(meshes, nullptr, nullptr, {0, 0}, false, nullptr);
    // The shapes of the two meshes stay apart although they have the same number. Each is widened
    // to 4 + 6 = 10 vertices, with zeros for the vertices of the other mesh: the second shape is
    // zero up to vertex 3 and begins at 4.
    ASSERT_EQ(one.blendShape.Length(), 2u);
    const Array<Vector3> second = one.blendShape[1].deltaVertices[0];
    ASSERT_EQ(second.Length(), 10u);
    EXPECT_EQ(second[3], Vector3());
    EXPECT_EQ(second[4], (Vector3{0, 1, 0}));
    EXPECT_EQ(PMeshData::ToMesh(one.mesh)->BlendShapeName(1), "1");
  }
}

TEST_F(Meshes, AreJoinedByGames) { RunChecks("tests/host/gameplay/meshes/Meshes.cs"); }

}  // namespace
}  // namespace Lumora::GamePlay
