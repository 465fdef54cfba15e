/*
 * Draws two cheat buttons at the right edge of the screen. One clears the music and jumps to the
 * end of the video, the other sets the unlock flag and shows the unlocked progress bar.
 */
#include "host/story/video/story_cheat.h"

#include "engine/gpu/screen.h"
#include "engine/ui/gui.h"
#include "host/story/common/raise.h"
#include "host/story/common/story_model.h"
#include "host/story/video/story_bgm_manager.h"
#include "host/story/video/story_progress_bar.h"
#include "host/story/video/story_video_player_manager.h"
#include "host/story/video/story_video_player_ui.h"
#include "host/story/video/video_player_manager.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;

void StoryCheat::OnGui() {
  const int32_t width = Screen::Width(), height = Screen::Height();
  // On a screen of 1200 by 800 a button is 100 by 100 at x 1100, and the two lie at y 267 and 533.
  const auto button = [&](int32_t y, const char* text) {
    return Gui::Button(Rect(static_cast<float>(width - width / 12), static_cast<float>(y),
                            static_cast<float>(width / 12), static_cast<float>(height / 8)),
                       text);
  };
  // The button comes first in the condition, so it is drawn even when fast forward is off.
  if (button(height / 2 - height / 6, "快进") && StoryVideoPlayerManager::Ins()->IsFastForward()) {
    // Cleared before the jump, so that the next clip start can resume a loop.
    StoryBgmManager::Ins()->ClearBgm();
    VideoPlayerManager::Ins()->SetToEnd();
  }
  if (button(height / 2 + height / 6, "全解锁")) {
    StoryModel::HasUnlock = true;
    const auto ui = Present<StoryVideoPlayerUI>();
    const auto bar = ui ? ui->StoryProgressBar() : nullptr;
    // The flag stays set even when there is no bar to show.
    if (!bar) return;
    bar->Unlock();
    bar->Owner()->SetActive(true);
  }
}

}  // namespace Lumora::Nimbra::Story
