/*
 * Runs coroutines on a component and checks in which frame each step goes on. The routines append
 * letters to a shared string, and the fixture empties it after each simulated frame, so a list of
 * strings shows the timing. A routine runs up to its first wait inside `StartRoutine`; from then
 * on it moves only when `Frame::Step` is called or it is started again.
 */
#include "engine/scene/world.h"
#include "engine/tasks/async_operation.h"

namespace Engine {
namespace {

class Routines : public World {
 protected:
  /// What `routine` has written after each of `frames` frames of a quarter second.
  Log Frames(int count) {
    Log frames;
    for (int i = 0; i < count; ++i) {
      Frame::Step(0.25f);
      // Taking the text out here leaves each entry with only what its own frame wrote. Text from
      // before the first frame lands in the first entry unless the test takes it out earlier.
      frames.push_back(std::exchange(written, ""));
    }
    return frames;
  }

  std::string written;
  Ref<Component> owner = SceneObject::Create("owner")->AddComponent<Component>();
};

// Three steps with the same wait between them. `written` is a reference kept in the coroutine's
// frame, so the string must outlive the routine.
Routine Write(std::string& written, Value wait) {
  written += "a";
  co_yield wait;
  written += "b";
  co_yield wait;
  written += "c";
}

TEST_F(Routines, WaitInFramesAndSeconds) {
  // Each row has the wait, the time scale and the text of four frames. With 0.3 seconds at scale
  // 1, frame 1 reaches 0.25 and is too early, frame 2 reaches 0.5 and writes "b", and the next
  // wait starts there and ends in frame 4. At scale 0 scaled waits above zero never end, but real
  // seconds still do. A quarter second holds several fixed steps, so "bc" comes in one frame.
  const std::tuple<Value, float, Log> cases[] = {
      {nullptr, 1, {"b", "c", "", ""}},
      {WaitForSeconds{0}, 1, {"b", "c", "", ""}},
      {WaitForSeconds{0.3f}, 1, {"", "b", "", "c"}},
      {WaitForSeconds{0.5f}, 2, {"b", "c", "", ""}},
      {WaitForSeconds{0}, 0, {"b", "c", "", ""}},
      {WaitForSeconds{0.25f}, 0, {"", "", "", ""}},
      {WaitForRealSeconds{0.5f}, 0, {"", "b", "", "c"}},
      {WaitForEndOfFrame{}, 0, {"b", "c", "", ""}},
      {WaitForFixedStep{}, 1, {"bc", "", "", ""}},
      {WaitForFixedStep{}, 0, {"", "", "", ""}},
  };
  for (const auto& [wait, scale, expected] : cases) {
    Time::SetScale(scale);
    owner->StartRoutine(Write(written, wait));
    EXPECT_EQ(std::exchange(written, ""), "a") << "inside the start";
    EXPECT_EQ(Frames(4), expected);
    // Rows with stopped time leave their routine waiting; it would write into a later row once
    // time runs again.
    owner->StopRoutines();
  }
}

TEST_F(Routines, NameWhatTheyCantWaitFor) {
  owner->StartRoutine(Write(written, 1.5f));
  // A value that is no wait counts as one frame. The "a" from the start is still in the string,
  // hence "ab".
  EXPECT_EQ(Frames(2), (Log{"ab", "c"}));
  EXPECT_THAT(console.Take(), testing::ElementsAre(testing::HasSubstr("can't wait for a System.Single")));
}

TEST_F(Routines, RunInnerOnesToTheirEnd) {
  auto outer = [](std::string& out, RoutinePtr running) -> Routine {
    co_yield Write(out, nullptr);
    out += "|";
    co_yield running;
    out += "!";
  };
  RoutinePtr running = owner->StartRoutine(Write(written, WaitForSeconds{0.75f}));
  owner->StartRoutine(outer(written, running));
  EXPECT_EQ(std::exchange(written, ""), "aa");
  // A yielded `Routine` is run by the outer one, which goes on in the frame where it ends: "c|". A
  // routine that was started on its own is only watched. It writes "c" in frame 6, and the outer
  // one notices in frame 7.
  EXPECT_EQ(Frames(7), (Log{"b", "c|", "b", "", "", "c", "!"}));
}

TEST_F(Routines, WaitForOperationsAndConditions) {
  struct Until : CustomWait {
    explicit Until(const bool& c) : condition(c) {}
    bool KeepWaiting() const override { return !condition; }
    // A reference, so that the routine sees the test's later change; the flag must outlive the
    // wait.
    const bool& condition;
  };
  TaskSource<> work;
  bool condition = false;
  auto wait = [](std::string& out, std::shared_ptr<AsyncOperation> operation, RoutinePtr until) -> Routine {
    co_yield operation;
    out += "operation";
    co_yield until;
    out += "condition";
  };
  owner->StartRoutine(wait(written, std::make_shared<AsyncOperation>(work.Get()), std::make_shared<Until>(condition)));
  EXPECT_EQ(Frames(1), Log{""});
  work.SetResult();
  // Setting the result doesn't resume the routine by itself; the next frame does.
  EXPECT_EQ(Frames(2), (Log{"operation", ""}));
  condition = true;
  EXPECT_EQ(Frames(1), Log{"condition"});
}

TEST_F(Routines, GoOnWhereTheyStoodWhenStartedAgain) {
  RoutinePtr routine = owner->StartRoutine(Write(written, nullptr));
  owner->StopRoutine(routine);
  owner->StopRoutine(nullptr);
  EXPECT_EQ(Frames(2), (Log{"a", ""}));
  owner->StartRoutine(routine);
  // Stopping keeps the coroutine's position. Starting it again runs the next step at once, inside
  // the call, instead of beginning with "a".
  EXPECT_EQ(std::exchange(written, ""), "b");
  EXPECT_EQ(Frames(2), (Log{"c", ""}));
}

// Each ends the routine from inside its second step, which it may finish.
TEST_F(Routines, EndFromInside) {
  const std::pair<std::function<void(Ref<Component>)>, std::string> ends[] = {
      {[](Ref<Component> component) { component->StopRoutines(); }, "b~"},
      {[](Ref<Component> component) { component->Owner()->SetActive(false); }, "b~"},
      {[](Ref<Component> component) { Destroy(component); }, "b~"},
      {[](Ref<Component> component) { DestroyNow(component->Owner()); }, "b~"},
      {[](Ref<Component>) { throw FormatException("step"); }, "~"},
  };
  auto run = [](std::string& out, Ref<Component> component, std::function<void(Ref<Component>)> end) -> Routine {
    // Its destructor writes "~" when the coroutine's frame is destroyed, which shows that an ended
    // routine is released and not just left waiting.
    struct Last {
      ~Last() { out += "~"; }
      std::string& out;
    } last{out};
    co_yield nullptr;
    end(component);
    out += "b";
    // The routine has been ended by now, so this inner one must not begin: an "a" would show in
    // the text. In the throwing case the "b" above is skipped as well.
    co_yield Write(out, nullptr);
    out += "never";
  };
  for (const auto& [end, expected] : ends) {
    auto component = SceneObject::Create("short-lived")->AddComponent<Component>();
    component->StartRoutine(run(written, component, end));
    EXPECT_THAT(Frames(2), ElementsAre(expected, ""));
  }
  EXPECT_THAT(console.Take(), ElementsAre("Exception: step"));
}

TEST_F(Routines, NeedAnActiveObject) {
  // A disabled component can still start and run routines. An inactive object ends them for good,
  // so making it active again resumes nothing, and starting one there throws.
  owner->SetEnabled(false);
  owner->StartRoutine(Write(written, nullptr));
  EXPECT_EQ(Frames(1), Log{"ab"});
  owner->Owner()->SetActive(false);
  owner->Owner()->SetActive(true);
  EXPECT_EQ(Frames(1), Log{""});
  owner->Owner()->SetActive(false);
  EXPECT_THROW(owner->StartRoutine(Write(written, nullptr)), InvalidOperationException);
  EXPECT_THROW(owner->StartRoutine(nullptr), ArgumentNullException);
}

}  // namespace
}  // namespace Engine
