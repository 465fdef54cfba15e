#pragma once

#include "engine/core/dictionary.h"
#include "engine/scene/designer_event.h"
#include "host/animation/tracks/event_marker.h"

namespace Lumora::Nimbra::Timeline {

/// Does what the event markers of a timeline say that are bound to its object.
///
///     receiver->AddEvent("cheer", [] { Cheer(); }, false);
class EventMarkerReceiver : public Engine::Component, public Engine::ITimelineReceiver {
  REFLECT()
 public:
  /// How often a marker was carried out.
  struct ExecuteData {
    REFLECT(struct)
    int32_t _jumpCount = 0;
    int32_t _executeEventCount = 0;
    /// 0 stands for the jumps and 1 for the events. Any other number reads as -1.
    int32_t& operator[](int32_t index);
  };

  /// Keeps an action for markers with this key. An existing one is only replaced with `canOverride`; otherwise it stays,
  /// and an error is logged.
  void AddEvent(const Engine::Text& key, Engine::Action<> action, bool canOverride);
  void RemoveEvent(const Engine::Text& key);
  void InvokeEvent(const Engine::Text& key) const;
  void InvokeBoundEvent(int32_t index) const;  ///< One of the events that the scene's file lists.

  void OnNotify(const Engine::TimelineNodePtr& origin, const Engine::TimelineMarkerPtr& notification,
                const Engine::Ref<Engine::Object>& context) override;

 private:
  void DispatchSignal(const EventMarkerPtr& marker);
  static void SetSpeed(Engine::TimelineNode& root, const EventMarker& marker);
  void JumpTo(Engine::TimelineNode& root, const EventMarkerPtr& marker);
  bool IsExecuteEvent(const EventMarkerPtr& marker);
  bool IsExecuteJump(const EventMarkerPtr& marker);
  bool Count(const EventMarkerPtr& marker, int32_t limit, int32_t index);

  Engine::Dictionary<EventMarkerPtr, ExecuteData> _executeDatas HIDDEN;
  MARK(Stored) std::vector<std::shared_ptr<Engine::DesignerEvent>> _boundEvents;
  Engine::Dictionary<Engine::Text, Engine::Action<>> _stringAction;
};

class EventMarkerReceiverExtension {
  REFLECT()
 public:
  MARK(Extension)
  static void AddEvent(Engine::Ref<EventMarkerReceiver> receiver, const Engine::Text& key, Engine::Action<> action,
                       bool canOverride) {
    receiver->AddEvent(key, std::move(action), canOverride);
  }
  MARK(Extension) static void RemoveEvent(Engine::Ref<EventMarkerReceiver> receiver, const Engine::Text& key) {
    receiver->RemoveEvent(key);
  }
  MARK(Extension) static void InvokeEvent(Engine::Ref<EventMarkerReceiver> receiver, const Engine::Text& key) {
    receiver->InvokeEvent(key);
  }
};

}  // namespace Lumora::Nimbra::Timeline
