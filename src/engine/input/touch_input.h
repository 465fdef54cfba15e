#pragma once

#include "engine/core/array.h"
#include "engine/math/vector.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
  REFLECT(struct)
  int32_t fingerId = 0;
  Vector2 position;  ///< In pixels, from the lower left corner of the screen.
  Vector2 delta;     ///< Since the last frame.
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

/// What hands do in this frame.
///
///     if (Input::IsMouseDown(0)) Grab(Input::MousePosition());
///
/// The first touch also counts as mouse button 0, with its position.
class Input {
  REFLECT()
 public:
  PROPERTY static int32_t TouchCount();
  static Touch GetTouch(int32_t index);  ///< In the order in which the fingers came.
  PROPERTY static Array<Touch> Touches();
  PROPERTY static bool MultiTouchEnabled();
  static void SetMultiTouchEnabled(bool enabled);  ///< Off, further fingers are ignored.

  PROPERTY static Vector3 MousePosition();  ///< With z = 0.
  PROPERTY static Vector2 MouseDelta();     ///< In this frame.
  PROPERTY static Vector2 ScrollDelta();
  static bool IsMousePressed(int32_t button);  ///< 0 to 2: whether it is held,
  static bool IsMouseDown(int32_t button);     ///< went down in this frame,
  static bool IsMouseUp(int32_t button);       ///< or up.
  static bool IsKeyDown(Key key);              ///< Went down in this frame.
  static bool IsKeyPressed(Key key);
  PROPERTY static Text TypedText();  ///< In this frame.
};

/// What a device reports between two frames, for the window and for tests. It counts from the next frame on.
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
void Press(Key key);
void Release(Key key);
void Type(Text text);
}  // namespace Hands

}  // namespace Engine
