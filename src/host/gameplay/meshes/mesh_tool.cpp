/*
 * Joins several meshes, with or without bones, into one. The public methods share `Combined`,
 * which joins the vertices first, because the vertex counts it gets from that shift the indices
 * and place the UVs. Parts are then either kept one by one or merged by their number. For meshes
 * with bones, `Skinned` goes on with the same counts to widen the blend shapes, and shifts the
 * bone indices by the bones of the meshes before. Results are put into new arrays, so the source
 * meshes stay as they were.
 */
#include "host/gameplay/meshes/mesh_tool.h"

#include <numeric>

#include <fmt/format.h>

#include "engine/core/console.h"

namespace Lumora::GamePlay {

using namespace Engine;

namespace {

// Adds up in `size_t`, so that many large meshes don't overflow an `int32_t`. A negative count
// throws, as it would otherwise become a huge size.
size_t Sum(const Array<int32_t>& counts) {
  return std::accumulate(counts.begin(), counts.end(), size_t{0}, [](size_t sum, int32_t count) {
    if (count < 0) throw ArgumentOutOfRangeException("counts");
    return sum + static_cast<size_t>(count);
  });
}

/// A part of an array, which must lie in it.
template <class T>
std::span<const T> Part(const Array<T>& items, int64_t start, int64_t count) {
  // `start` and `count` are 64 bits wide so that their sum can't wrap. A wrong range throws here,
  // before any item is read.
  if (start < 0 || count < 0 || start + count > static_cast<int64_t>(items.Length())) throw IndexOutOfRangeException();
  return items.Span().subspan(static_cast<size_t>(start), static_cast<size_t>(count));
}

template <class T>
Array<T> ToArray(const std::vector<T>& items) {
  return Array<T>(std::span<const T>(items));
}

/// Puts an attribute of all meshes into one array, each item after `change` by the mesh's matrix.
template <class T, class F>
Array<T> Join(const Array<PMeshData>& meshes, Array<T> PMeshData::* attribute, Array<int32_t>& counts,
              const Array<Matrix4x4>& transforms, F change) {
  counts = Array<int32_t>(meshes.Length());
  for (size_t i = 0; i < meshes.Length(); ++i) counts[i] = static_cast<int32_t>((meshes[i].*attribute).Length());
  Array<T> joined(Sum(counts));
  T* next = joined.Data();
  for (size_t i = 0; i < meshes.Length(); ++i) {
    // A mesh beyond the end of `transforms`, or one with the identity, isn't moved.
    // `CombineVertics` then copies its positions bit by bit, without the rounding of a
    // multiplication.
    const bool isMoved = i < transforms.Span().size() && !(transforms[i] == Matrix4x4::Identity());
    const Matrix4x4 matrix = isMoved ? transforms[i] : Matrix4x4::Identity();
    for (const T& item : meshes[i].*attribute) *next++ = change(matrix, isMoved, item);
  }
  return joined;
}

// The part's `indexStart` must be set before the first call, since only `indexCount` grows here.
// Calls for one part must follow each other directly, or its indices wouldn't be in one piece.
void Append(std::vector<int32_t>& indices, std::span<const int32_t> more, SubMesh& part) {
  indices.insert(indices.end(), more.begin(), more.end());
  part.indexCount += static_cast<int32_t>(more.size());
}

// How many items each mesh has of each attribute. They are kept apart because a mesh may have
// vertices but no normals or tangents, and the blend shapes need the right offset for each of the
// three.
struct Counts {
  Array<int32_t> vertices, normals, tangents;
};

/// All but bones and blend shapes. It has no vertices when there are too many, or no meshes.
PMeshData Combined(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms, bool uv2,
                   const Array<Vector4>& st, bool keepsParts, Counts& counts) {
  constexpr size_t kMostVertices = 65'535;
  PMeshData data;
  if (meshes.Span().empty()) return data;
  // This must come first: it fills `counts.vertices`, which the triangles and UVs below rely on.
  const Array<Vector3> vertices = PMeshTool::CombineVertics(meshes, counts.vertices, transforms);
  if (keepsParts && vertices.Length() > kMostVertices) {
    Console::Error("SubMesh vertices count must be lower of 65535");
    return data;
  }
  data.vertices = vertices;
  Array<Array<SubMesh>> sources;
  data.triangles = PMeshTool::CombineTriangles(meshes, counts.vertices, sources);
  Array<SubMesh> parts;
  if (keepsParts) {
    std::vector<SubMesh> all;
    for (const Array<SubMesh>& source : sources) all.insert(all.end(), source.begin(), source.end());
    int32_t start = 0;
    for (SubMesh& part : all) {
      // Each part moves to the place of its indices in the joined array. Meshes with parts of 6
      // and 3 and of 12 indices give the starts 0, 6 and 9. This holds as long as the parts of a
      // mesh follow one another without gaps and cover all its indices.
      part.indexStart = start;
      start += part.indexCount;
    }
    parts = ToArray(all);
  } else {
    data.triangles = PMeshTool::CombineSameSubMeshTriangles(data.triangles, sources, parts);
  }
  // The count has to be set through the method because it is private. That also makes a part array
  // of its own, which the next line replaces by the finished one.
  data.SetSubMeshCount(static_cast<int32_t>(parts.Length()));
  data.subMeshes = parts;
  data.normals = PMeshTool::CombineNormals(meshes, counts.normals, transforms);
  data.tangents = PMeshTool::CombineTangents(meshes, counts.tangents, transforms);
  data.uv1 = PMeshTool::CombineUV(meshes, counts.vertices, 0);
  if (uv2) data.uv2 = PMeshTool::CombineUV(meshes, counts.vertices, 1, st);
  return data;
}

/// Adds what only meshes with bones have.
SkinnedMeshInfo Skinned(PMeshData data, const Array<PMeshData>& meshes, const Counts& counts,
                        const Array<Matrix4x4>& bindPoses, const Array<int32_t>& bonesCountPerMesh) {
  // The shapes are widened to the joined vertices, so `counts` must come from the same `Combined`
  // call, with the meshes in the same order.
  data.blendShapeInfoes = PMeshTool::CombineBlendShapeInfo(meshes, counts.vertices, counts.normals, counts.tangents);
  PMeshTool::CombineBoneWeights(meshes, bonesCountPerMesh, data.newBonePerVertex, data.newBoneWeights);
  data.bindposes = bindPoses;
  // The bones stay null here. `SkinnedCombineAsSub` fills them in afterwards, while with
  // `SkinnedCombine` the caller has to know their order from what it passed in.
  return {data, nullptr, data.blendShapeInfoes};
}

}  // namespace

Array<PMeshData> SkinnedMeshInfo::GetMeshArray(const Array<SkinnedMeshInfo>& infoes) {
  Array<PMeshData> meshes(infoes.Length());
  for (size_t i = 0; i < infoes.Length(); ++i) meshes.Set(i, infoes[i].mesh);
  return meshes;
}
Array<Array<Ref<Transform>>> SkinnedMeshInfo::GetBonesArray(const Array<SkinnedMeshInfo>& infoes) {
  Array<Array<Ref<Transform>>> bones(infoes.Length());
  for (size_t i = 0; i < infoes.Length(); ++i) bones.Set(i, infoes[i].bones);
  return bones;
}

PMeshData PMeshTool::Combine(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms, bool uv2,
                             const Array<Vector4>& st) {
  Counts counts;
  return Combined(meshes, transforms, uv2, st, false, counts);
}
PMeshData PMeshTool::CombineAsSub(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms, bool uv2,
                                  const Array<Vector4>& st) {
  Counts counts;
  return Combined(meshes, transforms, uv2, st, true, counts);
}

// Regroups the parts of one mesh; its vertices stay as they are. Each list in `index` names the
// old parts that make up one new part: {{0, 2}, {1}} gives two parts, the first with the triangles
// of 0 and then those of 2. An old part may be named twice, and one that isn't named loses its
// triangles. A number outside the part array throws.
PMeshData PMeshTool::CombineSubmesh(const PMeshData& source, bool, const Array<Array<int32_t>>& index) {
  Array<Array<SubMesh>> groups(index.Length());
  for (size_t i = 0; i < groups.Length(); ++i) {
    groups.Set(i, Array<SubMesh>(index[i].Length()));
    std::ranges::transform(
        index[i], groups[i].begin(), [&](int32_t part) { return Part(source.subMeshes, part, 1).front(); });
  }
  PMeshData data = source;
  Array<SubMesh> parts;
  data.triangles = CombineSubmeshTriangles(source.triangles, groups, parts);
  data.SetSubMeshCount(static_cast<int32_t>(parts.Length()));
  data.subMeshes = parts;
  return data;
}

SkinnedMeshInfo PMeshTool::SkinnedCombine(const Array<PMeshData>& meshes, const Array<Matrix4x4>& transforms,
                                          const Array<Matrix4x4>& boneTransforms,
                                          const Array<int32_t>& bonesCountPerMesh, bool uv2, const Array<Vector4>& st) {
  Counts counts;
  const PMeshData data = Combined(meshes, transforms, uv2, st, false, counts);
  // Without meshes there are no vertices and no counts, so the step for bones is left out and the
  // result is empty.
  return data.vertices ? Skinned(data, meshes, counts, boneTransforms, bonesCountPerMesh) : SkinnedMeshInfo();
}

SkinnedMeshInfo PMeshTool::SkinnedCombineAsSub(const Array<SkinnedMeshInfo>& meshInfoes,
                                               const Array<Matrix4x4>& transforms, bool uv2, const Array<Vector4>& st) {
  if (!meshInfoes) return {};
  const Array<PMeshData> meshes = SkinnedMeshInfo::GetMeshArray(meshInfoes);
  Counts counts;
  const PMeshData data = Combined(meshes, transforms, uv2, st, true, counts);
  if (!data.vertices) return {};
  Bones bones;
  Array<int32_t> bonesCountPerMesh;
  // The bones are joined before `Skinned` runs, because it needs the number of bones of each mesh
  // to shift the indices in the weights.
  const Array<Matrix4x4> bindPoses =
      CombineBonesTransforms(BindPoses(meshes), SkinnedMeshInfo::GetBonesArray(meshInfoes), bones, bonesCountPerMesh);
  SkinnedMeshInfo info = Skinned(data, meshes, counts, bindPoses, bonesCountPerMesh);
  info.bones = bones;
  return info;
}

Array<Vector3> PMeshTool::CombineVertics(const Array<PMeshData>& meshs, Array<int32_t>& vertexCounts,
                                         const Array<Matrix4x4>& transforms) {
  return Join(meshs, &PMeshData::vertices, vertexCounts, transforms,
              [](const Matrix4x4& matrix, bool isMoved, const Vector3& position) {
                return isMoved ? matrix.TransformPoint(position) : position;
              });
}
Array<Vector3> PMeshTool::CombineNormals(const Array<PMeshData>& meshes, Array<int32_t>& normalCountPerMesh,
                                         const Array<Matrix4x4>& transforms) {
  // Normals are directions, so they go through `TransformVector` and not through `TransformPoint`
  // as positions do. The flag isn't needed: for a mesh that isn't moved, the matrix is the
  // identity.
  return Join(meshes, &PMeshData::normals, normalCountPerMesh, transforms,
              [](const Matrix4x4& matrix, bool, const Vector3& normal) { return matrix.TransformVector(normal); });
}
Array<Vector4> PMeshTool::CombineTangents(const Array<PMeshData>& meshes, Array<int32_t>& tangentCountPerMesh,
                                          const Array<Matrix4x4>& transforms) {
  return Join(meshes, &PMeshData::tangents, tangentCountPerMesh, transforms,
              [](const Matrix4x4& matrix, bool, const Vector4& tangent) {
                const Vector3 turned = matrix.TransformVector(tangent.XYZ());
                return Vector4{turned.x, turned.y, turned.z, 0};
              });
}

Array<Vector2> PMeshTool::CombineUV(const Array<PMeshData>& meshes, const Array<int32_t>& vertexCounts, int32_t index,
                                    const Array<Vector4>& lightmapST) {
  constexpr int32_t kChannels = 8;
  if (index >= kChannels) return nullptr;
  Array<Vector2> joined(Sum(vertexCounts));
  Vector2* next = joined.Data();
  for (size_t i = 0; i < meshes.Length(); ++i) {
    const Array<Vector2>& uv = meshes[i].GetUV(index);
    const auto count = static_cast<size_t>(vertexCounts[i]);
    // A mesh may have fewer UVs than vertices, or none, but more would run into the room of the
    // next mesh.
    if (uv.Length() > count) throw IndexOutOfRangeException();
    const Vector4 st = lightmapST ? lightmapST[i] : ST();
    // x and y scale, z and w shift. With (0.5, 0.5, 0.5, 0), the place (1, 1) goes to (1, 0.5), so
    // each mesh can have its own piece of a shared lightmap. When `lightmapST` is given, it needs
    // an entry for each mesh.
    std::ranges::transform(
        uv, next, [&](const Vector2& place) { return Vector2{place.x * st.x + st.z, place.y * st.y + st.w}; });
    // Goes on by the vertex count and not by the number of UVs, so that the UVs of the next mesh
    // still line up with its vertices when this one has too few.
    next += count;
  }
  return joined;
}

Array<int32_t> PMeshTool::CombineTriangles(const Array<PMeshData>& meshes, const Array<int32_t>& vertexCounts,
                                           Array<Array<SubMesh>>& subTriangles) {
  subTriangles = Array<Array<SubMesh>>(meshes.Length());
  size_t count = 0;
  for (size_t i = 0; i < meshes.Length(); ++i) {
    const PMeshData& mesh = meshes[i];
    // Copies the parts, so that changes to them don't reach the source mesh. `SubMeshCount` and
    // `subMeshes` can be set apart from each other; `Part` throws when the array is shorter than
    // the count.
    subTriangles.Set(i, mesh.SubMeshCount() > 0 ? Array<SubMesh>(Part(mesh.subMeshes, 0, mesh.SubMeshCount()))
                                                : Array<SubMesh>(size_t{0}));
    count += mesh.triangles.Length();
  }
  Array<int32_t> joined(count);
  int32_t* next = joined.Data();
  uint32_t firstVertex = 0;  // wraps, like the sum below, for indices that lead nowhere anyway
  for (size_t i = 0; i < meshes.Length(); ++i) {
    const Array<int32_t>& indices = meshes[i].triangles;
    // Only whole triangles are taken: of 7 indices, 6. Each is shifted by the vertices of the
    // meshes before: after a mesh with 4 vertices, index 2 of the next one becomes 6.
    next = std::transform(indices.begin(), indices.begin() + indices.Length() / 3 * 3, next, [&](int32_t index) {
      return static_cast<int32_t>(static_cast<uint32_t>(index) + firstVertex);
    });
    firstVertex += static_cast<uint32_t>(vertexCounts[i]);
  }
  return joined;
}

// Merges the parts with the same number across all meshes, so that they can share a material. The
// first mesh decides how many parts there are, and the others need at least as many. With parts of
// 6 and 3 indices in one mesh and 3 and 9 in another, the new parts have 9 and 12.
Array<int32_t> PMeshTool::CombineSameSubMeshTriangles(
    const Array<int32_t>& source, const Array<Array<SubMesh>>& sourceSubMeshs, Array<SubMesh>& subMeshs) {
  subMeshs = Array<SubMesh>(sourceSubMeshs.Length() > 0 ? sourceSubMeshs[0].Length() : 0);
  std::vector<int32_t> indices;
  for (size_t i = 0; i < subMeshs.Length(); ++i) {
    subMeshs[i].indexStart = static_cast<int32_t>(indices.size());
    int64_t base = 0;
    for (const Array<SubMesh>& parts : sourceSubMeshs) {
      Append(indices, Part(source, base + parts[i].indexStart, parts[i].indexCount), subMeshs[i]);
      // `indexStart` counts from the first index of its own mesh, while `source` holds all meshes
      // in a row. `base` is where the mesh begins there: 9 for the second one after parts of 6 and
      // 3. So all parts are added, not only the one with number `i`.
      for (const SubMesh& part : parts) base += part.indexCount;
    }
  }
  return ToArray(indices);
}

Array<int32_t> PMeshTool::CombineSubmeshTriangles(
    const Array<int32_t>& source, const Array<Array<SubMesh>>& sourceSubMeshs, Array<SubMesh>& subMeshs) {
  subMeshs = Array<SubMesh>(sourceSubMeshs.Length());
  std::vector<int32_t> indices;
  for (size_t i = 0; i < subMeshs.Length(); ++i) {
    subMeshs[i].indexStart = static_cast<int32_t>(indices.size());
    // All groups come from one mesh, so `indexStart` fits `source` as it is and needs no base.
    for (const SubMesh& part : sourceSubMeshs[i])
      Append(indices, Part(source, part.indexStart, part.indexCount), subMeshs[i]);
  }
  return ToArray(indices);
}

// Puts bones and bind poses into two lists in the same order, so that one index fits both. Bones
// aren't compared: one that two meshes share is listed twice, each time with the bind pose of its
// mesh.
Array<Matrix4x4> PMeshTool::CombineBonesTransforms(const Array<Array<Matrix4x4>>& bindPoses, const Array<Bones>& bones,
                                                   Bones& newBones, Array<int32_t>& countPerMesh) {
  std::vector<Matrix4x4> poses;
  std::vector<Ref<Transform>> joined;
  countPerMesh = Array<int32_t>(bindPoses.Length());
  for (size_t i = 0; i < bindPoses.Length(); ++i) {
    countPerMesh[i] = static_cast<int32_t>(bindPoses[i].Length());
    // The bind poses decide how many bones count. Further bones of the mesh are left out, and too
    // few of them throw.
    const auto own = Part(bones[i], 0, countPerMesh[i]);
    joined.insert(joined.end(), own.begin(), own.end());
    poses.insert(poses.end(), bindPoses[i].begin(), bindPoses[i].end());
  }
  newBones = ToArray(joined);
  return ToArray(poses);
}

void PMeshTool::CombineBoneWeights(const Array<PMeshData>& meshes, const Array<int32_t>& bonesCountPerMesh,
                                   Bytes& bonePerVertex, Array<BoneWeight>& boneWeights) {
  std::vector<uint8_t> counts;
  std::vector<BoneWeight> weights;
  uint32_t firstBone = 0;
  for (size_t i = 0; i < meshes.Length(); ++i) {
    const PMeshData& mesh = meshes[i];
    // Every mesh must have bone data. Without it, the counts of the later meshes would belong to
    // the wrong vertices.
    if (!mesh.newBonePerVertex || !mesh.newBoneWeights) throw NullReferenceException();
    counts.insert(counts.end(), mesh.newBonePerVertex.begin(), mesh.newBonePerVertex.end());
    // After a mesh with 3 bones, bone 0 of the next one becomes 3. The number of weights for each
    // vertex needs no such shift, so it was just appended. The sum is unsigned because there it
    // may wrap, while a signed overflow is undefined.
    for (const auto& [bone, weight] : mesh.newBoneWeights)
      weights.push_back({static_cast<int32_t>(static_cast<uint32_t>(bone) + firstBone), weight});
    firstBone += static_cast<uint32_t>(bonesCountPerMesh[i]);
  }
  bonePerVertex = ToArray(counts);
  boneWeights = ToArray(weights);
}

// Each shape of each mesh stays a shape of its own, but its arrays grow to the size of the joined
// mesh. With meshes of 4 and 3 vertices, a shape of the second gets arrays of 7, with its own
// changes at 4 to 6. Weights and the number of frames are taken over as they are. A mesh whose
// `blendShapeInfoes` is null throws; one without shapes needs an empty array.
Array<BlendShapeInfo> PMeshTool::CombineBlendShapeInfo(
    const Array<PMeshData>& meshes, const Array<int32_t>& vertexCountPerMesh, const Array<int32_t>& normalCountPerMesh,
    const Array<int32_t>& tangentCountPerMesh) {
  using Deltas = Array<Array<Vector3>>;
  struct Attribute {
    Deltas BlendShapeInfo::* deltas;
    const Array<int32_t>& counts;
    size_t sum, offset;
  };
  Attribute attributes[] = {
      {&BlendShapeInfo::deltaVertices, vertexCountPerMesh, Sum(vertexCountPerMesh), 0},
      {&BlendShapeInfo::deltaNormals, normalCountPerMesh, Sum(normalCountPerMesh), 0},
      {&BlendShapeInfo::deltaTangents, tangentCountPerMesh, Sum(tangentCountPerMesh), 0},
  };
  std::vector<BlendShapeInfo> shapes;
  for (size_t i = 0; i < meshes.Length(); ++i) {
    if (!meshes[i].blendShapeInfoes) throw NullReferenceException();
    for (const BlendShapeInfo& source : meshes[i].blendShapeInfoes) {
      BlendShapeInfo& shape = shapes.emplace_back(source);
      for (const auto& [deltas, counts, sum, offset] : attributes) {
        const Deltas& old = source.*deltas;
        // The new shape still shares its arrays with the source, so it gets new ones before
        // anything is written. `old` refers to the source and stays readable.
        Deltas& wide = shape.*deltas = Deltas(old.Length());
        if (sum == 0) continue;  // no mesh has this attribute, so there is nothing to bend
        for (size_t frame = 0; frame < wide.Length(); ++frame) {
          if (old[frame].Length() > static_cast<size_t>(counts[i])) throw IndexOutOfRangeException();
          wide.Set(frame, Array<Vector3>(sum));
          std::ranges::copy(old[frame], wide[frame].begin() + offset);
        }
      }
    }
    // Moves on only after all shapes of the mesh, as they all start at the same vertex.
    for (Attribute& attribute : attributes) attribute.offset += static_cast<size_t>(attribute.counts[i]);
  }
  return ToArray(shapes);
}

Array<Array<Matrix4x4>> PMeshTool::BindPoses(const Array<PMeshData>& meshes) {
  Array<Array<Matrix4x4>> poses(meshes.Length());
  for (size_t i = 0; i < meshes.Length(); ++i) poses.Set(i, meshes[i].bindposes);
  return poses;
}

Array<Vector2> PMeshTool::GetUV(const std::shared_ptr<Mesh>& mesh, int32_t index) {
  return index >= 0 && index < 8 ? mesh->GetUv(index) : nullptr;
}

Array<uint16_t> PMeshTool::Transfer(const Array<int32_t>& indices) {
  Array<uint16_t> narrow(indices.Length());
  // A plain cast would wrap 65536 to 0 and so lead to some other vertex. Clamping sends 70000 to
  // 65535 and -1 to 0.
  std::ranges::transform(
      indices, narrow.begin(), [](int32_t index) { return static_cast<uint16_t>(std::clamp(index, 0, 0xffff)); });
  return narrow;
}
Array<uint16_t> PMeshTool::Transfer(const Array<uint32_t>& indices) {
  Array<uint16_t> narrow(indices.Length());
  std::ranges::transform(
      indices, narrow.begin(), [](uint32_t index) { return static_cast<uint16_t>(std::min(index, 0xffffu)); });
  return narrow;
}

Array<BlendShapeInfo> PMeshTool::GetBlendShapeInfo(const std::shared_ptr<Mesh>& mesh, const Matrix4x4& transform) {
  const auto vertexCount = static_cast<size_t>(mesh->VertexCount());
  std::vector<BlendShapeInfo> shapes;
  for (int32_t number = 0; number < mesh->BlendShapeCount(); ++number) {
    BlendShapeInfo& shape = shapes.emplace_back();
    shape.count = mesh->BlendShapeFrames(number);
    const auto frames = static_cast<size_t>(shape.count);
    shape.weight = Array<float>(frames);
    for (auto* deltas : {&shape.deltaVertices, &shape.deltaNormals, &shape.deltaTangents}) {
      *deltas = Array<Array<Vector3>>(frames);
      for (size_t frame = 0; frame < frames; ++frame) deltas->Set(frame, Array<Vector3>(vertexCount));
    }
    for (size_t frame = 0; frame < frames; ++frame) {
      shape.weight[frame] = mesh->BlendShapeWeight(number, static_cast<int32_t>(frame));
      // These copies share their storage with `shape`. What `ReadBlendShape` writes and the loop
      // below turns therefore ends up in the shape itself.
      const Array<Vector3> all[] = {shape.deltaVertices[frame], shape.deltaNormals[frame], shape.deltaTangents[frame]};
      mesh->ReadBlendShape(number, static_cast<int32_t>(frame), all[0], all[1], all[2]);
      for (const Array<Vector3>& deltas : all) {
        // The changes are offsets and not places, so the shift in `transform` must not be added to
        // them.
        for (Vector3& delta : deltas) delta = transform.TransformVector(delta);
      }
    }
  }
  return ToArray(shapes);
}

void PMeshTool::SetBlendShapeInfo(const std::shared_ptr<Mesh>& mesh, const Array<BlendShapeInfo>& infoes) {
  const Text name = mesh->Name();
  for (size_t i = 0; i < infoes.Length(); ++i) {
    const BlendShapeInfo& shape = infoes[i];
    for (int32_t j = 0; j < shape.count; ++j) {
      const auto frame = static_cast<size_t>(j);
      // All frames of a shape have the same name, made of the mesh's name and the shape's number:
      // for a mesh called "Fox", the first shape is "Fox0" and the second "Fox1". The number keeps
      // the shapes apart, as `BlendShapeInfo` stores no name.
      mesh->AddBlendShapeFrame(fmt::format("{}{}", name.View(), i), shape.weight[frame], shape.deltaVertices[frame],
                               shape.deltaNormals[frame], shape.deltaTangents[frame]);
    }
  }
}

}  // namespace Lumora::GamePlay
