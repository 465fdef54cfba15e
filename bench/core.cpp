/*
 * Times small operations of the engine's core, two of them beside a yardstick. A reflected thunk
 * stands beside a virtual call of the same method, and an event with ten listeners beside a vector
 * of ten functions with the same body. The round trip of a shared pointer through Value stands
 * alone. No ratio is computed here, so the times have to be compared in the output.
 */
#include "core.h"

#include <functional>

#include <benchmark/benchmark.h>

#include "engine/core/event.h"
#include "engine/core/exception.h"
#include "engine/core/type_of.h"

namespace Engine {
namespace {

/// The yardstick of the table's thunks.
void VirtualCall(benchmark::State& state) {
  Counter counter;
  Counter* hidden = &counter;
  for (auto _ : state) {
    // Hides where the pointer leads, or the compiler could call Add directly and drop the virtual
    // call.
    benchmark::DoNotOptimize(hidden);
    int count = hidden->Add(1);
    benchmark::DoNotOptimize(count);
  }
}
BENCHMARK(VirtualCall);

void ThunkCall(benchmark::State& state) {
  Counter counter;
  // Looked up once, outside the loop, so that only the call is timed.
  const MethodInfo* add = TypeOf<Counter>().FindMethod("Add", 1);
  for (auto _ : state) {
    benchmark::DoNotOptimize(add);
    int one = 1, count;
    // The thunk takes addresses without types: one for each argument and one for the result, so
    // `count` has no value until it returns.
    void* arguments[] = {&one};
    add->thunk(*add, &counter, arguments, &count);
    benchmark::DoNotOptimize(count);
  }
}
BENCHMARK(ThunkCall);

/// Ten functions in a list: the yardstick of an event with ten listeners.
void TenFunctions(benchmark::State& state) {
  int sum = 0;
  std::vector<std::function<void(int)>> functions(10, [&sum](int x) { sum += x; });
  for (auto _ : state) {
    for (const auto& function : functions) function(1);
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(TenFunctions);

void EventWithTenListeners(benchmark::State& state) {
  int sum = 0;
  Event<int> event;
  for (int i = 0; i < 10; ++i) event += [&sum](int x) { sum += x; };
  for (auto _ : state) {
    event(1);
    benchmark::DoNotOptimize(sum);
  }
}
BENCHMARK(EventWithTenListeners);

void ObjectToValueAndBack(benchmark::State& state) {
  ErrorPtr error = std::make_shared<FormatException>("text");
  for (auto _ : state) {
    Value value = error;
    benchmark::DoNotOptimize(value);
    ErrorPtr back = value.As<ErrorPtr>();
    benchmark::DoNotOptimize(back);
  }
}
BENCHMARK(ObjectToValueAndBack);

}  // namespace
}  // namespace Engine
