/*
 * Turns a marker's stored switches into the options it is notified with, and finds the marker it
 * jumps to once the timeline has loaded.
 */
#include "host/animation/tracks/event_marker.h"

#include "engine/core/console.h"
#include "host/animation/tracks/event_marker_receiver.h"

namespace Lumora::Nimbra::Timeline {

EventMarker::Options EventMarker::NotificationOptions() const {
  auto options = static_cast<int32_t>(Options::AlsoInEditMode);
  if (_retroactive) options |= static_cast<int32_t>(Options::Retroactive);
  if (_emitOnce) options |= static_cast<int32_t>(Options::Once);
  return static_cast<Options>(options);
}

void EventMarker::OnLoad(const Engine::Ref<Engine::TimelineAsset>& timeline) {
  if (_jumpMarkerID.IsEmpty()) return;
  // The first event marker with this ID wins, and a marker may name itself. Markers of other
  // classes are passed over, even with an equal ID.
  for (const Engine::TimelineMarkerPtr& marker : timeline->AllMarkers()) {
    const auto target = std::dynamic_pointer_cast<EventMarker>(marker);
    if (!target || target->_markerID != _jumpMarkerID) continue;
    _jumpMarker = target;
    return;
  }
  Engine::Console::Error("The timeline has no marker \"" + _jumpMarkerID + "\" to jump to.");
}

const Engine::TypeInfo* EventMarkerTrack::BindingType() const { return &Engine::TypeOf<EventMarkerReceiver>(); }

}  // namespace Lumora::Nimbra::Timeline
