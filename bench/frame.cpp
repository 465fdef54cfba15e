#include "engine/scene/frame.h"

#include <benchmark/benchmark.h>

#include "engine/scene/scene.h"
#include "engine/tasks/task.h"
#include "growth.h"

/// A frame over many components beside the virtual calls that it can't do without, and a coroutine that needn't wait
/// beside the one allocation that it can't do without.
namespace Engine {
namespace {

constexpr int64_t kComponents = 100'000;

class Counter : public Component {
 public:
  void OnUpdate() override { ++count; }
  int64_t count = 0;
};

void FrameBesideVirtualCalls(benchmark::State& state) {
  std::vector<std::unique_ptr<Component>> plain;
  for (int64_t i = 0; i < kComponents; ++i) plain.push_back(std::make_unique<Counter>());
  auto object = SceneObject::Create("many");
  for (int64_t i = 0; i < kComponents; ++i) object->AddComponent<Counter>();
  Frame::Step(0);

  Compare(
      state,
      [] {
        Frame::Step(1 / 60.f);
        return Frame::Count();
      },
      [&] {
        for (const auto& component : plain) static_cast<Counter&>(*component).OnUpdate();
        return plain.size();
      });
  Destroy(object);
  Frame::Step(0);
}
BENCHMARK(FrameBesideVirtualCalls)->UseManualTime();

/// Objects with timed calls and routines are hidden and destroyed: nobody walks through what all others have.
void ObjectsThatEnd(benchmark::State& state) {
  const auto wait = []() -> Routine { co_yield WaitForSeconds{9}; };
  const auto prepare = [&](int count) {
    std::vector<Ref<SceneObject>> objects;
    for (int i = 0; i < count; ++i) {
      objects.push_back(SceneObject::Create("one"));
      const auto counter = objects.back()->AddComponent<Counter>();
      counter->InvokeAfter(9, [] {});
      counter->StartRoutine(wait());
    }
    Frame::Step(0);
    return objects;
  };
  Grow(state, prepare, [](const auto& objects) {
    for (const Ref<SceneObject>& object : objects) {
      object->SetActive(false);
      Destroy(object);
    }
    Frame::Step(0);
  });
}
BENCHMARK(ObjectsThatEnd)->UseManualTime();

void Allocation(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(std::make_unique<std::array<char, 128>>());
}
BENCHMARK(Allocation);

Task<int> Await(Task<int> finished) { co_return co_await finished; }

void AwaitOfFinished(benchmark::State& state) {
  auto finished = Task<int>::Completed(1);
  for (auto _ : state) benchmark::DoNotOptimize(Await(finished));
}
BENCHMARK(AwaitOfFinished);

}  // namespace
}  // namespace Engine
