/*
 * Copies a mesh into plain arrays and builds a new mesh from such arrays. `Of` fetches attributes
 * and indices, then places the parts one after another in the joined index array. `ToMesh` goes
 * the other way and works out each part's vertex range and box from its indices. `SetSubMeshCount`
 * changes the stored count and the part array together, but `subMeshes` can also be replaced
 * directly, so whoever does that must keep the two in step.
 */
#include "host/gameplay/meshes/mesh_data.h"

#include "host/gameplay/meshes/mesh_tool.h"

namespace Lumora::GamePlay {

using namespace Engine;

namespace {

/// The part with the vertices that it uses, and the box around them.
SubMesh Measured(SubMesh part, const PMeshData& data) {
  const std::span<const int32_t> all = data.triangles.Span();
  part.firstVertex = part.vertexCount = 0;
  part.bounds = {};
  // The sum is made in 64 bits, so a huge start can't overflow and slip through. A part that is
  // empty or reaches beyond the indices keeps a zero vertex range and an empty box.
  if (part.indexCount <= 0 || part.indexStart < 0 || int64_t{part.indexStart} + part.indexCount > std::ssize(all))
    return part;
  const auto indices = all.subspan(static_cast<size_t>(part.indexStart), static_cast<size_t>(part.indexCount));
  const auto [first, last] = std::ranges::minmax(indices);
  // Indices from 4 to 9 with a `baseVertex` of 10 use the vertices 14 to 19, which gives a
  // `firstVertex` of 14 and a `vertexCount` of 6.
  const int64_t begin = int64_t{first} + part.baseVertex, end = int64_t{last} + part.baseVertex;
  if (begin < 0 || end >= data.VertexCount()) return part;
  part.firstVertex = static_cast<int32_t>(begin);
  part.vertexCount = static_cast<int32_t>(end - begin + 1);
  const Vector3* const origin = data.vertices.Data() + part.baseVertex;
  Vector3 min = origin[first], max = min;
  for (int32_t index : indices) {
    min = Vector3::Min(min, origin[index]);
    max = Vector3::Max(max, origin[index]);
  }
  part.bounds = Bounds::FromCorners(min, max);
  return part;
}

}  // namespace

void PMeshData::SetSubMeshCount(int32_t value) {
  constexpr int32_t kMost = 1 << 16;  // of a mesh
  if (value > kMost) throw ArgumentOutOfRangeException("value");
  _subMeshCount = std::max(0, value);
  ReSizeSubmesh();
}
void PMeshData::ReSizeSubmesh() {
  Array<SubMesh> resized(static_cast<size_t>(_subMeshCount));
  std::copy_n(subMeshes.begin(), std::min(subMeshes.Span().size(), resized.Length()), resized.begin());
  // Copies of this value share the old array, so it is replaced and not changed; the others keep
  // their parts.
  subMeshes = resized;
}

void PMeshData::SetBlendsShapeInfoes(const std::shared_ptr<Mesh>& mesh, const Matrix4x4& transform) {
  blendShapeInfoes = PMeshTool::GetBlendShapeInfo(mesh, transform);
}

PMeshData PMeshData::Of(const std::shared_ptr<Mesh>& mesh) {
  if (!mesh) throw ArgumentNullException("mesh");
  PMeshData data;
  data.vertices = mesh->Vertices();
  data.normals = mesh->Normals();
  data.tangents = mesh->Tangents();
  data.uv1 = mesh->GetUv(0);
  data.uv2 = mesh->GetUv(1);
  data.triangles = mesh->Triangles();
  data.SetSubMeshCount(mesh->SubMeshCount());
  int32_t start = 0;
  for (int32_t i = 0; i < data._subMeshCount; ++i) {
    SubMesh& part = data.subMeshes[static_cast<size_t>(i)];
    part = mesh->GetSubMesh(i);
    part.baseVertex = 0;  // `triangles` has it already
    part.indexStart = start;
    if (part.topology != MeshTopology::Triangles) part.indexCount = 0;
    // Parts of 6 and 3 indices start at 0 and 6. A part that isn't made of triangles was set to 0
    // above, so it takes no room and the next one starts at the same place.
    start += part.indexCount;
  }
  data.bindposes = mesh->BindPoses();
  data.newBoneWeights = mesh->BoneWeights();
  data.newBonePerVertex = mesh->BoneCounts();
  data.SetBlendsShapeInfoes(mesh, Matrix4x4::Identity());
  return data;
}

std::shared_ptr<Mesh> PMeshData::ToMesh(const PMeshData& data) {
  auto mesh = std::make_shared<Mesh>();
  mesh->SetVertices(data.vertices);
  mesh->SetUv(0, data.uv1);
  mesh->SetUv(1, data.uv2);
  if (data.triangles) {
    const Array<uint16_t> indices = PMeshTool::Transfer(data.triangles);
    mesh->SetIndexLayout(static_cast<int32_t>(indices.Length()), false);
    mesh->WriteIndices(std::as_bytes(indices.Span()), 0);
  }
  mesh->SetNormals(data.normals);
  mesh->SetTangents(data.tangents);
  if (data._subMeshCount > 0) mesh->SetSubMeshCount(data._subMeshCount);
  for (int32_t i = 0; i < data._subMeshCount; ++i)
    mesh->SetSubMesh(i, Measured(data.subMeshes[static_cast<size_t>(i)], data), i + 1 < data._subMeshCount);
  mesh->SetBindPoses(data.bindposes);
  // Counts and weights describe each other, so they are set together or not at all.
  if (!data.newBonePerVertex.Span().empty() && data.newBoneWeights)
    mesh->SetBoneWeights(data.newBonePerVertex, data.newBoneWeights);
  if (data.blendShapeInfoes) PMeshTool::SetBlendShapeInfo(mesh, data.blendShapeInfoes);
  return mesh;
}

}  // namespace Lumora::GamePlay
