/*
 * Turns an object by the change in the finger's angle, seen from the object's middle on the
 * screen. A press picks the pointer and stores the middle and the starting position; each drag
 * step then compares the new position with the one before it. `_disAngle` outlives the release:
 * `OnUpdate` goes on turning by it and shrinks it until it is too small to matter.
 */
#include "host/interaction/gestures/turn_event.h"

#include <cmath>

#include "engine/math/angles.h"
#include "engine/math/floats.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void TurnEvent::InIt() {
  Release();
  _isTurningOn = _isContinue = false;
}

void TurnEvent::Release() {
  _isDowned = false;
  _currentPointerId = kDefaultId;
}

/// The object's middle on the screen.
Vector2 TurnEvent::FindOrigin() const {
  return ScreenPointOf(GetTransform()->Position(), CameraOf(GetTransform(), _camera));
}

/// Not a number for a finger in the very middle of the object, which is at no angle.
float TurnEvent::AngleOf(const Vector2& screen) const {
  // Pointing from the finger to the middle shifts both angles of a step by the same 180 degrees,
  // so their difference is unaffected.
  const Vector2 way = _originPosition - screen;
  if (way.Length() < 0.5f) return std::numeric_limits<float>::quiet_NaN();
  return Angles::Atan2(way.y, way.x) * Angles::kToDegrees;
}

// The negated comparison also refuses a step that is not a number. Going from 179 to -179 degrees
// gives -358, so that step is dropped, and the next one counts again.
bool TurnEvent::IsRightDirection() const {
  if (!(std::fabs(_disAngle) < 100)) return false;  // from -180 to 180, or back, or through the middle
  switch (TurnDirection) {
    case TurnDirectionType::无方向: return true;
    case TurnDirectionType::顺时针: return _disAngle < 0;
    case TurnDirectionType::逆时针: return _disAngle > 0;
  }
  return false;
}

void TurnEvent::AngleUpdate(float degrees) {
  const float turn = _dir * degrees;
  const auto about = [&](TurnShaftType shaft) { return TurnShaft == shaft ? turn : 0; };
  GetTransform()->Turn({about(TurnShaftType::x轴), about(TurnShaftType::y轴), about(TurnShaftType::z轴)});
  Call(_updateAction, _disAngle);
}

void TurnEvent::OnPointerDown(const PointerEventDataPtr& data) {
  if (!data) return;
  // A second finger doesn't replace the first: the id is taken only while none is held, and
  // `IsOwn` then refuses the newcomer.
  if (_currentPointerId == kDefaultId) _currentPointerId = data->pointerId;
  if (!IsOwn(data)) return;
  _pointerEventData = data;
  _isDowned = true;
  _isTurningOn = false;
  _originPosition = FindOrigin();
  _previousDragPosition = data->position;
  Call(_downAction);
}

void TurnEvent::OnDrag(const PointerEventDataPtr& data) {
  if (!IsOwn(data)) return;
  _pointerEventData = data;
  if (IsSynchronizeCamera) _originPosition = FindOrigin();
  _disAngle = AngleOf(data->position) - AngleOf(_previousDragPosition);
  // This moves on even when the step is refused, so turning the wrong way isn't saved up and set
  // against later steps.
  _previousDragPosition = data->position;
  if (IsRightDirection()) AngleUpdate(_disAngle);
}

void TurnEvent::OnPointerUp(const PointerEventDataPtr& data) {
  if (!IsOwn(data)) return;
  // The pointer is given up before the callback runs, so the callback finds the component ready
  // for another press.
  Release();
  Call(_dragEndAction);
  if (_isContinue && IsRightDirection() && std::fabs(_disAngle) > 3) _isTurningOn = true;
}

void TurnEvent::OnUpdate() {
  if (!_isTurningOn) return;
  _isTurningOn = std::fabs(_disAngle) > 0.5f;
  if (!_isTurningOn) return;
  // Each call keeps nine tenths of the step: 10 degrees become 9, then 8.1, until 0.5 or less is
  // left and the turning ends.
  _disAngle = Floats::Lerp(_disAngle, 0, 0.1f);
  AngleUpdate(_disAngle);
}

void TurnEvent::OnPause(bool paused) {
  // The copy keeps the argument valid if a callback replaces `_pointerEventData`.
  if (!paused && _isDowned) OnPointerUp(PointerEventDataPtr(_pointerEventData));
}

}  // namespace Lumora::Nimbra::Interaction
