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

  /// Brings a player that has just been prepared to its first picture, so that it can start without a gap, and calls back.
  HIDDEN static Engine::Routine ShowFirstPicture(Engine::Ref<Engine::VideoPlayer> player, Engine::Action<> then);

 protected:
  void OnStart() override;

 private:
  void OnPrepared(Engine::Ref<Engine::VideoPlayer> player);
  void OnReady();
};

}  // namespace Lumora::Nimbra::StoryPlus
