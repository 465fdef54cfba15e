/*
 * Runs the buttons, the progress track and the load counter that lie over a story's clips. Each
 * frame, OnUpdate first clears a press that was cut short, then lets touches fade the layers of
 * buttons in or out, and then passes on the progress. A button acts through Press, which blocks
 * the others until its movement has ended. Pictures on the track stand for mask and big
 * interactions, and a click on one can jump to its segment. _startShow suspends the reaction to
 * touches, OnclickImage marks a running jump, and DisableAllButtonClick blocks the buttons.
 */
#include "host/story/mask/mask_ui_story_manager.h"

#include "engine/input/touch_input.h"
#include "engine/ui/event_system.h"
#include "engine/ui/pointer_events.h"
#include "engine/ui/ui_tweens.h"
#include "host/components/extensions/tween_library_extension.h"
#include "host/interaction/gestures/gestures_extension.h"
#include "host/services/log/log.h"
#include "host/story/mask/lessons.h"
#include "host/story/mask/mask_story_bgm_manager.h"
#include "host/story/mask/mask_story_event.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/story_plus_event_collect.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using App::Main::TweenLibraryExtension;
using Interaction::GesturesExtension;
using Pivra::Log;

namespace {

void SetAlpha(const Ref<OpacityGroup>& layer, float alpha) {
  if (layer) layer->SetAlpha(alpha);
}
float AlphaOf(const Ref<OpacityGroup>& layer) { return layer ? layer->Alpha() : 0; }

/// A segment to which a picture leads.
bool HasPicture(const MaskInteractiveParameterPtr& segment) {
  if (!segment) return false;
  const InteractiveType type = segment->InteractiveType;
  return segment->InteractSlideShowImage && (type == InteractiveType::遮罩互动 || type == InteractiveType::大互动);
}

}  // namespace

void MaskUIStoryManager::OnStart() {
  const ThisRef self = this;
  if (PlayButton) GesturesExtension::OnDown(PlayButton, Action<>(self, &MaskUIStoryManager::DownPlayButton));
  if (BackButton) GesturesExtension::OnDown(BackButton, Action<>([self] { self->DownBackButton(self->BackButton); }));
  if (PauseButton) GesturesExtension::OnDown(PauseButton, Action<>(self, &MaskUIStoryManager::DownPauseButton));
}

void MaskUIStoryManager::OnUpdate() {
  WatchPress();
  Show();
  UpdateVideoLenth();
  // A touch where buttons have faded away only shows them again.
  for (const Layer& layer : {CanvasGroupNormal, CanvasGroupForward, CanvasGroupForWardThree}) {
    if (layer) layer->blocksPointers = layer->Alpha() > 0;
  }
}

// What is shown

ILessonsPanel* MaskUIStoryManager::LessonsPanel() const {
  return LessonsProgress ? LessonsProgress->GetComponent<ILessonsPanel>().Get() : nullptr;
}

// The parts are bits, and what is missing from them is hidden, so one call settles all of these
// objects. Back | Lessons, for example, hides the pause panel, the pause button and the track
// together with its pictures.
void MaskUIStoryManager::ShowOnly(uint32_t parts) {
  SetActive(PausePanel, parts & Panel);
  SetActive(BackButton, parts & Back);
  SetActive(PauseButton, parts & PauseKey);
  SetActive(Slide, parts & Track);
  SetActive(InteractImageParent, parts & Track);
  SetActive(LessonsProgress, parts & Lessons);
  if (const ILessonsPanel* panel = parts & Lessons ? LessonsPanel() : nullptr) SetActive(panel->Root(), true);
}

void MaskUIStoryManager::HideAllButton() { ShowOnly(0); }
void MaskUIStoryManager::ShowAllButton() {
  ShowOnly(Back | PauseKey | Track | Lessons);
  // An earlier fade may have left a layer at 0, where its buttons would be active but invisible.
  for (const Layer& layer : {CanvasGroupNormal, CanvasGroupForward, CanvasGroupForWardThree}) SetAlpha(layer, 1);
}
void MaskUIStoryManager::OnlyShowBackButton() { ShowOnly(Back); }
void MaskUIStoryManager::OnlyShowBackButtonAndLessons() { ShowOnly(Back | Lessons); }
void MaskUIStoryManager::OnlyShowLessons() { ShowOnly(Lessons); }

// How it fades

TweenPtr MaskUIStoryManager::DoAlphaFada(const Layer& layer, float end) {
  if (!layer) {
    Log::Warning(":CanvasGroup不存在");
    return nullptr;
  }
  // Two fades on one layer would both write its alpha, so the older one is ended first.
  Tweens::KillAll(layer);
  Log::Info(fmt::format("{}:渐变到{}", layer->Name(), end));
  return UiTweens::Fade(layer, end, 0.3f)->SetEase(EaseKind::Linear)->SetUnscaled();
}

// A touch brings faded layers back, and a touch beside the buttons while they are fully visible
// hides them. Letting go starts the three seconds after which they hide by themselves.
void MaskUIStoryManager::Show() {
  if (_startShow) return;
  if (Input::IsMouseDown(0)) {
    // Ends running fades and also the countdown of an earlier touch, which could hide the buttons
    // while this one is still held.
    Kill();
    const bool hasPictures = ExistenceCompleteInteract();
    if (hasPictures && AlphaOf(CanvasGroupNormal) < 1) _showTweener = DoAlphaFada(CanvasGroupNormal, 1);
    GoupForwardFade();
    const bool isShown = AlphaOf(CanvasGroupNormal) >= 1 && (!hasPictures || AlphaOf(CanvasGroupForward) >= 1);
    if (isShown && !IsPointerOverUIObject()) Hide();
  }
  if (Input::IsMouseUp(0)) waitHide();
}

void MaskUIStoryManager::waitHide() {
  StoryBehaviourExtension::InvokeWaitForSeconds(this, {ThisRef(this), &MaskUIStoryManager::Hide}, 3);
}

void MaskUIStoryManager::Kill() {
  for (const TweenPtr& fade : {_showTweener, _hideTweener, _hideTweenertwo}) {
    if (fade) fade->Kill();
  }
  StopRoutines();
}

// The second layer speaks for the third as well: when it is fully visible, neither gets a new
// fade.
void MaskUIStoryManager::GoupForwardFade() {
  if (AlphaOf(CanvasGroupForward) >= 1) return;
  _hideTweenertwo = DoAlphaFada(CanvasGroupForward, 1);
  _hideTweenerthree = DoAlphaFada(CanvasGroupForWardThree, 1);
}

void MaskUIStoryManager::Hide() {
  // The first layer holds still when no pictured segment has InteractivePersistence; Show doesn't
  // fade it in then either.
  if (ExistenceCompleteInteract()) _hideTweener = DoAlphaFada(CanvasGroupNormal, 0);
  _hideTweenertwo = DoAlphaFada(CanvasGroupForward, 0);
  _hideTweenerthree = DoAlphaFada(CanvasGroupForWardThree, 0);
}

bool MaskUIStoryManager::IsPointerOverUIObject() {
  const Ref<EventSystem> events = EventSystem::Current();
  if (!events) return false;
  const auto pointer = std::make_shared<PointerEventData>();
  // A finger takes precedence over the mouse position. Hits on objects without a UiTransform don't
  // count, so a touch on something in the scene is still one beside the buttons.
  pointer->position = Input::TouchCount() > 0 ? Input::GetTouch(0).position : Input::MousePosition().XY();
  return std::ranges::any_of(events->RaycastAll(pointer), [](const UiHit& hit) {
    return hit.object && hit.object->GetTransform().As<UiTransform>();
  });
}

void MaskUIStoryManager::ShowLayers() {
  Kill();
  if (ExistenceCompleteInteract()) SetAlpha(CanvasGroupNormal, 1);
  SetAlpha(CanvasGroupForward, 1);
  SetAlpha(CanvasGroupForWardThree, 1);
}

// Ends the state that StopOnClikShow began: touches count again, and the layers hide after three
// seconds unless a touch comes first.
void MaskUIStoryManager::StartOnClikShow() {
  _startShow = false;
  ShowLayers();
  waitHide();
}
void MaskUIStoryManager::StopOnClikShow() {
  _startShow = true;
  // Kill leaves this fade out, and it would go on overwriting the alpha that ShowLayers sets.
  if (_hideTweenerthree) _hideTweenerthree->Kill();
  ShowLayers();
}

bool MaskUIStoryManager::ExistenceCompleteInteract() const {
  return std::ranges::any_of(_maskBigAndMaskInteractive, [](const MaskInteractiveParameterPtr& segment) {
    return segment && segment->InteractivePersistence;
  });
}
void MaskUIStoryManager::HideSlideComplete() {
  const auto isLeft = [](const MaskInteractiveParameterPtr& segment) {
    return HasPicture(segment) && !segment->InteractivePersistence;
  };
  // None is found in an empty list either, so the layer is also hidden when no segment has a
  // picture.
  if (std::ranges::none_of(_MaskInteractiveParameter, isLeft)) SetAlpha(CanvasGroupNormal, 0);
}

void MaskUIStoryManager::EnterMaskInteractive(Action<> complete) {
  const auto image = MaskVideo ? MaskVideo->GetComponent<Image>() : nullptr;
  // This must come before the mask is switched on: ending a fade of FadeOut runs its hide action,
  // which sets the alpha to 0 and switches the mask off.
  if (image) Tweens::KillAll(image);
  SetActive(MaskVideo, true);
  // Without an image there is nothing to wait for, and complete is called at once so that the
  // story doesn't stall.
  if (image) UiTweens::Fade(image, 0.8f, 0.5f)->SetUnscaled()->OnComplete(std::move(complete));
  else Raise(complete);
}

namespace {

// Gives null when the mask or its image is missing, so whoever chains something to the result has
// to check it.
TweenPtr FadeOut(const Ref<SceneObject>& mask, float seconds) {
  const auto image = mask ? mask->GetComponent<Image>() : nullptr;
  if (!image) return nullptr;
  // Whoever ends all tweens mustn't leave the clip dark.
  const auto hide = [mask, image] {
    if (!mask || !image) return;
    Color color = image->GetColor();
    color.a = 0;
    image->SetColor(color);
    mask->SetActive(false);
  };
  Tweens::KillAll(image);
  return UiTweens::Fade(image, 0, seconds)->SetUnscaled()->OnKill(hide);
}

}  // namespace

TweenPtr MaskUIStoryManager::MaskInteractiveBack() { return FadeOut(MaskVideo, 0.5f); }
void MaskUIStoryManager::StoryLerssonBack() { FadeOut(MaskVideo, 0.01f); }

// The pictures

void MaskUIStoryManager::AcountVideoLength(const Segments& data) {
  _MaskInteractiveParameter = data;
  SetActive(Slide, true);
  SetActive(PauseButton, true);
  SetActive(BackButton, true);
  // Has to run before the alpha is chosen, because ExistenceCompleteInteract looks through the
  // list that is filled here.
  InitSlideSet(data);
  SetAlpha(CanvasGroupNormal, ExistenceCompleteInteract() ? 1.f : 0.f);
}

void MaskUIStoryManager::InitSlideSet(const Segments& data) {
  InitSlideShowImage(data);
  InitStoryLessonsProgressIndex();
}

void MaskUIStoryManager::InitSlideShowImage(const Segments& data) {
  _maskBigAndMaskInteractive.clear();
  std::ranges::copy_if(data, std::back_inserter(_maskBigAndMaskInteractive), &HasPicture);
  // Four pictures stand at 0, 1/3, 2/3 and 1. A single one is the last as well and takes the right
  // end, which avoids dividing 0 by 0. With no pictures this wraps round to the largest size_t,
  // but the loop doesn't run.
  const size_t last = _maskBigAndMaskInteractive.size() - 1;
  for (size_t i = 0; i < _maskBigAndMaskInteractive.size(); ++i) {
    const float place = i == last ? 1 : static_cast<float>(i) / static_cast<float>(last);
    SetMaskInteractiveParmeterSlideUi(_maskBigAndMaskInteractive[i], place, true);
  }
}

// Renews the look and the click of a picture that keeps its place, so the 1 has no effect.
void MaskUIStoryManager::UpdateSlideShowImage(const MaskInteractiveParameterPtr& p) {
  if (HasPicture(p)) SetMaskInteractiveParmeterSlideUi(p, 1, false);
}

void MaskUIStoryManager::SetMaskInteractiveParmeterSlideUi(const MaskInteractiveParameterPtr& p, float t,
                                                           bool updatePosition) {
  const Object picture = p->InteractSlideShowImage;
  if (InteractImageParent) picture->SetParent(InteractImageParent, true);
  if (updatePosition && SlideLeftPoint && SlideRightPoint) {
    const Vector3 left = SlideLeftPoint->GetTransform()->Position();
    const Vector3 right = SlideRightPoint->GetTransform()->Position();
    picture->GetTransform()->SetPosition(left + (right - left) * t);
  }
  const auto image = picture->GetComponent<MaskSlideUIShowImage>();
  if (!image) return;
  image->Init(p->InteractivePersistence);
  // A picture leads back only to a segment with InteractivePersistence; the others get no click
  // action here.
  if (p->InteractivePersistence) DownButtonImage(image, p);
}

// The picture looks ongoing while it moves, and becomes active again whether the press leads to
// the jump or is given up. Both ways need this, or it would stay ongoing.
void MaskUIStoryManager::DownButtonImage(const Ref<MaskSlideUIShowImage>& image, const MaskInteractiveParameterPtr& p) {
  if (!image->ListenseOnClick) return;
  const auto click = [self = ThisRef(this), image, p] {
    if (!self || self->DisableAllButtonClick) return;
    image->OnclickSound();
    image->ShowOngoing();
    const auto jump = [self, image, p] {
      // Press has just released the buttons. They are blocked before the call and not after it,
      // because OnClickImageVideoData releases them again when there is nothing to jump to.
      self->DisableAllButtonClick = true;  // until the jump is over
      self->OnClickImageVideoData(p);
      image->ShowActive();
    };
    self->Press(image->ListenseOnClick, jump, [image] { image->ShowActive(); });
  };
  GesturesExtension::OnClick(image->ListenseOnClick, Action<>(click));
}

// Jumps

void MaskUIStoryManager::OnClickImageVideoData(const MaskInteractiveParameterPtr& p) {
  if (OnclickImage) return;
  const Ref<MaskVideoManager> videos = MaskVideoManager::Ins();
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  // The picture knows only its parameters, so the clip is found by comparing pointers, not
  // contents.
  const auto target = std::ranges::find_if(
      videos->VideoDataList, [&](const Ref<VideoData>& each) { return each->MaskInteractiveParameter == p; });
  // While the picture was moving, the clip may have ended, and its interaction is coming now.
  if (target == videos->VideoDataList.end() || story->Ininteraction) {
    DisableAllButtonClick = false;
    return;
  }
  MaskStoryBgmManager::Ins()->Interrupt();
  OnclickImage = true;
  StopOnClikShow();
  story->StartLoadNumber();
  p->StartPauseIsJump();
  if (p->IsUseSendOnclikEvent) {
    StoryPlusEventCollect::Sends(
        p->InteractSlideShowImageEventID, story->StorySendTitle, p->InteractSliadShowImageEvent);
  }
  const auto complete = [self = ThisRef(this)] {
    if (!self) return;
    self->SetOnClickImageSoon();
    self->UpdateStoryLessonsPregress();
  };
  videos->PlayVideoData(*target, complete, true);
}

// Unlike a click on a picture, this also works during an interaction, whose flag it clears itself.
// It starts no load counter and sends no event.
void MaskUIStoryManager::switchVideoData(Ref<VideoData> data) {
  if (OnclickImage) return;
  MaskStoryBgmManager::Ins()->Interrupt();
  OnclickImage = true;
  StopOnClikShow();
  MaskStoryManager::Ins()->Ininteraction = false;
  MaskVideoManager::Ins()->PlayVideoData(data, {ThisRef(this), &MaskUIStoryManager::SetOnClickImageSoon}, false);
}

/// No routine counts the time, because each touch ends the routines of this component.
void MaskUIStoryManager::SetOnClickImageSoon() {
  // Until then a second jump and the pause are refused, so touches right after the change of clips
  // have no effect.
  InvokeAfter(0.5f, [self = ThisRef(this)] { self->OnclickImage = self->DisableAllButtonClick = false; });
}

void MaskUIStoryManager::InitStoryLessonsProgressIndex() {
  const auto videos = Present<MaskVideoManager>();
  if (!videos) return;
  for (const Ref<VideoData>& each : videos->VideoDataList) {
    // The first marked segment found while IndexLearn is below 0 sets IndexLearn, and the later
    // ones set IndexPratice. Marks at 2 and 5 give 2 and 5; a third at 7 would replace the 5.
    if (!Given(each->MaskInteractiveParameter).IsUseLessonsJump) continue;
    (IndexLearn < 0 ? IndexLearn : IndexPratice) = each->Index;
  }
}

void MaskUIStoryManager::UpdateStoryLessonsPregress() {
  const Ref<VideoData> segment = PresentSegment();
  ILessonsPanel* const panel = LessonsPanel();
  if (!segment || !panel) return;
  // The later part is asked about first, since its segments lie beyond IndexLearn too. With 2 and
  // 5, segment 6 is in practice, 3 in learning and 0 in neither.
  if (segment->Index >= IndexPratice) panel->EnterPactiveSlide();
  else if (segment->Index >= IndexLearn) panel->EnterLearnSlide();
  else panel->EnterOtherSlide();
}

// The buttons

void MaskUIStoryManager::Press(const Object& button, Action<> then, Action<> givenUp) {
  if (Tweens::IsTweening(button->GetTransform())) return Raise(givenUp);
  DisableAllButtonClick = _isPressing = true;
  _pressed = button;
  _givenUp = std::move(givenUp);
  const auto end = [self = ThisRef(this), then] {
    if (!self) return;
    // Released before then is called, so that then can block the buttons again for longer, as the
    // jump of a picture does.
    self->DisableAllButtonClick = self->_isPressing = false;
    then();
  };
  TweenLibraryExtension::PlayScale(button, end, 1.25f, 0.12f);
}

/// A movement that somebody has ended early would leave all buttons without effect.
void MaskUIStoryManager::WatchPress() {
  // A press also counts as cut short when its button no longer exists. One that ended normally has
  // cleared _isPressing, so its givenUp isn't called later.
  if (!_isPressing || (_pressed && Tweens::IsTweening(_pressed->GetTransform()))) return;
  DisableAllButtonClick = _isPressing = false;
  RaiseOnce(_givenUp);
}

void MaskUIStoryManager::DownPauseButton() {
  if (DisableAllButtonClick) return;
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  // Sent for the touch itself, even if the checks after the movement refuse the pause.
  if (story->PauseButtonSend) StoryPlusEventCollect::Sends(story->PauseButtonKey, story->PauseButtonValue);
  Press(PauseButton, [this, story] {
    // The state is looked at only after the movement, during which the clip may have ended or an
    // interaction begun.
    const Ref<VideoData> segment = PresentSegment();
    const auto player = segment ? segment->VideoPlayer : nullptr;
    // The last 0.3 seconds can't be paused, as the change to what follows is near: a clip of 6
    // seconds can be paused up to 5.7.
    const bool isPlaying = player && segment->PreloadIsComplete && player->Time() <= player->Length() - 0.3;
    if (!isPlaying || OnclickImage || story->Ininteraction) return;
    SetActive(PauseButton, false);
    SetActive(PausePanel, true);
    StopOnClikShow();
    Raise(PauseAction);
  });
}

void MaskUIStoryManager::DownPlayButton() {
  if (DisableAllButtonClick) return;
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  if (story->PlayButtonSend) StoryPlusEventCollect::Sends(story->PlayButtonKey, story->PlayButtonValue);
  Press(PlayButton, [this, story] {
    // An interaction may have begun while the button moved; the panel then stays as it is.
    if (story->Ininteraction) return;
    SetActive(PausePanel, false);
    SetActive(PauseButton, true);
    StartOnClikShow();
    Raise(PlayAction);
  });
}

void MaskUIStoryManager::DownBackButton(Object backButton) {
  if (!DisableAllButtonClick) Press(backButton, {ThisRef(this), &MaskUIStoryManager::ExitGame});
}

void MaskUIStoryManager::ExitGame() {
  if (FirstExitGame) return;
  const Ref<VideoData> segment = PresentSegment();  // none when the first clip can't be played
  // Without a segment the exit is treated like that from a plain clip, so the child can still
  // leave. Only the action that belongs to the segment's type is raised.
  switch (segment ? Given(segment->MaskInteractiveParameter).InteractiveType : InteractiveType::播视频) {
    case InteractiveType::播视频: return Raise(MaskStoryEvent::StoryExitGameVideoAction);
    case InteractiveType::遮罩互动: return Raise(MaskStoryEvent::StoryExitGameMaskGameAction);
    case InteractiveType::小互动: return Raise(MaskStoryEvent::StoryExitGameSmalleInterAction);
    case InteractiveType::大互动: return Raise(MaskStoryEvent::StoryExitGameBigInterAction);
  }
}

// The progress

void MaskUIStoryManager::UpdateVideoLenth() {
  const Ref<VideoData> present = PresentSegment();
  if (!present) return;
  // Adds the given lengths of the earlier segments to the time of the present clip. With clips of
  // 6 and 8 seconds and a VideoPlayAllTime of 14, 2 seconds into the second one give 8 / 14, about
  // 0.57.
  float told = 0;
  for (const Ref<VideoData>& each : MaskVideoManager::Ins()->VideoDataList) {
    if (each == present) break;
    told += Given(each->MaskVideoParameter).VideoLenth;
  }
  if (const auto& player = present->VideoPlayer) {
    told += static_cast<float>(player->Time());
    const auto story = Present<MaskStoryManager>();
    const bool isAtEnd = player->Length() > 0 && player->Length() - 0.2 < player->Time();  // 0: it isn't open yet
    // In the last 0.2 seconds the buttons go, so that none is pressed during the change of clips.
    // A running interaction decides for itself what is shown.
    if (isAtEnd && !(story && story->Ininteraction)) HideAllButton();
  }
  if (VideoPlayAllTime > 0) Raise(ListenVideoSlideValue, told / VideoPlayAllTime);
}

// Gives the share of the story up to the first mask or big interaction without
// InteractivePersistence, whose own length isn't counted. With a clip of 6 seconds, a finished
// interaction of 8, an open one of 5 and a total of 19, it is 14 / 19, about 0.74. When no such
// interaction is finished, it is -1, which can't be confused with a share.
float MaskUIStoryManager::CalculateCompleteValue() {
  float length = 0;
  bool isCompleted = false;
  for (const Ref<VideoData>& each : MaskVideoManager::Ins()->VideoDataList) {
    const MaskInteractiveParameter& segment = Given(each->MaskInteractiveParameter);
    if (each->Is(InteractiveType::遮罩互动) || each->Is(InteractiveType::大互动)) {
      if (!segment.InteractivePersistence) break;
      isCompleted = true;
    }
    length += segment.VideoLenth;
  }
  return isCompleted && VideoPlayAllTime > 0 ? length / VideoPlayAllTime : -1;
}

void MaskUIStoryManager::StartLoadNumber() {
  SetActive(NumberPercent, true);
  // Otherwise the digits of the last loading would be seen until the first update.
  UpdateLoadNumber(0);
}
void MaskUIStoryManager::UpdateLoadNumber(int32_t number) {
  // Shows the last two digits: 47 gives 4 and 7, and 100 gives 0 and 0. A negative digit becomes a
  // huge size_t and is left out like one without a picture.
  const auto show = [&](const Ref<Image>& image, int32_t digit) {
    if (image && static_cast<size_t>(digit) < NumberImage.size())
      image->SetSprite(NumberImage[static_cast<size_t>(digit)]);
  };
  show(NumberTen, number / 10 % 10);
  show(NumberOne, number % 10);
}
void MaskUIStoryManager::StopLoadNumber() { SetActive(NumberPercent, false); }

}  // namespace Lumora::Nimbra::StoryPlus
