/*
 * Turns the pointer's path into strokes by comparing its place in each frame with a start point. A
 * press sets that point, and OnUpdate has Classify judge the way from there until it yields a
 * direction, which goes to the callback. Ins creates the shared component on demand, and OnDestroy
 * clears the reference so that a later call makes a new one.
 */
#include "host/interaction/gestures/eight_direction_event.h"

#include <cmath>

#include "engine/input/touch_input.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

Ref<EightDirectionEvent>& Shared() {
  static auto& shared = *new Ref<EightDirectionEvent>();
  return shared;
}

}  // namespace

EightDirectionEvent::This EightDirectionEvent::Ins() {
  if (!Shared()) Shared() = SceneObject::Create("[EightDirectionEvent]")->AddComponent<EightDirectionEvent>();
  return Shared();
}
void EightDirectionEvent::OnDestroy() { Shared() = nullptr; }

void EightDirectionEvent::OnUpdate() {
  const Vector2 position = Input::MousePosition().XY();
  if (!_isMeasuring && Input::IsMouseDown(0)) {
    _isMeasuring = true;
    _startPosition = position;
  } else if (_isMeasuring) {
    const EightDirectionType direction = Classify(position - _startPosition);
    if (direction != EightDirectionType::Null) {
      Call(_updateAction, direction);
      // When continuing, the next stroke is measured from here; otherwise nothing counts until the
      // next press.
      _isMeasuring = _isContinue;
      _startPosition = position;
    }
  }
  if (Input::IsMouseUp(0)) _isMeasuring = false;
}

EightDirectionType EightDirectionEvent::Classify(const Vector2& way) const {
  using enum EightDirectionType;
  const float side = std::fabs(way.x), height = std::fabs(way.y);
  if (way.Length() <= _sensitivity || side == height) return Null;
  // Straight strokes lean to the right, and upwards.
  if (height > side) return way.y > 0 ? (way.x < 0 ? 上左 : 上右) : (way.x < 0 ? 下左 : 下右);
  return way.x > 0 ? (way.y < 0 ? 右下 : 右上) : (way.y < 0 ? 左下 : 左上);
}

}  // namespace Lumora::Nimbra::Interaction
