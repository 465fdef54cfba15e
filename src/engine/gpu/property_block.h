#pragma once

#include <unordered_map>

#include "engine/core/array.h"
#include "engine/gpu/gpu_buffer.h"
#include "engine/gpu/texture.h"
#include "engine/math/matrix.h"

namespace Engine::Gpu {

/// Values for shaders by property id, as materials, the globals and single draws have them. Plain values are kept as the
/// raw lanes of four floats that a shader reads, so that integers packed into a vector survive.
class PropertyBlock {
 public:
  struct BufferRange {
    std::weak_ptr<GpuBuffer> buffer;
    int32_t offset = 0;
    int32_t size = 0;  // 0: to the end
  };

  void SetRaw(int32_t id, std::span<const float> values) { _values[id].assign(values.begin(), values.end()); }
  void SetTexture(int32_t id, std::shared_ptr<Texture> texture) { _textures[id] = std::move(texture); }
  void SetBuffer(int32_t id, BufferRange range) { _buffers[id] = std::move(range); }

  const std::vector<float>* FindRaw(int32_t id) const { return Find(_values, id); }
  const std::shared_ptr<Texture>* FindTexture(int32_t id) const { return Find(_textures, id); }
  const BufferRange* FindBuffer(int32_t id) const { return Find(_buffers, id); }
  void Remove(int32_t id);

 private:
  template <class Map>
  static const typename Map::mapped_type* Find(const Map& map, int32_t id) {
    auto found = map.find(id);
    return found == map.end() ? nullptr : &found->second;
  }

  std::unordered_map<int32_t, std::vector<float>> _values;
  std::unordered_map<int32_t, std::shared_ptr<Texture>> _textures;
  std::unordered_map<int32_t, BufferRange> _buffers;
};

}  // namespace Engine::Gpu
