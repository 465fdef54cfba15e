#include "engine/scene/frame.h"

#include <benchmark/benchmark.h>

#include "engine/scene/scene.h"
#include "engine/tasks/task.h"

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

void VirtualCalls(benchmark::State& state) {
  std::vector<std::unique_ptr<Component>> components;
  for (int64_t i = 0; i < kComponents; ++i) components.push_back(std::make_unique<Counter>());
  for (auto _ : state) {
    for (const auto& component : components) static_cast<Counter&>(*component).OnUpdate();
  }
  state.SetItemsProcessed(state.iterations() * kComponents);
}
BENCHMARK(VirtualCalls);

void FrameOverComponents(benchmark::State& state) {
  auto object = SceneObject::Create("many");
  for (int64_t i = 0; i < kComponents; ++i) object->AddComponent<Counter>();
  Frame::Step(0);
  for (auto _ : state) Frame::Step(1 / 60.f);
  state.SetItemsProcessed(state.iterations() * kComponents);
  Destroy(object);
  Frame::Step(0);
}
BENCHMARK(FrameOverComponents);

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
