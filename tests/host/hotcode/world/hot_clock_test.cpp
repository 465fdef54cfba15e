/*
 * Lets C# classes use the host's clock and coroutines as a game would, and checks calls, memory
 * and clean-up across that border. The host owns the root and steps it; guest code is handed the
 * root and hangs its own nodes, handlers and routines on it. What the guest prints gathers in one
 * string that Step returns and empties. The later tests deal with allocations per frame, nesting
 * without end and unloading while handlers are still registered.
 */
#include <gmock/gmock.h>

#include "engine/hot/guest.h"
#include "engine/hot/runtime.h"
#include "host/hotcode/world/halv_coroutine.h"
#include "host/hotcode/world/halv_time.h"
#include "support/allocations.h"
#include "support/console_lines.h"
#include "support/console_log.h"

namespace Brannock {
namespace {

using testing::IsEmpty;

// Shows a hot object to the host as an ISObject, so that handlers can be bound to it and end with
// it.
class SObjectAdaptor : public Engine::Hot::Adaptor, public ISObject {
  // The order matters: once the hot object is no longer alive its property is not asked, and it
  // counts as destroyed.
  bool Destroyed() const override { return !IsAlive() || Ask<bool>("get_Destroyed"); }
  void Dispose() override { Ask("Dispose"); }
};

// A Lamp hangs an interval, a timeout, a check and a routine on its own node, whose scale is its
// speed. Room keeps the latest lamp in a static field and watches it through a weak reference.
// Leave instead binds handlers of hot code to an owner from the host.
constexpr const char* kLamps = R"(
using System;
using System.Collections;
using System.Collections.Generic;
using Brannock;

class Lamp : ISObject {
  readonly string _name;
  readonly HalvTime _time;
  readonly ITimeHandler _blinking;
  readonly CoroutineID _glowing;
  public bool Destroyed { get; private set; }

  public Lamp(HalvTime root, string name, float speed) {
    _name = name;
    _time = root.GetTime(this);
    _time.TimeScale = speed;
    _blinking = _time.AddInterval(this, count => Console.Write(_name + count + " "), 1);
    _time.AddTimeout(this, () => Console.Write(_name + "! "), 2);
    _time.Check(this, "dark", where => (string)where == "dark", () => Console.Write("dark "), null);
    _glowing = _time.GetCoroutineManager().Add(this, Glow());
  }
  IEnumerator Glow() {
    yield return Coro.Wait(1);
    yield return Fade();
    Console.Write(_name + "-faded ");
  }
  IEnumerator Fade() {
    for (int i = 0; i < 2; ++i) yield return null;
  }
  public void Pause() => _blinking.Pause();
  public void Dispose() => Destroyed = true;
}

static class Room {
  static Lamp lamp;
  static WeakReference seen;
  static void Light(HalvTime root, string name, float speed) => seen = new WeakReference(lamp = new Lamp(root, name, speed));
  static void Pause() => lamp.Pause();
  static void Break() => lamp.Dispose();
  static void Forget() => lamp = null;
  static bool IsGone() => !seen.IsAlive;
  static void Fail(HalvTime root) {
    try {
      root.AddInterval(lamp, () => {}, 0);
    } catch (ArgumentOutOfRangeException e) {
      Console.Write(e.ParamName);
    }
  }
  class Converter : ICoroutineResultConverter {
    public IYielder Convert(object value) => null;
  }
  static void Leave(HalvTime root, ISObject owner) {
    CoroutineResultConverter.converters.Insert(0, new Converter());
    root.AddFrameLoop(owner, t => Console.Write("loop "));
    root.AddInterval(owner, () => Console.Write("interval "), 1);
    root.GetCoroutineManager().Add(owner, Stay());
  }
  static void Crowd(HalvTime root, int count) {
    HalvCoroutine routines = root.GetCoroutineManager();
    for (int i = 0; i < count; ++i) {
      var owner = new Lamp(root, "x", 0);
      root.AddFrameLoop(owner, t => ++steps);
      root.AddInterval(owner, () => ++steps, 0.01f);
      routines.Add(owner, Wait());
    }
  }
  static int steps;
  static int Steps() => steps;
  static IEnumerator Wait() {
    for (;; ++steps) yield return steps % 2 == 0 ? null : wait;
  }
  static readonly object wait = Coro.Wait(0.03f);
  static IEnumerator Recurse() {
    yield return Recurse();
  }
  static void Nest(HalvTime root, ISObject owner) {
    root.GetCoroutineManager().Add(owner, Recurse());
    for (HalvTime time = root;;) time = time.GetTime(owner);
  }
  static void Count(HalvTime root, ISObject owner) => root.GetCoroutineManager().Add(owner, Counting());
  static IEnumerator Counting() {
    yield return new List<int> { 1, 2 }.GetEnumerator();
    Console.Write("counted ");
  }
  static IEnumerator Stay() {
    for (;;) {
      Console.Write("routine ");
      yield return null;
    }
  }
}
)";

class HotClock : public testing::Test {
 protected:
  // The adaptor is registered before any guest call, since each lamp passes itself to the host as
  // the owner of its handlers.
  HotClock() {
    ConsoleLog::Register();
    guest.RegisterAdaptor<SObjectAdaptor, ISObject>();
  }
  std::string Step(float t) {
    root->Operate(HalvTime::OperateType::Update, t);
    return std::exchange(guest.printed, "");
  }

  ConsoleLines console;
  std::shared_ptr<HalvTime> root = std::make_shared<HalvTime>(nullptr, HalvTime::OperateMode::Instructed);
  // Declared last, so the guest is destroyed before the clock that its objects are bound to.
  Guest guest{CompileGuest(kLamps)};
};

TEST_F(HotClock, RunsWhatHotObjectsAskFor) {
  guest.Call("Room", "Light", {root, "a", 2.f});
  // At speed 2 a step of 0.5 is one second for the lamp: the interval is due in each step and the
  // timeout of 2 in the second.
  EXPECT_EQ(Step(0.5f), "a1 dark ");
  EXPECT_EQ(Step(0.5f), "a2 a! ");
  guest.Call("Room", "Pause");
  std::string printed;
  for (int i = 0; i < 5; ++i) printed += Step(0.5f);
  EXPECT_EQ(printed, "a-faded ");
  guest.Call("Room", "Fail", {root});
  // The host's exception is caught by a C# catch clause and brings its parameter name along.
  EXPECT_EQ(guest.printed, "interval");
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(HotClock, KeepsNoObjectThatIsDestroyed) {
  guest.Call("Room", "Light", {root, "a", 1.f});
  Step(1);
  guest.Call("Room", "Break");
  // This step lets the clock drop the handlers of the destroyed lamp; the next one prints nothing.
  Step(1);
  EXPECT_EQ(Step(1), "");
  guest.Call("Room", "Forget");
  guest.Collect();
  // The static field was cleared before the collection, so a lamp still alive here would be held
  // by the host.
  EXPECT_TRUE(guest.Call("Room", "IsGone").As<bool>());
}

TEST_F(HotClock, AllocatesNothingInAFrame) {
  guest.Call("Room", "Crowd", {root, 100});
  // Warms up with nine steps, in which the lists grow and the new lamps print their first "dark".
  for (int i = 0; i < 9; ++i) Step(0.016f);
  const int before = guest.Call("Room", "Steps").As<int>();
  const Allocations allocations;
  const auto all = [&] {
    using Engine::Hot::Thread;
    // Adds up the allocations of the host and those on the guest's own heap, so neither can hide
    // in the other.
    return allocations.Count() +
           Visit(guest.Inside(), [](Thread& in) { return in.runtime.heap->GetFigures().allocations; });
  };
  const size_t atFirst = all();
  // Calls Operate directly, which leaves the handling of the printed text in Step out of the
  // count.
  for (int i = 0; i < 9; ++i) root->Operate(HalvTime::OperateType::Update, 0.016f);
  EXPECT_EQ(all(), atFirst);
  // Proves that the frames did real work: frame loops and intervals alone give each of the 100
  // owners at least two counts per step.
  EXPECT_GT(guest.Call("Room", "Steps").As<int>(), before + 9 * 100 * 2);
}

TEST_F(HotClock, StepsThroughIteratorsOfTheClassLibraryToo) {
  const std::shared_ptr<ISObject> owner = std::make_shared<SObjectInternal>();
  guest.Call("Room", "Count", {root, owner});
  // The routine begins in the second step and yields a list's enumerator, which is stepped like a
  // nested routine: two elements and its end take three more steps.
  for (int i = 0; i < 4; ++i) EXPECT_EQ(Step(1), "");
  EXPECT_EQ(Step(1), "counted ");
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(HotClock, BearsCodeThatNestsWithoutEnd) {
  const std::shared_ptr<ISObject> owner = std::make_shared<SObjectInternal>();
  // Nest asks for a node below a node in an endless loop, which only the exception ends. The
  // routine it added before then yields itself anew, one level deeper at a time, until stepping
  // throws.
  EXPECT_THROW(guest.Call("Room", "Nest", {root, owner}), Engine::InvalidOperationException);
  const auto run = [&] {
    for (int i = 0; i < 1100; ++i) Step(0.01f);
  };
  EXPECT_THROW(run(), Engine::StackOverflowException);
}

TEST_F(HotClock, DropsWhatUnloadedCodeHasLeftBehind) {
  const std::shared_ptr<ISObject> owner = std::make_shared<SObjectInternal>();
  guest.Call("Room", "Light", {root, "a", 1.f});
  guest.Call("Room", "Leave", {root, owner});
  int steps = 0;
  // A handler of the host beside those of the guest: it counts the two steps before unloading and
  // the three after it.
  root->AddFrameLoop(owner, [&](float) { ++steps; });
  Step(1);
  EXPECT_EQ(Step(1), "loop interval routine a2 a! ");
  guest.Dispose();
  for (int i = 0; i < 3; ++i) Step(1);
  EXPECT_EQ(steps, 5) << "the others go on";
  // The guest had put its own converter at the front of the shared list; it must no longer be
  // asked.
  EXPECT_FALSE(CoroutineResultConverter::ConvertResult("what another game's routine yields"));
  EXPECT_THAT(console.Take(), IsEmpty());
}

}  // namespace
}  // namespace Brannock
