/*
 * Runs coroutines on a clock that moves only when a test steps it, and counts the steps until each
 * goes on. The fixture chains an owner, an instructed root, a node of that root and the node's
 * coroutine manager. The Yield helper records its progress in a vector that belongs to the test,
 * so the vector shows both how far a routine came and whether it ended. Most expectations go
 * through StepsUntilItGoesOn, where 20 stands for a routine that did not go on at all.
 */
#include "host/hotcode/world/halv_coroutine.h"

#include <gmock/gmock.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/async_operation.h"
#include "engine/tasks/manual_clock.h"
#include "host/hotcode/world/halv_time.h"
#include "support/console_lines.h"

namespace Brannock {
namespace {

using Engine::Value;
using testing::ElementsAre;
using testing::IsEmpty;

/// Yields these in turn, and notes its steps.
Engine::Routine Yield(std::vector<int>& steps, std::vector<Value> values) {
  for (const Value& value : values) {
    // The number is how many entries there were before: two values leave 0, 1 and then -1 once the
    // routine is resumed after the last of them. The vector is held by reference and must outlive
    // the routine.
    steps.push_back(static_cast<int>(steps.size()));
    co_yield value;
  }
  steps.push_back(-1);
}

class Coroutines : public testing::Test {
 protected:
  void Step(float t = 0.016f) { root->Operate(HalvTime::OperateType::Update, t); }
  /// In how many steps of the clock the routine that yields this goes on.
  int StepsUntilItGoesOn(const Value& value, int most = 20) {
    std::vector<int> steps;
    const auto id = routines->Add(owner, Yield(steps, {value}));
    // The first step only passes the one in which the routine was added; the second runs it up to
    // its yield. Counting starts after that.
    Step();
    Step();
    EXPECT_EQ(steps.size(), 1);
    int count = 0;
    while (steps.size() < 2 && count < most) {
      Step();
      ++count;
    }
    // A routine that is still waiting would later write into the local vector, so it is removed
    // before the function returns.
    routines->Remove(id);
    return count;
  }

  ConsoleLines console;
  std::shared_ptr<SObjectInternal> owner = std::make_shared<SObjectInternal>();
  // The members build on each other in this order: the node needs the root and the owner, the
  // manager needs the node.
  std::shared_ptr<HalvTime> root = std::make_shared<HalvTime>(nullptr, HalvTime::OperateMode::Instructed);
  std::shared_ptr<HalvTime> node = root->GetTime(owner);
  std::shared_ptr<HalvCoroutine> routines = node->GetCoroutineManager();
};

TEST_F(Coroutines, WaitForWhatTheyYield) {
  std::vector<int> inner;
  const auto nested = [&](Value value) { return Value(Engine::RoutinePtr(Yield(inner, {std::move(value)}))); };
  EXPECT_EQ(StepsUntilItGoesOn(nullptr), 1);
  EXPECT_EQ(StepsUntilItGoesOn("a text"), 1);
  EXPECT_EQ(StepsUntilItGoesOn(Coro::Wait(0)), 1);
  // Three steps of 0.016 make 0.048, just short of 0.05, so the fourth ends the wait.
  EXPECT_EQ(StepsUntilItGoesOn(Coro::Wait(0.05f)), 4);
  EXPECT_EQ(StepsUntilItGoesOn(nested(nullptr)), 2) << "it goes on in the step in which the nested one ends";
  EXPECT_EQ(StepsUntilItGoesOn(nested(Coro::Wait(0.05f))), 1 + 5) << "a wait inside lasts one step longer";
  EXPECT_EQ(StepsUntilItGoesOn(nested(nested(nullptr))), 4);

  struct Never : Engine::CustomWait {
    bool KeepWaiting() const override { return true; }
  };
  const std::shared_ptr<Engine::CustomWait> never = std::make_shared<Never>();
  EXPECT_EQ(StepsUntilItGoesOn(never), 1) << "conditions are for the engine's own routines";
  CoroutineResultConverter::converters->push_back(nullptr);  // hot code may do so
  // Once a converter for custom waits is in the list, the same object that was passed over after
  // one step holds the routine for good. The null entry must not disturb the search.
  CoroutineResultConverter::converters->insert(
      CoroutineResultConverter::converters->begin(), std::make_shared<CustomYieldInstructionConverter>());
  EXPECT_EQ(StepsUntilItGoesOn(never), 20);

  Engine::TaskSource<> source;
  const auto operation = std::make_shared<Engine::AsyncOperation>(source.Get());
  EXPECT_EQ(StepsUntilItGoesOn(operation), 20);
  source.SetResult();
  EXPECT_EQ(StepsUntilItGoesOn(operation), 1);
}

TEST_F(Coroutines, CountTheTimeThatTheyAskFor) {
  const Engine::ManualClock clock;
  Engine::Time::SetScale(0.5f);
  // Leaves the engine with a frame of 0.032 unscaled and 0.016 scaled, which counts again in each
  // step of the root since no other engine frame follows.
  Engine::Frame::Step(0.032f);
  node->SetTimeScale(0);
  // The node's own time stands still, so this wait never ends, while the engine's time reaches
  // 0.05 in four steps of 0.016 and the unscaled in two of 0.032.
  EXPECT_EQ(StepsUntilItGoesOn(Coro::Wait(0.05f)), 20);
  EXPECT_EQ(StepsUntilItGoesOn(Coro::WaitEngineTime(0.05f)), 4);
  EXPECT_EQ(StepsUntilItGoesOn(Coro::WaitEngineUnscaledTime(0.05f)), 2);
}

TEST_F(Coroutines, OfComponentsWaitForTheSame) {
  const Engine::ManualClock clock;
  Engine::Time::SetScale(0.5f);
  const auto component = Engine::SceneObject::Create("lamp")->AddComponent<Engine::Component>();
  // A frame of 0.1 counts 0.05 at half scale, so 0.2 takes four frames, or two when unscaled.
  for (const auto& [wait, frames] : {std::pair(Coro::Wait(0.2f), 4), {Coro::WaitEngineUnscaledTime(0.2f), 2}}) {
    std::vector<int> steps;
    component->StartRoutine(Yield(steps, {wait}));
    int count = 0;
    for (; steps.size() < 2 && count < 20; ++count) Engine::Frame::Step(0.1f);
    EXPECT_EQ(count, frames);
  }
}

TEST_F(Coroutines, BeginAfterTheStepInWhichTheyWereAdded) {
  std::vector<int> kept, removed, ended, late;
  routines->Add(owner, Yield(kept, {nullptr, nullptr, nullptr}));
  // RemoveAll does not touch a routine added since the last step, so "kept" runs to its end,
  // whereas Remove with the id does stop one that has not begun.
  routines->RemoveAll(owner);
  routines->Remove(routines->Add(owner, Yield(removed, {nullptr})));
  const auto mortal = std::make_shared<SObjectInternal>();
  routines->Add(mortal, Yield(ended, {nullptr, nullptr}));
  Step();
  EXPECT_THAT(kept, IsEmpty());
  Step();
  // The disposed owner ends its routine after the first yield, so neither 1 nor -1 follows.
  mortal->Dispose();
  routines->Add(owner, Yield(late, {nullptr}));
  for (int i = 0; i < 5; ++i) Step();
  EXPECT_THAT(kept, ElementsAre(0, 1, 2, -1));
  EXPECT_THAT(removed, IsEmpty());
  EXPECT_THAT(ended, ElementsAre(0));
  EXPECT_THAT(late, ElementsAre(0, -1));
}

TEST_F(Coroutines, EndWithTheirManagerOrNode) {
  const auto held = std::make_shared<int>();
  auto hold = [&](const std::shared_ptr<HalvCoroutine>& manager) {
    // The pointer is passed as an argument because the coroutine's frame keeps a copy of it;
    // use_count is thus one plus the number of routines still alive.
    manager->Add(owner, [](auto) -> Engine::Routine {
      for (;;) co_yield nullptr;
    }(held));
  };
  hold(routines);
  hold(node->GetCoroutineManager());
  Step();
  Step();
  EXPECT_EQ(held.use_count(), 3) << "a node keeps a manager that nobody else holds";
  hold(routines);
  // Disposing this manager ends both of its routines, the one that has not begun included. The
  // routine of the other manager remains until the owner is disposed.
  routines->Dispose();
  EXPECT_EQ(held.use_count(), 2);
  owner->Dispose();
  Step();
  Step();
  hold(routines);
  EXPECT_EQ(held.use_count(), 1);
}

TEST_F(Coroutines, ReportWhatCannotBe) {
  std::vector<int> steps;
  EXPECT_THROW(routines->Add(owner, nullptr), Engine::ArgumentNullException);
  // With nothing to yield this routine would note -1 as soon as it ran, so the empty vector shows
  // that it never began.
  routines->Add(nullptr, Yield(steps, {}));
  Step();
  Step();
  EXPECT_THAT(steps, IsEmpty());
  EXPECT_THAT(console.Take(), ElementsAre("Error: 传入不支持的refObj,当前针对HalvCoroutine的操作即将被移除释放"));

  // The engine's own wait type is refused when the routine yields it, not when the routine is
  // added.
  routines->Add(owner, Yield(steps, {Engine::WaitForSeconds{1}}));
  Step();
  EXPECT_THROW(Step(), Engine::NotSupportedException);
}

TEST_F(Coroutines, NeverShareAWaitAfterAnError) {
  struct Broken : Engine::IRoutine {
    bool MoveNext() override {
      if (++steps == 2) throw Engine::FormatException("broken");
      return true;
    }
    Value Current() const override { return Coro::Wait(steps == 1 ? 0.01f : 1); }
    int steps = 0;
  };
  std::vector<int> steps;
  routines->Add(owner, Yield(steps, {nullptr, nullptr, Coro::Wait(0.1f)}));
  routines->Add(owner, std::make_shared<Broken>());
  Step();
  Step();
  EXPECT_THROW(Step(), Engine::FormatException);
  // The third value is yielded in the first of these steps, and the other six count 0.096, short
  // of 0.1. A second routine counting on the same wait object would end it sooner.
  for (int i = 0; i < 7; ++i) Step();
  EXPECT_THAT(steps, ElementsAre(0, 1, 2)) << "nobody else counts the time of its wait";
  Step();
  EXPECT_THAT(steps, ElementsAre(0, 1, 2, -1));
}

}  // namespace
}  // namespace Brannock
