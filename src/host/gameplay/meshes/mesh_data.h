#pragma once

#include "engine/gpu/mesh.h"

namespace Lumora::GamePlay {

/// A shape into which a mesh can be blended. It may have several frames, which follow one another as its weight grows.
struct BlendShapeInfo {
  REFLECT(struct)
  int32_t count = 0;  ///< The number of frames.
  Engine::Array<float> weight;
  // How each vertex changes, for each frame:
  Engine::Array<Engine::Array<Engine::Vector3>> deltaVertices;
  Engine::Array<Engine::Array<Engine::Vector3>> deltaNormals;
  Engine::Array<Engine::Array<Engine::Vector3>> deltaTangents;
};

/// What a mesh consists of, to be read and changed freely. `PMeshTool` joins several of them.
///
///     PMeshData data = filter.SharedMesh;      // a copy
///     data.vertices[0].y += 1;
///     filter.SharedMesh = data;                // a new mesh
///
/// Copies of a value share its arrays. A new mesh can use only the first 65536 vertices.
struct PMeshData {
  REFLECT(struct)
  Engine::Array<Engine::Vector3> vertices;
  Engine::Array<Engine::Vector3> normals;
  Engine::Array<int32_t> triangles;  ///< The indices of all parts.
  Engine::Array<Engine::Vector4> tangents;
  Engine::Array<Engine::Vector2> uv1;
  Engine::Array<Engine::Vector2> uv2;
  Engine::Array<Engine::BoneWeight>
      newBoneWeights;              ///< Those of the first vertex, then those of the second, and so on.
  Engine::Bytes newBonePerVertex;  ///< How many of them each vertex has.

 private:
  int32_t _subMeshCount = 0;

 public:
  Engine::Array<Engine::SubMesh> subMeshes;
  Engine::Array<Engine::Matrix4x4> bindposes;
  Engine::Array<BlendShapeInfo> blendShapeInfoes;

  PROPERTY int32_t VertexCount() const { return Count(vertices); }
  PROPERTY int32_t NormalCount() const { return Count(normals); }
  PROPERTY int32_t TangentCount() const { return Count(tangents); }
  PROPERTY int32_t UVCount() const { return Count(uv1); }
  PROPERTY int32_t UV2Count() const { return Count(uv2); }
  PROPERTY int32_t BlendShapeCount() const { return Count(blendShapeInfoes); }
  PROPERTY int32_t TriangleCount() const { return Count(triangles) / 3; }
  PROPERTY int32_t SubMeshCount() const { return _subMeshCount; }
  void SetSubMeshCount(int32_t value);
  void ReSizeSubmesh();  ///< Makes a new array of as many parts, with those that were there.
  const Engine::Array<Engine::Vector2>& GetUV(int32_t index) const { return index == 1 ? uv2 : uv1; }

  /// Reads the blend shapes of a mesh, turned and scaled by `transform`.
  void SetBlendsShapeInfoes(const std::shared_ptr<Engine::Mesh>& mesh, const Engine::Matrix4x4& transform);

  /// Copies a mesh. Parts that aren't made of triangles stay empty.
  MARK(Operator(implicit)) static PMeshData Of(const std::shared_ptr<Engine::Mesh>& mesh);
  /// Makes a new mesh. Throws `ArgumentException` when the arrays don't fit together.
  MARK(Operator(implicit)) static std::shared_ptr<Engine::Mesh> ToMesh(const PMeshData& data);

 private:
  template <class T>
  static int32_t Count(const Engine::Array<T>& items) {
    return static_cast<int32_t>(items.Span().size());
  }
};

}  // namespace Lumora::GamePlay
