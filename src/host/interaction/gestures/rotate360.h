#pragma once

#include "engine/ui/pointer_events.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// Spins the object as the finger, or the mouse, moves after it was pressed. When it is released, it spins on and slows
/// down. All setters return the component.
///
///     globe.OnRotate360(6, Rotate360.RotateDirection.Null);
class Rotate360 : public Engine::Component, public Engine::IPointerDownReceiver, public Engine::IPointerUpReceiver {
  REFLECT()
 public:
  enum class RotateDirection { Null, 左右, 上下 };  ///< Which movements count; `Null` stands for both.
  using This = Engine::Ref<Rotate360>;

  /// The degrees for a movement of 20 pixels.
  This SetSpeed(float speed) { return Set(this, _speed, speed); }
  This SetRotateDirection(RotateDirection direction) { return Set(this, _rotateDirection, direction); }
  /// Gets the turn of each frame as Euler angles.
  This OnUpdate(Engine::Action<Engine::Vector3> callback) { return Set(this, _updateAction, std::move(callback)); }

  void OnPointerDown(const Engine::PointerEventDataPtr& data) override;
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override;

 protected:
  void OnUpdate() override;
  void OnDisable() override { _isDrag = false; }  // the finger's release isn't heard then

 private:
  void Follow();

  float _speed = 6;
  RotateDirection _rotateDirection = RotateDirection::左右;
  Engine::Action<Engine::Vector3> _updateAction;
  bool _isDrag = false;
  bool _updateState = false;
  Engine::Vector2 _movement;  // of the last frame in which it was pressed
  float _dampingSpeed = 0;
};

}  // namespace Lumora::Nimbra::Interaction
