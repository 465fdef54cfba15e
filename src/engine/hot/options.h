#pragma once

#include "engine/core/delegate.h"

namespace Engine::Hot {

struct Options {
  static constexpr int kCompileAtLoad = 2;
  int jitFlags = 0;  ///< Other bits mean nothing.

  size_t heapLimit = size_t{1} << 30;
  /// For tests: the heap takes a step after every allocation, and begins a new cycle after each. So an object that
  /// isn't held safely is soon freed, and the mistake shows.
  bool stressesHeap = false;
  /// Hot code may hand the host delegates of every signature, registered or not.
  bool allowsAllDelegates = false;
  /// There is no frame loop. So awaits don't come back to the main thread, which takes the engine's turns whenever hot
  /// code waits or sleeps there; and an exception that nobody is left to catch goes to `errorOutput` and ends the
  /// domain with exit code 1.
  bool isConsoleProgram = false;

  /// Take what hot code writes to its console and to the error stream of that, in any pieces. Without them whole lines
  /// go to the engine's console.
  Action<std::string_view> output;
  Action<std::string_view> errorOutput;
  /// The next line of its input without the line's end; absent after the last.
  Delegate<Text()> input;
};

}  // namespace Engine::Hot
