#pragma once

#include "engine/drawing/renderer.h"
#include "host/gameplay/meshes/mesh_data.h"

namespace Lumora::GamePlay {

/// A mesh with the objects that bend it.
///
///     SkinnedMeshInfo info = PMeshTool.SkinnedCombine(parts, false);
///     renderer.SharedMesh = info.mesh;
///     renderer.Bones = info.bones;
struct SkinnedMeshInfo {
  REFLECT(struct)
  PMeshData mesh;
  Engine::Array<Engine::Ref<Engine::Transform>> bones;
  Engine::Array<BlendShapeInfo> blendShape;  ///< This is the same array that the mesh has, not a copy.

  static Engine::Array<PMeshData> GetMeshArray(const Engine::Array<SkinnedMeshInfo>& infoes);
  static Engine::Array<Engine::Array<Engine::Ref<Engine::Transform>>> GetBonesArray(
      const Engine::Array<SkinnedMeshInfo>& infoes);
};

/// Makes one mesh of several, which is drawn faster.
///
///     filter.SharedMesh = PMeshTool.Combine(new PMeshData[] {cup.SharedMesh, plate.SharedMesh}, places);
///
/// Each mesh can be moved by a matrix. `st` scales and moves the second texture coordinates of each mesh, as (scale x,
/// scale y, offset x, offset y). The given meshes don't change. All meshes must have the same attributes, for example
/// normals, or none of them.
class PMeshTool {
  REFLECT()
  template <class T>
  using Array = Engine::Array<T>;
  using Vector2 = Engine::Vector2;
  using Vector3 = Engine::Vector3;
  using Vector4 = Engine::Vector4;
  using Matrix4x4 = Engine::Matrix4x4;
  using SubMesh = Engine::SubMesh;
  using Bones = Engine::Array<Engine::Ref<Engine::Transform>>;

 public:
  PROPERTY static Vector4 ST() { return {1, 1, 0, 0}; }  ///< Leaves texture coordinates as they are.

  /// Parts with the same number become one. All meshes need as many parts as the first one.
  static PMeshData Combine(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms = nullptr,
                           bool uv2 = false, const Array<Vector4>& st = nullptr);
  /// All parts stay. More than 65535 vertices are an error in the log, and the result is empty.
  static PMeshData CombineAsSub(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms = nullptr,
                                bool uv2 = false, const Array<Vector4>& st = nullptr);
  /// Joins parts of one mesh. `index` has the numbers of the old parts for each new one. `uv2` isn't used.
  static PMeshData CombineSubmesh(const PMeshData& source, bool uv2, const Array<Array<int32_t>>& index);

  /// The same for meshes with bones. `boneTransforms` are the bind poses of all of them, and `bonesCountPerMesh` says how
  /// many each has. The result has no `bones`; that is left to the caller.
  static SkinnedMeshInfo SkinnedCombine(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms,
                                        const Array<Matrix4x4>& boneTransforms, const Array<int32_t>& bonesCountPerMesh,
                                        bool uv2, const Array<Vector4>& st);
  static SkinnedMeshInfo SkinnedCombineAsSub(const Array<SkinnedMeshInfo>& meshInfoes,
                                             const Array<Matrix4x4>& transforms = nullptr, bool uv2 = false,
                                             const Array<Vector4>& st = nullptr);

  // The steps of all these. The counts are one for each mesh.
  static Array<Vector3> CombineVertics(const Array<PMeshData>& meshs, MARK(Out) Array<int32_t>& vertexCounts,
                                       const Array<Matrix4x4>& transforms = nullptr);
  static Array<int32_t> CombineTriangles(const Array<PMeshData>& meshes, const Array<int32_t>& vertexCounts,
                                         MARK(Out) Array<Array<SubMesh>>& subTriangles);
  static Array<int32_t> CombineSameSubMeshTriangles(
      const Array<int32_t>& source, const Array<Array<SubMesh>>& sourceSubMeshs, MARK(Out) Array<SubMesh>& subMeshs);
  static Array<int32_t> CombineSubmeshTriangles(
      const Array<int32_t>& source, const Array<Array<SubMesh>>& sourceSubMeshs, MARK(Out) Array<SubMesh>& subMeshs);
  static Array<Vector3> CombineNormals(const Array<PMeshData>& meshes, MARK(Out) Array<int32_t>& normalCountPerMesh,
                                       const Array<Matrix4x4>& transforms = nullptr);
  static Array<Vector4> CombineTangents(const Array<PMeshData>& meshes, MARK(Out) Array<int32_t>& tangentCountPerMesh,
                                        const Array<Matrix4x4>& transforms = nullptr);
  static Array<Vector2> CombineUV(const Array<PMeshData>& meshes, const Array<int32_t>& vertexCounts, int32_t index,
                                  const Array<Vector4>& lightmapST = nullptr);
  static Array<Matrix4x4> CombineBonesTransforms(const Array<Array<Matrix4x4>>& bindPoses, const Array<Bones>& bones,
                                                 MARK(Out) Bones& newBones, MARK(Out) Array<int32_t>& countPerMesh);
  static void CombineBoneWeights(const Array<PMeshData>& meshes, const Array<int32_t>& bonesCountPerMesh,
                                 MARK(Out) Engine::Bytes& bonePerVertex,
                                 MARK(Out) Array<Engine::BoneWeight>& boneWeights);
  static Array<BlendShapeInfo> CombineBlendShapeInfo(
      const Array<PMeshData>& meshes, const Array<int32_t>& vertexCountPerMesh,
      const Array<int32_t>& normalCountPerMesh, const Array<int32_t>& tangentCountPerMesh);

  MARK(Extension) static Array<Array<Matrix4x4>> BindPoses(const Array<PMeshData>& meshes);
  /// The texture coordinates of a channel from 0 to 7, otherwise null.
  static Array<Vector2> GetUV(const std::shared_ptr<Engine::Mesh>& mesh, int32_t index);
  // Indices above 65535 become 65535.
  static Array<uint16_t> Transfer(const Array<int32_t>& indices);
  static Array<uint16_t> Transfer(const Array<uint32_t>& indices);
  /// The blend shapes of a mesh, turned and scaled by `transform`.
  static Array<BlendShapeInfo> GetBlendShapeInfo(const std::shared_ptr<Engine::Mesh>& mesh, const Matrix4x4& transform);
  /// Adds blend shapes, which are named by the mesh's name and their number.
  static void SetBlendShapeInfo(const std::shared_ptr<Engine::Mesh>& mesh, const Array<BlendShapeInfo>& infoes);
};

}  // namespace Lumora::GamePlay
