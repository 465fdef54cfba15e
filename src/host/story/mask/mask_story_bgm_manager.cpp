/*
 * Plays the background music that belongs to the segments of a mask story. `VideoStart` looks up
 * the cue of a segment and plays it at once or after a delay; `VideoStop` ends, pauses or keeps
 * it. A cue can be followed by overlays, which start one after another, either after a time or
 * when the sound before has ended. `NowAudioData` is the sound that was started last, and
 * stopping, following and the shown play time all refer to it.
 */
#include "host/story/mask/mask_story_bgm_manager.h"

#include "host/services/log/log.h"
#include "host/story/common/story_audio.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Pivra::Aud;
using Pivra::Log;

namespace {

int32_t PresentIndex() {
  const auto segment = PresentSegment();
  return segment ? segment->Index : -1;
}

}  // namespace

void MaskStoryBgmManager::OnStart() { _bgm = Story::StoryAudio::Bgm(); }
void MaskStoryBgmManager::OnUpdate() {
  const auto source = NowAudioData ? NowAudioData->Source() : nullptr;
  if (source) PlayTime = source->Time();
}
void MaskStoryBgmManager::OnDestroying() { StopWaiting(); }

void MaskStoryBgmManager::StopWaiting() {
  if (DelayWaitTween) DelayWaitTween->Kill();
  if (waitAudiodataTimeTask) waitAudiodataTimeTask->Stop();
}

MaskStoryBgmManager::Cue MaskStoryBgmManager::CueOf(int32_t index) const {
  // With several cues for one index, the first one counts.
  const auto cue =
      std::ranges::find_if(BgmOptions, [index](const Cue& each) { return each && each->VideoIndex == index; });
  return cue == BgmOptions.end() ? nullptr : *cue;
}

void MaskStoryBgmManager::Reset(const Cue& cue) {
  if (!cue) return;
  cue->IsUse = false;
  std::erase(cue->BgmOverlayOptionslist, nullptr);
  // `StartDiejieBgm` looks for the first unused overlay, so this lets the chain begin again from
  // the front the next time.
  for (const auto& overlay : cue->BgmOverlayOptionslist) overlay->IsUse = false;
}

void MaskStoryBgmManager::VideoStart(int32_t index) {
  const Cue cue = CueOf(index);
  // A segment without a cue, or with one to be ignored, leaves the music as it is.
  if (!cue || cue->StartType == StartType::忽略) return;
  if (cue->StartType == StartType::延时) DelayPlay(cue);
  else ImmediatelyPlay(cue);
}

void MaskStoryBgmManager::VideoStop(int32_t index) {
  const Cue cue = CueOf(index);
  if (!cue) return;
  Reset(cue);
  if (cue->InteractiveType == InteractiveType::小互动) {
    // Changes the cue itself, so later calls for this index neither stop nor pause the music.
    cue->StopType = StopType::连续;  // for the rest of the story
  } else if (cue->StopType == StopType::停止) {
    StopBgm(cue);
  } else if (cue->StopType == StopType::暂停) {
    Pause();
    // The paused sound is kept for now. If the next cue has a delay, `DelayPlay` lets it go on and
    // ends it through this action once the delay is over.
    DelayDisappearBgm = [self = ThisRef(this)] { self->StopBgm(nullptr); };
  }
}

void MaskStoryBgmManager::DelayPlay(const Cue& bgmOption) {
  // Resumes what `VideoStop` may have paused, so the old music fills the delay. It comes before
  // the `Kill`, since it would also resume an earlier cue's delay.
  Play();
  if (DelayWaitTween) DelayWaitTween->Kill();
  WaitTimePlay = nullptr;
  const auto play = [self = ThisRef(this), bgmOption] {
    if (!self) return;
    RaiseOnce(self->DelayDisappearBgm);
    self->ImmediatelyPlay(bgmOption);
  };
  DelayWaitTween = Tweens::Delayed(bgmOption->StartDelayTime, play, true);
}

void MaskStoryBgmManager::ImmediatelyPlay(const Cue& bgmOption) {
  // Must happen before the new sound is started, as `StopBgm` stops whatever `NowAudioData` holds.
  StopBgm(bgmOption);
  if (DelayWaitTween) DelayWaitTween->Kill();
  WaitTimePlay = nullptr;
  const auto follow = [self = ThisRef(this), bgmOption] {
    self->StartDiejieBgm(bgmOption, bgmOption->PlayTime, bgmOption->PlayComponent);
  };
  PlayAtEndOfFrame(bgmOption, "视频开始播放BGM：", follow);
}

template <class Sound>
void MaskStoryBgmManager::PlayAtEndOfFrame(const std::shared_ptr<Sound>& sound, const char* line, Action<> component) {
  // Without a clip nothing is played and `component` isn't called, so the chain of overlays ends
  // here.
  if (!sound->Bgm) return;
  if (!sound->Appear) sound->AppearDuration = 0;
  if (!sound->Disappear) sound->DisappearDuration = 0;
  const auto options = std::make_shared<Aud::PlayOptions>();
  options->PlayPolicy = Aud::PlayPolicy::Multiple;
  options->Loop = sound->IsLoop;
  options->FadeOptions = std::make_shared<Aud::FadeOptions>(sound->AppearDuration, sound->DisappearDuration, 1.f);

  const auto play = [self = ThisRef(this), sound, line, options, component] {
    constexpr bool isCue = std::is_same_v<Sound, MaskBgmOption>;
    const Text name = sound->Bgm->Name();
    Log::Info(line + name);
    const auto played = self->_bgm ? self->_bgm->Play(name, sound->Bgm, options) : nullptr;
    if (!played) return;
    if (const auto source = played->Source()) source->Owner()->SetParent(self->Owner());
    if (isCue) played->Play(0);
    // Set before `component` is called, because that may look for the next unused overlay and
    // would otherwise find this one again.
    sound->IsUse = true;
    sound->AudioData = played;
    // What follows an overlay has to do with the sound before it.
    if (!isCue) Raise(component);
    // A cue's `component` is called after this, so that its first overlay can wait for the end of
    // the cue. An overlay's is called before it, so that `StopBgm` reaches the earlier sound and
    // not the overlay itself.
    self->NowAudioData = played;
    self->AudioLength = played->Length();
    self->AudioName = played->Key();
    self->PlayTime = 0;
    if (isCue) Raise(component);
  };
  StoryBehaviourExtension::InvokeWaitForEndOfFrame(this, play);
}

// `WaitTime` and `component` come from the sound before. If a cue has a `PlayTime` of 10 and
// `PlayComponent` off, its first overlay starts after 10 seconds and stops the cue; if that
// overlay has 5, the second starts 5 seconds later. With `component` on, the time is ignored and
// the end of the present sound is awaited.
void MaskStoryBgmManager::StartDiejieBgm(const Cue& bgmOption, float WaitTime, bool component) {
  const auto& overlays = bgmOption->BgmOverlayOptionslist;
  const auto next = std::ranges::find_if(overlays, [](const auto& each) { return each && !each->IsUse; });
  if (next == overlays.end()) return;
  if (waitAudiodataTimeTask) waitAudiodataTimeTask->Stop();  // that of an earlier cue would start this overlay too soon
  if (const auto& clip = (*next)->Bgm) {
    WaitAudioName = clip->Name();
    WaitAudioLength = clip->Length();
  }
  const ThisRef self = this;
  const auto index = static_cast<size_t>(next - overlays.begin());
  // The waiting callback reads this field only when it fires, so a new cue can withdraw the
  // overlay by clearing it.
  WaitTimePlay = [=] { self->PlayOverlay(bgmOption, index, !component); };
  const auto play = [self] {
    if (self) Raise(self->WaitTimePlay);
  };
  if (!component) {
    waitAudiodataTimeTask = DeLayWantToExtenSion::InvokeWaitForSeconds(WaitTime, play);
  } else if (NowAudioData) {
    NowAudioData->PlaybackComplete() += [play](const Aud::IAudioPlaybackInfoPtr&) { play(); };
  }
}

void MaskStoryBgmManager::PlayOverlay(const Cue& cue, size_t index, bool stopsTheOneBefore) {
  WaitTimePlay = nullptr;
  const auto overlay = cue->BgmOverlayOptionslist[index];
  const auto follow = [=, self = ThisRef(this)] {
    // Needed only after a timed wait, when the sound before is still playing; otherwise it has
    // already ended.
    if (stopsTheOneBefore) self->StopBgm(cue);
    if (index + 1 < cue->BgmOverlayOptionslist.size()) {
      self->StartDiejieBgm(cue, overlay->PlayTime, overlay->PlayComponent);
    }
  };
  PlayAtEndOfFrame(overlay, "当前视频叠加播放的BGM：", follow);
}

// Stops the present sound, whichever cue is passed.
void MaskStoryBgmManager::StopBgm(const Cue&) {
  if (NowAudioData) NowAudioData->Stop(false, true);
}

void MaskStoryBgmManager::SmallerInteractComplete() {
  const int32_t index = PresentIndex();
  Reset(CueOf(index));
  // The segment before is reset as well: at index 3, the cues of 3 and 2 can both play their
  // overlays anew.
  Reset(CueOf(index - 1));
}

void MaskStoryBgmManager::Interrupt() {
  StopWaiting();
  if (NowAudioData) {
    // An overlay that waits for the end of this sound mustn't start, so nobody hears of the end any more.
    NowAudioData->PlaybackComplete() = nullptr;
    NowAudioData->Stop(false, true);
  }
  Reset(CueOf(PresentIndex()));
}

// The timers stand still together with the sound, so a delay or an overlay doesn't run ahead
// during the pause. `Play` resumes the same three.
void MaskStoryBgmManager::Pause() {
  if (DelayWaitTween) DelayWaitTween->Pause();
  if (waitAudiodataTimeTask) waitAudiodataTimeTask->Pause();
  if (_bgm) _bgm->Pause(true);
}
void MaskStoryBgmManager::Play() {
  if (DelayWaitTween) DelayWaitTween->Resume();
  if (waitAudiodataTimeTask) waitAudiodataTimeTask->Unpause();
  if (_bgm) _bgm->UnPause();
}

}  // namespace Lumora::Nimbra::StoryPlus
