#pragma once

#include "engine/gpu/screen.h"
#include "engine/ui/pointer_events.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// Tells when a finger has swiped over the object, in one of four directions. All setters return the component.
///
///     page.OnSlide(SlideEvent.Direction.从右到左, null, null, TurnPage);
class SlideEvent : public Engine::Component, public Engine::IPointerDownReceiver, public Engine::IDragReceiver {
  REFLECT()
 public:
  enum class Direction { Null, 从下到上, 从上到下, 从右到左, 从左到右 };
  using This = Engine::Ref<SlideEvent>;

  This OnDown(Engine::Action<> callback) { return Set(this, _downAction, std::move(callback)); }
  /// Called for every step of every finger.
  This OnDrag(Engine::Action<> callback) { return Set(this, _dragAction, std::move(callback)); }
  /// Called once a swipe is long enough.
  This OnComplete(Engine::Action<> callback) { return Set(this, _completeAction, std::move(callback)); }
  /// Called with the direction of every step of every finger.
  This OnUpdate(Engine::Action<Direction, Engine::PointerEventDataPtr> callback) {
    return Set(this, _updateAction, std::move(callback));
  }

  /// The direction that counts; `Null` stands for all four.
  This SetDirection(Direction direction) { return Set(this, _direction, direction); }
  /// How far a swipe must go to the side; at first a 20th of the screen's width.
  This SetDisX(float pixels) { return Set(this, _disX, pixels); }
  /// The same for up and down. At first it is a tenth of the screen's width.
  This SetDisY(float pixels) { return Set(this, _disY, pixels); }

  void OnPointerDown(const Engine::PointerEventDataPtr& data) override;
  void OnDrag(const Engine::PointerEventDataPtr& data) override;

 protected:
  using Component::OnUpdate;

 private:
  static constexpr int32_t kDefaultId = 100;  // stands for no pointer

  Direction _direction = Direction::Null;
  float _disX = static_cast<float>(Engine::Screen::Width() / 20);
  float _disY = static_cast<float>(Engine::Screen::Width() / 10);
  Engine::Vector2 _startDragPosition, _previousDragPosition;
  bool _isStarting = false;
  int32_t _currentPointerId = kDefaultId;
  Engine::Action<> _downAction, _completeAction, _dragAction;
  Engine::Action<Direction, Engine::PointerEventDataPtr> _updateAction;
};

}  // namespace Lumora::Nimbra::Interaction
