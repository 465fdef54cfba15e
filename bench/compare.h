#pragma once

#include <algorithm>
#include <chrono>
#include <vector>

#include <benchmark/benchmark.h>

inline double Median(std::vector<double>& times) {
  std::ranges::nth_element(times, times.begin() + static_cast<ptrdiff_t>(times.size() / 2));
  return times[times.size() / 2];
}

/// Runs both in turns, so that whatever else the machine does meets both. `ratio` compares the median times, ours over
/// theirs, without the release of the results; `released` with it.
template <class Ours, class Theirs>
void Compare(benchmark::State& state, Ours ours, Theirs theirs) {
  using Clock = std::chrono::steady_clock;
  auto secondsSince = [](Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
  };
  struct Times {
    std::vector<double> made, released;
  };
  auto measure = [&](auto& run, Times& times) {
    auto start = Clock::now();
    {
      auto result = run();
      benchmark::DoNotOptimize(result);
      times.made.push_back(secondsSince(start));
    }
    times.released.push_back(secondsSince(start));
  };
  Times own, other;
  for (auto _ : state) {
    measure(theirs, other);
    measure(ours, own);
    state.SetIterationTime(own.made.back());
  }
  state.counters["ratio"] = Median(own.made) / Median(other.made);
  state.counters["released"] = Median(own.released) / Median(other.released);
}
