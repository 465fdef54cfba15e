/*
 * Implements the eight functions of ColliderExtension, two for each kind of contact. The one for a
 * Transform passes its owner to the one for a SceneObject, which ends in Forward; there the
 * component is found or added and gets its callbacks.
 */
#include "host/interaction/motion/contact_forwarders.h"

#include "engine/scene/get_or_add.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

// The setter comes as a member pointer because it has a different name in each forwarder class.
// Its parameters and the three actions must agree on one Callback type, or the template doesn't
// match.
template <class Forwarder, class Callback>
Ref<Forwarder> Forward(const Ref<SceneObject>& object, void (Forwarder::*set)(Callback, Callback, Callback),
                       Callback enterAction, Callback stayAction, Callback exitAction) {
  const Ref<Forwarder> forwarder = GetOrAdd<Forwarder>(object);
  (forwarder.Get()->*set)(std::move(enterAction), std::move(stayAction), std::move(exitAction));
  return forwarder;
}

}  // namespace

// Name serves both as the function defined here and as the setter of the forwarder class, so the
// two must be spelled alike.
#define FORWARDED(Forwarder, Name, Callback)                                                                     \
  Ref<Forwarder> ColliderExtension::Name(                                                                        \
      const Ref<SceneObject>& obj, Callback enterAction, Callback stayAction, Callback exitAction) {             \
    return Forward(obj, &Forwarder::Name, std::move(enterAction), std::move(stayAction), std::move(exitAction)); \
  }                                                                                                              \
  Ref<Forwarder> ColliderExtension::Name(                                                                        \
      const Ref<Transform>& obj, Callback enterAction, Callback stayAction, Callback exitAction) {               \
    return Name(obj->Owner(), std::move(enterAction), std::move(stayAction), std::move(exitAction));             \
  }
FORWARDED(MonoOnCollision, OnCollision, CollisionAction)
FORWARDED(MonoOnTrigger, OnTrigger, TriggerAction)
FORWARDED(MonoCollision2D, OnCollision2D, Collision2DAction)
FORWARDED(MonoTrigger2D, OnTrigger2D, Trigger2DAction)
#undef FORWARDED

}  // namespace Lumora::Nimbra::Interaction
