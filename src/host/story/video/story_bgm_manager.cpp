/*
 * Starts and stops the music of a video story as its clips play. A clip's start gathers its cues
 * in `_pending`; progress reports start those that are due and stop pieces in `_active` whose end
 * has come. A piece that completes can lead to another through OnComplete. After ClearBgm the next
 * clip start also calls Resume, which brings back a loop from an earlier clip.
 */
#include "host/story/video/story_bgm_manager.h"

#include <algorithm>

#include "host/services/log/log.h"
#include "host/story/common/raise.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_model.h"
#include "host/story/video/story_video_player_event.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using Pivra::Aud;
using Pivra::Log;

// Swaps the playback info for the cue, which OnComplete needs to find the piece that follows.
void BgmData::Complete(const Aud::IAudioPlaybackInfoPtr&) { Raise(PlayComplete, BgmOption); }

void StoryBgmManager::OnAwake() {
  _channel = Aud::GetChannel("Lumora.Story.Video.Bgm", true, nullptr, Aud::PlayPolicy::IgnoreFromSameKey);
  // Nothing is subscribed without a channel, so the handlers and Start use it unchecked, while the
  // public methods test it.
  if (BgmOptions.empty() || !_channel) return;
  const Ref<StoryBgmManager> self = this;
  const auto events = StoryVideoPlayerEvent::Ins();
  events->VideoStartPlayEvent += {self, &StoryBgmManager::OnClipStart};
  events->PlayEvent += {self, &StoryBgmManager::Play};
  events->PauseEvent += {self, &StoryBgmManager::Pause};
  events->VideoPlayProgressEvent += {self, &StoryBgmManager::OnProgress};
  events->EnterBigInteractiveEvent += [self](const Text&) { self->Pause(); };
  events->BigInteractiveExitEvent += [self](const Text&) { self->Play(); };
}
void StoryBgmManager::OnDestroying() { Aud::RemoveChannel(_channel); }

void StoryBgmManager::Play() {
  if (_channel) _channel->UnPause();
}
void StoryBgmManager::Pause() {
  if (_channel) _channel->Pause();
}

void StoryBgmManager::OnClipStart(int32_t index) {
  _clip = index;
  _pending.clear();
  std::ranges::copy_if(
      BgmOptions, std::back_inserter(_pending), [index](const auto& cue) { return cue->VideoIndex == index; });
  // Starts cues with a time of 0 now, without waiting for the first progress report.
  OnProgress(0);
  const auto ending = std::ranges::find_if(
      _active, [index](const auto& data) { return data->BgmOption->DisappearVideoIndex == index; });
  if (ending != _active.end()) Stop(*ending);
  // The flag is taken back as it is read, so Resume runs for the first clip after ClearBgm and not
  // for later ones.
  if (std::exchange(_isCleared, false)) Resume(index);
}

void StoryBgmManager::OnProgress(double time) {
  // Goes backwards because erasing an entry moves those behind it, which have been seen already.
  // Cues that are due together therefore start in reverse order.
  for (size_t i = _pending.size(); i-- > 0;) {
    const BgmOptionPtr cue = _pending[i];
    // Reports needn't hit the time exactly: a cue at 2.0 starts with a report of 2.04.
    if (cue->Time > time) continue;
    _pending.erase(_pending.begin() + static_cast<ptrdiff_t>(i));
    Start(cue);
    if (!StoryModel::IsDebug()) continue;
    Log::Info(fmt::format("{}-在{}处播放 出现持续时间:{} 是否循环:{} 消失视频片段索引:{} 消失持续时间:{}",
                          cue->Bgm ? cue->Bgm->Name() : Text(), cue->Time, cue->AppearDuration, cue->IsLoop,
                          cue->DisappearVideoIndex, cue->DisappearDuration));
  }
  for (size_t i = _active.size(); i-- > 0;) {
    const float end = _active[i]->BgmOption->DisappearTime;
    // Stop shortens the list, so the loop ends here, and another piece that is due goes with the
    // next report.
    if (end != -1 && end <= time) return Stop(BgmDataPtr(_active[i]));
  }
}

void StoryBgmManager::Start(const BgmOptionPtr& cue) {
  if (!cue->Bgm) return;
  const auto options = std::make_shared<Aud::PlayOptions>();
  options->PlayPolicy = Aud::PlayPolicy::IgnoreFromSameKey;
  options->Loop = cue->IsLoop;
  options->FadeOptions = std::make_shared<Aud::FadeOptions>(cue->AppearDuration, cue->DisappearDuration, 1.0f);

  const auto data = std::make_shared<BgmData>();
  data->BgmOption = cue;
  data->AudioData = _channel->Play(cue->Bgm->Name(), cue->Bgm, options);
  // No callbacks are attached without a loaded playback, so no other piece follows on this one.
  if (!data->AudioData || !data->AudioData->IsLoaded()) return;
  const Ref<StoryBgmManager> self = this;
  data->PlayComplete = {self, &StoryBgmManager::OnComplete};
  // One that has ended by itself needs no stop any more, which would otherwise hit it in place of another one.
  data->AudioData->PlaybackComplete() += [self, ended = std::weak_ptr(data)](const Aud::IAudioPlaybackInfoPtr&) {
    if (self) std::erase(self->_active, ended.lock());
  };
  data->AudioData->PlaybackComplete() += {data, &BgmData::Complete};
  // Pieces with neither end give the two searches nothing to compare, so they aren't kept.
  if (cue->DisappearVideoIndex != -1 || cue->DisappearTime != -1) _active.push_back(data);
}

void StoryBgmManager::Stop(const BgmDataPtr& data) {
  const BgmDataPtr stopped = data;  // it may lie in the list
  // Off the list before it stops, so whatever the stop sets off no longer finds it there.
  std::erase(_active, stopped);
  stopped->AudioData->Stop();
}

// `BgmIndex` is a place in `BgmOptions`: when entry 0 is over, the first entry with a `BgmIndex`
// of 0 follows.
void StoryBgmManager::OnComplete(const BgmOptionPtr& cue) {
  const auto place = std::ranges::find(BgmOptions, cue);
  if (place == BgmOptions.end()) return;
  const auto index = static_cast<int32_t>(place - BgmOptions.begin());
  const auto next = std::ranges::find_if(BgmOptions, [index](const auto& each) { return each->BgmIndex == index; });
  if (next == BgmOptions.end()) return;
  const int32_t end = (*next)->DisappearVideoIndex;
  // A follower that should vanish at clip 3 still starts during clip 2, but not during clip 3 or
  // later.
  if (end == -1 || _clip < end) Start(BgmOptionPtr(*next));
}

// A loop from clip 0 that vanishes at clip 3 comes back after a jump to clip 2, but not to clip 3.
// An end of -1 never qualifies, as clips count from 0.
void StoryBgmManager::Resume(int32_t index) {
  const auto found = std::ranges::find_if(
      BgmOptions, [index](const auto& cue) { return index < cue->DisappearVideoIndex && cue->IsLoop; });
  if (found == BgmOptions.end() || !(*found)->Bgm || _channel->GetInfo((*found)->Bgm->Name())) return;
  const BgmOptionPtr cue = *found;
  const int32_t start = StartClipOf(*cue);
  // A piece that belongs to this very clip is left to `_pending`, which OnClipStart has just
  // filled.
  if (start == -1 || start >= index) return;
  Start(cue);
  if (StoryModel::IsDebug()) {
    Log::Info((cue->VideoIndex != -1
                   ? "1.重新播放【因快捷进入大互动或快进】之前循环背景音乐被销毁或未生成的背景音乐："
                   : "2.重新播放【因快捷进入大互动或快进】之前循环背景音乐被销毁或未生成的背景音乐：") +
              cue->Bgm->Name());
  }
}

int32_t StoryBgmManager::StartClipOf(const BgmOption& cue) const {
  if (cue.VideoIndex != -1) return cue.VideoIndex;
  // Walks back through the list from `BgmIndex` to the nearest entry tied to a clip. If entry 1
  // has no clip and entry 0 has clip 1, a cue with `BgmIndex` 1 gets 1. The minimum keeps the
  // index inside the list, and an index of -1 skips the loop.
  for (int32_t i = std::min(cue.BgmIndex, static_cast<int32_t>(BgmOptions.size()) - 1); i >= 0; --i) {
    const int32_t clip = BgmOptions[static_cast<size_t>(i)]->VideoIndex;
    if (clip != -1) return clip;
  }
  return -1;
}

void StoryBgmManager::ClearBgm() {
  // Tells the next OnClipStart to look for a loop that should still be playing.
  _isCleared = true;
  _active.clear();
  _pending.clear();
  if (_channel) _channel->Purge();
  StoryAudio::DestroyAllAudio(AudioType::Bgm);
}

}  // namespace Lumora::Nimbra::Story
