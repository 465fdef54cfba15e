/*
 * Holds the stored settings of an event marker and hands them out read-only; nothing is executed
 * or counted here. OnLoad turns the stored ID of a jump target into a pointer, so JumpMarker has
 * no result before that. The receiver reads the settings when it is notified of the marker and
 * keeps the counts itself, and the track names that receiver as its binding.
 */
#pragma once

#include "engine/timeline/timeline_asset.h"

namespace Lumora::Nimbra::Timeline {

/// A marker that makes a playing timeline call code, change its speed or jump. An `EventMarkerReceiver` carries that out.
///
///     {"type": "Lumora.Nimbra.Timeline.EventMarker", "time": 4, "markerID": "again", "stringKey": "cheer",
///      "executeEventType": "Action", "jumpType": "JumpToTime", "jumpTime": 1, "jumpCount": 3}
class EventMarker : public Engine::TimelineMarker {
  REFLECT()
 public:
  enum class JumpType { None = 0, JumpToMarker = 2, JumpToTime = 4 };
  // The values are bits, so one marker can do both: 6 is BoundEvent and Action together. Jump
  // types exclude each other.
  enum class MARK(Flags) ExecuteType { None = 0, BoundEvent = 2, Action = 4 };

  PROPERTY bool Retroactive() const { return _retroactive; }
  PROPERTY bool EmitOnce() const { return _emitOnce; }
  PROPERTY const Engine::Text& MarkerID() const { return _markerID; }
  PROPERTY JumpType MarkerJumpType() const { return _jumpType; }
  // Null when no target was named or found, or when the target is gone.
  PROPERTY std::shared_ptr<EventMarker> JumpMarker() const { return _jumpMarker.lock(); }
  PROPERTY float JumpTime() const { return _jumpTime; }
  PROPERTY int32_t JumpCount() const { return _jumpCount; }
  // Only says that a jump type is set. Whether the count allows another jump is the receiver's
  // check.
  PROPERTY bool IsExecuteJump() const { return _jumpType != JumpType::None; }
  PROPERTY bool SetSpeed() const { return _setSpeed; }
  PROPERTY float Speed() const { return _speed; }
  PROPERTY int32_t TargetEventIndex() const { return _targetEventIndex; }
  PROPERTY const Engine::Text& StringKey() const { return _stringKey; }
  PROPERTY int32_t ExecuteEventCount() const { return _executeEventCount; }
  PROPERTY bool IsExecuteEvent() const { return true; }
  PROPERTY bool ExecuteBoundEvent() const { return Executes(ExecuteType::BoundEvent); }
  PROPERTY bool ExecuteStringAction() const { return Executes(ExecuteType::Action); }

  PROPERTY Engine::Text Id() const override { return _markerID.IsEmpty() ? "" : _markerID; }
  PROPERTY Options NotificationOptions() const override;
  void OnLoad(const Engine::Ref<Engine::TimelineAsset>& timeline) override;

 private:
  // A stored 4 gives 4 & 4 = 4 for Action, but 4 & 2 = 0 for BoundEvent.
  bool Executes(ExecuteType type) const {
    return (static_cast<int32_t>(_executeEventType) & static_cast<int32_t>(type)) != 0;
  }

  MARK(Stored) bool _retroactive = false;
  MARK(Stored) bool _emitOnce = false;
  MARK(Stored) Engine::Text _markerID;
  MARK(Stored) JumpType _jumpType = JumpType::None;
  MARK(Stored) MARK(name("jumpMarker")) Engine::Text _jumpMarkerID;  // of a marker on the same timeline
  // Weak, so that markers that jump to each other, or to themselves, don't keep one another alive.
  std::weak_ptr<EventMarker> _jumpMarker HIDDEN;
  MARK(Stored) float _jumpTime = 0;
  MARK(Stored) int32_t _jumpCount = -1;  // no limit
  MARK(Stored) bool _setSpeed = false;
  MARK(Stored) float _speed = 0;
  MARK(Stored) ExecuteType _executeEventType = ExecuteType::None;
  MARK(Stored) int32_t _targetEventIndex = 0;
  MARK(Stored) Engine::Text _stringKey;
  MARK(Stored) int32_t _executeEventCount = -1;  // no limit
};
using EventMarkerPtr = std::shared_ptr<EventMarker>;

class EventMarkerTrack : public Engine::MarkerTrack {
  REFLECT(Menu("Event/EventMarkerTrack"))
 public:
  PROPERTY const Engine::TypeInfo* BindingType() const override;
};

}  // namespace Lumora::Nimbra::Timeline
