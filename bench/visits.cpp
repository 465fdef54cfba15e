#include <fstream>

#include <benchmark/benchmark.h>
#include <malloc.h>

#include "engine/gpu/screen.h"
#include "host/launch/samples_app.h"

/// Opens a game and comes back, 200 times, by a clock that doesn't wait. Everything should end where it was after the
/// second visit to each game: `more_...` tell what has been added. `memory` is the ratio for 200 more visits that aren't
/// drawn, and may be 1.02. Run it from the checkout.
namespace App::Launcher {
namespace {

/// In kilobytes, once the allocator has given back what it can.
double ResidentMemory() {
  malloc_trim(0);
  std::ifstream status("/proc/self/status");
  for (std::string word; status >> word && word != "VmRSS:";) continue;
  double kilobytes = 0;
  status >> kilobytes;
  return kilobytes;
}

void Visits(benchmark::State& state) {
  Screen::SetSize(320, 180);
  SamplesApp app({"bubbles", "apples"});
  const auto visit = [&](int times) {
    for (int i = 0; i < times; ++i) app.Visit(i % 2 ? "apples" : "bubbles");
    app.Console().Take();
  };
  visit(4);
  const Held before = Held::Now();
  for (auto _ : state) visit(200);
  const Held after = Held::Now();
  state.counters["more_graphics"] = static_cast<double>(after.graphics - before.graphics);
  state.counters["more_files"] = static_cast<double>(after.files - before.files);
  state.counters["more_threads"] = static_cast<double>(after.threads - before.threads);
  state.counters["more_objects"] = static_cast<double>(after.objects - before.objects);

  // The software renderer keeps what it has compiled for a while, which would hide all else.
  Frame::At(Frame::Drawing) = Event<>();
  visit(4);
  const double memory = ResidentMemory();
  visit(200);
  state.counters["memory"] = ResidentMemory() / memory;
}
BENCHMARK(Visits)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace App::Launcher
