#pragma once

#include "engine/physics/rigidbody_2d.h"
#include "engine/scene/scene_object.h"

namespace Engine {

struct ContactPoint2D {
  REFLECT(struct)
  Vector2 point;
  Vector2 normal;  ///< Away from the other one.
};

/// Two colliders that touch, as one of them sees it.
class Collision2D {
  REFLECT()
 public:
  PROPERTY Ref<Collider2D> collider;      ///< The other one.
  PROPERTY Ref<Rigidbody2D> body;         ///< The other one's; may be none.
  PROPERTY Ref<SceneObject> sceneObject;  ///< That of the other body, or else of the other collider.
  PROPERTY Vector2 relativeVelocity;      ///< How fast the other one moved, seen from here, before they met.
  PROPERTY std::vector<ContactPoint2D> contacts;
};
using Collision2DPtr = std::shared_ptr<Collision2D>;

/// As `ICollisionReceiver`, in 2D.
class ICollisionReceiver2D {
  REFLECT(interface)
 public:
  virtual ~ICollisionReceiver2D() = default;
  virtual void OnCollisionEnter2D(const Collision2DPtr& collision) = 0;
  virtual void OnCollisionStay2D(const Collision2DPtr& collision) = 0;
  virtual void OnCollisionExit2D(const Collision2DPtr& collision) = 0;
};

/// The same where one of the colliders is a trigger.
class ITriggerReceiver2D {
  REFLECT(interface)
 public:
  virtual ~ITriggerReceiver2D() = default;
  virtual void OnTriggerEnter2D(const Ref<Collider2D>& other) = 0;
  virtual void OnTriggerStay2D(const Ref<Collider2D>& other) = 0;
  virtual void OnTriggerExit2D(const Ref<Collider2D>& other) = 0;
};

}  // namespace Engine
