/*
 * Plays the alarm-clock intro of a lesson as a chain of timed steps, from DropIn through Spin,
 * Hide, ZitiShow, ZitiHide and FlyToPanel to Finish. Steps are scheduled through Then, which drops
 * those of an older run by comparing _run. EnterJumpIntro opens a run and resets the scene; GiveUp
 * ends one early when a step throws or the story has left the segment. ExitAc is raised in
 * FlyToPanel, so the story can go on before Finish tells the panel.
 */
#include "host/story/lessons/clock_jump_intro.h"

#include "engine/animator/animator.h"
#include "engine/core/console.h"
#include "engine/ui/ui_tweens.h"
#include "host/story/lessons/language.h"
#include "host/story/lessons/places.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/story_plus_event_collect.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

namespace {

/// Moves a widget to a point of the world. When the screen is turned meanwhile, the widget arrives beside its anchors.
TweenPtr MoveTo(const Ref<UiTransform>& widget, const Vector3& point, float seconds) {
  const Ref<Transform> parent = widget->Parent();
  // Anchored and local positions shift by the same amount, so the way in the parent's space can be
  // added to the anchored position. With local x 30, a target at 100 and anchored x -50, the way
  // is 70 and the tween ends at 20.
  const Vector3 way = (parent ? parent->PointToLocal(point) : point) - widget->LocalPosition();
  return UiTweens::MoveAnchored(widget, widget->AnchoredPosition() + way.XY(), seconds);
}

}  // namespace

const ClockJumpIntro::Variant& LearnJumpIntro::Differences() const {
  // The hand's -760 degrees are two full turns and 40 degrees more.
  static constexpr Variant learn{
      .pointerAngle = -760,
      .markerScale = 0.25f,
      .exitsBeforeFlight = true,
      .hidesCharactersToo = false,
      .switchesLightOff = true};
  return learn;
}
void LearnJumpIntro::TellPanel() {
  StoryLessonsProgress->EnterLearnSlide();
  StoryLessonsProgress->EnterLearnTime();
}

const ClockJumpIntro::Variant& PrecticeJumpIntro::Differences() const {
  static constexpr Variant practice{
      .pointerAngle = -942,
      .markerScale = 0.625f,
      .exitsBeforeFlight = false,
      .hidesCharactersToo = true,
      .switchesLightOff = false};
  return practice;
}
// EnterPracticeTime also saves the first lesson as done, so an intro that ends in GiveUp doesn't
// record it.
void PrecticeJumpIntro::TellPanel() {
  StoryLessonsProgress->EnterPactiveSlide();
  StoryLessonsProgress->EnterPracticeTime();
}

Action<> ClockJumpIntro::Then(Step next) {
  // The run number is copied when the step is scheduled. If it was 3 then and EnterJumpIntro or
  // GiveUp has since made it 4, the step does nothing.
  return [self = ThisRef(this), run = _run, next] {
    if (!self || self->_run != run) return;
    // Compared only while ExitAc is set; once the story has been let go, it may well be in another
    // segment.
    if (self->ExitAc && PresentSegment() != self->_segment) return self->GiveUp();
    try {
      ((*self).*next)();
    } catch (...) {
      Console::Exception();  // the scene may lack one of the many objects
      self->GiveUp();
    }
  };
}
/// Lets the story go on without the rest of the animation.
void ClockJumpIntro::GiveUp() {
  // Comes first so that steps still waiting, even one that the failed step had already scheduled,
  // find another run number and do nothing.
  ++_run;
  SetActive(LearnChoose, false);
  SetActive(DianliangEff, false);
  Owner()->SetActive(false);
  RaiseOnce(ExitAc);
}
void ClockJumpIntro::Wait(float seconds, Step next) {
  StoryBehaviourExtension::InvokeWaitForSeconds(this, Then(next), seconds);
}

void ClockJumpIntro::EnterJumpIntro(const Text& key, const Text& value, bool send) {
  ++_run;
  _segment = PresentSegment();
  SetActive(DianliangEff, false);
  MaskUIStoryManager::Ins()->HideAllButton();
  Reset();
  if (send) StoryPlusEventCollect::Sends(key, MaskStoryManager::Ins()->StorySendTitle, value);
  Owner()->SetActive(true);
  RotatePointer();
}

void ClockJumpIntro::RotatePointer() {
  // Waiting for the end of the frame lets JumpIntroBase::Enter store ExitAc, which it does only
  // after EnterJumpIntro has returned.
  StoryBehaviourExtension::InvokeWaitForEndOfFrame(this, Then(&ClockJumpIntro::DropIn));
}

void ClockJumpIntro::DropIn() {
  const ThisRef self = this;
  const auto ring = [self] {
    if (const auto animator = self ? self->naozhongwai->GetComponent<Animator>() : nullptr) animator->SetEnabled(true);
  };
  const TweenPtr drop = MoveTo(RectangleOf(naozhongwai), PlaceOf(naozhongDropPos), 0.3f)->OnComplete(ring);
  const auto steps = MaskTweenExtension::DelayInvoke(drop, 0.8f, Then(&ClockJumpIntro::Spin));
  MaskTweenExtension::DelayInvoke(steps, 1.3f, Then(&ClockJumpIntro::StopRinging));
}
void ClockJumpIntro::StopRinging() {
  if (const auto animator = naozhongwai->GetComponent<Animator>()) animator->SetEnabled(false);
}

void ClockJumpIntro::Spin() {
  const TweenPtr spin = Tweens::TurnLocal(Pointer->GetTransform(), {0, 0, Differences().pointerAngle}, 1);
  spin->SetEase(EaseKind::Linear)->OnComplete([light = yellow] { SetActive(light, true); });
  MaskTweenExtension::DelayInvoke(spin, 1.5f, Then(&ClockJumpIntro::Hide));
}

void ClockJumpIntro::Hide() {
  SetActive(yellow, true);
  Wait(0.3f, &ClockJumpIntro::ZitiShow);
  const Ref<UiTransform> clock = RectangleOf(naozhongwai);
  const Vector3 end = PlaceOf(naozhongEndPOS), swing{huangchongjiange, 0, 0};
  // The legs last 0.3, 0.3 and 0.5 seconds. With huangchongjiange at 20 the clock goes to x - 20,
  // then x + 20, then x; the offset is in world units, as MoveTo takes world points.
  Tweens::Sequence()
      ->Append(MoveTo(clock, end - swing, 0.3f)->SetEase(EaseKind::OutQuart))
      ->Append(MoveTo(clock, end + swing, 0.3f)->SetEase(EaseKind::Linear))
      ->Append(MoveTo(clock, end, 0.5f)->SetEase(EaseKind::OutQuart));
}

void ClockJumpIntro::ZitiShow() {
  SetActive(yuyin, true);
  const auto& effects = _internationalEffectLabel1;
  if (!IsChinese()) {
    SetActive(_internationalShowingLabel, true);
    if (!effects.empty()) SetActive(effects[0], false);
    if (effects.size() > 1) SetActive(effects[1], true);
    return Wait(1, &ClockJumpIntro::ZitiHide);
  }
  if (!effects.empty()) SetActive(effects[0], true);
  const std::pair<Object, Object> characters[] = {
      {xue, xueEndpos}, {xi, xiEndpos}, {shi, shiEndpos}, {jian, jianEndpos}};
  float later = 0;  // each one swings further than the one before, and takes longer
  for (const auto& [character, rest] : characters) {
    SetActive(character, true);
    const Ref<UiTransform> place = RectangleOf(character);
    place->SetLocalScale(rest->GetTransform()->LocalScale());
    const Vector2 end = RectangleOf(rest)->AnchoredPosition();
    const auto settle = [place, end] {
      if (place) UiTweens::MoveAnchored(place, end, 0.4f)->SetEase(EaseKind::OutQuart);
    };
    // With huangchongjiange at 20 the four overshoot by 20, 25, 30 and 35 and take 0.2, 0.25, 0.3
    // and 0.35 seconds. The last settles after 0.75 seconds, well inside the 1.5 until ZitiHide.
    UiTweens::MoveAnchored(place, end + Vector2{huangchongjiange + 5 * later, 0}, 0.2f + 0.05f * later)
        ->SetEase(EaseKind::Linear)
        ->OnComplete(settle);
    ++later;
  }
  Wait(1.5f, &ClockJumpIntro::ZitiHide);
}

void ClockJumpIntro::ZitiHide() {
  Tweens::Scale(naozhongwai->GetTransform(), 1.2f, 0.25f)->SetEase(EaseKind::Linear);
  if (IsChinese()) return HideCharacters();
  Wait(0.25f, &ClockJumpIntro::ShrinkClock);
  // HideCharacters schedules FlyToPanel itself, so the flight begins later there than when it is
  // chosen directly.
  Wait(0.5f, Differences().hidesCharactersToo ? &ClockJumpIntro::HideCharacters : &ClockJumpIntro::FlyToPanel);
}
void ClockJumpIntro::ShrinkClock() { Tweens::Scale(naozhongwai->GetTransform(), 1, 0.25f)->SetEase(EaseKind::Linear); }

void ClockJumpIntro::HideCharacters() {
  for (const Object& character : {xue, xi, shi, jian}) {
    UiTweens::MoveAnchoredX(RectangleOf(character), 40, 0.25f)->OnComplete([character] {
      SetActive(character, false);
    });
  }
  const auto steps = MaskTweenExtension::DelayInvoke(TweenPtr(), 0.25f, Then(&ClockJumpIntro::ShrinkClock));
  MaskTweenExtension::DelayInvoke(steps, 0.5f, Then(&ClockJumpIntro::FlyToPanel));
}

void ClockJumpIntro::FlyToPanel() {
  const Variant& variant = Differences();
  SetActive(LearnChoose, true);
  SetActive(naozhongwai, false);
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  ui->StopOnClikShow();
  ui->OnlyShowLessons();
  StoryLessonsProgress->JumpCome();
  if (CanvasGroup) UiTweens::Fade(CanvasGroup, 0, 0.3f)->SetEase(EaseKind::Linear);

  const Vector3 from = PlaceOf(LearnChoose), to = PlaceOf(UIpos);
  // The midpoint raised by quxianPosY bends the path: from (0, 0) to (100, 60) with 20 it passes
  // through (50, 50).
  const Vector3 middle = (from + to) * 0.5f + Vector3{0, quxianPosY, 0};
  SetActive(DianliangEff, false);
  // The light rides along under the marker, switched off, until lightUp moves it over to Uiwai.
  DianliangEff->SetParent(LearnChoose, true);
  if (const auto place = RectangleOf(DianliangEff)) place->SetAnchoredPosition({-2, 0});

  if (variant.exitsBeforeFlight) RaiseOnce(ExitAc);
  const Ref<Transform> marker = LearnChoose->GetTransform();
  Tweens::Follow(marker, Array<Vector3>{from, middle, to}, 0.5f, 10, true)->SetEase(EaseKind::OutQuart);
  if (!variant.exitsBeforeFlight) RaiseOnce(ExitAc);

  const auto lightUp = [light = DianliangEff, parent = Uiwai] {
    if (!light) return;
    light->SetParent(parent, true);
    light->GetTransform()->SetLocalScale({80, 80, 80});
    light->SetActive(true);
  };
  // Shrinking ends at 0.3 of the flight's 0.5 seconds. An OutQuart ease has covered 1 - 0.4^4,
  // about 97 percent, of the way by then, so the light comes on close to the landing point.
  const TweenPtr shrink = Tweens::Scale(marker, variant.markerScale, 0.3f)->OnComplete(lightUp);
  MaskTweenExtension::DelayInvoke(shrink, 0.8f, Then(&ClockJumpIntro::Finish));
}

void ClockJumpIntro::Finish() {
  SetActive(yuyin, false);
  SetActive(LearnChoose, false);
  // JumpCome had switched both markers of the panel off; this shows the one of the lesson that
  // begins.
  TellPanel();
  if (Differences().switchesLightOff) SetActive(DianliangEff, false);
  Owner()->SetActive(false);
  ExitJumpIntro();
}

}  // namespace Lumora::Nimbra::StoryPlus
