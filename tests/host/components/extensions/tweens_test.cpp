/*
 * Checks tweens that change values, pulse, shake, get awaited or end by a token, both from C++ and
 * from C# compiled within the test. Time moves only through Run, a tenth of a second at each step.
 * Await runs as a coroutine beside the test and writes its outcome into a string, which stays
 * empty for as long as the tween leaves it waiting.
 */
#include <thread>

#include "engine/scene/world.h"
#include "engine/tasks/task_canceled_exception.h"
#include "host/components/extensions/tween_awaiter.h"
#include "host/components/extensions/tween_library_extension.h"
#include "host/components/extensions/tween_token_manager.h"
#include "support/csharp_checks.h"
#include "support/drawn.h"
#include "support/near.h"

namespace App::Main {
namespace {

using namespace Engine;
using Lib = TweenLibraryExtension;

class TweenUtilities : public World {
 protected:
  static void Run(int frames) {
    while (frames-- > 0) Frame::Step(0.1f);
  }
  /// How awaiting the tween ended.
  static Task<> Await(TweenPtr tween, bool cancelOnKilled, std::string& how) {
    try {
      // The flag decides what a kill means to the one who waits: with it the await throws, without
      // it the await returns normally. The result goes through a reference, so the caller's string
      // must outlive the coroutine.
      co_await std::make_shared<TweenAwaiter>(tween, cancelOnKilled);
      how = "done";
    } catch (const TaskCanceledException&) {
      how = "cancelled";
    }
  }
};

TEST_F(TweenUtilities, ChangeValuesAndCallBack) {
  std::vector<float> numbers;
  Vector3 place;
  Color color;
  int ended = 0;
  const auto end = [&] { ++ended; };
  Lib::NumberChange(2, 4, 0.2f, [&](float value) { numbers.push_back(value); }, end, EaseKind::Linear, 0.1f);
  Lib::Vector3Change({0, 0, 2}, {2, 0, 0}, 0.4f, [&](Vector3 value) { place = value; }, end);
  Lib::ColorChange({0, 0, 0, 0}, {1, 1, 1, 1}, 0.4f, [&](Color value) { color = value; }, end);
  Run(2);
  // After 0.2 of 0.4 seconds both values are halfway: (0, 0, 2) to (2, 0, 0) gives (1, 0, 1), and
  // alpha is 0.5.
  ExpectNear(place, {1, 0, 1}, 1e-4f);
  EXPECT_NEAR(color.a, 0.5f, 1e-4f);
  Run(4);
  ASSERT_FALSE(numbers.empty());
  EXPECT_NEAR(numbers.front(), 2, 1e-4f);
  // The last value must be the end value exactly, not merely close to it.
  EXPECT_EQ(numbers.back(), 4);
  EXPECT_EQ(ended, 3);
}

TEST_F(TweenUtilities, PulseOnceAtATimeEvenWhileTheGameRests) {
  const auto button = SceneObject::Create("button");
  button->GetTransform()->SetLocalScale({2, 2, 2});
  int first = 0, second = 0;
  // With the scale at 0 the pulse can only advance on time that ignores the scale.
  Time::SetScale(0);
  Lib::PlayScale(button, [&] { ++first; }, 1.5f, 0.2f);
  // The button is still pulsing, so this call is ignored along with its callback, and second stays
  // 0.
  Lib::PlayScale(button, [&] { ++second; });
  Run(2);
  // The factor applies to the button's own scale: 2 times 1.5 is 3. Afterwards it returns to 2,
  // not to 1.
  ExpectNear(button->GetTransform()->LocalScale(), {3, 3, 3}, 1e-4f);
  Run(3);
  ExpectNear(button->GetTransform()->LocalScale(), {2, 2, 2}, 1e-4f);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(second, 0);
  Lib::PlayScale(button, [&] { ++second; });
  Run(4);
  EXPECT_EQ(second, 1);
}

TEST_F(TweenUtilities, ShakeUntilTheObjectIsAtRestOrGone) {
  const auto ball = SceneObject::Create("ball"), bubble = SceneObject::Create("bubble");
  const Ref<Transform> place = ball->GetTransform();
  const Drawn drawn(place);
  Lib::DoShakePosition(place);
  Lib::DoShakeRotation(place);
  Lib::DoShakeScale(place);
  const TweenPtr other = Lib::DoShakeScale(bubble->GetTransform());
  Run(1);
  EXPECT_NE(drawn.position, Vector3::Zero());
  EXPECT_NE(drawn.scale, Vector3::One());
  // The shake of the bubble is still under way here. It has to end by itself once its transform is
  // gone.
  Destroy(bubble);
  Run(5);
  EXPECT_FALSE(other->IsActive());
  // Three shakes ran on one transform at the same time, and each must bring its own part back to
  // where it began.
  ExpectNear(place->LocalPosition(), {}, 1e-4f);
  ExpectNear(place->LocalScale(), {1, 1, 1}, 1e-4f);
  EXPECT_NEAR(Quaternion::Angle(place->LocalRotation(), {}), 0, 0.1f);
}

TEST_F(TweenUtilities, AreAwaited) {
  const auto tween = [] { return Tweens::Float(0, 1, 0.2f, [](float) {}); };
  std::string finished, killed, cancelled, dead, orphaned, linked;
  Forget(Await(tween(), true, finished));
  const TweenPtr shared = tween();
  // Two coroutines wait for the same tween and differ only in the flag, so a single kill shows
  // both outcomes.
  Forget(Await(shared, false, killed));
  Forget(Await(shared, true, cancelled));
  const auto ball = SceneObject::Create("ball");
  Forget(Await(Tweens::Move(ball->GetTransform(), {}, 0.2f), false, orphaned));
  Forget(Await(tween()->SetLink(ball), false, linked));
  EXPECT_EQ(finished + killed + cancelled, "");
  // Both waiting coroutines go on within this call; no frame is needed.
  shared->Kill();
  EXPECT_EQ(killed, "done");
  EXPECT_EQ(cancelled, "cancelled");
  // The tween is already dead before the await begins, so this counts as done in spite of the
  // flag.
  Forget(Await(shared, true, dead));
  EXPECT_EQ(dead, "done");
  // One tween moves the ball and the other is linked to it. Both die with it, and their awaits
  // never return.
  Destroy(ball);
  Run(3);
  EXPECT_EQ(finished, "done");
  EXPECT_EQ(orphaned, "") << "what follows would count it as completed";
  EXPECT_EQ(linked, "");
}

TEST_F(TweenUtilities, EndWithAnyOfTheirTokens) {
  // Tries each token in turn, since setting the second must not replace the first.
  for (const int which : {0, 1}) {
    const CancelSource sources[2];
    float value = 0;
    const TweenPtr tween = TweenTokenExtensions::SetToken(
        TweenTokenExtensions::SetToken(Tweens::Float(0, 1, 1, [&](float now) { value = now; }), sources[0].Token()),
        sources[1].Token());
    Run(1);
    std::thread([&] { sources[which].Cancel(); }).join();
    // Cancelling from another thread only leaves a request; the tween ends in the next step on the
    // main thread.
    EXPECT_TRUE(tween->IsActive()) << "killed on another thread";
    Run(1);
    EXPECT_FALSE(tween->IsActive());
    // At most two steps of 0.1 have run on a tween of one second, so the value stays near 0.2.
    // Completion would have set it to 1.
    EXPECT_LT(value, 0.5f) << "a killed tween isn't completed";
  }
}

TEST_F(TweenUtilities, LetGoOfTokensWhenTheyHaveEnded) {
  const CancelSource source, fired;
  fired.Cancel();
  TweenPtr tween = TweenTokenExtensions::SetToken(Tweens::Float(0, 1, 0.1f, [](float) {}), source.Token());
  // A token that was cancelled beforehand ends the tween at once.
  EXPECT_FALSE(TweenTokenExtensions::SetToken(Tweens::Float(0, 1, 1, [](float) {}), fired.Token())->IsActive());
  EXPECT_EQ(TweenTokenExtensions::SetToken(TweenPtr(), source.Token()), nullptr);
  Run(3);
  const std::weak_ptr<Tween> weak = tween;
  tween = nullptr;
  // source is still alive here, so this fails if its token's registration keeps the finished
  // tween.
  EXPECT_TRUE(weak.expired());
  source.Cancel();
}

TEST_F(TweenUtilities, AreThereForGames) {
  Guest guest(CompileGuest(R"cs(
using System;
using System.Threading;
using System.Threading.Tasks;
using App.Main;
using Engine;

static class Toy {
  static string heard = "";
  static async void Play(SceneObject ball) {
    var source = new CancellationTokenSource();
    await TweenLibraryExtension.NumberChange(0, 1, 0.1f, value => {});
    heard += "counted ";
    ball.PlayScale(source.Cancel, time: 0.1f);
    Tween shake = ball.Transform.DoShakePosition(9).SetToken(source.Token);
    try {
      await shake.GetAwaiter(true);
    } catch (Exception error) {
      heard += error.GetType().Name;
    }
  }
  static string Heard() => heard;
}
)cs"));
  guest.Call("Toy", "Play", {SceneObject::Create("ball")});
  // Leaves time for the whole chain: the count ends, the pulse ends and cancels the source, and
  // the token then kills the shake that is being awaited.
  Run(9);
  EXPECT_EQ(guest.Call("Toy", "Heard").As<Text>(), "counted TaskCanceledException");
}

TEST_F(TweenUtilities, OfOneObjectAreEndedByGames) {
  Guest guest(CompileGuest(R"cs(
using Engine;

class Bottle : Component {}
static class Toy {
  static string Stop() {
    SceneObject a = SceneObject.Create("a"), b = SceneObject.Create("b");
    var bottle = a.AddComponent<Bottle>();
    Tweens.MoveLocal(a.Transform, new Vector3(1, 0, 0), 9);
    Tweens.MoveLocal(b.Transform, new Vector3(1, 0, 0), 9);
    Tweens.Delayed(9, null).SetTarget(bottle);
    return Tweens.KillAll(a.Transform) + " " + Tweens.KillAll(bottle) + " " + b.Transform.LocalPosition.x;
  }
}
)cs"));
  // Each KillAll returns how many tweens it ended, by transform or by the target set. The last 0
  // is b's place, as no frame has run.
  EXPECT_EQ(guest.Call("Toy", "Stop").As<Text>(), "1 1 0");
}

TEST(HotCompiler, TakesNoObjectForABool) {
  constexpr const char* kMistake = "class Toy { void Show(Engine.SceneObject ball) => ball.SetActive(ball); }";
  // The object is passed where SetActive takes a bool, and the compiler must refuse this with a
  // message that names the parameter.
  EXPECT_THAT([] { CompileGuest(kMistake); },
              testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("active is a bool.")));
  // Where a `null` means something else, it still does.
  CompileGuest("class Toy { object Make(System.Type type) => ReflectionExtensions.InvokeConstructor(type, null); }");
}

}  // namespace
}  // namespace App::Main
