#pragma once

#include "engine/hot/machine/cpu.h"

namespace Engine::Hot::Threaded {

/// Looks for who catches an exception at `Thread::at`, among the frames above `boundary`, and runs their filters. Gives
/// the instruction to go on with: of the first finally block on the way, or of the catch block. When there is neither,
/// that is null, and the exception is the thread's.
Position Dispatch(Thread& thread, Object& exception, std::byte* boundary);

/// The part of the hot stack above its usual ceiling: for the finally blocks after an overflow, and for the largest frame.
constexpr size_t kOverflowReserve = 256 * 1024;
constexpr size_t kFrameReserve = 2 * (size_t{std::numeric_limits<Slot>::max()} + 1);
inline std::byte* UsualCeiling(const Thread& thread) { return thread.limit - kFrameReserve - kOverflowReserve; }

}  // namespace Engine::Hot::Threaded
