#include "engine/core/clock.h"

#include <chrono>

namespace Engine {
namespace {

std::chrono::steady_clock::time_point StartOfProgram() {
  static const auto start = std::chrono::steady_clock::now();
  return start;
}

// Other files' initialisers may ask for the time before this one runs, so they go by the function.
[[maybe_unused]] const auto kStartedWithProgram = StartOfProgram();

}  // namespace

double Clock::Seconds() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - StartOfProgram()).count();
}

}  // namespace Engine
