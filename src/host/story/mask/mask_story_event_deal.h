#pragma once

#include "host/story/mask/video_data.h"

namespace Lumora::Nimbra::StoryPlus {

/// Decides what a mask story does when a clip ends, at the back button and at the end of the story. A story without one of
/// its own gets a `MaskStoryEventDealOne`.
class MaskStoryEventBaseDeal : public Engine::Component {
  REFLECT()
 public:
  using Segment = Engine::Ref<VideoData>;

  virtual void Init();  ///< Adds the functions below to the actions of `MaskStoryEvent`.

  // At the end of a clip, by the segment's kind. `complete` prepares the next clip.
  virtual void LoopPointReachedEnterMaskInteractive(Segment videoData, Engine::Action<> complete) = 0;
  virtual void LoopPointReachedEnterBigInteractive(Segment videoData, Engine::Action<> complete) = 0;
  virtual void LoopPointReachedVideo(Segment videoData) = 0;

  // At the back button, by the segment's kind.
  virtual void StoryExitGameVideo() = 0;
  virtual void StoryExitGameMaskGame() = 0;
  virtual void StoryExitGameSmalleInter() = 0;
  virtual void StoryExitGameBigInter() = 0;

  virtual void StoryCompleted() = 0;
};

/// Plays a lesson's intro where there is one, enters interactions, and leaves them, or else the story, at the back button.
/// A story that is over is saved as such, reported, and left.
class MaskStoryEventDealOne : public MaskStoryEventBaseDeal {
  REFLECT()
 public:
  void LoopPointReachedEnterMaskInteractive(Segment videoData, Engine::Action<> complete) override;
  void LoopPointReachedEnterBigInteractive(Segment videoData, Engine::Action<> complete) override;
  void LoopPointReachedVideo(Segment videoData) override;
  void StoryExitGameVideo() override;
  void StoryExitGameMaskGame() override;
  void StoryExitGameSmalleInter() override;
  void StoryExitGameBigInter() override;
  void StoryCompleted() override;

  /// Plays the segment's intro. Without one, `exitAction` is called at once.
  void LoopPointReachedVideoEnterLessonsJump(Segment videoData, Engine::Action<> exitAction);
  void Quit(bool complete);  ///< Leaves the sub-app.

 private:
  void LeaveStory();
  bool IsInInteraction() const;

  Segment _entering;  // whose interaction is on its way
  bool _isLeaving = false;
};

}  // namespace Lumora::Nimbra::StoryPlus
