#pragma once

#include "engine/core/array.h"
#include "engine/core/ref.h"
#include "engine/math/color.h"
#include "engine/math/matrix.h"
#include "engine/math/shapes.h"

namespace Engine {

namespace Gpu {
class MeshStorage;
}

enum class MeshTopology { Triangles, Lines, LineStrip, Points };
enum class VertexAttribute { Position, Normal, Tangent, Color, Uv0, Uv1, Uv2, Uv3, Uv4, Uv5, Uv6, Uv7 };
enum class VertexFormat { Float32, Float16, UNorm8, SNorm8 };

/// Describes one attribute of the vertices that the caller writes as raw memory. Attributes of the same stream follow
/// one another.
struct VertexLayout {
  REFLECT(struct)
  VertexAttribute attribute = VertexAttribute::Position;
  VertexFormat format = VertexFormat::Float32;
  int32_t dimension = 3;
  int32_t stream = 0;
};

/// A part of a mesh with a material of its own.
struct SubMesh {
  REFLECT(struct)
  MeshTopology topology = MeshTopology::Triangles;
  int32_t indexStart = 0;
  int32_t indexCount = 0;
  int32_t baseVertex = 0;
  int32_t firstVertex = 0;
  int32_t vertexCount = 0;
  Engine::Bounds bounds;
};

/// How strongly a vertex follows one bone.
struct BoneWeight {
  REFLECT(struct)
  int32_t bone = 0;
  float weight = 0;
};

/// A surface of triangles, with bones and shapes to blend where it has them.
///
///     auto mesh = std::make_shared<Mesh>();
///     mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}});
///     mesh->SetTriangles({0, 1, 2});
///     mesh->RecalculateNormals();
///
/// Reading a list gives a copy of it. Setting another number of vertices empties all attributes whose length no longer
/// fits. An index beyond the vertices is an `ArgumentException`. Reading a mesh throws `InvalidOperationException` once
/// `Apply` has released its data.
class Mesh : public Object {
  REFLECT()
 public:
  Mesh();
  ~Mesh() override;
  static std::shared_ptr<Mesh> Cube();  ///< A cube of size 1 around the origin.
  static std::shared_ptr<Mesh> Quad();  ///< A square of size 1 around the origin, whose front faces along -z.

  std::shared_ptr<Mesh> Copy() const;
  /// Writes the mesh, bent by bones and blend shapes, into another one. Each of `bones` leads from the bone's space to
  /// the mesh's. Weights of shapes are percents.
  HIDDEN void Pose(std::span<const Matrix4x4> bones, std::span<const float> shapeWeights, Mesh& into) const;

  /// What follows one bone: a box in the mesh's own space, out of which no blend shape leads. The part that follows none
  /// has the number -1.
  struct BonePart {
    int32_t bone;
    Matrix4x4 bindPose;
    Engine::Bounds box;
  };
  HIDDEN const std::vector<BonePart>& PartsByBone() const;

  PROPERTY int32_t VertexCount() const;
  PROPERTY Array<Vector3> Vertices() const;
  void SetVertices(const Array<Vector3>& positions);
  /// The vertices themselves, to be moved in place. Bounds and normals stay as they are.
  HIDDEN std::span<Vector3> ChangeVertices();
  PROPERTY Array<Vector3> Normals() const;
  void SetNormals(const Array<Vector3>& normals);
  PROPERTY Array<Vector4> Tangents() const;
  void SetTangents(const Array<Vector4>& tangents);
  PROPERTY Array<Color> Colors() const;
  void SetColors(const Array<Color>& colors);
  PROPERTY Array<Vector2> Uv() const { return GetUv(0); }
  void SetUv(const Array<Vector2>& uv) { SetUv(0, uv); }
  Array<Vector2> GetUv(int32_t channel) const;  ///< The texture coordinates of a channel from 0 to 7.
  void SetUv(int32_t channel, const Array<Vector2>& uv);
  Array<Vector4> GetWideUv(int32_t channel) const;
  void SetWideUv(int32_t channel, const Array<Vector4>& uv);

  PROPERTY Array<int32_t> Triangles() const;  ///< The indices of all parts together.
  void SetTriangles(const Array<int32_t>& indices);
  void SetTriangles(const Array<int32_t>& indices, int32_t subMesh);
  Array<int32_t> GetIndices(int32_t subMesh) const;
  void SetIndices(const Array<int32_t>& indices, MeshTopology topology, int32_t subMesh);
  PROPERTY int32_t SubMeshCount() const;
  void SetSubMeshCount(int32_t count);
  Engine::SubMesh GetSubMesh(int32_t index) const;
  void SetSubMesh(int32_t index, const Engine::SubMesh& part, bool keepBounds = false);

  PROPERTY Engine::Bounds Bounds() const;
  void SetBounds(const Engine::Bounds& bounds);
  void RecalculateBounds();
  void RecalculateNormals();
  void Clear();
  void MarkDynamic();  ///< Tells the device that the mesh will change often.
  /// Copies the mesh into the graphics device's memory. With `release` the main memory is freed, so code can't read the
  /// mesh any more.
  void Apply(bool release = false);

  // Raw memory: first the layout, then the bytes of whole vertices and indices. It reads back through all of the above.
  void SetVertexLayout(int32_t vertexCount, const Array<VertexLayout>& layout);
  void SetIndexLayout(int32_t indexCount, bool wide);  ///< Makes room for indices of 32 bits, if `wide`, or of 16.
  HIDDEN void WriteVertices(std::span<const std::byte> vertices, int32_t start, int32_t stream = 0);
  HIDDEN void WriteIndices(std::span<const std::byte> indices, int32_t start);

  PROPERTY Array<Matrix4x4> BindPoses() const;
  void SetBindPoses(const Array<Matrix4x4>& poses);
  /// `counts` holds the number of bones of each vertex. `weights` holds the weights of the first vertex, then those of
  /// the second, and so on.
  void SetBoneWeights(const Bytes& counts, const Array<BoneWeight>& weights);
  Bytes BoneCounts() const;
  Array<BoneWeight> BoneWeights() const;

  PROPERTY int32_t BlendShapeCount() const;
  int32_t FindBlendShape(std::string_view name) const;  ///< The index of the shape with this name, or -1.
  Text BlendShapeName(int32_t shape) const;
  int32_t BlendShapeFrames(int32_t shape) const;
  float BlendShapeWeight(int32_t shape, int32_t frame) const;
  void AddBlendShapeFrame(const Text& name, float weight, const Array<Vector3>& positions,
                          const Array<Vector3>& normals = nullptr, const Array<Vector3>& tangents = nullptr);
  /// Fills these arrays, which must have one item for each vertex. An array that is none is skipped.
  void ReadBlendShape(int32_t shape, int32_t frame, const Array<Vector3>& positions, const Array<Vector3>& normals,
                      const Array<Vector3>& tangents) const;
  void ClearBlendShapes();

  HIDDEN Gpu::MeshStorage& Storage() const;  ///< For the device; brought up to date by this call.

 protected:
  HIDDEN void End(bool now) override;

 private:
  struct Data;
  Data& Read() const;
  Data& Write();
  template <class T, class S>
  void Set(std::vector<T>& attribute, const Array<S>& values);
  std::unique_ptr<Data> _data;
  mutable std::unique_ptr<Gpu::MeshStorage> _storage;
};

}  // namespace Engine
