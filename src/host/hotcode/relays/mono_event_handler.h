#pragma once

#include <vector>

#include "engine/scene/scene_object.h"
#include "host/base/callbacks/simple_event.h"

namespace Brannock {

class SimpleEvent : public Lumora::Corla::SimpleEvent0 {
  REFLECT()
};
class SimpleEvent1 : public Lumora::Corla::SimpleEvent1 {
  REFLECT()
};
using SimpleEventPtr = std::shared_ptr<SimpleEvent>;
using SimpleEvent1Ptr = std::shared_ptr<SimpleEvent1>;

/// Base of the relays: components that pass callbacks of the engine on as events. `SceneObjectRelayExtensions` adds them
/// where somebody listens.
class MonoEventHandler : public Engine::Component {
  REFLECT()
 public:
  virtual void UnHandleAll() {  ///< Takes all listeners off all its events.
    for (const Engine::Action<>& clear : _clearings) clear();
  }

 protected:
  void OnDestroy() override { UnHandleAll(); }

  /// The object's relay of this class, which is added when there is none. It stays when the game ends that has asked for
  /// it, because others may listen to the same object.
  static Engine::Ref<Engine::Component> On(const Engine::Ref<Engine::SceneObject>& object,
                                           const Engine::TypeInfo& type) {
    const Engine::Ref<Engine::Component> present = object->GetComponent(type);
    return present ? present : object->AddComponent(type);
  }

  template <class Event>
  std::shared_ptr<Event> Make() {
    auto event = std::make_shared<Event>();
    _clearings.push_back([event] { event->RemoveAllListeners(); });
    return event;
  }

 private:
  std::vector<Engine::Action<>> _clearings;
};

}  // namespace Brannock
