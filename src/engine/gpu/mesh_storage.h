#pragma once

#include <optional>

#include "engine/core/held_memory.h"
#include "engine/gpu/device.h"
#include "engine/gpu/mesh.h"

namespace Engine::Gpu {

/// A mesh where the device reads it: its attributes one behind another in one buffer, and the indices.
class MeshStorage {
 public:
  struct Attribute {
    GLuint location;
    GLint parts;
    std::span<const float> values;  // of all vertices
  };
  MeshStorage() = default;
  MeshStorage(const MeshStorage&) = delete;
  ~MeshStorage();

  /// Without `indices`, those of the last time stay.
  void Fill(std::span<const Attribute> attributes, std::optional<std::span<const uint32_t>> indices, bool isDynamic);
  void Draw(const SubMesh& part, int32_t instances = 1) const;

 private:
  struct Run {  // of one attribute's values
    GLintptr offset;
    GLsizei stride;
  };
  void BeginAt(int32_t vertex) const;

  std::vector<Run> _runs;
  mutable int32_t _firstVertex = 0;
  int32_t _indexCount = 0;
  GLuint _array = 0;
  GLuint _buffers[2] = {0, 0};
  HeldMemory _memory;
};

}  // namespace Engine::Gpu
