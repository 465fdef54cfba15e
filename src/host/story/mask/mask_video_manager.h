#pragma once

#include "host/story/common/mono_singleton.h"
#include "host/story/mask/mask_interactive_video_load.h"
#include "host/story/mask/raise.h"
#include "host/story/mask/video_data.h"

namespace Lumora::Nimbra::StoryPlus {

/// Plays the clips of a mask story, each on a camera of its own, so that a change of segment is a change of camera.
///
/// Few players exist at once: that of the clip on screen, that of the next one from the end of this one on, and that of a
/// small interaction after that. A clip is prepared by playing it unheard up to its second picture, so that it starts
/// without a gap. The clip that has ended stays visible until the next one starts.
class MaskVideoManager : public MonoSingleton<MaskVideoManager> {
  REFLECT()
 public:
  using Segment = Engine::Ref<VideoData>;
  using Player = Engine::Ref<Engine::VideoPlayer>;

  Engine::Ref<Engine::Camera> VideoPlayerCamera;  ///< The cameras of the segments are copies of this one.
  MARK(Unsaved) Segment currentVideoData;         ///< The segment on screen, or the one that is about to start.
  MARK(Unsaved) std::vector<Segment> VideoDataList;

  Engine::Action<> PrepareCompletedAction;  ///< The first clip can start.
  Engine::Action<Segment, Engine::Action<>>
      LoopPointReachedAction;                    ///< A clip has ended; the action prepares the next.
  Engine::Action<Segment> FirstVideoPlayAction;  ///< The story has begun. This is called once.
  Engine::Action<Segment> NextVideoPlayAction;   ///< A later clip has started.
  MARK(Unsaved) bool PauseControlState = true;   ///< False while an interaction has the screen.

  void Init(const std::vector<MaskVideoParameterPtr>&
                videoPlayerParameters);  ///< Prepares the first clip, which then starts.
  void AddFunAction();

  /// Plays the next segment and returns it, or none after the last one. `comlplete` is called when the clip has started.
  Segment PlayNext(Engine::Action<> comlplete = nullptr);
  /// Jumps to the end of a segment: its interaction begins, or the story goes on after it. Nothing of its clip is shown,
  /// except with a small interaction, which needs it.
  void PlayVideoData(Segment videoData, Engine::Action<> complete, bool ActiveCamera = true);
  void PlaySmallerInteractPreloadNextVideo();
  void Play();
  void Pause();  ///< A small interaction can't be paused.

  void PreloadVideo(Segment videoData);
  void PlayFirstOne();
  /// Plays a segment as soon as it is prepared.
  void PlayCurrentVideoData(Segment videoData, Engine::Action<> Complete = nullptr, bool ActiveCamera = true);
  void ReleseVideoPlayer(Segment videoData);
  void LoopPointReached(Player source);  ///< What happens at the end of a clip.
  void OnNativePause([[maybe_unused]] bool pauseStatus) {}

 private:
  using ThisRef = Engine::Ref<MaskVideoManager>;
  using LoaderRef = Engine::Ref<MaskInteractiveVideoLoad>;

  Player MakePlayer(const Engine::Text& url) const;
  void CreateVideoPlayer(const Segment& segment);
  void Prepare(const Segment& segment);
  void OnPrepared(Player player);
  void OnReady(const Player& player);
  static Engine::Routine PlayWhenPrepared(ThisRef self, Segment segment, int32_t play, Engine::Action<> complete,
                                          bool showsCamera);
  void Start(const Segment& segment, Engine::Action<> complete, bool showsCamera);
  void BeginPlay(const Segment& segment, bool showsCamera);
  void OnStarted(Player player);
  void TellStart(const Segment& segment);
  void PlayVideoDataNext(const Segment& target, int32_t play, const Engine::Action<>& complete);

  Segment FirstAfter(int32_t index) const;
  Engine::Action<> PreparationOfNext();
  void Leave(const Segment& segment);
  LoaderRef AlignInteractiveVideos(const Segment& segment);
  LoaderRef SetInteractiveVideoData(InteractiveVideoData& extra) const;
  static void OnDestoryInteractiveVideoData(InteractiveVideoData& extra);

  Engine::Action<> VideoPlaySuccessAction;
  std::vector<Segment> _left;  // the story has gone on, but their pictures stay until the next clip starts
  int32_t _plays = 0;          // what waits for an earlier one is given up
};

/// The segment that is running. None before the first clip, and when the story has ended.
inline Engine::Ref<VideoData> PresentSegment() {
  const auto videos = Present<MaskVideoManager>();
  return videos ? videos->currentVideoData : nullptr;
}

}  // namespace Lumora::Nimbra::StoryPlus
