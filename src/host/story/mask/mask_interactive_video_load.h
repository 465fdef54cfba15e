#pragma once

#include "engine/video/video_player.h"

namespace Lumora::Nimbra::StoryPlus {

/// Prepares the video player beside it, for the scene of an interaction that will show the clip.
class MaskInteractiveVideoLoad : public Engine::Component {
  REFLECT()
 public:
  MARK(Unsaved) Engine::Text VideoName;
  MARK(Unsaved) bool PrepareComplete = false;
  // Each of these is called once.
  Engine::Action<Engine::Ref<MaskInteractiveVideoLoad>> PrepareCompleteAc;
  Engine::Action<> VideostartedAc;
  Engine::Action<> loopPointReachedAc;

  MARK(Method) void SetData(const Engine::Text& videoName) { VideoName = videoName; }
  void play();  ///< Plays the clip from its beginning.

  /// Plays a clip that has just been prepared up to a later picture, and takes it back to its beginning, so that it can
  /// start without a gap. Then it calls `then`.
  HIDDEN static Engine::Routine WarmUp(Engine::Ref<Engine::VideoPlayer> player, int64_t picture, Engine::Action<> then);

 protected:
  void OnStart() override;

 private:
  void OnPrepared(Engine::Ref<Engine::VideoPlayer> player);
  void OnReady();
};

}  // namespace Lumora::Nimbra::StoryPlus
