#pragma once

#include "engine/gpu/mesh.h"
#include "host/components/peeling/native_buffers.h"

namespace App::Main::TinyModule::Peel {

/// Triangles that share no vertices, so that each can leave on its own. The peeled object is made of such triangles, and
/// so is the strip that comes off.
class PeelMesh {
  REFLECT()
 public:
  struct VertexData {
    REFLECT(struct)
    Engine::Vector3 Position;
    Engine::Vector3 Normal;
    Engine::Vector2 Texcoord0;
  };
  struct TriangleData {
    REFLECT(struct)
    VertexData Vertex0;
    VertexData Vertex1;
    VertexData Vertex2;
  };

  /// Makes room in a mesh for so many `VertexData`.
  static void SetVertexDescriptor(Engine::Mesh& mesh, int32_t vertexCount);

 protected:
  HIDDEN static constexpr int64_t kMostVertices = 1 << 24;  // as in any mesh
  HIDDEN static std::span<const VertexData> VerticesOf(std::span<const TriangleData> triangles) {
    return {reinterpret_cast<const VertexData*>(triangles.data()), triangles.size() * 3};
  }
  HIDDEN static float AreaOf(std::span<const TriangleData> triangles);

  HIDDEN std::span<TriangleData> Triangles() const {
    return {reinterpret_cast<TriangleData*>(m_VertexDatas.Data()), static_cast<size_t>(m_VertexCount / 3)};
  }
  HIDDEN void Reserve(int64_t vertexCount, bool ignoresOld);
  HIDDEN void Add(std::span<const TriangleData> triangles);
  /// Writes these triangles, of which there are as many as here, into a mesh.
  HIDDEN void Show(std::span<const TriangleData> triangles, Engine::Mesh& mesh) const;
  HIDDEN void Free();

  HIDDEN Engine::NativeArray<VertexData> m_VertexDatas;  // may be longer than what is in use
  HIDDEN Engine::NativeArray<int32_t> m_Indices;         // 0, 1, 2 and so on
  HIDDEN int32_t m_VertexCount = 0;

 private:
  static const Engine::Array<Engine::VertexLayout> m_VertexDescriptors;
  bool m_IsDisposed = false;
};

}  // namespace App::Main::TinyModule::Peel
