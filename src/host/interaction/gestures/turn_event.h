#pragma once

#include "engine/ui/pointer_events.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// Turns the object about one of its own axes as far as a finger goes round it on the screen. One finger at a time
/// counts. All setters return the component, and a callback replaces the earlier one of its kind.
///
///     wheel.OnTurn(camera, null, angle => Steer(angle), null).SetTurnDirection(TurnEvent.TurnDirectionType.无方向);
class TurnEvent
    : public Engine::Component,
      public Engine::IPointerDownReceiver,
      public Engine::IDragReceiver,
      public Engine::IPointerUpReceiver {
  REFLECT()
 public:
  enum class TurnDirectionType { 无方向, 顺时针, 逆时针 };
  enum class TurnShaftType { x轴, y轴, z轴 };
  using This = Engine::Ref<TurnEvent>;

  TurnDirectionType TurnDirection = TurnDirectionType::顺时针;  ///< Which way it can be turned.
  TurnShaftType TurnShaft = TurnShaftType::z轴;
  /// Whether the object, or the camera, may move while it is being turned.
  PROPERTY bool IsSynchronizeCamera = false;

  This OnDown(Engine::Action<> callback) { return Set(this, _downAction, std::move(callback)); }
  /// Gets the degrees of each step, counter-clockwise on the screen.
  This OnUpdate(Engine::Action<float> callback) { return Set(this, _updateAction, std::move(callback)); }
  This OnDragEnd(Engine::Action<> callback) { return Set(this, _dragEndAction, std::move(callback)); }
  This SetTurnDirection(TurnDirectionType direction) { return Set(this, TurnDirection, direction); }
  This SetShaft(TurnShaftType shaft) { return Set(this, TurnShaft, shaft); }
  /// The camera that sees an object of the world. That of a widget is known.
  This SetCamera(Engine::Ref<Engine::Camera> camera) { return Set(this, _camera, camera); }
  /// Lets the object turn on for a while when it is released.
  This SetContinue() { return Set(this, _isContinue, true); }
  /// Turns the object the other way than the finger.
  This DirectionRectify() { return Set(this, _dir, -1); }
  void InIt();  ///< Lets go of the object, and ends what `SetContinue` has begun.

  void OnPointerDown(const Engine::PointerEventDataPtr& data) override;
  void OnDrag(const Engine::PointerEventDataPtr& data) override;
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override;

 protected:
  void OnUpdate() override;
  void OnPause(bool paused) override;
  void OnDisable() override { Release(); }  // the finger's release isn't heard then

 private:
  static constexpr int32_t kDefaultId = 100;  // stands for no pointer

  bool IsOwn(const Engine::PointerEventDataPtr& data) const { return data && data->pointerId == _currentPointerId; }
  void Release();
  Engine::Vector2 FindOrigin() const;
  float AngleOf(const Engine::Vector2& screen) const;
  bool IsRightDirection() const;
  void AngleUpdate(float degrees);

  Engine::Action<> _downAction, _dragEndAction;
  Engine::Action<float> _updateAction;
  Engine::Ref<Engine::Camera> _camera;
  float _dir = 1;
  bool _isContinue = false;
  bool _isTurningOn = false;
  float _disAngle = 0;  // of the last step
  Engine::Vector2 _originPosition, _previousDragPosition;
  int32_t _currentPointerId = kDefaultId;
  Engine::PointerEventDataPtr _pointerEventData;
  bool _isDowned = false;
};

}  // namespace Lumora::Nimbra::Interaction
