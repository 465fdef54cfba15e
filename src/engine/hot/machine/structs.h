#pragma once

#include <cstring>
#include <vector>

#include "engine/hot/types/class.h"

namespace Engine::Hot::Threaded {

/// The widths, 4 or 8, in which a small struct is best moved: a load that spans two recent stores would wait for both
/// to reach the cache. Empty for a large one, and for one of an odd size.
std::vector<uint8_t> PiecesOf(Class& type);

/// Names such a row of widths in the shapes of instructions; 0 stands for any number of bytes.
constexpr uint64_t PatternOf(std::span<const uint8_t> pieces) {
  uint64_t pattern = 0;
  for (uint8_t width : pieces) pattern = pattern << 2 | width / 4;
  return pattern;
}

/// For one whose size is only known at run time, with no load wider than the stores before it may have been.
inline void CopyStruct(void* to, const void* from, size_t size) {
  constexpr size_t kLargest = 64;
  using Piece [[gnu::may_alias, gnu::aligned(1)]] = volatile uint32_t;
  if (size > kLargest || size % sizeof(uint32_t)) {
    std::memcpy(to, from, size);
    return;
  }
  for (size_t i = 0; i < size / sizeof(uint32_t); ++i) static_cast<Piece*>(to)[i] = static_cast<const Piece*>(from)[i];
}

}  // namespace Engine::Hot::Threaded
