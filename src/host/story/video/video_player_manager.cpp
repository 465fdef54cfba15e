/*
 * Plays clips from a queue of players whose front is the current clip, while those behind it are
 * prepared ahead. `Init` starts `Preload`, an endless routine that adds a player whenever the
 * queue has room. `PlayNext` takes the front out, keeps it as `_previous` and starts its
 * successor; once that reports its start, `HandOver` waits briefly, shows the new picture and
 * destroys `_previous`. The old picture thus covers the gap. `_createIndex` names the next clip to
 * create and is independent of the clip being played.
 */
#include "host/story/video/video_player_manager.h"

#include "engine/files/system_path.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/story/common/clip_fit.h"
#include "host/story/common/raise.h"
#include "host/story/common/story_model.h"
#include "host/story/video/story_video_player_event.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using Pivra::Log;

namespace {

constexpr WaitForSeconds kPreloadWait{0.2f};
constexpr WaitForSeconds kHandOverWait{0.1f};
constexpr int64_t kFramesBeforeEnd = 10;

/// Some iOS devices stop a video without a word, and play on after a pause.
bool MayStall() {
  const auto info = Pivra::Device::Info();
  return info && info->IsIOSPlatform();
}

}  // namespace

void VideoPlayerManager::Player::Play() const {
  if (video) video->Play();
  if (media) media->Play();
}
void VideoPlayerManager::Player::Pause() const {
  if (video) video->Pause();
  if (media) media->Pause();
}
void VideoPlayerManager::Player::Destroy() const {
  if (media) media->Close();
  Engine::Destroy(object);
}

void VideoPlayerManager::Init(const Parameters& videoPlayerParameters, int32_t preloadNum, int32_t createIndex) {
  _videoPlayerParameters = videoPlayerParameters;
  _preloadNumber = preloadNum;
  _createIndex = createIndex;
  const ThisRef self = this;
  StartRoutine(Preload(self));
  const auto events = StoryVideoPlayerEvent::Ins();
  // These are the events that the buttons' `ChooseNode` raises to halt the clip and, after a
  // broken-off pulse, to let it go on.
  events->PlayEvent += {self, &VideoPlayerManager::Play};
  events->PauseEvent += {self, &VideoPlayerManager::Pause};
}

Routine VideoPlayerManager::Preload(ThisRef self) {
  int64_t frame = 0;
  // The wait is the loop's step, so the first pass creates a player without delay.
  for (;; co_yield kPreloadWait) {
    const Ref<VideoPlayer> seen = self->_current.video;
    // `frame` was noted one round earlier. A player that claims to be playing but still stands at,
    // say, frame 57 has stalled, and a pause, one frame of waiting and a new start get it going.
    // The first ten frames are left out.
    if (seen && frame > 10 && seen->Frame() == frame && seen->IsPlaying() && MayStall()) {
      seen->Pause();
      co_yield nullptr;
      if (seen && seen == self->_current.video) seen->Play();  // the next clip may have taken its place
    }
    const bool isLeft = self->_createIndex >= 0 && self->_createIndex < std::ssize(self->_videoPlayerParameters);
    // The current player is not counted. With a preload number of 1, one player gives 0 < 1 and a
    // second is created; two give 1 < 1 and the loop waits. The signed size matters: an empty
    // queue gives -1, where an unsigned one would wrap to a huge number.
    if (isLeft && std::ssize(self->_players) - 1 < self->_preloadNumber) self->Create();
    frame = self->_current.video ? self->_current.video->Frame() : 0;
  }
}

void VideoPlayerManager::Create() {
  const VideoPlayerParameter& clip = *_videoPlayerParameters[static_cast<size_t>(_createIndex)];
  if (StoryModel::IsDebug()) Log::Info("预加载视频..." + clip.Url);
  const std::string_view url = clip.Url;
  Text name = NameOf(url);
  if (clip.IsLoop && PlayMode == PlayMode::MediaPlayer) name = name + "_loop";
  Player player{.object = SceneObject::Create(name)};
  player.object->SetParent(Owner(), false);
  if (PlayMode == PlayMode::VideoPlayer) player.video = player.object->AddComponent<VideoPlayer>();
  else player.media = player.object->AddComponent<MediaPlayer>();
  // Queued before it is opened, so that an event raised during opening already finds the player in
  // the list.
  _players.push_back(player);
  ++_createIndex;
  if (player.video) CreateVideoPlayer(player, clip);
  else CreateMediaPlayer(player, clip);
}

void VideoPlayerManager::CreateVideoPlayer(const Player& player, const VideoPlayerParameter& clip) {
  const ThisRef self = this;
  VideoPlayer& video = *player.video;
  video.playOnCreate = false;
  video.waitsForFirstFrame = false;
  video.loop = clip.IsLoop;
  video.Prepared += [self](const Ref<VideoPlayer>&) { Raise(self->PrepareCompletedAction); };
  video.LoopPointReached += [self](const Ref<VideoPlayer>& which) {
    if (self->_current.video == which) Raise(self->LoopPointReachedAction);  // a slow frame may have two rounds
  };
  video.Started += [self](const Ref<VideoPlayer>&) { self->OnStarted(); };
  video.SetSource(clip.Url);
  video.Prepare();
  player.object->AddComponent<ClipFit>();
}

void VideoPlayerManager::CreateMediaPlayer(const Player& player, const VideoPlayerParameter& clip) {
  const ThisRef self = this;
  MediaPlayer& media = *player.media;
  // The player's own loop stays off even for looping clips. `OnMediaEvent` restarts them by hand,
  // after it has reported the end of the round.
  media.opensByItself = media.playsByItself = media.loop = false;
  if (Pivra::Device::IsAndroidPlatform()) media.volume = 0.5f;
  media.Happened += [self, loops = clip.IsLoop](const Ref<MediaPlayer>& which, MediaEvent event, MediaError) {
    self->OnMediaEvent(which, event, loops);
  };
  media.Open(clip.Url, false);
}

void VideoPlayerManager::OnMediaEvent(const Ref<MediaPlayer>& player, MediaEvent event, bool loops) {
  if (event == MediaEvent::FirstFrameReady) {
    Raise(PrepareCompletedAction);
  } else if (event == MediaEvent::Started) {
    if (!_players.empty() && _players.front().media == player) OnStarted();
    else player->Pause();
  } else if (event == MediaEvent::FinishedPlaying) {
    const ThisRef self = this;
    Raise(LoopPointReachedAction);
    // The handlers just called may have destroyed this manager or moved on to the next clip, so
    // both are checked before the clip is played again.
    if (self && loops && _current.media == player) player->Play();  // the small game over it may just have ended
  }
}

void VideoPlayerManager::OnStarted() {
  const ThisRef self = this;
  Raise(StartedAction);
  // The current object is passed along so that `HandOver` can tell after its wait whether the same
  // clip is still current.
  if (self && IsActiveAndEnabled()) StartRoutine(HandOver(self, _current.object));
}

/// The earlier clip stays until the next one is surely seen.
Routine VideoPlayerManager::HandOver(ThisRef self, Ref<SceneObject> started) {
  co_yield kHandOverWait;
  if (self->_current.object != started) co_return;  // it is over already, and its successor may have no picture yet
  self->Show();
  // The field is emptied first, so nothing can find a destroyed player in `_previous`.
  if (self->_previous) std::exchange(self->_previous, {}).Destroy();
}

void VideoPlayerManager::Show() {
  if (_current.video) _current.video->camera = VideoPlayerCamera;
  if (_current.media && PluginDisplay) PluginDisplay->SetPlayer(_current.media);
}

void VideoPlayerManager::PlayByIndex(int32_t index) {
  // The index counts within the queue, not within the clip list: 0 is the front and 1 the clip
  // prepared after it.
  if (index < 0 || index >= std::ssize(_players)) throw ArgumentOutOfRangeException("index");
  _current = _players[static_cast<size_t>(index)];
  // Queued players lose their camera until they are shown. `_previous` has left the queue by now,
  // so it keeps its camera and its picture.
  for (const Player& each : _players) {
    if (each.video) each.video->camera = nullptr;
  }
  if (_current.video) _current.video->target = VideoTarget::FarPlane;
  // Without an earlier picture to cover the gap there is nothing to wait for.
  if (!_previous) Show();
  Play();
}

bool VideoPlayerManager::PlayNext() {
  // The front has no successor yet, so it stays, and the caller may ask again later.
  if (_players.size() < 2) return false;
  const Player ended = _players.front();
  ended.Pause();
  if (ended.media) ended.media->RemoveAllListeners();
  _players.erase(_players.begin());
  // Suppose A is still seen, B was started over it and C comes next. If B has no picture yet, B is
  // destroyed and A goes on covering the gap.
  if (_previous && !ended.HasPicture()) {
    ended.Destroy();  // it never started, so the picture before it stays
  } else {
    if (_previous) {  // the clip was too short for a hand-over
      // B has a picture but its hand-over is still due, so it is shown now and A can go. `Show`
      // works on `_current`, which `PlayByIndex` changes further down.
      Show();
      _previous.Destroy();
    }
    _previous = ended;
  }
  PlayByIndex(0);
  return true;
}

void VideoPlayerManager::Play() {
  if (!_current || _current.IsPlaying()) return;
  _current.Play();
  Raise(PlayAction);
}
void VideoPlayerManager::Pause() {
  if (!_current || !_current.IsPlaying()) return;
  _current.Pause();
  Raise(PauseAction);
}
void VideoPlayerManager::Stop() {
  if (!_current) return;
  if (_current.video) _current.video->Stop();
  else _current.media->Stop();
  Raise(StopAction);
}

void VideoPlayerManager::Reroad(int32_t index) {
  // Keeps the front and throws away what was prepared behind it; `Preload` then refills the queue.
  // After `Reroad(4)` the next player gets clip 5, and an index past the end of the list creates
  // none.
  _createIndex = index + 1;
  while (_players.size() > 1) {
    _players.back().Destroy();
    _players.pop_back();
  }
}

void VideoPlayerManager::SetToEnd() {
  if (const auto& video = _current.video) {
    // A clip of 100 frames jumps to frame 90. One of 6 frames would give -4 and starts at 0
    // instead.
    video->SetFrame(std::max(video->FrameCount() - kFramesBeforeEnd, int64_t{0}));
  } else if (const auto& media = _current.media; media && media->DurationInFrames() > 0) {
    const auto frames = static_cast<double>(media->DurationInFrames());
    // Media players seek by time, so the frames become a share of the duration: with a duration of
    // 8 and 200 frames, 8 * 190 / 200 = 7.6. The check for a positive frame count prevents a
    // division by zero.
    media->SeekFast(media->Duration() * std::max(frames - kFramesBeforeEnd, 0.0) / frames);
  }
}

void VideoPlayerManager::DestroyCurrentMediaPlayer() {
  if (_current.media) _current.media->Close();
}

void VideoPlayerManager::ProgressRefresh() {
  if (!_current) return;
  Raise(StoryVideoPlayerEvent::Ins()->VideoPlayProgressEvent,
        _current.video ? _current.video->Time() : _current.media->Time());
}

}  // namespace Lumora::Nimbra::Story
