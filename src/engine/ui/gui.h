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

/// Windows and buttons without scene objects, for tools. Call it from `OnGui`, every frame; places are pixels from the
/// upper left corner. They lie over everything else, and what is under a button or a window doesn't feel the pointer.
///
///     if (Gui::Button({10, 10, 120, 40}, "Skip")) Skip();
class Gui {
  REFLECT()
 public:
  static bool Button(const Rect& place, const Text& text);  ///< True in the frame of its click.
  static void Label(const Rect& place, const Text& text, const GuiStyle& style = {});
  /// Draws `content`, which gets the id and whose places count from the window's corner. Returns the window's new place,
  /// for the next frame: it changes while somebody drags the window.
  static Rect Window(int32_t id, const Rect& place, const Action<int32_t>& content, const Text& title);
  static void DragWindow(const Rect& handle);  ///< Within a window's content: where one drags it.

  /// What the last frame showed, for tests: a line for each text, those of buttons in brackets.
  HIDDEN static Text Transcript();
  HIDDEN static bool Covers(const Vector2& screen);  ///< Whether a button or a window was there in the last frame.
};

}  // namespace Engine
