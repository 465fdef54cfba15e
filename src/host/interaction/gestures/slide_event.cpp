/*
 * Recognizes a swipe from one pointer's drag. OnPointerDown claims the pointer and notes the
 * start; OnDrag classifies each step and completes once the way is long enough and agrees with the
 * step.
 */
#include "host/interaction/gestures/slide_event.h"

#include <cmath>

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

using Direction = SlideEvent::Direction;

bool IsVertical(Direction direction) { return direction == Direction::从下到上 || direction == Direction::从上到下; }
// Equal parts count as horizontal, and a step of zero as 从右到左.
Direction DirectionOf(const Vector2& step) {
  if (std::fabs(step.y) > std::fabs(step.x)) return step.y > 0 ? Direction::从下到上 : Direction::从上到下;
  return step.x > 0 ? Direction::从左到右 : Direction::从右到左;
}

}  // namespace

void SlideEvent::OnPointerDown(const PointerEventDataPtr& data) {
  if (!data) return;
  if (_currentPointerId == kDefaultId) _currentPointerId = data->pointerId;
  if (data->pointerId != _currentPointerId) return;
  _isStarting = true;
  _startDragPosition = _previousDragPosition = data->position;
  Call(_downAction);
}

void SlideEvent::OnDrag(const PointerEventDataPtr& data) {
  if (!data) return;
  Call(_dragAction);
  const Direction direction = DirectionOf(data->position - _previousDragPosition);
  _previousDragPosition = data->position;
  Call(_updateAction, direction, data);
  if (data->pointerId != _currentPointerId || !_isStarting) return;

  // The way from the start must be long enough, and this step go on in its direction.
  const Vector2 way = data->position - _startDragPosition;
  const bool isLong = IsVertical(direction) ? std::fabs(way.y) > _disY : std::fabs(way.x) > _disX;
  // Dropping the other axis leaves only the sign to compare: for an upward step, a way of (-50,
  // 80) becomes (0, 80), which agrees.
  const Vector2 along = IsVertical(direction) ? Vector2{0, way.y} : Vector2{way.x, 0};
  if (!isLong || DirectionOf(along) != direction) return;
  // A long swipe in an unwanted direction also ends the attempt, just without the callback.
  _isStarting = false;
  _currentPointerId = kDefaultId;
  if (_direction == Direction::Null || _direction == direction) Call(_completeAction);
}

}  // namespace Lumora::Nimbra::Interaction
