#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>

/// Rows of bits that lie in words.
namespace Engine::Hot::Bits {

constexpr size_t WordsFor(size_t bits) { return (bits + 63) / 64; }

inline bool Get(const uint64_t* words, size_t index) { return words[index / 64] >> index % 64 & 1; }
inline void Set(uint64_t* words, size_t index) { words[index / 64] |= uint64_t{1} << index % 64; }

/// The first in [from, end) that has this value, or `end`.
inline size_t Find(const uint64_t* words, size_t from, size_t end, bool value) {
  for (; from < end; from = (from | 63) + 1) {
    const uint64_t found = (value ? words[from / 64] : ~words[from / 64]) >> from % 64;
    if (found) return std::min(end, from + std::countr_zero(found));
  }
  return end;
}

inline void Fill(uint64_t* words, size_t from, size_t end, bool value) {
  for (; from < end; from = (from | 63) + 1) {
    const uint64_t mask = ~uint64_t{0} >> (64 - std::min<size_t>(64, end - from)) << from % 64;
    words[from / 64] = value ? words[from / 64] | mask : words[from / 64] & ~mask;
  }
}

}  // namespace Engine::Hot::Bits
