#pragma once

#include <ctime>

#include "compare.h"

/// Leaves nothing in the processor's caches that was there before.
inline void EmptyCaches() {
  constexpr size_t kMoreThanTheyHold = 64 << 20, kLine = 64;
  static std::vector<char> much(kMoreThanTheyHold);
  for (size_t i = 0; i < much.size(); i += kLine) ++much[i];
  benchmark::ClobberMemory();
}

/// Does the same with a thousand and with ten thousand things, which `prepare(count)` makes before the time counts. `growth`
/// compares the median times: ten is as the work grows, and twelve is the most that we allow. Both begin with empty caches.
/// Otherwise the thousand would still lie in them and the ten thousand wouldn't, which makes any work grow by fifteen to
/// twenty.
template <class Prepare, class Work>
void Grow(benchmark::State& state, const Prepare& prepare, const Work& work) {
  // Other programs interrupt what takes long more often, so only the processor's time for this thread counts.
  const auto now = [] {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
  };
  std::vector<double> few, many;
  for (auto _ : state) {
    for (const auto& [count, times] : {std::pair(1000, &few), {10'000, &many}}) {
      auto things = prepare(count);
      EmptyCaches();
      const double start = now();
      work(things);
      times->push_back(now() - start);
    }
    state.SetIterationTime(many.back());
  }
  state.counters["growth"] = Median(many) / Median(few);
}
