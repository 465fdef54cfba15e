/*
 * Turns progress through a story into analytics events. Clip starts arrive through the listener
 * added on awake, while entries into big interactions are reported by calls that name the scene.
 * Both look up a label and send it to two analytics services.
 */
#include "host/story/video/story_event_collect_manager.h"

#include <algorithm>

#include "host/product/analytics/analytics.h"
#include "host/story/video/story_video_player_event.h"

namespace Lumora::Nimbra::Story {

using namespace Engine;
using Product::Analytics;

namespace {

void Send(const Text& id, const Text& label) {
  Analytics::Umeng()->Event(id, label);
  Analytics::Talvane()->Event(id, label);
}

void SendFor(const Text& name, const Text& id, const std::vector<std::shared_ptr<BigInteractiveEvent>>& events) {
  // The first entry with the name wins, and a name without an entry sends nothing.
  const auto found = std::ranges::find_if(events, [&](const auto& each) { return each->Name == name; });
  if (found != events.end()) Send(id, (*found)->Event);
}

}  // namespace

void StoryEventCollectManager::OnAwake() {
  StoryVideoPlayerEvent::Ins()->VideoStartPlayEvent +=
      {Ref<StoryEventCollectManager>(this), &StoryEventCollectManager::OnClipStart};
}
void StoryEventCollectManager::OnClipStart(int32_t index) {
  // A clip without a label goes unreported: with three labels, index 3 sends nothing.
  if (index >= 0 && index < std::ssize(VideoEvents)) Send(ID, VideoEvents[static_cast<size_t>(index)]);
}
void StoryEventCollectManager::VideoEnterBigInteractive(const Text& name) const {
  SendFor(name, ID, BigInteractiveEvents);
}
void StoryEventCollectManager::ClickEnterBigInteractive(const Text& name) const {
  SendFor(name, ClickID, ClickBigInteractiveEvents);
}

}  // namespace Lumora::Nimbra::Story
