#pragma once

#include "engine/ui/pointer_events.h"
#include "engine/ui/ui_transform.h"
#include "host/interaction/gestures/callbacks.h"

namespace Lumora::Nimbra::Interaction {

/// Lets a finger move a widget along an arc. Angles are in degrees and grow counter-clockwise; 0 is on the right. All
/// setters return the component, and a callback replaces the earlier one of its kind.
///
///     knob.OnArc(begin, middle, end, null).OnProgressUpdate(SetVolume).SetProgress(0.5f);
class ArcEvent
    : public Engine::Component,
      public Engine::IPointerDownReceiver,
      public Engine::IBeginDragReceiver,
      public Engine::IDragReceiver,
      public Engine::IPointerUpReceiver {
  REFLECT(Requires(Engine.UiTransform))
 public:
  enum class Direction { 无, 顺时针, 逆时针 };
  using This = Engine::Ref<ArcEvent>;
  using Callback = Engine::Action<Engine::PointerEventDataPtr>;

  /// The arc goes counter-clockwise from `point1` to `point3`, on the circle on which `point2` lies, too. The points
  /// have the widget's parent and anchors. `uiCamera` only counts without a canvas, which knows its own. Points in a
  /// straight line are an error in the log, and change nothing.
  This Init(Engine::Ref<Engine::UiTransform> point1, Engine::Ref<Engine::UiTransform> point2,
            Engine::Ref<Engine::UiTransform> point3, Engine::Ref<Engine::Camera> uiCamera);

  This OnDown(Callback callback) { return Set(this, _downAction, std::move(callback)); }
  This OnBeginDrag(Callback callback) { return Set(this, _beginDragAction, std::move(callback)); }
  This OnDrag(Callback callback) { return Set(this, _dragAction, std::move(callback)); }
  This OnDragEnd(Callback callback) { return Set(this, _dragEndAction, std::move(callback)); }
  /// Gets the widget's angle on the circle.
  This OnAngleUpdate(Engine::Action<float> callback) { return Set(this, _onAngleUpdateAction, std::move(callback)); }
  /// Gets the widget's place on the arc, from 0 to 1.
  This OnProgressUpdate(Engine::Action<float> callback) {
    return Set(this, _onProgressUpdateAction, std::move(callback));
  }
  /// The only way that it can be moved.
  This SetDirection(Direction direction) { return Set(this, _direction, direction); }
  /// Puts the widget onto the arc. Do that first: it is taken to be at angle 0 before.
  This SetProgress(float progress);

  void UpdatePosition(float addAngle);  ///< Moves the widget by an angle, as far as the arc allows.
  float GetCurrentAngle(const Engine::Vector2& screen) const;  ///< The angle at which a point of the screen lies.

  static Engine::Vector2 GetCenterPoint(const Engine::Vector2& p1, const Engine::Vector2& p2,
                                        const Engine::Vector2& p3);
  static float GetAngle180(const Engine::Vector2& from, const Engine::Vector2& to);  ///< From -180 to 180.
  static float GetAngle360(const Engine::Vector2& from, const Engine::Vector2& to);  ///< From 0 to 360.
  static Engine::Vector2 GetCirclePoint(const Engine::Vector2& center, float radius, float angle);

  void OnPointerDown(const Engine::PointerEventDataPtr& data) override;
  void OnBeginDrag(const Engine::PointerEventDataPtr& data) override { Call(_beginDragAction, data); }
  void OnDrag(const Engine::PointerEventDataPtr& data) override;
  void OnPointerUp(const Engine::PointerEventDataPtr& data) override { Call(_dragEndAction, data); }

 private:
  void Place();

  Direction _direction = Direction::无;
  Engine::Ref<Engine::Camera> _uiCamera;
  Engine::Vector2 _centerPoint;  // as an anchored position
  float _radius = 0;             // 0 without an arc
  float _minAngle = 0, _maxAngle = 0, _totalMoveAngle = 0;
  float _controlAngle = 0;
  float _prevAngle = 0;  // of the pointer
  Callback _downAction, _beginDragAction, _dragAction, _dragEndAction;
  Engine::Action<float> _onAngleUpdateAction, _onProgressUpdateAction;
};

}  // namespace Lumora::Nimbra::Interaction
