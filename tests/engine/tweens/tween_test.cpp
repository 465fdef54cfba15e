/*
 * Runs tweens on a ball, or on plain floats, and checks values and callbacks after frames of known
 * length. A tween registers itself when it is made and moves with Frame::Step, so the tests need
 * not hold it unless they steer it. Sequences take tweens over and lead them through their rounds.
 * Many of the tests use linear easing, so that an expected place can be worked out from the time
 * alone.
 */
#include "engine/tweens/tween.h"

#include "engine/scene/world.h"
#include "support/drawn.h"

namespace Engine {
namespace {

class Motion : public World {
 protected:
  // Tweens are kept outside of the fixture, and some tests start endless ones, which would go on
  // in the next test. This runs before the ball and the world are taken down.
  ~Motion() override { Tweens::KillAll(); }
  Ref<SceneObject> ball = SceneObject::Create("Ball");
  Vector3 At() const { return ball->GetTransform()->Position(); }
};

TEST(Ease, BeginsAndEndsWhereItShould) {
  for (int32_t kind = 0; kind <= static_cast<int32_t>(EaseKind::InOutBounce); ++kind) {
    EXPECT_NEAR(EaseValue(static_cast<EaseKind>(kind), 2, 6, 0), 2, 1e-2) << kind;
    EXPECT_NEAR(EaseValue(static_cast<EaseKind>(kind), 2, 6, 1), 6, 1e-2) << kind;
  }
  // Halfway, the quadratic kinds give 0.5 * 0.5 = 0.25 and 1 - 0.25 = 0.75. A kind that is unset
  // behaves like OutQuad. InOutBack first swings below its start, hence the negative value.
  EXPECT_FLOAT_EQ(EaseValue(EaseKind::InQuad, 0, 1, 0.5f), 0.25f);
  EXPECT_FLOAT_EQ(EaseValue(EaseKind::OutQuad, 0, 1, 0.5f), 0.75f);
  EXPECT_FLOAT_EQ(EaseValue(EaseKind::Unset, 0, 1, 0.5f), 0.75f);
  EXPECT_NEAR(EaseValue(EaseKind::InOutBack, 0, 1, 0.2f), -0.0925557f, 1e-6f);
}

TEST_F(Motion, ATweenMovesFromWhereItsTargetIsWhenItBegins) {
  std::string order;
  auto tween = Tweens::Move(ball->GetTransform(), {10, 0, 0}, 1)->SetEase(EaseKind::Linear)->SetDelay(0.5f);
  tween->OnStart([&] { order += "start;"; })->OnComplete([&] { order += "complete;"; })->OnKill([&] {
    order += "kill;";
  });
  // The ball is moved after the tween is made but before its delay is over. The start is read when
  // the delay ends, so halfway lies between 2 and 10, at 6; a start read at once would give 5.
  ball->GetTransform()->SetPosition({2, 0, 0});
  Frame::Step(0.5f);
  EXPECT_EQ(At().x, 2);
  Frame::Step(0.5f);
  EXPECT_EQ(At().x, 6);
  EXPECT_TRUE(Tweens::IsTweening(ball->GetTransform()));
  tween->Pause();
  Frame::Step(1);
  EXPECT_EQ(At().x, 6);
  tween->Resume();
  Frame::Step(1);
  EXPECT_EQ(At().x, 10);
  EXPECT_EQ(order, "start;complete;kill;");
  EXPECT_FALSE(tween->IsActive());
  tween->Kill();
  EXPECT_EQ(order, "start;complete;kill;") << "an ended one does nothing";
}

TEST_F(Motion, LoopsGoBackAndForthOrOn) {
  float value = 0;
  const Action<float> set = [&](float next) { value = next; };
  Tweens::Float(0, 1, 1, set)->SetEase(EaseKind::Linear)->SetLoops(2, LoopKind::BackAndForth);
  Frame::Step(0.75f);
  EXPECT_FLOAT_EQ(value, 0.75f);
  // At 1.25 the second round is a quarter on its way back, which gives 1 - 0.25. It ends at 2
  // where the first began, so the last step finds 0.
  Frame::Step(0.5f);
  EXPECT_FLOAT_EQ(value, 0.75f);
  Frame::Step(1);
  EXPECT_FLOAT_EQ(value, 0);
  Tweens::Float(0, 1, 1, set)->SetEase(EaseKind::Linear)->SetLoops(-1, LoopKind::Increment);
  // Five steps make 2.5 seconds: two full rounds add 1 each, and the third has come to 0.5.
  for (int i = 0; i < 5; ++i) Frame::Step(0.5f);
  EXPECT_FLOAT_EQ(value, 2.5f);
}

TEST_F(Motion, ASequenceReadsItsStartsAtTheirTurn) {
  std::string order;
  auto right = Tweens::Move(ball->GetTransform(), {1, 0, 0}, 1)->SetEase(EaseKind::Linear);
  auto up = Tweens::Move(ball->GetTransform(), {1, 1, 0}, 1)->SetEase(EaseKind::Linear);
  auto sequence =
      Tweens::Sequence()->Append(right)->AppendInterval(1)->AppendCallback([&] { order += "between;"; })->Append(up);
  sequence->OnComplete([&] { order += "complete;"; });
  // The first move takes the time from 0 to 1, the pause that from 1 to 2, and the callback and
  // the second move begin at 2. At 2.5 the second is half done. Its start is read at 2, when the
  // ball is already at x = 1.
  Frame::Step(1.5f);
  EXPECT_EQ(At(), (Vector3{1, 0, 0}));
  Frame::Step(1);
  EXPECT_EQ(order, "between;");
  EXPECT_NEAR(At().y, 0.5f, 1e-5f);
  Frame::Step(1);
  EXPECT_EQ(At(), (Vector3{1, 1, 0}));
  EXPECT_EQ(order, "between;complete;");
}

TEST_F(Motion, ASequenceMissesNothingAtTheEndOfARound) {
  int rounds = 0, complete = 0;
  Tweens::Sequence()->AppendInterval(1)->AppendCallback([&] { ++rounds; })->SetLoops(-1);
  auto last = Tweens::Move(ball->GetTransform(), {1, 0, 0}, 2)->OnComplete([&] { ++complete; });
  Tweens::Sequence()->Append(Tweens::Move(ball->GetTransform(), {}, 0.1f))->Append(last);
  // Four steps reach 2.8 seconds without stopping at the end of a round. The endless sequence has
  // passed 1 and 2, and the last tween of the other ended at 0.1 + 2 = 2.1.
  for (int i = 0; i < 4; ++i) Frame::Step(0.7f);
  EXPECT_EQ(rounds, 2);
  EXPECT_EQ(complete, 1);
}

TEST_F(Motion, TweensEndWithWhatTheyBelongTo) {
  int killed = 0;
  const Action<> count = [&] { ++killed; };
  Ref<SceneObject> owner = SceneObject::Create("Owner"), target = SceneObject::Create("Target");
  auto linked = Tweens::Float(0, 1, 9, [](float) {})->SetLink(owner)->OnKill(count);
  auto silent = Tweens::Move(target->GetTransform(), {1, 1, 1}, 9)->OnKill(count);
  auto delayed = Tweens::Delayed(9, count);
  Destroy(owner);
  Destroy(target);
  Frame::Step(0.1f);
  EXPECT_FALSE(linked->IsActive());
  EXPECT_FALSE(silent->IsActive());
  // The linked tween tells of its end when its owner goes, while the one whose target is gone ends
  // without a callback.
  EXPECT_EQ(killed, 1);
  // What is left is the delayed call. Its callback belongs to completion, so a plain kill doesn't
  // run it.
  EXPECT_EQ(Tweens::KillAll(), 1);
  EXPECT_EQ(killed, 1) << "a kill never completes";
  EXPECT_FALSE(delayed->IsActive());
}

TEST_F(Motion, PathsRunEvenlyAndShakesComeBack) {
  Tweens::Follow(ball->GetTransform(), {{1, 0, 0}, {10, 0, 0}}, 1)->SetEase(EaseKind::Linear);
  Frame::Step(0.5f);
  // The path leads from 0 over 1 to 10. Time is shared by length, so half of it leads to 5; shared
  // by pieces, it would lead to 1.
  EXPECT_NEAR(At().x, 5, 0.1f);
  Frame::Step(0.5f);
  EXPECT_NEAR(At().x, 10, 1e-3f);
  Tweens::ShakePosition(ball->GetTransform(), 1, {3, 3, 0});
  const Drawn drawn(ball->GetTransform());
  Frame::Step(0.13f);
  EXPECT_GT(Vector3::Distance(drawn.position, {10, 0, 0}), 0.01f);
  EXPECT_EQ(At().x, 10) << "only its picture shakes";
  Frame::Step(1);
  EXPECT_NEAR(Vector3::Distance(At(), {10, 0, 0}), 0, 1e-3f);
  // With the scale at 0 a normal tween would stand still; the unscaled one still finishes.
  Time::SetScale(0);
  auto unscaled = Tweens::Float(0, 1, 1, [](float) {})->SetUnscaled();
  Frame::Step(1.1f);
  EXPECT_TRUE(unscaled->IsComplete());
}

TEST_F(Motion, ACallbackMayCompleteItsOwnTween) {
  int updates = 0, complete = 0;
  const auto end = [&] {
    ++complete;
    Tweens::KillAll(true);
  };
  auto tween = Tweens::Float(0, 1, 1, [](float) {});
  // The tween keeps this callback, so a shared pointer captured in it would keep the tween alive
  // through itself. The weak one doesn't.
  tween->OnComplete(end)->OnUpdate([&, weak = std::weak_ptr(tween)] {
    ++updates;
    weak.lock()->Complete();
  });
  Tweens::Float(0, 1, 2, [](float) {})->OnComplete(end);
  // The update completes the tween, which updates it once more and calls end. That completes the
  // second tween through KillAll(true), whose own end does the same again. The counts show that
  // neither path runs twice for one tween, although the calls are nested.
  Frame::Step(0.5f);
  EXPECT_EQ(updates, 2) << "once for the frame, and once for the end";
  EXPECT_EQ(complete, 2);
}

TEST_F(Motion, CompletingAnEndlessTweenEndsItsRound) {
  float value = 0;
  auto tween = Tweens::Float(0, 1, 0.1f, [&](float next) { value = next; })->SetLoops(-1);
  Frame::Step(1.25f);
  // An endless tween has no last round, so completing it brings it to the end of the current one.
  tween->Complete();
  EXPECT_EQ(value, 1);

  Tweens::Move(ball->GetTransform(), {1, 0, 0}, 1);
  // The target is destroyed before the tween is completed; completing must then leave it alone and
  // log nothing.
  DestroyNow(ball);
  Tweens::KillAll(true);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Motion, TweensOfASequenceAreFoundAndEndWithIt) {
  const Ref<Transform> target = ball->GetTransform();
  int killed = 0;
  auto move = [&] { return Tweens::Move(target, {9, 0, 0}, 1)->SetEase(EaseKind::Linear)->OnKill([&] { ++killed; }); };
  Tweens::Sequence()->AppendInterval(1)->Append(move())->SetLoops(-1);
  Frame::Step(0.1f);
  EXPECT_TRUE(Tweens::IsTweening(target));
  // The move waits behind the pause and hasn't begun, yet it is found by its target. It alone is
  // killed, while the sequence runs on without it.
  EXPECT_EQ(Tweens::KillAll(Value(target)), 1);
  EXPECT_FALSE(Tweens::IsTweening(target));
  for (int i = 0; i < 7; ++i) Frame::Step(0.5f);
  EXPECT_EQ(At().x, 0) << "in no later round either";

  auto part = move();
  auto sequence = Tweens::Sequence()->Append(part);
  // The inner sequence would contain the one it is appended to, and such a circle is refused.
  EXPECT_THROW(sequence->Append(Tweens::Sequence()->Append(sequence)), ArgumentException);
  // The task also ends when the tween is killed, here together with its sequence, so nobody waits
  // for a part that won't come. The second kill brings the count to 2.
  const Task<> end = part->WhenComplete();
  Frame::Step(0.5f);
  sequence->Kill();
  EXPECT_FALSE(part->IsActive());
  EXPECT_TRUE(end.IsCompleted());
  EXPECT_EQ(killed, 2);

  Tweens::Sequence()->Append(move());
  Frame::Step(0.1f);
  Destroy(ball);
  Frame::Step(0.1f);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Motion, ALoopingSequenceCallsBackInEveryRound) {
  // Of ten rounds back and forth, five run forwards, and callbacks are heard in those alone. A
  // round takes 0.1 s, so a step of 0.33 s passes more than three rounds at once and has to make
  // up for the callbacks of each.
  for (const auto& [kind, calls] :
       {std::pair{LoopKind::Restart, 10}, {LoopKind::Increment, 10}, {LoopKind::BackAndForth, 5}}) {
    for (const float step : {0.03f, 0.33f}) {
      int first = 0, middle = 0, last = 0;
      auto sequence = Tweens::Sequence();
      sequence->AppendCallback([&] { ++first; })->AppendInterval(0.05f)->AppendCallback([&] { ++middle; });
      sequence->AppendInterval(0.05f)->AppendCallback([&] { ++last; })->SetLoops(10, kind);
      for (float time = 0; time < 1.2f; time += step) Frame::Step(step);
      EXPECT_EQ((std::array{first, middle, last}), (std::array{calls, calls, calls})) << step;
      EXPECT_FALSE(sequence->IsActive());
    }
  }
}

TEST_F(Motion, ASequenceLeadsEverythingBackTheWayItCame) {
  Ref<SceneObject> other = SceneObject::Create("Other");
  auto move = [](const Ref<SceneObject>& object) {
    return Tweens::Move(object->GetTransform(), {1, 0, 0}, 1)->SetEase(EaseKind::Linear);
  };
  Tweens::Sequence()->Append(move(ball))->Append(move(other))->SetLoops(-1, LoopKind::BackAndForth);
  std::string places;
  for (int i = 0; i < 9; ++i) {
    Frame::Step(0.6f);
    places += fmt::format("{:.1f} {:.1f}, ", At().x, other->GetTransform()->Position().x);
  }
  // One way takes 2 s. At 2.4 the sequence is on its way back and stands at 1.6, so the other
  // object is at 0.6; at 3.6 it stands at 0.4, where the ball moves again. From 4 on it goes
  // forwards anew.
  EXPECT_EQ(places, "0.6 0.0, 1.0 0.2, 1.0 0.8, 1.0 0.6, 1.0 0.0, 0.4 0.0, 0.2 0.0, 0.8 0.0, 1.0 0.4, ");
}

TEST_F(Motion, QuickTapsLeaveWhatShakesAsItWas) {
  const Ref<Transform> target = ball->GetTransform();
  target->SetLocalScale({});
  target->SetLocalEulerAngles({0, 0, -20});
  Tweens::Scale(target, 2, 0.4f);  // it pops up, and is tapped already
  // Shakes of 0.5 s start every 0.05 s and overlap, also with the growing. If one took another's
  // offset for the resting place, the errors would add up. The second loop gives the last shakes
  // time to end, and -20 degrees read as 340.
  for (int i = 0; i < 20; ++i) {
    Tweens::ShakeScale(target, 0.5f, {0.3f, 0.3f, 0});
    Tweens::ShakeRotation(target, 0.5f, {0, 0, 30});
    Tweens::ShakePosition(target, 0.5f, {1, 1, 1});
    Frame::Step(0.05f);
  }
  for (int i = 0; i < 20; ++i) Frame::Step(0.05f);
  EXPECT_NEAR(Vector3::Distance(target->LocalScale(), {2, 2, 2}), 0, 1e-3f);
  EXPECT_NEAR(Vector3::Distance(target->LocalEulerAngles(), {0, 0, 340}), 0, 1e-2f);
  EXPECT_NEAR(At().Length(), 0, 1e-3f);
}

TEST_F(Motion, WhatIsMovedWhileItShakesEndsInItsPlace) {
  const Ref<Transform> target = ball->GetTransform();
  const auto fly = [&] { Tweens::Move(target, {5, 1, 0}, 0.5f); };
  const auto grow = [&] { Tweens::Scale(target, 3, 0.3f)->SetEase(EaseKind::Linear); };
  const auto shake = [&] {
    Tweens::ShakePosition(target, 0.8f, {0.3f, 0.3f, 0});
    Tweens::ShakeScale(target, 0.5f, {0.3f, 0.3f, 0});
  };
  for (int round = 0; round < 20; ++round) {
    for (const auto& [first, second] : {std::pair<Action<>, Action<>>(fly, shake), {shake, fly}, {grow, shake}}) {
      target->SetPosition({});
      target->SetLocalScale({3, 3, 3});
      first();
      for (int i = 0; i < 60; ++i) {
        // The second movement begins 0.1 s after the first. The longest shake takes 0.8 s and ends
        // within the 60 frames, which make one second.
        if (i == 6) second();
        if (i < 40) target->Move({0, 0, 0.08f});
        Frame::Step(1 / 60.f);
      }
      EXPECT_LT(Vector3::Distance(target->LocalScale(), {3, 3, 3}), 1e-3f);
      // The flight leads to x = 5, and z is left out there because the steps by hand move it too.
      // Without a flight the ball just has those steps: 40 * 0.08 = 3.2.
      if (At().x > 0) EXPECT_LT(Vector3::Distance({At().x, At().y, 0}, {5, 1, 0}), 1e-3f);
      else EXPECT_LT(Vector3::Distance(At(), {0, 0, 3.2f}), 1e-3f);
    }
  }
}

TEST_F(Motion, CodeThatAwaitsATweenOfAGameThatEndsStays) {
  int killed = 0;
  const auto start = [&] {
    auto tween = Tweens::Move(ball->GetTransform(), {1, 0, 0}, 9);
    return std::pair(tween, tween->OnKill([&] { ++killed; })->WhenComplete());
  };
  const auto [own, ofOwn] = start();
  own->Kill();
  EXPECT_TRUE(ofOwn.IsCompleted());
  const auto [left, ofLeft] = start();
  const auto [inside, ofInside] = start();
  Tweens::Sequence()->Append(inside);
  // Abandoning ends the tweens and still calls OnKill, for the free one and the one in the
  // sequence, which makes 3 with the first. Their tasks stay open, so code that awaits them isn't
  // resumed.
  Tweens::AbandonAll();
  Frame::Step(0.1f);
  EXPECT_FALSE(left->IsActive() || inside->IsActive());
  EXPECT_FALSE(ofLeft.IsCompleted() || ofInside.IsCompleted());
  EXPECT_EQ(killed, 3);
}

TEST_F(Motion, NoTargetHasNoTweens) {
  const auto tween = Tweens::Delayed(1, [] {});
  EXPECT_FALSE(Tweens::IsTweening(nullptr));
  // An empty target isn't the same as no argument: it matches nothing, not even a tween without a
  // target, whereas KillAll() ends them all.
  EXPECT_EQ(Tweens::KillAll(Value()), 0);
  EXPECT_TRUE(tween->IsActive());
}

TEST_F(Motion, ATailWagsTheShortWay) {
  const Ref<Transform> tail = ball->GetTransform();
  tail->SetLocalEulerAngles({0, 0, -30});
  Tweens::TurnLocal(tail, {0, 0, 30}, 1)->SetEase(EaseKind::Linear);
  Frame::Step(0.5f);
  // From -30 to 30 the short way passes 0, the long way 180. An angle may be read as nearly 360,
  // which the remainder brings back to about 0.
  EXPECT_NEAR(std::remainder(tail->LocalEulerAngles().z, 360.f), 0, 1e-2f);
}

}  // namespace
}  // namespace Engine
