/*
 * Adds a sine wave on each axis to the position taken in OnCreate, once the delay has run out.
 * Each frame starts from that position and not from the last one, so errors don't add up.
 */
#include "host/components/small/floating.h"

#include <cmath>

#include "engine/scene/frame.h"

namespace App::Main {

using namespace Engine;

void Floating::OnCreate() {
  _originPosition = IsLocalPosition ? GetTransform()->LocalPosition() : GetTransform()->Position();
  _anchorShift = AnchorShift(GetTransform());
}

void Floating::OnUpdate() {
  if (!_state) return;
  if (_timer < delay) {
    _timer += Time::Delta();
    return;
  }
  auto move = [](float distance, float speed, float& radians, float& offset) {
    // An axis without distance keeps its angle and its offset as they are.
    if (distance == 0) return;
    radians += speed * Time::Delta();
    offset = std::sin(radians) * distance;
  };
  move(_xMoveDis, _xMoveRadian, _radians.x, _offset.x);
  move(_yMoveDis, _yMoveRadian, _radians.y, _offset.y);
  move(_zMoveDis, _zMoveRadian, _radians.z, _offset.z);
  MoveTo(_originPosition + _offset);
}

void Floating::Stop(bool reset) {
  _state = false;
  if (!reset) return;
  // The delay has to run out again after the next Play. Without reset, the wave goes on from its
  // last angle.
  _timer = 0;
  _radians = {};
  MoveTo(_originPosition);
}

void Floating::MoveTo(const Vector3& position) {
  if (IsLocalPosition) GetTransform()->SetLocalPosition(position + _anchorShift.Now());
  else GetTransform()->SetPosition(position);
}

}  // namespace App::Main
