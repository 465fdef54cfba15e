#pragma once

#include <map>

#include "engine/core/guarded.h"
#include "engine/physics/hearing.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// Keeps which colliders touch each other, and tells their components, in 3D and in 2D alike. `Kind` names their
/// classes.
///
///     touches.BeginStep();
///     if (auto* touch = touches.Note(*ball, *wall)) touch->contacts.push_back(...);
///     touches.Tell();
template <class Kind>
class Touches {
 public:
  using Collider = typename Kind::Collider;
  using Collision = typename Kind::Collision;

  struct Touch {
    Ref<Collider> a, b;
    bool isTrigger = false;
    int part = 0;                                    // of the step in which they last touched
    decltype(Collision::contacts) contacts;          // as `a` sees them
    decltype(Collision::relativeVelocity) velocity;  // of `b`, seen from `a`
  };

  bool IsEmpty() const { return _now.empty(); }

  void BeginStep() {
    _before = std::exchange(_now, {});
    // Ids grow with every new object. While there is none, no component can have begun to listen.
    const int32_t newest = ObjectHandle(nullptr).id;
    if (newest != _newest + 1) ++_look;
    _newest = newest;
  }
  /// Before the physics tells of each part of a step. Who touches in one of them touches in the step.
  void BeginPart() { ++_part; }

  /// The record of these two in this step; none when nobody hears of them. `a` has the lower id.
  Touch* Note(Collider& a, Collider& b) {
    if (!IsHeard(a) && !IsHeard(b)) return nullptr;
    Touch& touch = _now[{a.InstanceId(), b.InstanceId()}];
    touch.a = &a;
    touch.b = &b;
    if (std::exchange(touch.part, _part) != _part) touch.contacts.clear();
    touch.isTrigger = a.IsTrigger() || b.IsTrigger();
    return &touch;
  }

  /// Tells of a body that went through a trigger within one step, if one of the two is a trigger.
  void NotePassing(Collider& a, Collider& b) {
    if (a.IsDestroyed() || b.IsDestroyed() || (!a.IsTrigger() && !b.IsTrigger())) return;
    a.InstanceId() < b.InstanceId() ? Note(a, b) : Note(b, a);
  }

  /// Runs the code of components, which may destroy anything.
  void Tell() {
    const Map now = _now, before = std::exchange(_before, {});
    for (const auto& [ids, touch] : now) Tell(touch, before.contains(ids) ? kStay : kEnter);
    for (const auto& [ids, touch] : before) {
      if (!now.contains(ids)) Tell(touch, kExit);
    }
  }

 private:
  using Map = std::map<std::pair<int32_t, int32_t>, Touch>;
  static constexpr int kEnter = 0, kStay = 1, kExit = 2;

  static std::vector<Ref<SceneObject>> ObjectsOf(const Collider& collider) {
    std::vector<Ref<SceneObject>> objects{collider.Owner()};
    const auto body = collider.GetBody();
    if (body && body->Owner() != collider.Owner()) objects.push_back(body->Owner());
    return objects;
  }

  bool IsHeard(Collider& collider) const {
    Hearing& hearing = Kind::HearingOf(collider);
    if (hearing.look == _look) return hearing.isHeard;
    hearing = {_look, false};
    for (const Ref<SceneObject>& object : ObjectsOf(collider)) {
      if (object && (object->GetComponent<typename Kind::CollisionReceiver>() ||
                     object->GetComponent<typename Kind::TriggerReceiver>())) {
        hearing.isHeard = true;
      }
    }
    return hearing.isHeard;
  }

  template <class Receiver>
  static void ForReceivers(const Collider& collider, const auto& call) {
    for (const Ref<SceneObject>& object : ObjectsOf(collider)) {
      if (!object) continue;
      for (const Ref<Component>& component : object->template GetComponents<Component>()) {
        if (!component || !component->IsActiveAndEnabled()) continue;
        if (const Ref<Receiver> receiver = component.As<Receiver>()) Guarded([&] { call(*receiver); });
      }
    }
  }

  static void Tell(const Touch& touch, int moment) {
    for (const float side : {1.f, -1.f}) {
      const Ref<Collider>&self = side > 0 ? touch.a : touch.b, &other = side > 0 ? touch.b : touch.a;
      if (!self || !other) return;
      if (touch.isTrigger) {
        ForReceivers<typename Kind::TriggerReceiver>(*self, [&](auto& receiver) {
          if (other) (receiver.*Kind::kTriggerCalls[moment])(other);
        });
        continue;
      }
      std::shared_ptr<Collision> collision;
      ForReceivers<typename Kind::CollisionReceiver>(*self, [&](auto& receiver) {
        if (!other) return;
        if (!collision) collision = Describe(touch, other, side);
        (receiver.*Kind::kCollisionCalls[moment])(collision);
      });
    }
  }

  static std::shared_ptr<Collision> Describe(const Touch& touch, const Ref<Collider>& other, float side) {
    auto collision = std::make_shared<Collision>();
    collision->collider = other;
    collision->body = other->GetBody();
    collision->sceneObject = collision->body ? collision->body->Owner() : other->Owner();
    collision->relativeVelocity = touch.velocity * side;
    collision->contacts = touch.contacts;
    for (auto& contact : collision->contacts) contact.normal *= side;
    return collision;
  }

  Map _now, _before;
  int _part = 0;
  int32_t _newest = 0;
  int32_t _look = 0;
};

}  // namespace Engine
