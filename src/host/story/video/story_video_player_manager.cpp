/*
 * Runs a story as a chain of clips, driven by callbacks from the video players. An idle clip lasts
 * until its small game reports the end, a clip with a big interaction hands over to a separate
 * scene, and any other leads to the next clip. A big interaction passes through Entering, Shown
 * and Leaving, with the screen covered on the way in and out. Nearly all steps share _index, the
 * current clip, and routines do the waiting by polling flags that the callbacks set.
 */
#include "host/story/video/story_video_player_manager.h"

#include "engine/application/hardware.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/ui/event_system.h"
#include "engine/ui/pointer_events.h"
#include "host/interaction/motion/scene_trans.h"
#include "host/launch/switching/escape_handler.h"
#include "host/product/analytics/analytics.h"
#include "host/services/log/log.h"
#include "host/services/sys/device.h"
#include "host/services/temp_data/temp_data.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_event.h"
#include "host/story/common/story_model.h"
#include "host/story/video/story_bgm_manager.h"
#include "host/story/video/story_cheat.h"
#include "host/story/video/story_event_collect_manager.h"
#include "host/story/video/story_video_player_event.h"
#include "host/story/video/story_video_player_ui.h"
#include "host/story/video/video_player_manager.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using ::App::Main::EscapeHandler;
using Interaction::SceneTrans;
using Pivra::Aud;
using Pivra::Cast;
using Pivra::Log;
using Pivra::TempData;

namespace {

constexpr int32_t kLittleMemory = 1535;  // in megabytes
constexpr float kTransitionSeconds = 0.5f;
constexpr double kLongestWait = 5;  // in seconds, for a clip that may be damaged

using Manager = StoryVideoPlayerManager;

bool IsForeignChannel() {
  const auto info = Pivra::Device::Info();
  const auto channel = info ? info->ChannelInfo() : nullptr;
  return channel && channel->IsForeignChannel();
}

// Asks the event system what lies under the point. Without an event system nothing does.
bool IsOverWidget(const Vector2& screen) {
  const auto events = EventSystem::Current();
  if (!events) return false;
  const auto pointer = std::make_shared<PointerEventData>();
  pointer->position = screen;
  return !events->RaycastAll(pointer).empty();
}

}  // namespace

void Manager::OnAwake() {
  StoryModel::HasUnlock = StoryModel::IsCompleteAllInteractive = false;  // a progress bar knows better, if there is one
  // At 1535 MB or less, two clips are kept ready instead of three.
  if (Hardware::Memory() <= kLittleMemory) _preloadCount = 2;
}

void Manager::OnStart() {
  StoryModel::ButtonState = true;
  _canvas = Owner()->FindChild("Canvas");
  if (!_canvas) throw NullReferenceException(fmt::format("The story \"{}\" has no child \"Canvas\".", Name()));
  _camera = Owner()->FindChild("VideoPlayer/VideoPlayerCamera");
  _ui = StoryVideoPlayerUI::Ins();
  if (StoryModel::IsDebug()) _cheat = Owner()->AddComponent<StoryCheat>();
  StartRoutine(ReportProgress(this));
  // The listeners have to be in place before the clips are prepared. Otherwise an early completion
  // would go uncounted, and PlayFirst would wait for a number that is never reached.
  ListenToAll();
  PrepareClips();
}

Routine Manager::ReportProgress(ThisRef) {
  for (;; co_yield WaitForSeconds{0.1f}) {
    if (const auto players = Present<VideoPlayerManager>()) players->ProgressRefresh();
  }
}

void Manager::ListenToAll() {
  const ThisRef self = this;
  const auto players = VideoPlayerManager::Ins();
  players->PrepareCompletedAction += {self, &Manager::OnPrepared};
  players->StartedAction += {self, &Manager::OnStarted};
  players->LoopPointReachedAction += {self, &Manager::OnClipEnd};
  _ui->ReenterAction += {self, &Manager::Reenter};
  _ui->BackAction += {self, &Manager::GoBack};
  _ui->PlayAction += [self] {
    // The flag holds back the routines that start a clip. The clip that is already running follows
    // the event.
    self->_isPaused = false;
    Raise(StoryVideoPlayerEvent::Ins()->PlayEvent);
  };
  _ui->PauseAction += [self] {
    self->_isPaused = true;
    Raise(StoryVideoPlayerEvent::Ins()->PauseEvent);
  };
  _ui->EnterBigInteractiveAction += {self, &Manager::EnterBigInteractive};
  // This caster isn't part of the object, so OnDestroying has to remove these same two pairs.
  StoryEvent::StoryCaster()->Add(StoryEvent::BIG_INTERACTIVE_BACK, Action<>(self, &Manager::Leave));
  StoryEvent::StoryCaster()->Add(
      StoryEvent::LITTLE_INTERACTIVE_COMPLETE, Action<>(self, &Manager::EndSmallInteraction));
}

void Manager::PrepareClips() {
  // An empty list fails here too, since even index 0 is not below a size of 0.
  if (SkipIndex < 0 || SkipIndex >= std::ssize(InteractiveParameters)) throw ArgumentOutOfRangeException("SkipIndex");
  VideoPlayerManager::Parameters files;
  for (size_t i = 0; i < InteractiveParameters.size(); ++i) {
    const bool isIdle = InteractiveParameters[i]->IsIdle;
    // Files count from 1 and indexes from 0: an idle clip at index 2 is "video_3_idle.mp4".
    const Text name = fmt::format("video_{}{}.mp4", i + 1, isIdle ? "_idle" : "");
    files.push_back(std::make_shared<VideoPlayerParameter>(StoryModel::GetVideoPath(name), isIdle));
  }
  _index = SkipIndex;
  VideoPlayerManager::Ins()->Init(files, _preloadCount - 1, SkipIndex);
  _playing = StartRoutine(PlayFirst(this));
}

void Manager::OnDestroying() {
  const ThisRef self = this;
  EscapeHandler::UnRegisterHandler({self, &Manager::Escape});
  // A cover that the story put up itself would otherwise stay after the story is gone.
  if (_isCovered) SceneTrans::Expand(true, kTransitionSeconds);
  if (_animation) _animation->ShrinkComplete();  // or the scene that is being loaded would never be shown
  StoryEvent::StoryCaster()->Remove(StoryEvent::BIG_INTERACTIVE_BACK, Action<>(self, &Manager::Leave));
  StoryEvent::StoryCaster()->Remove(
      StoryEvent::LITTLE_INTERACTIVE_COMPLETE, Action<>(self, &Manager::EndSmallInteraction));
  StoryAudio::RemoveChannels();
  Aud::RemoveChannel(Text("Lumora.Story.Video.Bgm"));
}

void Manager::OnUpdate() {
  // The check for widgets casts a ray, so it comes last and runs only for a press outside an
  // interaction.
  const bool isTapped = _ui && Input::IsMouseDown(0) && !IsInteracting() && !IsOverWidget(Input::MousePosition().XY());
  if (isTapped) _ui->Show();
}

// The clips

int32_t Manager::NeededPlayers() const {
  // Near the end fewer clips are left: with 10 clips, SkipIndex 8 and a preload of 3, this gives
  // min(3, 2) = 2. Waiting for a third would never end.
  return std::min(_preloadCount, static_cast<int32_t>(InteractiveParameters.size()) - SkipIndex);
}
bool Manager::IsFastForward() const {
  // At clip 4 with a preload of 3, seven prepared clips are enough. Near the end that lead can't
  // be reached, so having prepared them all counts as well.
  return _preparedCount - _index >= _preloadCount || _preparedCount == std::ssize(InteractiveParameters);
}

void Manager::OnPrepared() {
  ++_preparedCount;
  if (StoryModel::IsDebug()) Log::Info(fmt::format("预加载完成数...{}", _preparedCount));
}

Routine Manager::PlayFirst(ThisRef self) {
  while (self->_isPaused || self->_preparedCount < self->NeededPlayers()) co_yield nullptr;
  // Set before the call, so that a start reported inside it is not missed.
  self->_awaitsStart = true;
  VideoPlayerManager::Ins()->PlayByIndex(0);
  while (self->_awaitsStart) co_yield nullptr;
  self->BeginClip();
}

void Manager::OnStarted() {
  if (!std::exchange(_awaitsStart, false)) return;  // it goes on after a pause
  // Return polls this to keep the screen covered until the new clip runs.
  _hasNextStarted = true;
  // VIDEO_START_PLAY is sent once in the life of the story, shortly after its first clip starts.
  if (!std::exchange(_hasBegun, true)) {
    InvokeAfter(0.1f, [] { Cast::Default()->Send(StoryEvent::VIDEO_START_PLAY); });
  }
  Raise(StoryVideoPlayerEvent::Ins()->VideoStartPlayEvent, _index);
}

void Manager::BeginClip() {
  if (!Clip().IsIdle) return _ui->VideoPlay();
  _ui->EnterLittleInteractive();
  // Set even when there is no object to copy: the story then still waits for
  // LITTLE_INTERACTIVE_COMPLETE before it goes on.
  _runsSmallGame = true;
  if (const auto original = Clip().LittleInteractive) {
    // The game is played on a copy, which is destroyed at its end, so the original stays unchanged
    // for a later visit.
    _smallGame = original->Copy(original->Parent());
    _smallGame->SetName(original->Name());
    _smallGame->SetActive(true);
  }
  Raise(StoryVideoPlayerEvent::Ins()->EnterSmallInteractiveEvent, _index);
}

void Manager::EndSmallInteraction() {
  if (!std::exchange(_runsSmallGame, false)) return;  // it was told twice
  StoryAudio::DestroyAllAudio(AudioType::Voice);
  Destroy(std::exchange(_smallGame, nullptr));
  PlayNext();
}

void Manager::OnClipEnd() {
  const ThisRef self = this;
  Raise(StoryVideoPlayerEvent::Ins()->LoopPointReachedEvent, _index);
  // A listener may have destroyed the story, so self is checked before any member is read. The end
  // of an idle clip moves nothing on; only EndSmallInteraction does.
  if (!self || Clip().IsIdle || _hasLeft) return;
  if (Clip().BigInteractiveName.IsEmpty()) return PlayNext();
  // While the child is still coming back from the last game, this clip's game can't begin. Return
  // sees the flag and starts it.
  _awaitsReturn = _big == BigInteraction::Leaving;
  if (!_awaitsReturn) Reenter();
}

void Manager::PlayNext() {
  if (_index + 1 >= std::ssize(InteractiveParameters)) return Complete();
  _playing = StartRoutine(PlayNextWhenReady(this));
}

Routine Manager::PlayNextWhenReady(ThisRef self) {
  // The call both asks for a player and starts the clip, and false means to try again in the next
  // frame. The pause is tested first, so a paused story doesn't ask.
  while (self->_isPaused || !VideoPlayerManager::Ins()->PlayNext()) {
    co_yield nullptr;
    if (self->_hasLeft) co_return;
  }
  self->_awaitsStart = true;
  // The index moves only once the clip has been accepted, so Clip() still describes the old one
  // during the wait.
  ++self->_index;
  self->BeginClip();
}

void Manager::Complete() {
  Product::Analytics::Talvane()->Event(
      "0811169E-25DC-6237-0A49-C6F7BEB4DEBF", TempData::GetString("CurrentSubpackageType"),
      TempData::GetString("CurrentSubpackageID"));
  StoryModel::ButtonState = false;
  _ui->IsSwitching = true;  // a press of Back may still be on its way
  Exit(true);
}

// Once this is true, late callbacks such as OnClipEnd and OnCovered no longer carry the story on.
void Manager::GoBack() { _hasLeft = Exit(false); }

bool Manager::Exit(bool complete) {
  if (complete) Cast::Default()->Query("vzn/subpackageComplete", StoryModel::GetSubAppID());
  TempData::SetBool(StoryModel::COMPLETE_STATE, complete, true);
  if (!StoryEvent::CustomExitEvent || !StoryEvent::CustomExitEvent.IsAlive()) return LeaveSubApp();
  RaiseOnce(StoryEvent::CustomExitEvent);
  return true;
}

// A big interaction

void Manager::Reenter() {
  if (_hasLeft || Clip().BigInteractiveName.IsEmpty()) return;
  // Reported here and not in Enter, because a choice on the progress bar also gets to Enter, after
  // a report of its own.
  StoryEventCollectManager::Ins()->VideoEnterBigInteractive(Clip().BigInteractiveName);
  Enter();
}

void Manager::EnterBigInteractive(int32_t index) {
  if (index < 0 || index >= std::ssize(InteractiveParameters)) throw ArgumentOutOfRangeException("index");
  if (IsInteracting() || _hasLeft) {
    StoryModel::ButtonState = true;
    if (!_isPaused) Raise(StoryVideoPlayerEvent::Ins()->PlayEvent);  // whoever asked has stopped the clip
    return;
  }
  if (index != _index) {
    StoryBgmManager::Ins()->ClearBgm();
    VideoPlayerManager::Ins()->Reroad(index);
    // This has to come before Clip() is read below, or the old clip's game would be reported and
    // launched.
    _index = index;
  }
  StoryEventCollectManager::Ins()->ClickEnterBigInteractive(Clip().BigInteractiveName);
  Enter();
}

void Manager::Enter() {
  if (IsInteracting()) return;
  const ThisRef self = this;
  _big = BigInteraction::Entering;
  // PlayNextWhenReady may still be waiting. Left running, it would start a clip and move _index
  // during the game.
  StopRoutine(_playing);
  const auto players = VideoPlayerManager::Ins();
  players->Pause();  // when the child chose the game, a clip may still play, or just have begun
  players->PauseControlState = false;
  _animation = std::make_shared<StoryTransAnimation>([self] {
    if (self) self->OnShown();
  });
  try {
    // A failure here comes before anything covers the screen. One during loading shows up in
    // Watch, which goes through Leave.
    _scene = SubScene::Launch(Clip().BigInteractiveName, _animation);
  } catch (...) {
    Log::Exception();  // hot code hasn't told the class: the story goes on without the game
    _big = BigInteraction::None;
    StoryModel::ButtonState = true;
    return PlayNext();
  }
  // Stays true until OnCovered clears it, and OnShown does nothing before that.
  _ui->IsSwitching = true;
  Cover(StoryVideoPlayerEvent::Ins()->EnterMaskShrinkEvent, {self, &Manager::OnCovered});
  Forget(Watch(self, _scene));
}

/// A game that can't be loaded is left again.
Task<> Manager::Watch(ThisRef self, std::shared_ptr<SubScene> scene) {
  try {
    co_await scene->Loading();
    co_return;
  } catch (...) {
    Log::Exception();
  }
  // By now the child may have left this game and entered another, which a late failure must not
  // close.
  if (self && self->_scene == scene) self->Leave();
}

void Manager::OnCovered() {
  // Leaving may have begun while the screen was being covered, and then this callback comes too
  // late to count.
  if (_hasLeft || _big != BigInteraction::Entering) return;
  _ui->EnterBigInteractive();
  // Cleared before ShrinkComplete, because OnShown may run inside that call and gives up while
  // this is true.
  _ui->IsSwitching = false;
  _animation->ShrinkComplete();  // the scene may be shown inside this call
}

void Manager::OnShown() {
  if (_hasLeft || _big != BigInteraction::Entering || _ui->IsSwitching) return;  // the last when the loading has failed
  _big = BigInteraction::Shown;
  const auto players = VideoPlayerManager::Ins();
  if (players->PlayMode == PlayMode::MediaPlayer) players->DestroyCurrentMediaPlayer();
  if (IsForeignChannel()) EscapeHandler::RegisterHandler({ThisRef(this), &Manager::Escape});
  StoryModel::ButtonState = true;
  // The story is hidden while the screen is still covered, so the child doesn't see it vanish.
  SetShown(false);
  const auto events = StoryVideoPlayerEvent::Ins();
  Uncover(events->EnterMaskExpandEvent);
  Raise(events->EnterBigInteractiveEvent, Clip().BigInteractiveName);
}

bool Manager::Escape() {
  Leave();
  return true;
}

void Manager::Leave() {
  // The game's event, the escape handler and Watch all lead here, so a second request is dropped.
  // Leaving from Entering is allowed, as a game that fails to load never gets to Shown.
  if (_big == BigInteraction::None || _big == BigInteraction::Leaving) return;
  _big = BigInteraction::Leaving;
  const ThisRef self = this;
  EscapeHandler::UnRegisterHandler({self, &Manager::Escape});
  StoryAudio::DestroyAllAudio();
  // This isn't limited to the game's own tweens, so it comes before Cover, which may start a new
  // transition.
  Tweens::AbandonAll();
  Cover(StoryVideoPlayerEvent::Ins()->ExitMaskShrinkEvent, [self] {
    if (self) self->StartRoutine(Return(self));
  });
}

Routine Manager::Return(ThisRef self) {
  const auto events = StoryVideoPlayerEvent::Ins();
  // Copied before PlayNext, which leads to a new _index; the events at the end have to name the
  // game that was left.
  const Text game = self->Clip().BigInteractiveName;
  self->SetShown(true);
  self->_ui->IsSwitching = false;
  self->_animation->ShrinkComplete();  // a loading that still goes on has to end
  // _scene is emptied first, so if the loading fails now, Watch no longer takes this scene for the
  // current one.
  Forget(SubScene::Unload(std::exchange(self->_scene, nullptr)));

  // With 5 clips and a game after clip 4, 4 + 1 >= 5 holds. PlayNext then completes the story, and
  // there is no start to wait for.
  const bool isLast = self->_index + 1 >= std::ssize(self->InteractiveParameters);
  // Reset before PlayNext, so that only the new clip's start counts and an earlier pause doesn't
  // hold it back.
  self->_hasNextStarted = self->_isPaused = false;
  self->PlayNext();
  // A clip that doesn't start in time no longer keeps the screen covered. Unscaled time lets the
  // limit pass even if the game has slowed or stopped the clock.
  const double latest = Time::UnscaledNow() + kLongestWait;
  while (!self->_hasNextStarted && !isLast && Time::UnscaledNow() < latest) co_yield WaitForEndOfFrame{};
  if (!isLast) {
    co_yield WaitForSeconds{0.1f};
    StoryModel::HasUnlock = StoryModel::ButtonState = true;  // the latter when the game couldn't be shown
    SetActive(self->_ui->BackAndPlayContainer, false);
    if (!StoryModel::IsCompleteAllInteractive) self->_ui->Show();
  }
  self->Uncover(events->ExitMaskExpandEvent);
  // Has to come before Reenter below, since Enter returns at once while an interaction runs.
  // Listeners of the next events also find the story free.
  self->_big = BigInteraction::None;
  if (isLast) co_return;
  Raise(events->BigInteractiveExitEvent, game);
  VideoPlayerManager::Ins()->PauseControlState = true;
  Raise(events->BigInteractiveCompleteEvent, game);
  if (self && std::exchange(self->_awaitsReturn, false)) self->Reenter();
}

void Manager::SetShown(bool shown) const {
  if (_cheat) _cheat->SetEnabled(shown);
  SetActive(_canvas, shown);
  SetActive(_camera, shown);
}

// Both take over from a transition that still runs. Otherwise they would be ignored, and the story would wait for ever.
void Manager::Cover(Action<Action<>> custom, Action<> onCovered) {
  if (custom && custom.IsAlive()) {
    try {
      return custom(onCovered);
    } catch (...) {
      Log::Exception();
      // A custom cover that fails counts as done, because the story goes on only through this
      // callback.
      return onCovered();
    }
  }
  // Marks the story's own cover only. A custom one is opened by the event that belongs to it.
  _isCovered = true;
  SceneTrans::Shrink(std::move(onCovered), true, kTransitionSeconds, false);
}
void Manager::Uncover(Action<> custom) {
  // Taking the flag here keeps OnDestroying from expanding the same cover again.
  const bool isCovered = std::exchange(_isCovered, false);
  if (custom && custom.IsAlive()) return Raise(std::move(custom));
  if (isCovered) SceneTrans::Expand(true, kTransitionSeconds);
}

}  // namespace Lumora::Nimbra::Story
