/*
 * Compiles a small C# program, runs it in a Guest and lets it fill a HalvTime with handlers and
 * routines. Compare then times one Operate of that clock against one guest call of Loop. Before
 * that, the allocations of a hundred steps are counted, as the sum of the calls to the `malloc`
 * defined below and the figures of the guest's heap.
 */
#include <atomic>

#include "compare.h"
#include "engine/hot/guest.h"
#include "engine/hot/runtime.h"
#include "host/hotcode/world/halv_coroutine.h"
#include "host/hotcode/world/halv_time.h"

/// A frame of the clock with 1,000 routines and 1,000 handlers of hot code, beside one hot call that does the same work
/// in a loop.
namespace {

using namespace Brannock;

// Atomic, because `malloc` may be called from several threads at once.
std::atomic<size_t> allocations;

// Both sides add the same to `steps`: a thousand handlers and a thousand routines give 2,000 a
// frame, and Loop gives two for each of its thousand iterators, one inside Work and one after it.
// Only the very first pass adds less, since Work yields before its first increment.
constexpr const char* kSource = R"(
  using System.Collections;
  using System.Collections.Generic;
  using Brannock;

  class Owner : ISObject {
    public bool Destroyed => false;
    public void Dispose() {}
  }
  static class Crowd {
    static int steps;
    static readonly List<IEnumerator> all = new List<IEnumerator>();

    static void Populate(HalvTime time, int count) {
      HalvCoroutine routines = time.GetCoroutineManager();
      for (int i = 0; i < count; ++i) {
        var owner = new Owner();
        time.AddFrameLoop(owner, t => ++steps);
        routines.Add(owner, Work());
        all.Add(Work());
      }
    }
    static IEnumerator Work() {
      for (;; ++steps) yield return null;
    }
    static int Loop() {
      foreach (IEnumerator each in all) if (each.MoveNext() && each.Current == null) ++steps;
      return steps;
    }
  })";

class SObjectAdaptor : public Engine::Hot::Adaptor, public ISObject {
  // The order matters: an object that is no longer alive counts as destroyed without being asked.
  bool Destroyed() const override { return !IsAlive() || Ask<bool>("get_Destroyed"); }
  void Dispose() override { Ask("Dispose"); }
};

void RoutinesAndHandlers(benchmark::State& state) {
  Guest guest(CompileSource(kSource, "-target:library -optimize+ " + ReferenceOption()));
  // Populate hands guest owners to the clock as ISObject, so the adaptor is registered before that
  // call.
  guest.RegisterAdaptor<SObjectAdaptor, ISObject>();
  const auto time = std::make_shared<HalvTime>(nullptr, HalvTime::OperateMode::Instructed);
  guest.Call("Crowd", "Populate", {time, 1000});
  const auto step = [&] {
    time->Operate(HalvTime::OperateType::Update, 0.016f);
    return time;
  };
  const auto all = [&] {
    using Engine::Hot::Thread;
    return allocations + Visit(guest.Inside(), [](Thread& in) { return in.runtime.heap->GetFigures().allocations; });
  };
  // Keeps what only the first steps allocate out of the count.
  for (int i = 0; i < 3; ++i) step();
  const size_t before = all();
  for (int i = 0; i < 100; ++i) step();
  // The total of a hundred steps, not the number for one.
  state.counters["allocations"] = static_cast<double>(all() - before);
  Compare(state, step, [&] { return guest.Call("Crowd", "Loop"); });
}
BENCHMARK(RoutinesAndHandlers)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace

// The C library's allocator under its second name. A call of `malloc` inside the replacement would
// recurse without end.
extern "C" void* __libc_malloc(size_t size);
/// Takes the place of the library's, for the whole program.
extern "C" void* malloc(size_t size) {
  ++allocations;
  return __libc_malloc(size);
}
