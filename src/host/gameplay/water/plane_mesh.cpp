/*
 * Builds a flat square grid and writes it into a mesh. `PlaneMesh` makes room for the vertices and
 * indices, fills each in a pass of its own, and copies both to the mesh as raw bytes.
 * `StandardPlane` runs these steps in order and keeps the result; `_isCreate` tells whether there
 * is data to apply, so a refused width leaves the former mesh in place.
 */
#include "host/gameplay/water/plane_mesh.h"

#include "engine/core/console.h"

namespace Lumora::GamePlay {

using namespace Engine;

// The order and sizes have to match `StandardVertexAttributes`, because `Apply` copies its bytes
// unchanged: 12 + 12 + 4 + 8 make 36 bytes a vertex.
Array<Engine::VertexLayout> VertexLayout::Standard() {
  return {{VertexAttribute::Position, VertexFormat::Float32, 3, 0},
          {VertexAttribute::Normal, VertexFormat::Float32, 3, 0},
          {VertexAttribute::Tangent, VertexFormat::UNorm8, 4, 0},
          {VertexAttribute::Uv0, VertexFormat::Float32, 2, 0}};
}

PlaneMesh::PlaneMesh(int32_t size) {
  constexpr int32_t kMost = 255;  // the last vertex has the highest index that 16 bits can hold
  if (size > kMost) throw ArgumentOutOfRangeException("size");
  const auto cells = static_cast<size_t>(std::max(0, size));
  // There is one more vertex than cells on each side: 100 cells need 101 * 101 vertices and 60,000
  // indices. A size of 0 leaves one vertex, a negative one nothing.
  _width = _height = std::max(0, size + 1);
  _vertices = Array<StandardVertexAttributes>(static_cast<size_t>(_width * _height));
  _indices = Array<uint16_t>(cells * cells * 6);
}

void PlaneMesh::PlaneMesh_CreateVertex(const PlaneMesh& plane) {
  // 3 vertices a side give a step of 0.5, and so places at -0.5, 0 and 0.5. A single vertex would
  // divide by 0.
  const float step = plane._width > 1 ? 1 / static_cast<float>(plane._width - 1) : 0;
  size_t next = 0;
  for (int32_t column = 0; column < plane._width; ++column) {
    for (int32_t row = 0; row < plane._height; ++row) {
      const float x = step * static_cast<float>(row), z = step * static_cast<float>(column);
      plane._vertices[next++].Set({x - 0.5f, 0, z - 0.5f}, {0, 1, 0}, {0, 0, 1, 1}, {x, z});
    }
  }
}

void PlaneMesh::PlaneMesh_CreateIndex(const PlaneMesh& plane) {
  for (int32_t column = 0; column < plane._width - 1; ++column) {
    for (int32_t row = 0; row < plane._height - 1; ++row) {
      // This relies on equal width and height, as the vertices are stored one column after
      // another. With 3 a side, the first cell has the corners 0, 3, 1 and 4 and gives the
      // triangles 0, 3, 1 and 3, 4, 1. Both ways to cut a cell wind alike, so all triangles face
      // the same side.
      const int32_t corner = column * plane._width + row, aside = corner + plane._height;
      const int32_t above = corner + 1, across = aside + 1;
      // The diagonals alternate, so that waves look the same in both directions.
      const std::array<int32_t, 6> cell =
          column % 2 == row % 2 ? std::array{corner, aside, above, aside, across, above}
                                : std::array{corner, across, above, corner, aside, across};
      auto next = static_cast<size_t>(column * (plane._width - 1) + row) * cell.size();
      for (int32_t index : cell) plane._indices[next++] = static_cast<uint16_t>(index);
    }
  }
}

void PlaneMesh::Apply(const std::shared_ptr<Mesh>& mesh) const {
  if (!mesh) throw ArgumentNullException("mesh");
  const auto vertexCount = static_cast<int32_t>(_vertices.Length()),
             indexCount = static_cast<int32_t>(_indices.Length());
  mesh->SetSubMeshCount(1);
  mesh->SetVertexLayout(vertexCount, VertexLayout::Standard());
  mesh->WriteVertices(std::as_bytes(_vertices.Span()), 0);
  mesh->SetIndexLayout(indexCount, false);
  mesh->WriteIndices(std::as_bytes(_indices.Span()), 0);
  mesh->SetSubMesh(0, {.indexCount = indexCount, .vertexCount = vertexCount});
  // Comes last, since normals are worked out from the vertices and triangles written above.
  mesh->RecalculateNormals();
}

void StandardPlane::Create() {
  CreateData();
  _resultHandle.Complete();
  if (_isCreate) ApplyAfterCreate();
}

void StandardPlane::CreateData() {
  constexpr int64_t kMostVertices = 65'536;
  _isCreate = false;
  // The product is taken in 64 bits, as a width of 50,000 would overflow 32. 255 vertices a side
  // make 65,025 and pass; 256 make 65,536 and are refused.
  if (int64_t{_width} * _width >= kMostVertices) return Console::Error("The length must be less than 65535");
  _planeMesh = PlaneMesh(_width - 1);
  _planeMesh.CreateVertex();
  _planeMesh.CreateIndex();
  _isCreate = true;
}

void StandardPlane::ApplyAfterCreate() {
  if (!_resultHandle.IsCompleted()) return;
  // A new mesh each time, so whoever still shows the former one keeps it unchanged.
  _mesh = std::make_shared<Mesh>();
  _planeMesh.Apply(_mesh);
}

void StandardPlane::CreateByData(int32_t width, int32_t height, const Array<StandardVertexAttributes>& vertices,
                                 const Array<uint16_t>& triangles) {
  // The arrays are used as given, without the size limit of `CreateData`, and `_width` keeps its
  // value for a later `Create`.
  _planeMesh = {width, height, vertices, triangles};
  _isCreate = true;
  ApplyAfterCreate();
}

}  // namespace Lumora::GamePlay
