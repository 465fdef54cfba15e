/*
 * Empties the story's shared actions, and sends the end of a mask interaction through the
 * StoryCaster, where MaskStoryManager listens for it.
 */
#include "host/story/mask/mask_story_event.h"

#include "host/story/common/story_event.h"

namespace Lumora::Nimbra::StoryPlus {

// The actions are static and outlive the story's objects. Handlers left in them would still be
// there when the next story adds its own.
void MaskStoryEvent::CleanAction() {
  VideoStartPlayAction = VideoEndPlayAction = nullptr;
  LoopPointReachedEnterMaskInteractiveAction = LoopPointReachedEnterBigInteractiveAction = nullptr;
  LoopPointReachedVideoAction = nullptr;
  StoryExitGameVideoAction = StoryExitGameMaskGameAction = nullptr;
  StoryExitGameSmalleInterAction = StoryExitGameBigInterAction = nullptr;
  StoryCompletedAction = nullptr;
}

void MaskStoryEvent::MaskInteractiveBack(float delayUnloadScene) {
  Story::StoryEvent::StoryCaster()->Send(MASK_INTERACTIVE_BACK, delayUnloadScene);
}

}  // namespace Lumora::Nimbra::StoryPlus
