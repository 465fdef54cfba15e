#include "host/interaction/gestures/rotate360.h"

#include <cmath>

#include "engine/input/touch_input.h"
#include "engine/math/floats.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

constexpr float kPixels = 20;  // count as a movement of 1

}  // namespace

void Rotate360::OnPointerDown(const PointerEventDataPtr&) {
  _movement = {};
  _isDrag = _updateState = true;
}
void Rotate360::OnPointerUp(const PointerEventDataPtr&) {
  if (!(Input::MouseDelta() == Vector2{})) Follow();  // a quick flick ends in this frame
  _isDrag = false;
}

/// Takes over how the finger has moved in this frame.
void Rotate360::Follow() {
  const Vector2 movement = Input::MouseDelta() / kPixels;
  if (_rotateDirection != RotateDirection::上下) _movement.x = movement.x;
  if (_rotateDirection != RotateDirection::左右) _movement.y = movement.y;
}

void Rotate360::OnUpdate() {
  if (_isDrag) Follow();
  if (!_updateState) return;
  // The quicker the last movement was, the longer the object spins.
  _dampingSpeed = _isDrag ? _speed : Floats::Lerp(_dampingSpeed, 0, 0.08f / _movement.Length());
  if (std::fabs(_dampingSpeed) < 0.001f) _updateState = false;
  const Vector3 turn = Vector3{_movement.y, -_movement.x, 0} * _dampingSpeed;
  Call(_updateAction, turn);
  GetTransform()->Turn(turn, Space::World);
}

}  // namespace Lumora::Nimbra::Interaction
