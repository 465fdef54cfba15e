#pragma once

#include <algorithm>
#include <bit>

#include "engine/gpu/compute_shader.h"
#include "host/render/foundation/native_utils.h"

namespace Vesko {

/// Sorts pairs by their weight on the device.
struct BitonicSort {
  struct WeightIndex {
    float weight;
    int32_t index;
  };

  /// The shader needs a kernel named "Bitonic". Throws `ArgumentException` without one, and without a valid buffer. A
  /// buffer whose length is no power of two stays as it is.
  static void Sort(const GpuBufferPtr& weightIndices, const std::shared_ptr<Engine::ComputeShader>& bitonicShader,
                   bool increasing);
  /// The same here, which moves an item of `datas` with each pair. Both have the same length, which is a power of two.
  template <class T>
  static void Sort(std::span<WeightIndex> weightIndices, std::span<T> datas, bool increasing) {
    if (datas.size() != weightIndices.size()) throw Engine::ArgumentException(nullptr, "datas");
    if (!std::has_single_bit(weightIndices.size())) return;
    std::vector<size_t> order(weightIndices.size());
    for (size_t i = 0; i < order.size(); ++i) order[i] = i;
    std::ranges::stable_sort(order, [&](size_t a, size_t b) {
      return increasing ? weightIndices[a].weight < weightIndices[b].weight
                        : weightIndices[a].weight > weightIndices[b].weight;
    });
    const std::vector<WeightIndex> pairs(weightIndices.begin(), weightIndices.end());
    const std::vector<T> items(datas.begin(), datas.end());
    for (size_t i = 0; i < order.size(); ++i) {
      weightIndices[i] = pairs[order[i]];
      datas[i] = items[order[i]];
    }
  }
};

}  // namespace Vesko
