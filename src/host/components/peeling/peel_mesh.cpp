/*
 * Keeps a growing list of separate triangles in native arrays and hands them to a mesh as raw
 * bytes. Add goes through Reserve, which checks the limit and makes room, and then copies behind
 * the m_VertexCount vertices in use. Show can write another list of the same length, so a derived
 * class may show changed copies of its triangles. After Free, Reserve throws.
 */
#include "host/components/peeling/peel_mesh.h"

#include <numeric>

#include "engine/application/hardware.h"

namespace App::Main::TinyModule::Peel {

using namespace Engine;
using Internal::NativeArrayExtension;

namespace {

int32_t Processors() { return std::max(1, Hardware::ProcessorCount()); }

}  // namespace

int32_t JobSystemHelper::GetAutoInternalLoopCount(int32_t length) {
  const int32_t processors = Processors();
  // At least 1, even for a length of 0. For 100 on 8 processors it is 92 / 8 + 1 = 12.
  return std::max(0, length - processors) / processors + 1;
}

// Order and sizes must match the fields of VertexData, 8 floats in all, since Show writes them as
// raw bytes.
const Array<VertexLayout> PeelMesh::m_VertexDescriptors = {
    {VertexAttribute::Position, VertexFormat::Float32, 3},
    {VertexAttribute::Normal, VertexFormat::Float32, 3},
    {VertexAttribute::Uv0, VertexFormat::Float32, 2},
};

void PeelMesh::SetVertexDescriptor(Mesh& mesh, int32_t vertexCount) {
  mesh.SetVertexLayout(vertexCount, m_VertexDescriptors);
}

float PeelMesh::AreaOf(std::span<const TriangleData> triangles) {
  if (triangles.empty()) return 0;
  const auto shares = triangles.size() < Internal::kQuickCalls ? 1 : static_cast<size_t>(Processors());
  std::vector<float> areas(shares);
  Internal::RunEach(static_cast<int32_t>(shares), 2, [&](int32_t index) {
    const auto share = static_cast<size_t>(index);
    // Shares meet without gap or overlap: 10 triangles in 4 shares split at 2, 5 and 7.
    const size_t begin = triangles.size() * share / shares, end = triangles.size() * (share + 1) / shares;
    float area = 0;
    for (const auto& [a, b, c] : triangles.subspan(begin, end - begin))
      area += Vector3::Cross(b.Position - a.Position, c.Position - a.Position).Length() / 2;
    // Each call writes only its own slot, so no lock is needed.
    areas[share] = area;
  });
  return std::accumulate(areas.begin(), areas.end(), 0.f);
}

void PeelMesh::Reserve(int64_t vertexCount, bool ignoresOld) {
  if (m_IsDisposed) throw ObjectDisposedException();
  if (vertexCount > kMostVertices) throw InvalidOperationException("There are too many triangles to peel.");
  // The arrays grow by half at least, so that not every piece copies all that is there.
  const int64_t known = m_VertexDatas.Length();
  // With 300 known, a need of 303 becomes 450.
  if (!ignoresOld && vertexCount > known)
    vertexCount = std::max(vertexCount, std::min((known + known / 2) / 3 * 3, kMostVertices));
  const auto count = static_cast<int32_t>(vertexCount);
  NativeArrayExtension::Expand(m_VertexDatas, count, Allocator::Lasting, NativeContents::Uninitialized, ignoresOld);
  if (NativeArrayExtension::Expand(m_Indices, count, Allocator::Lasting, NativeContents::Uninitialized, true))
    std::iota(m_Indices.begin(), m_Indices.end(), 0);
}

void PeelMesh::Add(std::span<const TriangleData> triangles) {
  const std::span<const VertexData> added = VerticesOf(triangles);
  // Summed in 64 bits, so that Reserve checks the limit before the count is narrowed.
  Reserve(m_VertexCount + static_cast<int64_t>(added.size()), false);
  m_VertexCount +=
      NativeArrayExtension::CopyFrom(m_VertexDatas, added, m_VertexCount, static_cast<int32_t>(added.size()));
}

void PeelMesh::Show(std::span<const TriangleData> triangles, Mesh& mesh) const {
  mesh.Clear();
  if (triangles.empty()) return;
  SetVertexDescriptor(mesh, m_VertexCount);
  mesh.WriteVertices(std::as_bytes(triangles), 0);
  mesh.SetIndexLayout(m_VertexCount, true);
  mesh.WriteIndices(std::as_bytes(m_Indices.Slice(0, m_VertexCount)), 0);
  mesh.SetSubMesh(0, {.indexCount = m_VertexCount, .vertexCount = m_VertexCount});
}

void PeelMesh::Free() {
  // With a count of 0, Triangles() is empty once the arrays are gone.
  m_VertexCount = 0;
  m_IsDisposed = true;
  NativeArrayExtension::Release(m_VertexDatas);
  NativeArrayExtension::Release(m_Indices);
}

}  // namespace App::Main::TinyModule::Peel
