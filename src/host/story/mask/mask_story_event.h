#pragma once

#include "engine/core/delegate.h"
#include "host/story/mask/video_data.h"

namespace Lumora::Nimbra::StoryPlus {

/// Where the parts of a mask story meet. Anybody may add to these actions or replace them; all of them are emptied when the
/// story ends.
///
///     MaskStoryEvent.VideoStartPlayAction += ShowSubtitles;
///     MaskStoryEvent.MaskInteractiveBack();                  // the child has finished the interaction
class MaskStoryEvent {
  REFLECT()
 public:
  using Segment = Engine::Ref<VideoData>;

  static constexpr const char* MASK_INTERACTIVE_BACK = "story_mask_interactive_back";

  inline static Engine::Action<> VideoStartPlayAction;  ///< A clip has started.
  inline static Engine::Action<> VideoEndPlayAction;    ///< A clip has reached its end.

  // What happens then, by the kind of the segment. The action that comes along prepares the next clip.
  inline static Engine::Action<Segment, Engine::Action<>> LoopPointReachedEnterMaskInteractiveAction;
  inline static Engine::Action<Segment, Engine::Action<>> LoopPointReachedEnterBigInteractiveAction;
  inline static Engine::Action<Segment> LoopPointReachedVideoAction;

  // What the back button does, by the kind of the segment.
  inline static Engine::Action<> StoryExitGameVideoAction;
  inline static Engine::Action<> StoryExitGameMaskGameAction;
  inline static Engine::Action<> StoryExitGameSmalleInterAction;
  inline static Engine::Action<> StoryExitGameBigInterAction;

  inline static Engine::Action<> StoryCompletedAction;  ///< The last segment is over.

  static void CleanAction();
  /// Ends a mask interaction: the story goes on at once, and the interaction's scene stays visible for so many seconds.
  static void MaskInteractiveBack(float delayUnloadScene = 0);
};

}  // namespace Lumora::Nimbra::StoryPlus
