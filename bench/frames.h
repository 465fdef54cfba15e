#pragma once

#include <fstream>

#include "engine/core/clock.h"
#include "engine/scene/frame.h"
#include "engine/tasks/main_thread.h"

namespace Engine {

using namespace std::chrono_literals;
using std::chrono::steady_clock;

inline constexpr auto kFrame = 1'000'000us / 60;

/// The app's main thread, with a watch on everything that it does.
class Frames {
 public:
  /// Calls `start`, and runs frames until `isDone`.
  void Run(const auto& start, const auto& isDone) {
    Watch(start);
    for (auto next = steady_clock::now() + kFrame; !isDone();) {
      // In slices, or the rest of the last frame would be measured too.
      const double longestPost = MainThread::Idle(std::min(next, steady_clock::now() + 2ms));
      _longestStall = std::max(_longestStall, longestPost * 1000);
      if (steady_clock::now() < next) continue;
      Watch([] { Frame::Step(1 / 60.f); });
      next += kFrame;
    }
  }
  double LongestStallMs() const { return _longestStall; }

 private:
  void Watch(const auto& work) {
    const double start = Clock::Milliseconds();
    work();
    _longestStall = std::max(_longestStall, Clock::Milliseconds() - start);
  }

  double _longestStall = 0;
};

/// How far the resident memory has ever been above what it was when this was made.
class ExtraMemory {
 public:
  ExtraMemory() {
    std::ofstream("/proc/self/clear_refs") << "5";  // forgets the peak so far
    _before = PeakMb();
  }
  double Mb() const { return PeakMb() - _before; }

 private:
  static double PeakMb() {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word && word != "VmHWM:";) continue;
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
  }

  double _before;
};

}  // namespace Engine
