/*
 * Carries out an event marker when the timeline notifies of it: first its action and bound event,
 * then the speed, then the jump. Speed and jump go to the first root of the graph that the
 * notification came from. Nothing in the class clears the counts of limited markers, so a limit
 * also holds when the timeline plays again.
 */
#include "host/animation/tracks/event_marker_receiver.h"

#include "engine/core/guarded.h"

namespace Lumora::Nimbra::Timeline {

using namespace Engine;

int32_t& EventMarkerReceiver::ExecuteData::operator[](int32_t index) {
  static int32_t none;
  if (index == 0) return _jumpCount;
  // Other numbers assign -1 to the shared variable each time, so what a caller wrote to it is
  // lost.
  return index == 1 ? _executeEventCount : none = -1;
}

void EventMarkerReceiver::AddEvent(const Text& key, Action<> action, bool canOverride) {
  if (key == nullptr) throw ArgumentNullException("key");
  if (canOverride) _stringAction.Set(key, std::move(action));
  else if (!_stringAction.Add(key, std::move(action))) Console::Error("存在相同StringKey!");
}

void EventMarkerReceiver::RemoveEvent(const Text& key) { _stringAction.Remove(key); }

void EventMarkerReceiver::InvokeEvent(const Text& key) const {
  // The copy keeps the action alive when it removes or replaces its own key while it runs.
  if (const Action<> action = _stringAction.Get(key)) action();
}

void EventMarkerReceiver::InvokeBoundEvent(int32_t index) const {
  if (index < 0 || static_cast<size_t>(index) >= _boundEvents.size()) return;
  if (const auto event = _boundEvents[static_cast<size_t>(index)]) event->Invoke();
}

void EventMarkerReceiver::OnNotify(const TimelineNodePtr& origin, const TimelineMarkerPtr& notification,
                                   const Ref<Object>&) {
  const auto marker = std::dynamic_pointer_cast<EventMarker>(notification);
  if (!marker) return;
  const TimelineGraphPtr graph = origin->Graph();
  DispatchSignal(marker);
  // Without a graph or a root the events have still been raised; just speed and jump fall away.
  if (!graph || graph->RootCount() == 0) return;
  const TimelineNodePtr root = graph->GetRoot(0);
  SetSpeed(*root, *marker);
  JumpTo(*root, marker);
}

void EventMarkerReceiver::DispatchSignal(const EventMarkerPtr& marker) {
  if (!IsExecuteEvent(marker)) return;
  // What fails in a listener doesn't keep the timeline from its jump.
  if (marker->ExecuteStringAction()) Guarded([&] { InvokeEvent(marker->StringKey()); });
  if (marker->ExecuteBoundEvent()) Guarded([&] { InvokeBoundEvent(marker->TargetEventIndex()); });
}

void EventMarkerReceiver::SetSpeed(TimelineNode& root, const EventMarker& marker) {
  if (marker.SetSpeed()) root.SetSpeed(static_cast<double>(marker.Speed()));
}

void EventMarkerReceiver::JumpTo(TimelineNode& root, const EventMarkerPtr& marker) {
  // The type is checked first, so that a marker without a jump uses up no count.
  if (!marker->IsExecuteJump() || !IsExecuteJump(marker)) return;
  if (marker->MarkerJumpType() == EventMarker::JumpType::JumpToTime) {
    const auto time = static_cast<double>(marker->JumpTime());
    if (time <= root.Duration()) root.SetTime(time);
  } else if (marker->MarkerJumpType() == EventMarker::JumpType::JumpToMarker) {
    if (const EventMarkerPtr target = marker->JumpMarker()) root.SetTime(target->time);
  }
}

bool EventMarkerReceiver::IsExecuteEvent(const EventMarkerPtr& marker) {
  return Count(marker, marker->ExecuteEventCount(), 1);
}
bool EventMarkerReceiver::IsExecuteJump(const EventMarkerPtr& marker) { return Count(marker, marker->JumpCount(), 0); }

/// Both limits use the same record. The first check makes it and counts nothing.
bool EventMarkerReceiver::Count(const EventMarkerPtr& marker, int32_t limit, int32_t index) {
  // A negative limit makes no record. With a limit of 3 for jumps alone, the first check adds the
  // record and passes, the next two count 1 and 2 and pass, and the fourth gets 3 < 3 and fails.
  if (limit < 0 || _executeDatas.Add(marker, {})) return true;
  return ++(*_executeDatas.Find(marker))[index] < limit;
}

}  // namespace Lumora::Nimbra::Timeline
