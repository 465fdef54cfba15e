#include "hot.h"

#include <cmath>
#include <filesystem>

#include <benchmark/benchmark.h>

#include "engine/core/clock.h"
#include "engine/hot/domain.h"
#include "engine/hot/runtime.h"
#include "growth.h"
#include "support/csharp.h"

/// The interpreter beside two of Lua's, on the programs in bench/hot; then what a game's frame asks of it. Run from the
/// checkout.
namespace Engine::Hot {
namespace {

namespace fs = std::filesystem;

/// From the assembly's bytes to the disposed domain, as Lua's time is that of a whole process.
std::string RunProgram(const std::string& assembly) {
  std::string printed;
  Domain domain({.output = [&](std::string_view text) { printed += text; }});
  domain.Load(assembly);
  domain.RunMain({});
  return printed;
}

std::vector<double> speedUps;

/// `vs_luajit` and `vs_lua` say how many times faster we are than `luajit -joff` and `lua5.4`.
void Program(benchmark::State& state, const fs::path& source) {
  const std::string assembly = CompileFiles("-optimize+ " + source.string());
  const std::string twin = fs::path(source).replace_extension(".lua");
  std::vector<double> ours, luajit, lua;
  auto timed = [](std::vector<double>& times, const auto& run) {
    const double start = Clock::Seconds();
    std::string printed = run();
    times.push_back(Clock::Seconds() - start);
    return printed;
  };
  for (auto _ : state) {
    const std::string expected = timed(luajit, [&] { return OutputOf("exec luajit -joff " + twin); });
    if (timed(lua, [&] { return OutputOf("exec lua5.4 " + twin); }) != expected ||
        timed(ours, [&] { return RunProgram(assembly); }) != expected) {
      return state.SkipWithError("The twins print different things.");
    }
    state.SetIterationTime(ours.back());
  }
  state.counters["vs_luajit"] = speedUps.emplace_back(Median(luajit) / Median(ours));
  state.counters["vs_lua"] = Median(lua) / Median(ours);
}

void GeometricMean(benchmark::State& state) {
  double logarithms = 0;
  for (auto _ : state) {
    for (double speedUp : speedUps) logarithms += std::log(speedUp);
  }
  state.counters["vs_luajit"] = std::exp(logarithms / static_cast<double>(speedUps.size()));
}

/// Calls `Tick` of the class, after `Populate` with the benchmark's argument.
void Ticks(benchmark::State& state, const char* className) {
  Domain domain;
  domain.Load(CompileGuestFiles("-optimize+ bench/hot/ticks/Ticks.cs"));
  const TypeInfo& type = *domain.GetType(className);
  domain.Invoke(*type.FindMethod("Populate", 1), {}, {static_cast<int32_t>(state.range(0))});
  const MethodInfo& tick = *type.FindMethod("Tick", 1);
  for (auto _ : state) domain.Invoke(tick, {}, {0.016f});
  const Heap::Figures figures =
      Visit(domain.Inside(), [](Thread& thread) { return thread.runtime.heap->GetFigures(); });
  state.counters["collections"] = static_cast<double>(figures.cycles);
  state.counters["longest_pause_ms"] = figures.longestPause * 1000;
}

/// Runs two methods of `Calls`, each of which does one thing so many times. `ratio` is that of their times.
void Calls(benchmark::State& state, const char* ours, const char* theirs) {
  static constexpr int32_t kTimes = 200'000;
  Domain domain;
  domain.Load(CompileGuestFiles("-optimize+ bench/hot/ticks/Calls.cs"));
  const TypeInfo& type = *domain.GetType("Calls");
  auto running = [&](const char* name) {
    return [&domain, &method = *type.FindMethod(name, 1)] { return domain.Invoke(method, {}, {kTimes}); };
  };
  Compare(state, running(ours), running(theirs));
  state.counters["each"] =
      benchmark::Counter(kTimes, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

/// A call of the host from a game that keeps so many arrays of texts, beside one from a game that keeps none. `ratio` has to
/// stay at 1, also for arrays that the host has, too.
void CallsBesideRows(benchmark::State& state, const char* keep) {
  static constexpr int32_t kTimes = 1000;
  const std::string assembly = CompileGuestFiles("-optimize+ bench/hot/ticks/Calls.cs");
  Domain keeping, other;
  auto calling = [&](Domain& domain) {
    domain.Load(assembly);
    return [&domain, &push = *domain.GetType("Calls")->FindMethod("PushHost", 1)] {
      return domain.Invoke(push, {}, {kTimes});
    };
  };
  const auto ours = calling(keeping), theirs = calling(other);
  keeping.Invoke(*keeping.GetType("Calls")->FindMethod(keep, 1), {}, {static_cast<int32_t>(state.range(0))});
  Compare(state, ours, theirs);
}

/// What one call does with all that another has made: the host keeps a list of lists, or an event gets listeners.
void ManyThings(benchmark::State& state, const char* make, const char* work) {
  Domain domain;
  domain.Load(CompileGuestFiles("-optimize+ bench/hot/ticks/Calls.cs"));
  const TypeInfo& calls = *domain.GetType("Calls");
  Grow(
      state, [&](int32_t count) { return domain.Invoke(*calls.FindMethod(make, 1), {}, {count}); },
      [&](const Value&) { domain.Invoke(*calls.FindMethod(work, 0), {}); });
}

/// The host reads an array of a game's own objects, as it does to save them. Each field is a call into the game.
void ItemsRead(benchmark::State& state) {
  Domain domain;
  domain.Load(CompileGuestFiles("-optimize+ bench/hot/ticks/Calls.cs"));
  const MethodInfo& make = *domain.GetType("Calls")->FindMethod("MakeItems", 1);
  Grow(
      state, [&](int32_t count) { return domain.Invoke(make, {}, {count}); },
      [](const Value& items) {
        const ContainerInfo& array = *items.Type()->container;
        const void* key = nullptr;
        for (size_t cursor = 0; const void* place = array.next(items.Instance(), cursor, key);) {
          Value item;
          array.element->load(place, item);
          benchmark::DoNotOptimize(item.Type()->FindField("weight")->Get(item));
        }
      });
}

void LoadAndDispose(benchmark::State& state) {
  const std::string assembly = CompileSource("class P { static void Main() { System.Console.WriteLine(1); } }", "");
  for (auto _ : state) RunProgram(assembly);
}

const bool kRegistered = [] {
  std::vector<fs::path> sources;
  for (const auto& entry : fs::directory_iterator("bench/hot")) {
    if (entry.path().extension() == ".cs") sources.push_back(entry.path());
  }
  std::ranges::sort(sources);
  for (const fs::path& source : sources) {
    benchmark::RegisterBenchmark(source.stem().c_str(), Program, source)
        ->Iterations(7)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
  }
  return true;
}();
BENCHMARK(GeometricMean)->Iterations(1);
BENCHMARK_CAPTURE(Ticks, actors, "Ticks")->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Ticks, live_objects, "Litter")
    ->Arg(100'000)
    ->Arg(3'000'000)
    ->Iterations(5000)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Calls, integer_to_host_by_virtual_call, "PushHost", "PushOwn")->UseManualTime();
BENCHMARK_CAPTURE(Calls, host_vector_by_own, "MoveHost", "MoveOwn")->UseManualTime();
BENCHMARK_CAPTURE(Calls, text_to_host_by_integer, "RenameHost", "PushHost")->UseManualTime();
BENCHMARK_CAPTURE(CallsBesideRows, own, "KeepOwnRows")->Arg(3000)->UseManualTime();
BENCHMARK_CAPTURE(CallsBesideRows, shared, "KeepSharedRows")->Arg(3000)->UseManualTime();
BENCHMARK_CAPTURE(ManyThings, lists_lent, "MakeLists", "LendLists")->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ManyThings, listeners, "MakeListeners", "AddListeners")
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(ItemsRead)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(LoadAndDispose)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine::Hot
