#pragma once

#include <cstdio>
#include <cstdlib>
#include <span>

#include "engine/core/array.h"
#include "engine/core/exception.h"

/// What the fuzzers in `fuzz/` share.
namespace Engine {

/// Ends the fuzzer, which then keeps its input, when something is false that must hold for any input.
inline void Require(bool holds, const char* what) {
  if (holds) return;
  std::fprintf(stderr, "ERROR: %s\n", what);
  std::abort();
}

/// Calls `action`, which may refuse bad input with an error of ours. Anything else that goes wrong ends the fuzzer.
template <class F>
void Try(F action) {
  try {
    action();
  } catch (const Exception&) {
  }
}

/// A copy of a file in which some bytes are others. `changes` come in fours: a place and what stands there.
inline Bytes Damage(const Bytes& file, std::span<const uint8_t> changes) {
  Bytes damaged(file.Length());
  std::copy_n(file.Data(), file.Length(), damaged.Data());
  for (; changes.size() >= 4; changes = changes.subspan(4)) {
    const auto place = static_cast<size_t>(changes[0] | changes[1] << 8 | changes[2] << 16);
    damaged.Data()[place % file.Length()] = changes[3];
  }
  return damaged;
}

}  // namespace Engine
