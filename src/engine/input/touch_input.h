#pragma once

#include <optional>

#include "engine/core/array.h"
#include "engine/core/delegate.h"
#include "engine/core/ref.h"
#include "engine/math/shapes.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
  REFLECT(struct)
  int32_t fingerId = 0;
  Vector2 position;  ///< The finger's place in pixels from the lower left corner of the screen.
  Vector2 delta;     ///< The movement since the last frame.
  TouchPhase phase = TouchPhase::Began;
};

enum class Key {
  Escape,
  Return,
  Space,
  Backspace,
  Tab,
  Left,
  Right,
  Up,
  Down,
  A,
  B,
  C,
  D,
  E,
  F,
  G,
  H,
  I,
  J,
  K,
  L,
  M,
  N,
  O,
  P,
  Q,
  R,
  S,
  T,
  U,
  V,
  W,
  X,
  Y,
  Z
};

/// What fingers, mouse and keyboard do in this frame.
///
///     if (Input::IsMouseDown(0)) Grab(Input::MousePosition());
///
/// A finger that comes down while no other one does so also counts as mouse button 0, with its position.
class Input {
  REFLECT()
 public:
  PROPERTY static int32_t TouchCount();
  static Touch GetTouch(int32_t index);  ///< Touches are ordered by the time at which the fingers came down.
  PROPERTY static Array<Touch> Touches();
  PROPERTY static bool MultiTouchEnabled();
  static void SetMultiTouchEnabled(bool enabled);  ///< When multi-touch is off, only one finger counts.

  PROPERTY static Vector3 MousePosition();  ///< The mouse's place on the screen in pixels, with z = 0.
  PROPERTY static Vector2 MouseDelta();     ///< The mouse's movement in this frame.
  PROPERTY static Vector2 ScrollDelta();
  /// Whose place `MousePosition` is: that of the finger with this id, or of a mouse if it is -1. None when that finger has
  /// gone, and no mouse has moved since.
  HIDDEN static std::optional<int32_t> MousePointer();
  static bool IsMousePressed(int32_t button);  ///< Whether the button, from 0 to 2, is held.
  static bool IsMouseDown(int32_t button);     ///< Whether the button went down in this frame.
  static bool IsMouseUp(int32_t button);       ///< Whether the button went up in this frame.
  static bool IsKeyDown(Key key);              ///< Whether the key went down in this frame.
  static bool IsKeyPressed(Key key);
  /// Whether the key went down in this frame, or the system repeated it because it is held.
  HIDDEN static bool IsKeyStruck(Key key);
  PROPERTY static Text TypedText();  ///< The text that was typed in this frame.
  /// `front` stands in front of the app, such as a question of the device. Until it is destroyed, or another object takes its
  /// place, it gets each touch and each key that begins, and the app hears nothing of them. For the app, touches that go on end
  /// now, and so do presses of the mouse, since nobody can see what they do behind the front.
  HIDDEN static void SetFront(Ref<Object> front, Action<Vector2> touched, Action<Key> pressed);
  /// Where on the screen somebody types, or none. Whoever takes typed text says so, and tablets then show a keyboard that
  /// doesn't cover this place.
  HIDDEN static std::optional<Rect> TypingPlace();
  HIDDEN static void SetTypingPlace(std::optional<Rect> place);
};

/// Reports to the engine what fingers, mouse and keyboard do, for the window and for tests. It takes effect with the
/// next frame.
///
///     Hands::Touch(0, {100, 200});
///     Frame::Step(0.02f);
///     Hands::Move(0, {150, 200});
namespace Hands {
void Touch(int32_t finger, Vector2 position);
void Move(int32_t finger, Vector2 position);
void Lift(int32_t finger);
void Cancel(int32_t finger);
void MoveMouse(Vector2 position);
void PressMouse(int32_t button);
void ReleaseMouse(int32_t button);
void Scroll(Vector2 delta);
void Press(Key key);  ///< Also reports that a held key repeats.
void Release(Key key);
void Type(Text text);
}  // namespace Hands

}  // namespace Engine
