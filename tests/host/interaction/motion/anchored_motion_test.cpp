/*
 * Checks that tweens, floating and animations move a widget properly while its parent changes
 * size. There are two kinds of promise: a motion relative to the start keeps its distance from the
 * anchor, and a motion to a given local position ends exactly there. The first is checked against
 * a twin whose screen never changes, the second against the target itself.
 */
#include "engine/scene/world.h"
#include "engine/tweens/tween.h"
#include "engine/ui/ui_transform.h"
#include "host/animation/keyframes/simple_animation.h"
#include "host/components/small/floating.h"
#include "host/interaction/motion/curve_mover.h"
#include "host/interaction/motion/tweens/transform_tweens.h"

namespace Engine {
namespace {

using namespace Lumora::Nimbra;

/// A widget in the lower right corner of a screen of its own.
Ref<UiTransform> AddWidget() {
  const auto screen = SceneObject::Create("Screen")->AddComponent<UiTransform>();
  screen->SetSizeDelta({1280, 720});
  const auto widget = SceneObject::Create("Widget")->AddComponent<UiTransform>();
  widget->SetParent(screen, false);
  // The anchor is a corner, not the middle, so a new parent size moves the widget inside its
  // parent while its anchored position stays the same.
  widget->SetAnchors({1, 0}, {1, 0});
  widget->SetAnchoredPosition({-200, 100});
  return widget;
}

void Hop(const Ref<SceneObject>& widget) {
  using namespace SimpleAnim;
  const auto hop = std::make_shared<SimpleAnimationData>();
  hop->frameRate = 10;
  const auto up = std::make_shared<SimpleAnimationFrameList>();
  for (const auto& [frame, place] : {std::pair(0, "0|0|0"), {9, "0|90|0"}}) {
    up->Items.push_back(std::make_shared<SimpleAnimationFrame>(place, frame));
  }
  hop->frames = {up};
  const auto options = std::make_shared<SimpleAnimation::PlayOptions>();
  options->keepTransformValue = KeptTransformValue::KeepType::Position;
  widget->AddComponent<SimpleAnimation>()->Play(hop, options);
}

TEST_F(World, WidgetsMoveBesideTheirAnchorsWhenTheScreenTurns) {
  const std::pair<const char*, std::function<void(const Ref<SceneObject>&)>> motions[] = {
      {"a tween from where it stands",
       [](const auto& widget) {
         const auto tween = widget->template AddComponent<Omber::Tween::OmberTweenPosition>();
         // The flag is set before Init, so the end value is an offset from the start and not a
         // place.
         tween->useRelativeValueBasedOnStartingValue = true;
         tween->Init({}, {50, 90, 0}, 1, 0, true);
       }},
      {"floating",
       [](const auto& widget) {
         const auto floating = widget->template AddComponent<::App::Main::Floating>();
         floating->IsLocalPosition = true;
         floating->_xMoveDis = floating->_xMoveRadian = 2;
       }},
      {"an animation", Hop},
  };
  for (const auto& [name, begin] : motions) {
    // Both widgets get the same motion and the same steps, so the still one shows where the turned
    // one should be at each moment.
    const Ref<UiTransform> still = AddWidget(), turned = AddWidget();
    begin(still->Owner());
    begin(turned->Owner());
    for (int frame = 0; frame < 12; ++frame) {
      // The corner is 640 to the right of the screen's middle before the turn and 360 after it. A
      // motion that kept writing its old local positions would be off by 280. The second change,
      // at frame 7, checks the way back.
      if (frame == 3) turned->Parent().As<UiTransform>()->SetSizeDelta({720, 1280});
      if (frame == 7) turned->Parent().As<UiTransform>()->SetSizeDelta({1280, 720});
      Frame::Step(0.1f);
      EXPECT_LT(Vector2::Distance(turned->AnchoredPosition(), still->AnchoredPosition()), 0.01f)
          << name << ", " << frame;
    }
    // Without this check a motion that did nothing would pass, since both widgets would stay
    // equal.
    EXPECT_NE(still->AnchoredPosition(), (Vector2{-200, 100})) << name;
  }
}

TEST_F(World, WidgetsArriveAtAPlaceInTheirParentWhileItGrows) {
  const Vector3 end{100, 50, 0};
  const std::function<void(const Ref<SceneObject>&)> motions[] = {
      [&](const auto& widget) { Tweens::MoveLocal(widget->GetTransform(), end, 1); },
      [&](const auto& widget) { Interaction::CurveMover::Move(widget, end, 1, nullptr, 0.5f, nullptr, false, true); },
      [&](const auto& widget) {
        widget->template AddComponent<Omber::Tween::OmberTweenPosition>()->Init({}, end, 1, 0, true);
      },
      [&](const auto& widget) {
        const auto tween = widget->template AddComponent<Omber::Tween::OmberTweenPosition>();
        tween->useRelativeValueBasedOnStartingValue = true;
        // A step without time lets the tween run once in the relative mode. The change afterwards
        // checks that nothing of that mode remains.
        Frame::Step(0);
        tween->useRelativeValueBasedOnStartingValue = false;
        tween->Init({}, end, 1, 0, true);
      },
  };
  for (const auto& begin : motions) {
    const Ref<UiTransform> widget = AddWidget();
    begin(widget->Owner());
    Frame::Step(0.5f);
    // The parent grows halfway through the motion of one second. The steps that follow last 1.5
    // seconds, so the motion is over when the place is compared.
    widget->Parent().As<UiTransform>()->SetSizeDelta({2000, 2000});
    for (int frame = 0; frame < 3; ++frame) Frame::Step(0.5f);
    // The loop variable is a reference into the array, so the difference is the index of the
    // failing motion.
    EXPECT_LT(Vector3::Distance(widget->LocalPosition(), end), 0.01f) << &begin - motions;
  }
}

}  // namespace
}  // namespace Engine
