#pragma once

#include "host/story/common/mono_singleton.h"

namespace Lumora::Nimbra::Story {

/// What happens in a video story. Anybody may listen here:
///
///     StoryVideoPlayerEvent.Ins.VideoStartPlayEvent += index => Log.Info($"Clip {index}");
///
/// Clips are counted from 0. Big interactions are named by their scenes.
class StoryVideoPlayerEvent : public MonoSingleton<StoryVideoPlayerEvent> {
  REFLECT()
 public:
  Engine::Action<> PlayEvent;  ///< Has the clip and the music go on.
  Engine::Action<> PauseEvent;
  Engine::Action<int32_t> VideoStartPlayEvent;
  Engine::Action<double> VideoPlayProgressEvent;  ///< The seconds into the clip, ten times a second.
  Engine::Action<int32_t> LoopPointReachedEvent;  ///< The end of a clip, or of one round of it.
  Engine::Action<Engine::Text> EnterBigInteractiveEvent;
  Engine::Action<int32_t> EnterSmallInteractiveEvent;
  Engine::Action<Engine::Text> BigInteractiveBackEvent;      ///< For games; the story never raises it.
  Engine::Action<Engine::Text> BigInteractiveCompleteEvent;  ///< The story goes on, and the child sees it.
  Engine::Action<Engine::Text> BigInteractiveExitEvent;      ///< The same, a moment earlier.

  // These take the place of the mask that covers the screen on the way into a big interaction and back. The first of each
  // pair calls the action that it gets once the screen is covered, and the second one uncovers it.
  Engine::Action<Engine::Action<>> EnterMaskShrinkEvent;
  Engine::Action<> EnterMaskExpandEvent;
  Engine::Action<Engine::Action<>> ExitMaskShrinkEvent;
  Engine::Action<> ExitMaskExpandEvent;
};

}  // namespace Lumora::Nimbra::Story
