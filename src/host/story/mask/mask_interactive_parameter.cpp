/*
 * Keeps two states of a segment: whether its interaction was completed, which is mirrored in the
 * saved data, and whether its lesson's intro is left out during a jump.
 */
#include "host/story/mask/mask_interactive_parameter.h"

#include "host/story/common/story_model.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Story::StoryModel;

void MaskInteractiveParameter::ReadDataInitInteractivePersistence(const Text& projectName,
                                                                  const Text& InteractiveName) {
  const auto saved = StoryModel::Data();
  InteractivePersistence = saved && saved->BoolValue()[projectName + InteractiveName];
}

void MaskInteractiveParameter::UpdateInteractivePersistence(const Text& projectName, const Text& InteractiveName) {
  if (const auto saved = StoryModel::Data()) saved->BoolValue()[projectName + InteractiveName] = true;
  // Set even when there is no saved data, so the interaction still counts as completed in this
  // object.
  InteractivePersistence = true;
}

// Must be followed by `ResetIsJump` before it is called again, or `PauseStach` would take over the
// false set here.
void MaskInteractiveParameter::StartPauseIsJump() {
  PauseStach = IsUseLessonsJump;
  StartPauseIsJumpBool = true;
  IsUseLessonsJump = false;
}

void MaskInteractiveParameter::ResetIsJump() {
  StartPauseIsJumpBool = false;
  IsUseLessonsJump = PauseStach;
}

}  // namespace Lumora::Nimbra::StoryPlus
