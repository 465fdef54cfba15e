#pragma once

#include <algorithm>
#include <atomic>
#include <optional>

#include "engine/core/array.h"
#include "engine/gpu/mesh.h"

namespace Engine {

/// What a mesh consists of, for the files that implement `Mesh`.
struct Mesh::Data {
  static constexpr size_t kMostVertices = 1 << 24;
  static constexpr int32_t kChannels = 8;

  struct Frame {
    float weight;
    std::vector<Vector3> positions, normals, tangents;
  };
  struct Shape {
    Text name;
    std::vector<Frame> frames;
  };

  std::vector<Vector3> positions;
  std::vector<Vector3> normals;
  std::vector<Vector4> tangents;
  std::vector<Color> colors;
  std::array<std::vector<Vector4>, kChannels> uv;
  std::vector<uint32_t> indices;  // `ChangeIndices` gives them to whoever writes
  std::vector<SubMesh> parts{1};
  Engine::Bounds bounds;

  std::vector<VertexLayout> layout;
  bool hasWideIndices = true;

  std::vector<Matrix4x4> bindPoses;
  std::vector<uint8_t> boneCounts;
  std::vector<BoneWeight> boneWeights;
  std::vector<Shape> shapes;
  std::vector<BonePart> partsByBone;  // empty until somebody asks

  bool isDynamic = false;
  bool isReadable = true;
  // What the device doesn't know yet:
  bool isChanged = true;
  bool hasNewIndices = true;
  std::optional<size_t> indexEnd;

  /// Two meshes with the same number have the same triangles.
  uint64_t triangles = 0;
  struct Taken {
    uint64_t triangles;
    bool areTurned;
    friend bool operator==(const Taken&, const Taken&) = default;
  };
  std::optional<Taken> taken;  // of a posed mesh: from where its triangles are

  /// Every change of what `partsByBone` is made of begins here.
  Data& Change() {
    partsByBone.clear();
    return *this;
  }
  std::vector<uint32_t>& ChangeIndices() {
    hasNewIndices = true;
    indexEnd.reset();
    ChangeTriangles();
    return indices;
  }
  void ChangeTriangles() {
    static std::atomic<uint64_t> last = 0;
    triangles = ++last;
    taken.reset();
  }
  /// One more than the highest index.
  size_t IndexEnd() {
    if (!indexEnd) indexEnd = indices.empty() ? 0 : size_t{std::ranges::max(indices)} + 1;
    return *indexEnd;
  }

  const Shape& ShapeAt(int32_t shape) const { return shapes[Checked(shape, shapes.size(), "shape")]; }
  static size_t Checked(int32_t index, size_t count, const char* name) {
    if (index < 0 || static_cast<size_t>(index) >= count) throw ArgumentOutOfRangeException(name);
    return static_cast<size_t>(index);
  }

  // For poses:
  void TakeTriangles(const Data& from, bool turned);
  Engine::Bounds ReachOf(size_t vertex) const;

  // For raw memory:
  float* PlaceOf(VertexAttribute attribute, size_t vertex);
};

}  // namespace Engine
