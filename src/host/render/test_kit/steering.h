#pragma once

#include "engine/animator/animator.h"
#include "engine/drawing/camera.h"
#include "engine/input/touch_input.h"
#include "engine/ui/pointer_events.h"
#include "engine/ui/ui_transform.h"

/// What scenes that try the render kit need besides it: something to steer with, and labels that say how it runs.
namespace Vesko::Test {

/// A knob on the screen that a finger, or the mouse, pushes into a direction. Lengths count as on a screen that is 1920
/// units wide.
class JoyStrick : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<Engine::UiTransform> button;  ///< The knob.
  float maxRadius = 100;                    ///< How far the knob gets.
  float backSpeed = 300;                    ///< How fast it comes back, in units per second.
  PROPERTY const Engine::Vector2& Direction() const { return _direction; }
  PROPERTY int32_t TouchID() const { return _finger; }  ///< The finger that holds the joystick, or -1.

 protected:
  void OnCreate() override;
  void OnUpdate() override;

 private:
  bool IsHit(const Engine::Vector2& position) const;
  void FindFinger();
  void MoveKnob(const Engine::Vector2& position);

  Engine::Vector2 _direction;
  Engine::Vector2 _position;  // of the finger, in pixels
  int32_t _finger = -1;
};

/// Walks where a joystick points, as seen by a camera.
class EasyMove : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<Engine::Camera> gameCamera;
  Engine::Ref<JoyStrick> joyStrick;
  Engine::Bounds moveBounds;  ///< The walker never leaves this box.
  bool LookAt = true;         ///< Whether it turns to where it walks.
  Engine::Text idleAnimName = "Idle";
  Engine::Ref<Engine::Animator> animator;  ///< Learns whether the walker stands still.
  float speed = 1;
  bool DrawGizmos = false;
  HIDDEN void DrawGizmosSelected() const;  ///< Shows the box.

 protected:
  void OnUpdate() override;
};

/// Lets the camera beside it follow something, always from the same side.
class FollowCamera : public Engine::Component {
  REFLECT()
 public:
  Engine::Ref<Engine::Transform> target;
  PROPERTY Engine::Ref<Engine::Camera> Cam() const;
  void SetRotateAngle(float degrees) { _angle = degrees; }  ///< Goes around the target by this angle in the next frame.

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  Engine::Vector3 _initOffset;
  float _angle = 0;
};

/// Turns a following camera, or else its own object, while a finger moves across a part of the screen.
class DragToRotate : public Engine::Component {
  REFLECT()
 public:
  Engine::Rect Area = {0, 0, 1, 1};  ///< The part of the screen, from its upper left corner on, from 0 to 1.
  Engine::Ref<FollowCamera> Target;
  Engine::Ref<JoyStrick> joyStrick;  ///< Its finger turns nothing.
  float Speed = 1;

 protected:
  void OnUpdate() override;

 private:
  bool IsInside(const Engine::Vector2& position) const;
  void FindFinger();
  void Begin(int32_t finger, const Engine::Vector2& position);

  Engine::Vector2 _previous, _position;
  int32_t _finger = -1;
};

}  // namespace Vesko::Test
