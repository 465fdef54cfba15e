#pragma once

#include "engine/audio/audio_clip.h"
#include "host/story/mask/mask_interactive_video_load.h"

namespace Lumora::Nimbra::StoryPlus {

/// Shows a clip in the scene of an interaction. It stands beside a video player whose texture the scene shows.
///
///     {"type": "VideoPlayer", "target": "Texture", "playOnCreate": false},
///     {"type": "Lumora.Nimbra.StoryPlus.MaskVideoLoadActive", "VideoName": "bee"}
///
/// When the story has prepared a clip whose name contains `VideoName`, that one is shown, and starts without a wait.
/// Otherwise the player beside it loads the file of that name.
class MaskVideoLoadActive : public Engine::Component {
  REFLECT()
 public:
  Engine::Text VideoName = "";
  bool UseStoryVideo = true;                     ///< Whether to look for a clip of the story.
  std::shared_ptr<Engine::AudioClip> VoiceClip;  ///< A voice that speaks when the clip starts.

  MARK(Unsaved) bool UseOtherVideoData = false;  ///< Whether a clip of the story is shown.
  MARK(Unsaved) bool VideoPrepareComplete = false;
  MARK(Unsaved) bool FirstLoad = false;
  MARK(Unsaved) Engine::Ref<MaskInteractiveVideoLoad> otherLoadVideo;
  // Each of these is called once.
  Engine::Action<> VideostartedAc;
  Engine::Action<> loopPointReachedAc;
  Engine::Action<> PrepareCompleteAc;

  // Plays the clip from its beginning, as soon as it is ready.
  void play();
  void play(const Engine::Action<>& StartPlayAc);
  void play(const Engine::Action<>& StartPlayAc, const Engine::Action<>& EndPlayAc);

 protected:
  void OnEnable() override;
  void OnLateUpdate() override;
  void OnDestroy() override;

 private:
  using Player = Engine::Ref<Engine::VideoPlayer>;
  using Loader = Engine::Ref<MaskInteractiveVideoLoad>;

  Player Own() const;
  Player Borrowed() const;  ///< That of the story's clip, if one is shown.
  Loader FindStoryVideo() const;
  void InitOtherVideo(Loader loader);
  void InitSelf();
  void OnPrepared(Player player);
  void OnReady();
  void SetReady();
  void Videostarted(Player player);
  void Speak();
  void BgmStop(Player player);
};

}  // namespace Lumora::Nimbra::StoryPlus
