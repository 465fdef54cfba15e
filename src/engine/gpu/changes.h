#pragma once

#include <atomic>
#include <cstdint>

/// Counts whatever is drawn or changes what is drawn. So one can tell whether the last picture is still the right one.
/// Any thread may call these.
namespace Engine::Gpu {

inline std::atomic<uint64_t> changeCount{0};

inline void MarkChanged() { changeCount.fetch_add(1, std::memory_order_relaxed); }
inline uint64_t ChangeCount() { return changeCount.load(std::memory_order_relaxed); }

}  // namespace Engine::Gpu
