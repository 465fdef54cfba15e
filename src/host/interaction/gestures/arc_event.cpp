/*
 * Turns the pointer's movement around a circle into movement of a widget along an arc of it.
 * `Init` derives the circle and the two end angles, and the other methods rely on these. A press
 * stores the pointer's angle, each accepted drag adds the change since then to `_controlAngle`,
 * and `Place` turns that angle into a position.
 */
#include "host/interaction/gestures/arc_event.h"

#include <algorithm>
#include <cmath>

#include "engine/core/console.h"
#include "engine/math/angles.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

constexpr float kPi = 3.14159274f;

float Positive(float degrees) { return degrees < 0 ? degrees + 360 : degrees; }

}  // namespace

ArcEvent::This ArcEvent::Init(Ref<UiTransform> point1, Ref<UiTransform> point2, Ref<UiTransform> point3,
                              Ref<Camera> uiCamera) {
  const Vector2 begin = point1->AnchoredPosition(), end = point3->AnchoredPosition();
  const Vector2 center = GetCenterPoint(begin, point2->AnchoredPosition(), end);
  // Points in a line make the divisor in `GetCenterPoint` zero. Leaving before the first
  // assignment keeps an earlier arc whole.
  if (!std::isfinite(center.x) || !std::isfinite(center.y)) {
    Console::Error("The three points of an arc can't lie in a straight line.");
    return this;
  }
  _uiCamera = uiCamera;
  _centerPoint = center;
  _radius = Vector2::Distance(center, begin);
  _minAngle = GetAngle360(center, begin);
  _maxAngle = GetAngle360(center, end);
  // An arc may cross angle 0: from 300 to 60 the difference is -240, which becomes 120.
  _totalMoveAngle = Positive(_maxAngle - _minAngle);
  return this;
}

// The center is equally far from all three points, which gives two linear equations, solved here
// by Cramer's rule. For (0, 0), (1, 1) and (2, 0), d is -4 and the center (1, 0).
Vector2 ArcEvent::GetCenterPoint(const Vector2& p1, const Vector2& p2, const Vector2& p3) {
  const Vector2 u = p2 - p1, v = p3 - p1;
  const float s2 = p2.SquaredLength() - p1.SquaredLength(), s3 = p3.SquaredLength() - p1.SquaredLength();
  const float d = 2 * (u.x * v.y - u.y * v.x);
  return {(s2 * v.y - s3 * u.y) / d, (s3 * u.x - s2 * v.x) / d};
}
float ArcEvent::GetAngle180(const Vector2& from, const Vector2& to) {
  return Angles::Atan2(to.y - from.y, to.x - from.x) * 180 / kPi;
}
float ArcEvent::GetAngle360(const Vector2& from, const Vector2& to) { return Positive(GetAngle180(from, to)); }
Vector2 ArcEvent::GetCirclePoint(const Vector2& center, float radius, float angle) {
  const float radians = angle * kPi / 180;
  return center + radius * Vector2{Angles::Cos(radians), Angles::Sin(radians)};
}

float ArcEvent::GetCurrentAngle(const Vector2& screen) const {
  const Ref<UiTransform> own = GetTransform().As<UiTransform>(), parent = own->Parent().As<UiTransform>();
  Vector2 point;
  // The previous angle stands in for an unknown one, so that a drag then makes a step of 0.
  if (!parent || !parent->ScreenToLocal(screen, CameraOf(own, _uiCamera), point)) return _prevAngle;
  // The difference between local and anchored position brings the pointer into the coordinates of
  // `_centerPoint`.
  const Vector2 anchor = own->LocalPosition().XY() - own->AnchoredPosition();
  return GetAngle360(_centerPoint, point - anchor);
}

void ArcEvent::OnPointerDown(const PointerEventDataPtr& data) {
  if (!data) return;
  _prevAngle = GetCurrentAngle(data->position);
  Call(_downAction, data);
}

void ArcEvent::OnDrag(const PointerEventDataPtr& data) {
  if (!data) return;
  const float angle = GetCurrentAngle(data->position);
  const Vector2 before = GetCirclePoint({}, _radius, _prevAngle), now = GetCirclePoint({}, _radius, angle);
  const bool isClockwise = before.x * now.y - before.y * now.x < 0;
  // `_prevAngle` stays as it is when the direction is forbidden, so the pointer has to come back
  // past that angle before the widget moves on.
  if (_direction == (isClockwise ? Direction::逆时针 : Direction::顺时针)) return;
  const float step = angle - _prevAngle;
  _prevAngle = angle;
  UpdatePosition(step);
  Call(_dragAction, data);
}

void ArcEvent::UpdatePosition(float addAngle) {
  if (_radius == 0) return;
  float angle = _controlAngle + addAngle;
  if (angle > 360) angle -= 360;
  angle = Positive(angle);
  if (_minAngle <= _maxAngle) {
    angle = std::clamp(angle, _minAngle, _maxAngle);
  } else if (angle < _minAngle && angle > _maxAngle) {
    // In the gap of an arc that crosses 0, the nearer end wins: between 300 and 60, an angle of
    // 100 becomes 60.
    angle = std::fabs(angle - _minAngle) < std::fabs(angle - _maxAngle) ? _minAngle : _maxAngle;
  }
  _controlAngle = angle;
  // Both callbacks run before the widget moves, so they still see its old position.
  Call(_onAngleUpdateAction, angle);
  Call(_onProgressUpdateAction, Positive(angle - _minAngle) / _totalMoveAngle);
  Place();
}

ArcEvent::This ArcEvent::SetProgress(float progress) {
  if (_radius == 0) return this;
  // This may exceed 360, as with 300 + 120 * 0.75 = 390; `UpdatePosition` brings it back into
  // range.
  _controlAngle = _minAngle + _totalMoveAngle * progress;
  Place();
  return this;
}

void ArcEvent::Place() {
  GetTransform().As<UiTransform>()->SetAnchoredPosition(GetCirclePoint(_centerPoint, _radius, _controlAngle));
}

}  // namespace Lumora::Nimbra::Interaction
