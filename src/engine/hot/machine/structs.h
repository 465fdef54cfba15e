#pragma once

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

}  // namespace Engine::Hot::Threaded
