#pragma once

#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/scene_object.h"

namespace Engine {

struct ContactPoint {
  REFLECT(struct)
  Vector3 point;
  Vector3 normal;  ///< Away from the other one.
};

/// Two colliders that touch, as one of them sees it.
class Collision {
  REFLECT()
 public:
  PROPERTY Ref<Collider> collider;        ///< The other one.
  PROPERTY Ref<Rigidbody> body;           ///< The other one's; may be none.
  PROPERTY Ref<SceneObject> sceneObject;  ///< That of the other body, or else of the other collider.
  PROPERTY Vector3 relativeVelocity;      ///< How fast the other one moved, seen from here, before they met.
  PROPERTY std::vector<ContactPoint> contacts;
};
using CollisionPtr = std::shared_ptr<Collision>;

/// A component that is such a receiver hears what the colliders of its object bump into, and what those of its body do.
/// It comes when they begin to touch, at every further step of the physics, and when that ends. One of the two needs a
/// `Rigidbody`. Nothing comes for a collider that was destroyed.
class ICollisionReceiver {
  REFLECT(interface)
 public:
  virtual ~ICollisionReceiver() = default;
  virtual void OnCollisionEnter(const CollisionPtr& collision) = 0;
  virtual void OnCollisionStay(const CollisionPtr& collision) = 0;
  virtual void OnCollisionExit(const CollisionPtr& collision) = 0;
};

/// The same where one of the colliders is a trigger.
class ITriggerReceiver {
  REFLECT(interface)
 public:
  virtual ~ITriggerReceiver() = default;
  virtual void OnTriggerEnter(const Ref<Collider>& other) = 0;
  virtual void OnTriggerStay(const Ref<Collider>& other) = 0;
  virtual void OnTriggerExit(const Ref<Collider>& other) = 0;
};

}  // namespace Engine
