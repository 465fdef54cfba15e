/*
 * Uses only the clock of the tween: a sorted list of actions is worked off from the front as the
 * percentage passes each entry.
 */
#include "host/interaction/motion/tweens/omber_tween_empty.h"

#include <algorithm>

namespace Omber::Tween {

using namespace Engine;

Ref<OmberTweenBase> OmberTweenEmpty::Init(float time, float delay, const EventList& eventList, bool plays) {
  SetTargetEventList(eventList);
  return Init(Vector3(), Vector3(), time, delay, plays);
}

void OmberTweenEmpty::SetTargetEventList(const EventList& events) {
  targetEventList = events;
  PreStart();
}
void OmberTweenEmpty::SetTargetEventList(const Array<OmberTweenEmptyEvent>& events) {
  SetTargetEventList(EventList(events.begin(), events.end()));
}

void OmberTweenEmpty::PreStart() {
  // `UpdateTweener` looks only at the front, so the order must be ascending. Entries with equal
  // percentages keep their order.
  std::ranges::stable_sort(targetEventList, {}, &OmberTweenEmptyEvent::targetPercentage);
}

void OmberTweenEmpty::UpdateTweener() {
  const float percentage = GetCurrentPercentage();
  while (!targetEventList.empty() && percentage > targetEventList.front().targetPercentage) {
    // Copied and removed before the call, since the action may itself replace the list.
    const Action<> action = targetEventList.front().eventAction;
    targetEventList.erase(targetEventList.begin());
    if (action && action.IsAlive()) action();
  }
}

}  // namespace Omber::Tween
