#pragma once

#include "host/services/cast/cast.h"

namespace Lumora::Nimbra::Story {

/// Ends the interactions of a story. Their code calls these when the child has finished:
///
///     StoryEvent.LittleInteractiveComplete();      // the small game over a looping clip
///     StoryEvent.BigInteractiveBack();             // a game in a scene of its own
class StoryEvent {
  REFLECT()
 public:
  static constexpr const char* LITTLE_INTERACTIVE_COMPLETE = "story_little_interactive_complete";
  static constexpr const char* BIG_INTERACTIVE_BACK = "story_big_interactive_back";
  static constexpr const char* VIDEO_START_PLAY = "video_start_play";

  PROPERTY static const Pivra::Cast::ICasterPtr& StoryCaster();  ///< Carries the messages of all stories.
  /// Called once in place of leaving the sub-app when a video story ends.
  inline static Engine::Action<> CustomExitEvent;

  static void LittleInteractiveComplete();
  /// Leads back to the story. When no story lies behind the scene, this is an ordinary way back.
  static void BigInteractiveBack();
};

}  // namespace Lumora::Nimbra::Story
