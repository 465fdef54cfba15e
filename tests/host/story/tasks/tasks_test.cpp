/*
 * Checks coroutine tasks and delays by stepping frames of chosen lengths and comparing what was
 * noted meanwhile. Routines and callbacks append to one log; In() steps the frames and hands over
 * what they added, so an expectation covers its own frames alone. The tests differ in what a
 * task's life hangs on: a scene, an object, a component, its own handle or the guest program. The
 * last one makes the calls from C# and reads what the guest printed.
 */
#include "engine/hot/guest.h"
#include "engine/scene/world.h"
#include "engine/tasks/manual_clock.h"
#include "host/story/tasks/coroutine_hosts.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

using namespace Engine;
using testing::IsEmpty;
using Delays = DeLayWantToExtenSion;

class StoryTasks : public World {
 protected:
  /// Notes its letter, and waits a second after each.
  CoroutineTask::Factory Notes(std::string letters) {
    // A factory rather than a routine: each call builds a new one with its own copy of the
    // letters, which lets a task begin again at the first letter.
    return [this, letters] { return RoutinePtr(Note(&log, letters)); };
  }
  // The letters come by value because a coroutine keeps its parameters in its own frame; a
  // reference would dangle once the factory's copy is gone. The log is a pointer and has to
  // outlive the routine.
  static Routine Note(Log* log, std::string letters) {
    for (const char letter : letters) {
      log->push_back(std::string(1, letter));
      // The last letter is followed by a wait too, so the routine of "abc" ends a second after
      // "c".
      co_yield WaitForSeconds{1};
    }
  }
  /// What was noted in each of these frames.
  Log In(std::initializer_list<float> frames) {
    // Whatever was noted between two calls is dropped here, so it can't slip into the next
    // expectation.
    log.clear();
    for (const float seconds : frames) Frame::Step(seconds);
    return std::exchange(log, {});
  }
  Action<> Say(std::string word) {
    return [this, word] { log.push_back(word); };
  }

  ManualClock clock;
};

TEST_F(StoryTasks, BeginInTheNextFrameAndObeyTheirHandle) {
  const auto task = CoroutineTask::SetCoroutineTask(Notes("abc"), "letters");
  EXPECT_EQ(task->taskName, "letters");
  EXPECT_THAT(log, IsEmpty());
  EXPECT_THAT(In({0.1f}), ElementsAre("a"));

  task->Pause();  // the wait goes on, the next step doesn't come
  // The second after "a" runs out during these three, yet "b" is held back. After Unpause a frame
  // of 0.1 is enough to bring it.
  EXPECT_THAT(In({1, 1, 1}), IsEmpty());
  task->Unpause();
  EXPECT_THAT(In({0.1f}), ElementsAre("b"));

  task->Stop();
  EXPECT_FALSE(task->Running());
  EXPECT_EQ(CrossSceneCorotineManage::Ins()->RunningCo->size(), 1);  // until the wait is over
  EXPECT_THAT(In({1, 1}), IsEmpty());
  EXPECT_THAT(*CrossSceneCorotineManage::Ins()->RunningCo, IsEmpty());
  // Without an argument Start goes on with the routine where it stopped, so "c" is next and not
  // "a". The two long frames use up the wait after it, and the task is over.
  task->Start();
  EXPECT_THAT(In({0.1f, 1, 1}), ElementsAre("c"));
  EXPECT_FALSE(task->Running());

  // With true the run begins anew at the first letter.
  task->Start(true);
  EXPECT_THAT(In({0.1f}), ElementsAre("a"));
  task->Start(true);  // the earlier run ends, and doesn't step the same routine
  EXPECT_THAT(In({0.1f, 1, 1, 1, 1}), ElementsAre("a", "b", "c"));
}

TEST_F(StoryTasks, OnesThatAreNotStartedWait) {
  // The last argument keeps the task from starting, so its host has nothing in RunningCo yet.
  const auto task = CoroutineTask::SingleSetCoroutineTask(Notes("a"), "", false);
  EXPECT_THAT(*SingleSceneCorotineManage::Ins()->RunningCo, IsEmpty());
  EXPECT_THAT(In({1, 1}), IsEmpty());
  // A pause set before the start outlasts it: Start alone brings no letter, and the first one
  // comes after Unpause.
  task->Pause();
  task->Start();
  EXPECT_THAT(In({1, 1}), IsEmpty());
  task->Unpause();
  EXPECT_THAT(In({1}), ElementsAre("a"));
}

TEST_F(StoryTasks, LiveAsLongAsTheirHost) {
  const Ref<Scene> other = Scene::Create("other");
  CoroutineTask::SetCoroutineTask(Notes("aaaaaaaa"), "shared");
  CoroutineTask::SingleSetCoroutineTask(Notes("bbbbbbbb"), "single");
  const auto kept = CoroutineTask::DontDestorySetCoroutineTask(Notes("cccc"), "kept");
  EXPECT_TRUE(SceneObject::Find("test--协程管理器"));
  EXPECT_TRUE(SceneObject::Find("test--跨场景协程管理器"));
  EXPECT_TRUE(SceneObject::Find("不销毁协程管理器"));

  Scene::SetActive(other);
  // The shared host already stands in the first scene, so "d" joins it there although "other" is
  // active now, and ends with that scene below. The single task gets a host in "other" and lives
  // on.
  CoroutineTask::SetCoroutineTask(Notes("dddddddd"), "shared, too");
  CoroutineTask::SingleSetCoroutineTask(Notes("eeeeeeee"), "single");
  EXPECT_TRUE(SceneObject::Find("other--协程管理器"));
  EXPECT_THAT(In({0.1f}), ElementsAre("a", "b", "c", "d", "e"));
  Scene::Unload(scene);
  EXPECT_THAT(In({1}), ElementsAre("c", "e"));
  // The shared host went with the first scene, so this delay works only if a new one is made for
  // it.
  Delays::InvokeWaitForSeconds(1, Say("new host"));
  EXPECT_THAT(In({0.1f, 1}), ElementsAre("c", "e", "new host"));

  // Three of the four letters of "cccc" are out by now. The fourth and the wait after it fit into
  // these four seconds, so the last task of that host ends.
  In({1, 1, 1, 1});
  EXPECT_FALSE(SceneObject::Find("不销毁协程管理器")) << "it ends with its last task";
  kept->Start(true);
  EXPECT_THAT(In({0.1f}), testing::Contains("c"));
}

TEST_F(StoryTasks, EndAndRestWithObjectsAndScenes) {
  const Ref<SceneObject> cloud = SceneObject::Create("cloud");
  const auto rain = CoroutineTask::DontDestorySetCoroutineTask(Notes("aaaaaaaa"), "rain");
  // Both calls return the task itself, which allows the chain.
  EXPECT_EQ(rain->AddMonoLife(cloud)->AddMonoHideAndShowLife(cloud), rain);
  EXPECT_THAT(In({0.1f}), ElementsAre("a"));
  // Hiding the cloud holds the rain back. Two seconds pass unseen, but after the cloud is shown
  // again one "a" comes, not three: missed letters aren't made up for.
  cloud->SetActive(false);
  EXPECT_THAT(In({1, 1}), IsEmpty());
  cloud->SetActive(true);
  EXPECT_THAT(In({1}), ElementsAre("a"));
  Destroy(cloud);
  EXPECT_THAT(In({0.1f, 1, 1}), IsEmpty());

  // The wind is bound to the scene that is active at this call. Unloading "another" leaves it
  // running, while unloading the first scene ends it, although its host isn't tied to a scene.
  const auto wind = CoroutineTask::DontDestorySetCoroutineTask(Notes("bbbbbbbb"), "wind")->AddActiveSceneLife();
  EXPECT_THAT(In({0.1f}), ElementsAre("b"));
  Scene::Unload(Scene::Create("another"));
  EXPECT_TRUE(wind->Running());
  const Ref<Scene> last = Scene::Create("last");
  Scene::Unload(scene);
  EXPECT_FALSE(wind->Running());
}

TEST_F(StoryTasks, AFailureEndsOnlyTheTaskItself) {
  const auto task = CoroutineTask::SetCoroutineTask([] {
    // The inner lambda captures nothing, so its coroutine doesn't depend on the lambda object,
    // which is gone after this statement.
    return RoutinePtr([]() -> Routine {
      // The yield puts the throw into a later step than the start.
      co_yield nullptr;
      throw InvalidOperationException("Broken");
    }());
  });
  Delays::InvokeRepeating(Say("on"), 1);
  // The first call comes at once in the first frame, then one each second, also in the frame where
  // the other task fails.
  EXPECT_THAT(In({0.1f, 1, 1}), ElementsAre("on", "on", "on"));
  EXPECT_THAT(console.Take(), ElementsAre("Exception: Broken"));
  EXPECT_FALSE(task->Running());
  EXPECT_EQ(CrossSceneCorotineManage::Ins()->RunningCo->size(), 1);
}

TEST_F(StoryTasks, DelaysFollowTheirClock) {
  Time::SetScale(0.5f);
  // At half speed a second of game time takes two real ones, so "game" needs both long frames,
  // while "real" with its true is there after one.
  Delays::InvokeWaitForSeconds(1, Say("game"));
  Delays::DelayToDo(1, Say("real"), true);
  Delays::SingleInvokeWaitForEndOfFrame(Say("end"));
  // Here true makes the first call wait for the interval as well. The interval follows game time,
  // so "again" comes together with "game".
  const auto repeated = Delays::InvokeRepeating(Say("again"), 1, true);
  EXPECT_THAT(In({0.1f}), ElementsAre("end"));
  EXPECT_THAT(In({1}), ElementsAre("real"));
  EXPECT_THAT(In({1}), ElementsAre("game", "again"));
  repeated->Stop();
  EXPECT_THAT(In({2, 2, 2}), IsEmpty());
  EXPECT_EQ(repeated->taskName, "RepeatDelayIe");
}

TEST_F(StoryTasks, ComponentsDelayCallsToo) {
  const Ref<Component> door = SceneObject::Create("door")->AddComponent<CorotineTaskLife>();
  // Without an action there is nothing to start, and the result is null.
  EXPECT_EQ(StoryBehaviourExtension::InvokeWaitForSeconds(door, nullptr, 1), nullptr);
  StoryBehaviourExtension::InvokeRepeatingWaitForSeconds(door, Say("thrice"), 1, 3);
  StoryBehaviourExtension::InvokeRepeatingWaitForSeconds(door, Say("never"), 1, 0);
  StoryBehaviourExtension::InvokeRepeatingWaitForSeconds(door, Say("always"), 4);
  StoryBehaviourExtension::InvokeWaitForFixedUpdate(door, nullptr);
  // These waits begin at the call and not in the next frame: "thrice" comes after 1, 2 and 3
  // seconds and "always" after 4. A count of 0 gives no call, and without a count they go on until
  // StopRoutines.
  EXPECT_THAT(In({1, 1, 1, 1}), ElementsAre("thrice", "thrice", "thrice", "always"));
  door->StopRoutines();
  EXPECT_THAT(In({4, 4}), IsEmpty());
}

TEST_F(StoryTasks, OneHandleCancelsAChainOfDelays) {
  // With game time standing still, the delays can come due by real time alone.
  Time::SetScale(0);
  const auto two =
      MaskTweenExtension::DelayInvoke(MaskTweenExtension::DelayInvoke(TweenPtr(), 1, Say("a")), 2, Say("b"));
  const TweenPtr first = two->tween;
  // The 2 is counted from the beginning and not from "a": after 1.1 seconds the first is due,
  // after 2.2 in all the second. Counted from "a" it would take 3.
  EXPECT_THAT(In({0, 1.1f, 1.1f}), ElementsAre("a", "b"));
  // The handle swaps its tween on the way, so a tween taken from it early isn't a lasting way to
  // reach the chain.
  EXPECT_NE(two->tween, first);

  const auto killed =
      MaskTweenExtension::DelayInvoke(MaskTweenExtension::DelayInvoke(TweenPtr(), 1, Say("a")), 2, Say("b"));
  // The handle of the outer call stands for both delays, so "a" doesn't come either.
  killed->KillTween();
  EXPECT_THAT(In({0, 1.1f, 1.1f}), IsEmpty());
}

// The guest's side of the test. Fall takes its arguments separately from the method, so a task has
// to keep them for a new run; Stay leaves work behind that is still going when the guest ends.
constexpr std::string_view kRain = R"(
using System;
using System.Collections;
using Engine;
using Lumora.Nimbra.StoryPlus;

static class Weather {
  static CoroutineTask rain, snow;

  static IEnumerator Fall(string what, int times) {
    for (int i = 0; i < times; i++) {
      Console.Write(what + i + " ");
      yield return new WaitForSeconds(1);
    }
  }
  static IEnumerator Shine() {
    Console.Write("sun ");
    yield return null;
    Console.Write("moon ");
  }

  static string Begin() {
    rain = CoroutineTask.SetCoroutineTask(Fall, "drop", 2);
    snow = CoroutineTask.SingleSetCoroutineTask<string, int>(Fall, "flake", 1, "snow");
    return rain.taskName + " " + snow.taskName + " " + CoroutineTask.DontDestorySetCoroutineTask(Shine).taskName;
  }
  static void Again() {
    rain.Reset();
    snow.Start(true);
  }
  static void Stay() {
    CoroutineTask.DontDestorySetCoroutineTask(Fall, "hail", 9);
    DeLayWantToExtenSion.DontDestoryInvokeRepeating(() => Console.Write("fog "), 1);
    DeLayWantToExtenSion.DontDestoryInvokeWaitForSeconds(2, () => Console.Write("frost "));
  }
  static void Wait(Component owner) =>
      owner.InvokeWaitForYieldInstruction<WaitForSeconds>(wait => Console.Write("waited " + wait.seconds), new WaitForSeconds(2));
}
)";

TEST_F(StoryTasks, HotCodeKeepsItsArguments) {
  // Optional, so that the guest can be destroyed in the middle of the test.
  std::optional<Guest> guest(CompileGuest(kRain));
  const auto printedIn = [&](std::initializer_list<float> frames) {
    In(frames);
    return std::exchange(guest->printed, "");
  };
  // A task without a name is called after its method, as "Fall" and "Shine" are here; a name that
  // was given wins.
  EXPECT_EQ(guest->Call("Weather", "Begin").As<Text>(), "Fall snow Shine");
  EXPECT_EQ(printedIn({0.1f, 0.1f}), "drop0 flake0 sun moon ");
  guest->Call("Weather", "Again");
  // Both tasks begin anew with their first arguments: "drop" runs twice and "flake" once, as in
  // Begin.
  EXPECT_EQ(printedIn({0.1f, 1, 1}), "flake0 drop0 drop1 ");
  guest->Call("Weather", "Wait", {SceneObject::Create("owner")->AddComponent<CorotineTaskLife>()});
  EXPECT_EQ(printedIn({1, 1.1f}), "waited 2");

  guest->Call("Weather", "Stay");
  EXPECT_EQ(printedIn({0.1f}), "hail0 fog ");
  // "hail" has eight rounds to go, "fog" has no end and "frost" is not yet due. What the end
  // itself writes is taken away first, so the check covers the frames after it.
  guest.reset();
  console.Take();
  In({1, 1, 1});
  EXPECT_THAT(console.Take(), IsEmpty()) << "tasks end with their game";
  EXPECT_FALSE(SceneObject::Find("不销毁协程管理器"));
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
