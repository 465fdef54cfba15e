#include <ctime>

#include <benchmark/benchmark.h>

#include "compare.h"
#include "host/interaction/math/mathematical_expression.h"
#include "support/csharp.h"

using Lumora::Nimbra::Math::MathematicalExpression;

namespace {

constexpr int kCalls = 200'000;

/// The seconds that Lua takes for the same expression, compiled once as a function of its variables.
double RunLua(const std::string& expression) {
  return std::stod(OutputOf(fmt::format(
      "exec lua5.4 -e 'local abs, max, sin, pow = math.abs, math.max, math.sin, function(a, b) return a ^ b end "
      "local f = function(v) local x, y = v.x, v.y return {} end local v = {{x = 2, y = 3}} local start = os.clock() "
      "for i = 1, {} do f(v) end print(os.clock() - start)'",
      expression, kCalls)));
}

/// `ratio` is our time over Lua's, and `anew` the same for an object that reads the text each time.
void Evaluate(benchmark::State& state, const char* text) {
  MathematicalExpression expression(true);
  const MathematicalExpression::Variables variables = {{"x", 2.f}, {"y", 3.f}};
  MathematicalExpression forgetful;
  std::vector<double> ours, anew, lua;
  const auto measure = [&](std::vector<double>& times, auto run) {
    const std::clock_t start = std::clock();  // the processor's time, which Lua's clock tells, too
    for (int i = 0; i < kCalls; ++i) benchmark::DoNotOptimize(run());
    times.push_back(static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
  };
  for (auto _ : state) {
    lua.push_back(RunLua(text));
    measure(ours, [&] { return expression.Evaluate(text, variables); });
    measure(anew, [&] { return forgetful.Evaluate(text, variables); });
  }
  state.counters["ratio"] = Median(ours) / Median(lua);
  state.counters["anew"] = Median(anew) / Median(lua);
  state.counters["ns"] = Median(ours) / kCalls * 1e9;
}

BENCHMARK_CAPTURE(Evaluate, sum, "x*2+y")->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Evaluate, calls, "max(abs(x),3)*(y+1.5)-sin(x)")->Iterations(5)->Unit(benchmark::kMillisecond);

}  // namespace
