#pragma once

#include "engine/core/delegate.h"
#include "engine/math/color.h"
#include "engine/math/shapes.h"
#include "engine/ui/label.h"

namespace Engine {

struct GuiStyle {
  REFLECT(struct)
  int32_t fontSize = 14;
  bool bold = false;
  TextAnchor alignment = TextAnchor::UpperLeft;
  Color color = {1, 1, 1, 1};
};

/// Windows and buttons without scene objects, for tools. Call these functions from `OnGui` in every frame. Places are
/// given in pixels from the upper left corner. Buttons and windows lie over everything else, and the pointer doesn't
/// reach what is below them.
///
///     if (Gui::Button({10, 10, 120, 40}, "Skip")) Skip();
class Gui {
  REFLECT()
 public:
  /// Draws a button. Returns true in the frame in which it is clicked.
  static bool Button(const Rect& place, const Text& text);
  static void Label(const Rect& place, const Text& text, const GuiStyle& style = {});
  /// Draws a window. `content` gets the window's id and draws what is in it, with places that count from the window's
  /// corner. Returns the place for the next frame, which changes while somebody drags the window.
  static Rect Window(int32_t id, const Rect& place, const Action<int32_t>& content, const Text& title);
  /// Called by a window's content: the part of the window by which it can be dragged.
  static void DragWindow(const Rect& handle);

  /// What the last frame showed, for tests: a line for each text, those of buttons in brackets.
  HIDDEN static Text Transcript();
  HIDDEN static bool Covers(const Vector2& screen);  ///< Whether a button or a window was there in the last frame.
};

}  // namespace Engine
