#pragma once

#include "engine/jobs/jobs.h"
#include "engine/jobs/native_array.h"

namespace App::Main::TinyModule::Peel {

namespace STATIC_CLASS JobSystemHelper {
/// The size of batches with which each processor gets about one of them.
int32_t GetAutoInternalLoopCount(int32_t length);
}  // namespace JobSystemHelper

namespace Internal {

/// Calls `job` with each index below `count`, on all processors, and returns when all is done. `worthJobs` is how many
/// calls take longer than it takes to wake the others; fewer than that are done at once.
template <class F>
void RunEach(int32_t count, int32_t worthJobs, F job) {
  if (count < worthJobs) {
    for (int32_t i = 0; i < count; ++i) job(i);
    return;
  }
  Engine::Jobs::ScheduleEach(count, JobSystemHelper::GetAutoInternalLoopCount(count), std::move(job)).Complete();
}
constexpr int32_t kQuickCalls = 8192;  // `worthJobs` of a few sums

struct NativeArrayExtension {
  /// Replaces an array that is shorter than `length` by one of that length, and tells whether it did. The old items are
  /// kept unless `ignore` is set.
  template <class T>
  static bool Expand(Engine::NativeArray<T>& array, int32_t length, Engine::Allocator allocator,
                     Engine::NativeContents options, bool ignore = false) {
    if (array.IsCreated() && array.Length() >= length) return false;
    Engine::NativeArray<T> grown(length, allocator, options);
    if (!ignore) grown.CopyFrom(array.Span());
    array.Dispose();
    array = std::move(grown);
    return true;
  }

  template <class T>
  static void Release(Engine::NativeArray<T>& array) {
    array.Dispose();
  }

  /// Copies the memory of the first `count` items into the array from `index` on, and returns how many of the array's
  /// own items that makes.
  template <class T, class D>
  static int32_t CopyFrom(const Engine::NativeArray<T>& array, std::span<const D> datas, int32_t index, int32_t count) {
    if (count == 0) return 0;
    if (index < 0 || count < 0 || static_cast<size_t>(count) > datas.size()) throw Engine::IndexOutOfRangeException();
    const size_t written = static_cast<size_t>(count) * sizeof(D) / sizeof(T);
    if (static_cast<size_t>(index) + written > array.Span().size()) throw Engine::IndexOutOfRangeException();
    std::memcpy(static_cast<void*>(array.Data() + index), datas.data(), written * sizeof(T));
    return static_cast<int32_t>(written);
  }
};

struct PointerHelper {
  template <class T>
  static void SwapElement(T* pointer, int32_t index0, int32_t index1) {
    std::swap(pointer[index0], pointer[index1]);
  }
};

}  // namespace Internal
}  // namespace App::Main::TinyModule::Peel
