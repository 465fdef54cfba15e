#pragma once

#include <bit>
#include <cstdint>
#include <cstring>

namespace Engine {

/// Sixteen signed bytes that are compared at once, on every processor.
///
///     const ByteBlock bytes = LoadBlock(at);
///     if (const uint32_t quotes = MatchesIn(bytes == '"')) return at + std::countr_zero(quotes);
using ByteBlock = signed char __attribute__((vector_size(16)));

inline ByteBlock LoadBlock(const void* at) {
  ByteBlock bytes;
  std::memcpy(&bytes, at, sizeof bytes);
  return bytes;
}

/// Where a comparison holds: one bit for each byte, the lowest for the first.
inline uint32_t MatchesIn(ByteBlock comparison) {
  using Bits = bool __attribute__((ext_vector_type(16)));
  return std::bit_cast<uint16_t>(__builtin_convertvector(comparison, Bits));
}

}  // namespace Engine
