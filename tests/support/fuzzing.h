#pragma once

#include <cstdio>
#include <cstdlib>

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

}  // namespace Engine
