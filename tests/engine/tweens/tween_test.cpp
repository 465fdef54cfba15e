#include "engine/tweens/tween.h"

#include "engine/scene/world.h"

namespace Engine {
namespace {

class Motion : public World {
 protected:
  ~Motion() override { Tweens::KillAll(); }
  Ref<SceneObject> ball = SceneObject::Create("Ball");
  Vector3 At() const { return ball->GetTransform()->Position(); }
};

TEST(Ease, BeginsAndEndsWhereItShould) {
  for (int32_t kind = 0; kind <= static_cast<int32_t>(EaseKind::InOutBounce); ++kind) {
    EXPECT_NEAR(EaseValue(static_cast<EaseKind>(kind), 2, 6, 0), 2, 1e-2) << kind;
    EXPECT_NEAR(EaseValue(static_cast<EaseKind>(kind), 2, 6, 1), 6, 1e-2) << kind;
  }
  EXPECT_FLOAT_EQ(EaseValue(EaseKind::InQuad, 0, 1, 0.5f), 0.25f);
  EXPECT_FLOAT_EQ(EaseValue(EaseKind::OutQuad, 0, 1, 0.5f), 0.75f);
  EXPECT_FLOAT_EQ(EaseValue(EaseKind::Unset, 0, 1, 0.5f), 0.75f);
}

TEST_F(Motion, ATweenMovesFromWhereItsTargetIsWhenItBegins) {
  std::string order;
  auto tween = Tweens::Move(ball->GetTransform(), {10, 0, 0}, 1)->SetEase(EaseKind::Linear)->SetDelay(0.5f);
  tween->OnStart([&] { order += "start;"; })->OnComplete([&] { order += "complete;"; })->OnKill([&] {
    order += "kill;";
  });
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
  Frame::Step(0.5f);
  EXPECT_FLOAT_EQ(value, 0.75f);
  Frame::Step(1);
  EXPECT_FLOAT_EQ(value, 0);
  Tweens::Float(0, 1, 1, set)->SetEase(EaseKind::Linear)->SetLoops(-1, LoopKind::Increment);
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
  EXPECT_EQ(killed, 1);
  EXPECT_EQ(Tweens::KillAll(), 1);
  EXPECT_EQ(killed, 1) << "a kill never completes";
  EXPECT_FALSE(delayed->IsActive());
}

TEST_F(Motion, PathsRunEvenlyAndShakesComeBack) {
  Tweens::Follow(ball->GetTransform(), {{1, 0, 0}, {10, 0, 0}}, 1)->SetEase(EaseKind::Linear);
  Frame::Step(0.5f);
  EXPECT_NEAR(At().x, 5, 0.1f);
  Frame::Step(0.5f);
  EXPECT_NEAR(At().x, 10, 1e-3f);
  Tweens::ShakePosition(ball->GetTransform(), 1, {3, 3, 0});
  Frame::Step(0.13f);
  EXPECT_GT(Vector3::Distance(At(), {10, 0, 0}), 0.01f);
  Frame::Step(1);
  EXPECT_NEAR(Vector3::Distance(At(), {10, 0, 0}), 0, 1e-3f);
  Time::SetScale(0);
  auto unscaled = Tweens::Float(0, 1, 1, [](float) {})->SetUnscaled();
  Frame::Step(1.1f);
  EXPECT_TRUE(unscaled->IsComplete());
}

}  // namespace
}  // namespace Engine
