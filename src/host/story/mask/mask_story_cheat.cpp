/*
 * Draws a debug-only button that sets the persistence flag of the story's mask and big
 * interactions in memory and then has the slides set up again from the same segments.
 */
#include "host/story/mask/mask_story_cheat.h"

#include "engine/gpu/screen.h"
#include "engine/ui/gui.h"
#include "host/story/common/story_model.h"
#include "host/story/mask/mask_story_manager.h"
#include "host/story/mask/mask_ui_story_manager.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;

void MaskStoryCheat::OnGui() {
  if (!Story::StoryModel::IsDebug()) return;
  const int32_t width = Screen::Width(), height = Screen::Height();
  const auto unit = [](int32_t pixels) { return static_cast<float>(pixels); };
  // The button sits at the right edge with its upper side at half the height. A screen of 1200 by
  // 800 gives x 1100, y 400, width 100 and height 100.
  const Rect place{unit(width - width / 12), unit(height / 2), unit(width / 12), unit(height / 8)};
  if (!Gui::Button(place, "一键解锁")) return;

  const auto& segments = MaskStoryManager::Ins()->InteractiveParameters;
  for (const MaskInteractiveParameterPtr& segment : segments) {
    const InteractiveType type = Given(segment).InteractiveType;
    if (type == InteractiveType::遮罩互动 || type == InteractiveType::大互动) segment->InteractivePersistence = true;
  }
  // Comes after the loop, so that the slides are set up from flags that are already changed.
  MaskUIStoryManager::Ins()->InitSlideSet(segments);
}

}  // namespace Lumora::Nimbra::StoryPlus
