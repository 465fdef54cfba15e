#pragma once

#include "compare.h"

/// Does the same with a thousand and with ten thousand things, which `prepare(count)` makes before the time counts. `growth`
/// compares the median times: ten is as the work grows, and twelve is the most that we allow.
template <class Prepare, class Work>
void Grow(benchmark::State& state, const Prepare& prepare, const Work& work) {
  using Clock = std::chrono::steady_clock;
  std::vector<double> few, many;
  for (auto _ : state) {
    for (const auto& [count, times] : {std::pair(1000, &few), {10'000, &many}}) {
      auto things = prepare(count);
      const auto start = Clock::now();
      work(things);
      times->push_back(std::chrono::duration<double>(Clock::now() - start).count());
    }
    state.SetIterationTime(many.back());
  }
  state.counters["growth"] = Median(many) / Median(few);
}
