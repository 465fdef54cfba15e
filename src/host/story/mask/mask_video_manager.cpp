/*
 * Plays the clips of a mask story segment by segment and manages their players. Init gives each
 * segment a camera and prepares the first clip, whose readiness starts the story through
 * PrepareCompletedAction. A clip is prepared and warmed up, then goes through Start and BeginPlay;
 * its end is reported together with a callback that prepares the following segment. Three pieces
 * of state tie this together: currentVideoData is the segment being shown or approached, _plays
 * numbers the requests so that outdated waits give up, and _left holds segments whose players are
 * released when the next clip begins.
 */
#include "host/story/mask/mask_video_manager.h"

#include "engine/core/guarded.h"
#include "engine/files/system_path.h"
#include "host/components/extensions/scene_object_extension.h"
#include "host/story/common/clip_fit.h"
#include "host/story/mask/mask_story_bgm_manager.h"
#include "host/story/mask/mask_story_event.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/story_plus_event_collect.h"
#include "host/story/tasks/delays.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using App::Main::SceneObjectExtension;

namespace {

constexpr float kSettling = 0.1f;  // from the start of a clip until it is told, in seconds
/// A jump doesn't wait longer for the clips of an interaction: one of them may be damaged.
constexpr float kLongestPreparation = 5;

/// Adds a listener that may be there already.
template <class... A>
void Listen(Event<A...>& event, const Action<A...>& listener) {
  // Taking the listener off first keeps it single. Otherwise a segment that is played twice would
  // report its end twice.
  event -= listener;
  event += listener;
}

}  // namespace

void MaskVideoManager::Init(const std::vector<MaskVideoParameterPtr>& videoPlayerParameters) {
  const Ref<SceneObject> model = VideoPlayerCamera->Owner();
  model->SetActive(false);
  for (const MaskVideoParameterPtr& parameter : videoPlayerParameters) {
    const MaskInteractiveParameterPtr& authored = Given(parameter).MaskInteractiveParameter;
    const Ref<SceneObject> copy = model->Copy(Owner());
    copy->SetName(Given(authored).VideoName + "-Camera");
    const Segment segment = copy->AddComponent<VideoData>();
    // The size before the push is the segment's place, so the first gets 0 and the second 1.
    // FirstAfter needs the list in this ascending order.
    segment->Init(parameter, authored, static_cast<int32_t>(VideoDataList.size()));
    VideoDataList.push_back(segment);
    segment->MaskPlayerVideoCamera = std::make_shared<CameraData>(copy->GetComponent<Camera>());
  }
  // The actions are connected before the first clip is prepared, so that PrepareCompletedAction
  // has its listener by the time the clip is ready.
  AddFunAction();
  if (VideoDataList.empty()) throw InvalidOperationException("The mask story has no segments.");
  PreloadVideo(VideoDataList.front());
}

void MaskVideoManager::AddFunAction() {
  const Ref<MaskStoryManager> story = MaskStoryManager::Ins();
  const Ref<MaskUIStoryManager> ui = MaskUIStoryManager::Ins();
  PrepareCompletedAction += {ThisRef(this), &MaskVideoManager::PlayFirstOne};
  FirstVideoPlayAction += {story, &MaskStoryManager::Started};
  // The segments are read from the story when the first clip starts, not when this listener is
  // added.
  FirstVideoPlayAction += [story, ui](Segment) { ui->AcountVideoLength(story->InteractiveParameters); };
  LoopPointReachedAction += {story, &MaskStoryManager::LoopPointReached};
  NextVideoPlayAction = {story, &MaskStoryManager::NextVideoPlay};
  ui->PlayAction += {ThisRef(this), &MaskVideoManager::Play};
  ui->PauseAction += {ThisRef(this), &MaskVideoManager::Pause};
}

MaskVideoManager::Player MaskVideoManager::MakePlayer(const Text& url) const {
  const Ref<SceneObject> object = SceneObject::Create(NameOf(url));
  SceneObjectExtension::SetLayer(object, VideoPlayerCamera->Owner()->layer, true);
  object->SetParent(Owner());
  const Player player = object->AddComponent<VideoPlayer>();
  player->waitsForFirstFrame = false;
  player->playOnCreate = false;
  player->SetSource(url);
  object->AddComponent<Story::ClipFit>();
  return player;
}

void MaskVideoManager::CreateVideoPlayer(const Segment& segment) {
  const Player player = MakePlayer(Given(segment->MaskVideoParameter).Url);
  // Each clip is drawn by the camera of its own segment, so BeginPlay chooses the visible clip by
  // activating one segment's object.
  player->target = VideoTarget::NearPlane;
  player->camera = Given(segment->MaskPlayerVideoCamera).SelfCamera;
  player->loop = segment->MaskVideoParameter->IsLoop;
  player->SetTrackVolume(0, 0);
  player->Prepared += {ThisRef(this), &MaskVideoManager::OnPrepared};
  segment->VideoPlayer = player;
}

void MaskVideoManager::PreloadVideo(Segment videoData) {
  // A segment that is ready or being prepared is left alone, so this may be called repeatedly for
  // the same one.
  if (!videoData->PreloadIsComplete && !videoData->PreloadNow) Prepare(videoData);
}

void MaskVideoManager::Prepare(const Segment& segment) {
  if (!segment->VideoPlayer) CreateVideoPlayer(segment);
  segment->PreloadNow = true;
  segment->VideoPlayer->Prepare();
}

void MaskVideoManager::OnPrepared(Player player) {
  StartRoutine(MaskInteractiveVideoLoad::WarmUp(player, 2, [self = ThisRef(this), player] { self->OnReady(player); }));
}

void MaskVideoManager::OnReady(const Player& player) {
  const auto& all = VideoDataList;
  const auto owner = std::ranges::find_if(all, [&](const Segment& each) { return each->VideoPlayer == player; });
  if (owner == all.end()) return;
  (*owner)->PreloadIsComplete = true;
  (*owner)->PreloadNow = false;
  // Only the first segment starts the story, and only while no segment has been chosen. If it is
  // prepared again after a jump back, the story doesn't begin anew.
  if (owner == all.begin() && !currentVideoData) Raise(PrepareCompletedAction);
}

void MaskVideoManager::PlayFirstOne() {
  if (VideoDataList.empty()) throw InvalidOperationException("The mask story has no segments.");
  PlayCurrentVideoData(VideoDataList.front(), nullptr, true);
}

void MaskVideoManager::PlayCurrentVideoData(Segment videoData, Action<> Complete, bool ActiveCamera) {
  // Each request takes a new number, which ends the older waits. If request 4 is still waiting
  // when a jump raises the count to 5, its routine stops without starting a clip.
  const int32_t play = ++_plays;
  if (videoData->PreloadIsComplete) return Start(videoData, std::move(Complete), ActiveCamera);
  // The target becomes current while it is still being prepared, so Play, Pause and a further jump
  // already refer to it.
  currentVideoData = videoData;
  if (!videoData->PreloadNow) Prepare(videoData);
  StartRoutine(PlayWhenPrepared(this, videoData, play, std::move(Complete), ActiveCamera));
}

Routine MaskVideoManager::PlayWhenPrepared(ThisRef self, Segment segment, int32_t play, Action<> complete,
                                           bool showsCamera) {
  while (self && segment && self->_plays == play && !segment->PreloadIsComplete) co_yield nullptr;
  // The wait ends for several reasons, so the conditions are checked again: the manager or the
  // segment may be gone, or a newer request may have come.
  if (self && segment && self->_plays == play) self->Start(segment, std::move(complete), showsCamera);
}

void MaskVideoManager::Start(const Segment& segment, Action<> complete, bool showsCamera) {
  if (!segment->VideoPlayer) CreateVideoPlayer(segment);
  Listen(segment->VideoPlayer->Started, Action<Player>(ThisRef(this), &MaskVideoManager::OnStarted));
  // This replaces the callback of the previous request, even with an empty one, so a callback that
  // was never reached can't be called for the wrong clip.
  VideoPlaySuccessAction = std::move(complete);
  BeginPlay(segment, showsCamera);
}

void MaskVideoManager::BeginPlay(const Segment& segment, bool showsCamera) {
  segment->VideoPlayer->SetFrame(0);
  Listen(segment->VideoPlayer->LoopPointReached, Action<Player>(ThisRef(this), &MaskVideoManager::LoopPointReached));
  currentVideoData = segment;
  segment->VideoPlayer->SetTrackVolume(0, 1);
  if (showsCamera) {
    for (const Segment& each : VideoDataList) each->Owner()->SetActive(each == segment);
  }
  // The segments left behind were only paused, and lose their players here, after the new camera
  // is on. The segment now starting may be among them after a jump back; it is dropped from the
  // list but keeps its player.
  for (const Segment& left : std::exchange(_left, {})) {
    if (left != segment) ReleseVideoPlayer(left);
  }
  AlignInteractiveVideos(segment);
  Play();
}

void MaskVideoManager::OnStarted(Player player) {
  player->Started -= {ThisRef(this), &MaskVideoManager::OnStarted};
  const Segment segment = currentVideoData;
  // The segment is remembered now and compared after the delay. A jump within that 0.1 seconds
  // makes another segment current, and this start is then not told.
  const auto tell = [self = ThisRef(this), player, segment] {
    if (player && segment && segment == self->currentVideoData && segment->VideoPlayer == player) {
      self->TellStart(segment);
    }
  };
  StoryBehaviourExtension::InvokeWaitForSeconds(this, tell, kSettling);
}

void MaskVideoManager::TellStart(const Segment& segment) {
  // The first start uses up FirstVideoPlayAction, so each later one takes the other branch.
  if (FirstVideoPlayAction) RaiseOnce(FirstVideoPlayAction, segment);
  else Raise(NextVideoPlayAction, segment);
  Raise(MaskStoryEvent::VideoStartPlayAction);
  StoryPlusEventCollect::VideoBeginPlay();
  RaiseOnce(VideoPlaySuccessAction);
}

void MaskVideoManager::Play() {
  const Player player = currentVideoData ? currentVideoData->VideoPlayer : nullptr;
  if (!player || player->IsPlaying()) return;
  player->Play();
  if (const auto music = Present<MaskStoryBgmManager>()) music->Play();
}

void MaskVideoManager::Pause() {
  const Player player = currentVideoData ? currentVideoData->VideoPlayer : nullptr;
  // A segment of the type 小互动 can't be paused: both its clip and the music go on.
  if (!player || !player->IsPlaying() || currentVideoData->Is(InteractiveType::小互动)) return;
  player->Pause();
  if (const auto music = Present<MaskStoryBgmManager>()) music->Pause();
}

void MaskVideoManager::LoopPointReached(Player source) {
  // The clip may have ended in the moment in which the child jumped elsewhere.
  if (!currentVideoData || (source && source != currentVideoData->VideoPlayer)) return;
  Raise(MaskStoryEvent::VideoEndPlayAction);
  StoryPlusEventCollect::VideoEndPlay();
  Raise(LoopPointReachedAction, currentVideoData, PreparationOfNext());
}

MaskVideoManager::Segment MaskVideoManager::FirstAfter(int32_t index) const {
  const auto next = std::ranges::find_if(VideoDataList, [index](const Segment& each) { return each->Index > index; });
  return next == VideoDataList.end() ? nullptr : *next;
}

Action<> MaskVideoManager::PreparationOfNext() {
  // The next segment is looked up when the callback runs, not when it is made, so it follows
  // whichever segment is current by then.
  return [self = ThisRef(this)] {
    const Segment next = self ? self->FirstAfter(self->currentVideoData->Index) : nullptr;
    if (next) self->PreloadVideo(next);
  };
}

void MaskVideoManager::PlaySmallerInteractPreloadNextVideo() {
  Play();
  PreparationOfNext()();
}

void MaskVideoManager::Leave(const Segment& segment) {
  if (segment->VideoPlayer) segment->VideoPlayer->Pause();
  // The check keeps a segment from being listed twice. Its player stays until BeginPlay releases
  // it.
  if (std::ranges::find(_left, segment) == _left.end()) _left.push_back(segment);
}

void MaskVideoManager::ReleseVideoPlayer(Segment videoData) {
  if (videoData->VideoPlayer) Destroy(videoData->VideoPlayer->Owner());
  videoData->VideoPlayer = nullptr;
  // With both flags cleared, a later PreloadVideo prepares the segment again with a new player.
  // Its camera object is kept and merely switched off.
  videoData->PreloadIsComplete = videoData->PreloadNow = false;
  videoData->Owner()->SetActive(false);
}

MaskVideoManager::Segment MaskVideoManager::PlayNext(Action<> comlplete) {
  const Segment next = currentVideoData ? FirstAfter(currentVideoData->Index) : nullptr;
  // At the end of the story this returns before anything is changed, so the last segment stays
  // current.
  if (!next) return nullptr;
  Leave(currentVideoData);
  const Segment afterNext = FirstAfter(next->Index);
  // This looks one segment further: going from 2 to 3 also prepares 4, if that is a 小互动.
  if (afterNext && afterNext->Is(InteractiveType::小互动)) PreloadVideo(afterNext);
  PlayCurrentVideoData(next, std::move(comlplete), true);
  return next;
}

void MaskVideoManager::PlayVideoData(Segment videoData, Action<> complete, [[maybe_unused]] bool ActiveCamera) {
  // Counting first stops a clip that is still waiting to be prepared from starting in the middle
  // of the jump.
  const int32_t play = ++_plays;
  const LoaderRef loader = AlignInteractiveVideos(videoData);
  if (const Segment onScreen = currentVideoData) {
    Leave(onScreen);
    // The clip after it was prepared, and isn't needed soon unless the jump leads there.
    const Segment next = FirstAfter(onScreen->Index);
    // With segment 2 on screen, the next is 3. A jump to 3, or back to 2, keeps it, while a jump
    // to 6 releases it. A 小互动 is released either way, and prepared again if it is the target.
    const bool isNeeded = next && (next == videoData || next->Index == videoData->Index + 1);
    if (next && (next->Is(InteractiveType::小互动) || !isNeeded)) ReleseVideoPlayer(next);
  }
  currentVideoData = videoData;
  if (!loader) return PlayVideoDataNext(videoData, play, complete);

  // Both the loader and the time limit call this. The flag is shared by the copies of the
  // callback, so only the first call goes on.
  const auto goOn = [self = ThisRef(this), videoData, play, complete, isDue = std::make_shared<bool>(true)] {
    if (self && std::exchange(*isDue, false)) self->PlayVideoDataNext(videoData, play, complete);
  };
  loader->PrepareCompleteAc += [self = ThisRef(this), goOn](LoaderRef) {
    if (self) StoryBehaviourExtension::InvokeWaitForEndOfFrame(self, goOn);
  };
  StoryBehaviourExtension::InvokeWaitForSeconds(this, goOn, kLongestPreparation);
}

void MaskVideoManager::PlayVideoDataNext(const Segment& target, int32_t play, const Action<>& complete) {
  const auto arrive = [&] {
    // A 小互动 is played from its beginning. For any other target the clip is skipped and reported as
    // if it had just ended.
    if (target->Is(InteractiveType::小互动)) PlayCurrentVideoData(target, nullptr, true);
    else Raise(LoopPointReachedAction, target, PreparationOfNext());
  };
  if (play == _plays) Guarded(arrive);
  Raise(complete);  // in any case, since it makes the buttons work again
}

MaskVideoManager::LoaderRef MaskVideoManager::AlignInteractiveVideos(const Segment& segment) {
  // Only the first loader made here is returned, so a jump waits for one clip, not for all. The
  // result is null when the segment has no such clips or their players exist already.
  LoaderRef first;
  for (const Segment& each : VideoDataList) {
    if (!each->interactiveVideoDataList) continue;
    for (const InteractiveVideoDataPtr& extra : *each->interactiveVideoDataList) {
      // Players of the other segments are removed, so only the given segment has players for its
      // interactive clips afterwards.
      if (each != segment) OnDestoryInteractiveVideoData(*extra);
      else if (const LoaderRef made = SetInteractiveVideoData(*extra); made && !first) first = made;
    }
  }
  return first;
}

MaskVideoManager::LoaderRef MaskVideoManager::SetInteractiveVideoData(InteractiveVideoData& extra) const {
  if (extra.videoPlayer) return nullptr;
  extra.videoPlayer = MakePlayer(extra.url);
  extra.videoPlayer->target = VideoTarget::Texture;
  const LoaderRef loader = extra.videoPlayer->Owner()->AddComponent<MaskInteractiveVideoLoad>();
  loader->SetData(extra.VideoName);
  return loader;
}

void MaskVideoManager::OnDestoryInteractiveVideoData(InteractiveVideoData& extra) {
  if (extra.videoPlayer) SceneObjectExtension::DestroySelf(extra.videoPlayer->Owner());
  // The empty reference lets SetInteractiveVideoData make a new player when the story returns to
  // this segment.
  extra.videoPlayer = nullptr;
}

}  // namespace Lumora::Nimbra::StoryPlus
