/*
 * Handles presses on the buttons over a video and decides when those buttons are visible. Back,
 * Pause, Resume and a chosen node go through `Pulse`, which makes the pressed object swell and
 * runs the action when the tween ends. `StoryModel::ButtonState` is the shared lock: `Pulse`
 * clears it, and the end of the pulse or `OnUpdate` sets it again. Visibility runs separately:
 * `FadeOutIn` starts a routine that waits and then fades the group, and `StopFades` has to come
 * before any new alpha, or the old fade would keep changing it.
 */
#include "host/story/video/story_video_player_ui.h"

#include <cmath>

#include "engine/content/built_in.h"
#include "engine/core/numbers.h"
#include "engine/ui/ui_tweens.h"
#include "host/interaction/gestures/gestures_extension.h"
#include "host/services/log/log.h"
#include "host/story/common/raise.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_model.h"
#include "host/story/video/story_common.h"
#include "host/story/video/story_progress_bar.h"
#include "host/story/video/story_video_player_event.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using Interaction::GesturesExtension;

namespace {
constexpr float kShownSeconds = 5;
constexpr float kFadeSeconds = 0.3f;
}  // namespace

void StoryVideoPlayerUI::OnAwake() {
  _bar = Owner()->GetComponentInChildren<Story::StoryProgressBar>(true);
  if (_bar) _bar->DownInteractiveNodeEvent += {Ref<StoryVideoPlayerUI>(this), &StoryVideoPlayerUI::ChooseNode};
}

void StoryVideoPlayerUI::OnStart() {
  const Ref<StoryVideoPlayerUI> self = this;
  OnPress(PauseButton, &StoryVideoPlayerUI::Pause);
  OnPress(PlayButton, &StoryVideoPlayerUI::Resume);
  OnPress(ReenterButton, &StoryVideoPlayerUI::Reenter);
  for (const Object& button : {BackButton1, BackButton2}) {
    // Both buttons share one handler, so each passes itself along: `Back` has to know which of the
    // two should swell.
    if (button) GesturesExtension::OnDown(button, Action<>([self, button] { self->Back(button); }));
  }
  SetActive(ReenterButton, false);
  FadeOutIn(kShownSeconds);
  _click = BuiltIn::Load<AudioClip>("Story/Sound/clicksound");
}

void StoryVideoPlayerUI::OnDisable() { StopRoutines(); }

void StoryVideoPlayerUI::OnPress(const Object& button, void (StoryVideoPlayerUI::*action)()) {
  if (button) GesturesExtension::OnDown(button, Action<>(Ref<StoryVideoPlayerUI>(this), action));
}

void StoryVideoPlayerUI::PlayClick() const {
  if (_click) StoryAudio::PlaySound(_click);
}

void StoryVideoPlayerUI::Pulse(const Object& what, Action<> action, Action<> givenUp) {
  // Locked before the tween starts, so a second press in the same frame already fails the callers'
  // check.
  StoryModel::ButtonState = false;
  _pressed = what;
  _isPressing = true;
  _givenUp = std::move(givenUp);
  PlayClick();
  StoryCommon::PlayScale(what, [self = Ref<StoryVideoPlayerUI>(this), action = std::move(action)] {
    if (!self) return;
    // Both flags are reset before the action runs, because the action may lock the buttons again,
    // as the one in `ChooseNode` does. In the other order that new lock would be lost.
    self->_isPressing = false;
    StoryModel::ButtonState = true;
    action();
  });
}

/// Whoever kills all tweens ends a pulse, too. The buttons must not stay locked then.
void StoryVideoPlayerUI::OnUpdate() {
  // A pulse that ended normally has cleared `_isPressing` itself. If the flag still stands while
  // no tween runs on the pressed object, or that object is gone, the pulse was cut off and
  // `givenUp` takes the place of the action.
  if (!_isPressing || (_pressed && Tweens::IsTweening(_pressed->GetTransform()))) return;
  _isPressing = false;
  StoryModel::ButtonState = true;
  RaiseOnce(_givenUp);
}

void StoryVideoPlayerUI::Back(const Object& button) {
  if (!StoryModel::ButtonState || Tweens::IsTweening(button->GetTransform())) return;
  Pulse(button, [this] {
    // Tested after the swelling and not at the press, since a switch may begin in between.
    if (!IsSwitching) Raise(BackAction);
  });
}

void StoryVideoPlayerUI::Pause() {
  if (!StoryModel::ButtonState || Tweens::IsTweening(PauseButton->GetTransform())) return;
  // A hide that fell due during the pulse would deactivate the Pause button, and the check inside
  // the action would then drop the pause.
  StopFades();
  SetAlpha(1);
  Pulse(PauseButton, [this] {
    if (!PauseButton || !PauseButton->ActiveInHierarchy()) return;
    // Hides what stays in the group. The second Back button and an active bar are moved into the
    // panel, so this alpha no longer affects them.
    SetAlpha(0);
    SetActive(BackAndPlayContainer, true);
    MoveInto(BackAndPlayContainer);
    Raise(PauseAction);
  });
}

void StoryVideoPlayerUI::Resume() {
  if (!StoryModel::ButtonState || Tweens::IsTweening(PlayButton->GetTransform())) return;
  Pulse(PlayButton, [this] {
    if (IsSwitching) return;
    SetActive(BackAndPlayContainer, false);
    MoveInto(Group());
    Raise(PlayAction);
    SetAlpha(1);
    ShowButtons();
    FadeOutIn(kShownSeconds);
  });
}

void StoryVideoPlayerUI::Reenter() {
  PlayClick();
  SetActive(ReenterButton, false);
  Raise(ReenterAction);
}

// A node's name is the index of its clip, and a name that is no number counts as 0. The index must
// lie below the progress: with a progress of 3, nodes 0 to 2 open and node 3 is refused.
void StoryVideoPlayerUI::ChooseNode(Object node) {
  const Object pulsing = node->FindChild("Chosed/Scale");
  if (!StoryModel::ButtonState || !pulsing || Tweens::IsTweening(pulsing->GetTransform())) return;
  const auto index = static_cast<int32_t>(Numbers::TryInt64(node->Name()).value_or(0));
  if (index >= Story::StoryProgressBar::Progress()) return Pivra::Log::Info("还未解锁！");
  StopFades();
  SetAlpha(1);
  const auto events = StoryVideoPlayerEvent::Ins();
  Raise(events->PauseEvent);
  if (const auto look = node->GetComponent<StoryInteractiveNode>()) look->SetState(2);
  const auto enter = [this, index] {
    StoryModel::ButtonState = false;  // until the interaction is shown
    Raise(EnterBigInteractiveAction, index);
  };
  // The video was paused before the pulse. If the pulse is cut off, the interaction never opens,
  // so the video has to be told to play on.
  Pulse(pulsing, enter, [events] { Raise(events->PlayEvent); });
}

void StoryVideoPlayerUI::Show() {
  if (!StoryModel::ButtonState || (BackAndPlayContainer && BackAndPlayContainer->ActiveInHierarchy())) return;
  ShowButtons();
  // A group that is already visible is sent away at once: an alpha of 0.995 counts as visible,
  // while 0.5 is faded up to 1 and gets a new countdown.
  if (!CanvasGroup || std::abs(CanvasGroup->Alpha() - 1) <= 0.01f) return FadeOutIn(0);
  _fade = UiTweens::Fade(CanvasGroup, 1, kFadeSeconds)->SetEase(EaseKind::Linear);
  FadeOutIn(kShownSeconds);
}

void StoryVideoPlayerUI::ShowButtons() {
  // This also cancels a waiting hide, so callers start their `FadeOutIn` after this method and not
  // before it.
  StopFades();
  SetActive(PauseButton, true);
  if (BackButton2) BackButton2->SetParent(Group());
  SetActive(BackButton2, true);
  // The bar keeps its state until something has been hidden for the first time. From then on it
  // follows `HasUnlock`.
  if (_wasHidden) SetActive(Bar(), StoryModel::HasUnlock);
}

void StoryVideoPlayerUI::FadeOutIn(float seconds) { _hideLater = StartRoutine(HideAfter(this, seconds)); }
Routine StoryVideoPlayerUI::HideAfter(Ref<StoryVideoPlayerUI> self, float seconds) {
  co_yield WaitForSeconds{seconds};
  self->FadeOut();
}

void StoryVideoPlayerUI::FadeOut() {
  const auto hide = [self = Ref<StoryVideoPlayerUI>(this)] {
    if (!self) return;
    // Runs when the fade is complete, so the buttons stay active while they are still partly
    // visible.
    for (const Object& each : {self->PauseButton, self->BackButton2, self->Bar()}) SetActive(each, false);
    self->_wasHidden = true;
  };
  if (CanvasGroup) _fade = UiTweens::Fade(CanvasGroup, 0, kFadeSeconds)->SetEase(EaseKind::Linear)->OnComplete(hide);
}

void StoryVideoPlayerUI::StopFades() {
  if (_fade) _fade->Kill();
  StopRoutine(std::exchange(_hideLater, nullptr));
}

void StoryVideoPlayerUI::SetAlpha(float alpha) {
  if (CanvasGroup) CanvasGroup->SetAlpha(alpha);
}
StoryVideoPlayerUI::Object StoryVideoPlayerUI::Group() const { return CanvasGroup ? CanvasGroup->Owner() : nullptr; }
StoryVideoPlayerUI::Object StoryVideoPlayerUI::Bar() const { return _bar ? _bar->Owner() : nullptr; }

void StoryVideoPlayerUI::MoveInto(const Object& parent) {
  if (BackButton2) BackButton2->SetParent(parent);
  const Object bar = Bar();
  // This asks for the bar's own flag, so `Resume` can still move the bar out of a panel it has
  // just deactivated. A bar that is switched off itself stays where it is.
  if (!bar || !bar->ActiveSelf()) return;
  bar->SetParent(parent);
  bar->SetSiblingIndex(0);
}

void StoryVideoPlayerUI::VideoPlay() { SetActive(BackButton1, false); }

void StoryVideoPlayerUI::EnterLittleInteractive() {
  for (const Object& each : {PauseButton, Bar(), BackButton2}) SetActive(each, false);
  SetActive(BackButton1, true);
  SetAlpha(0);
}
void StoryVideoPlayerUI::EnterBigInteractive() {
  _wasHidden = true;
  for (const Object& each : {PauseButton, Bar(), BackButton1, BackButton2}) SetActive(each, false);
  // A node may be chosen during a pause, while the bar sits in the panel. It is moved directly
  // because `MoveInto` skips a bar that is inactive, as it is by now.
  if (const Object bar = Bar()) bar->SetParent(Group());
  SetAlpha(0);
}
void StoryVideoPlayerUI::BigInteractiveBack() {
  for (const Object& each : {PauseButton, Bar(), BackButton2}) SetActive(each, false);
  SetActive(BackButton1, true);
  SetActive(ReenterButton, true);
}

}  // namespace Lumora::Nimbra::Story
