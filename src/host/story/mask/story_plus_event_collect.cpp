/*
 * Reports the start and the end of a segment's clip, with the ids and details from that segment's
 * interactive parameter. The segment is looked up at the moment of the call, so a report has to
 * come while its segment is still the current one.
 */
#include "host/story/mask/story_plus_event_collect.h"

#include "host/product/analytics/analytics.h"
#include "host/story/mask/mask_video_manager.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

using namespace Engine;
using Product::Analytics;

namespace {

MaskInteractiveParameterPtr PresentParameter() {
  const auto segment = PresentSegment();
  return segment ? segment->MaskInteractiveParameter : nullptr;
}

}  // namespace

void StoryPlusEventCollect::Sends(const Text& id, const Text& desc) { Sends(id, desc, nullptr); }
void StoryPlusEventCollect::Sends(const Text& id, const Text& desc1, const Text& desc2) {
  Analytics::Umeng()->Event(id, desc1, desc2);
  Analytics::Talvane()->Event(id, desc1, desc2, nullptr);
}

void StoryPlusEventCollect::VideoBeginPlay() {
  const auto segment = PresentParameter();
  // Both flags have to be set; either one alone sends nothing.
  if (segment && segment->NeedSendEnterEvent && segment->NeedSendEnterEventInside) {
    Sends(segment->EnterEventData, segment->EnterEventDetail);
  }
}
void StoryPlusEventCollect::VideoEndPlay() {
  const auto segment = PresentParameter();
  if (segment && segment->NeedSendQuitEvent && segment->NeedSendQuitEventInside) {
    Sends(segment->QuitEventData, segment->QuitEventDetail);
  }
}

}  // namespace Lumora::Nimbra::StoryPlus
