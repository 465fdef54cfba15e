/*
 * Sorts a device buffer of weight and index pairs by recording a bitonic sorting network into one
 * command buffer. The buffer, its length and the direction are set once, while the stage and reach
 * values change between dispatches. The recorded sequence is handed over at the end with a single
 * Run.
 */
#include "host/render/math/bitonic_sort.h"

#include <bit>

namespace Vesko {

void BitonicSort::Sort(const GpuBufferPtr& weightIndices, const std::shared_ptr<Engine::ComputeShader>& bitonicShader,
                       bool increasing) {
  static constexpr std::string_view kKernel = "Bitonic";
  auto id = [](std::string_view name) { return Engine::Shader::PropertyId(name); };
  if (!weightIndices || !weightIndices->IsValid()) throw Engine::ArgumentException(nullptr, "weightIndices");
  const int32_t count = weightIndices->Count();
  // Lengths of 0 and 1 leave here too, before the shader is looked at.
  if (count < 2 || !std::has_single_bit(static_cast<uint32_t>(count))) return;
  if (!bitonicShader || !bitonicShader->HasKernel(kKernel)) throw Engine::ArgumentException(nullptr, "bitonicShader");

  const int32_t kernel = bitonicShader->FindKernel(kKernel), groups = count / 64 + 1;
  const int32_t stages = std::countr_zero(static_cast<uint32_t>(count));
  Engine::CommandBuffer commands;
  auto set = [&](std::string_view name, int32_t value) { commands.SetComputeInts(bitonicShader, id(name), {value}); };
  commands.SetComputeBuffer(bitonicShader, kernel, id("_WeightIndices"), weightIndices);
  set("_ArrayLength", count);
  set("_FinalIncreasing", increasing ? 1 : 0);
  for (int32_t stage = 0; stage < stages; ++stage) {
    // Each stage merges blocks of twice the length, and the last one all of them in the wanted order.
    set("_IsFinal", stage + 1 == stages ? 1 : 0);
    if (stage + 1 < stages) set("_Batch", stage);
    // The reach falls to 0 within each stage, so 8 pairs take 1, 2 and 3 dispatches, 6 in all.
    for (int32_t reach = stage; reach >= 0; --reach) {
      set("_BatchOffset", reach);
      commands.Dispatch(bitonicShader, kernel, groups, 1, 1);
    }
  }
  commands.Run();
}

}  // namespace Vesko
