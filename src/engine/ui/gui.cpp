/*
 * Draws windows, buttons and labels straight to the screen as they are called, and decides which
 * of them a press belongs to. All calls share the state in `gui`, which outlives the frame. A
 * drawing function first calls Enter, then moves its place to the screen; buttons and windows also
 * record their area there. A press is matched with the areas of the frame before, since those of
 * the present one aren't known yet.
 */
#include "engine/ui/gui.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/drawing/camera.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/quad_stream.h"
#include "engine/input/touch_input.h"
#include "engine/scene/frame.h"
#include "engine/ui/text_layout.h"

namespace Engine {
namespace {

// Without a depth test, the order of the calls alone decides what covers what.
constexpr std::string_view kShader = R"(
shader "UI/Immediate"
property _MainTex texture white
queue transparent
pass colour cull=off depth-test=always depth-write=off blend=alpha
  fragment
    uniform sampler2D _MainTex;
    in vec2 uv; in vec4 color; out vec4 pixel;
    void main() { pixel = texture(_MainTex, uv) * color; }
)";

constexpr Color32 kWindowColor{32, 34, 40, 220}, kButtonColor{78, 84, 98, 240}, kPressedColor{50, 54, 64, 240};

using WindowId = std::optional<int32_t>;  // none for what stands in no window

/// What takes the pointer.
struct Area {
  Rect place;
  WindowId window;
};

struct {
  int64_t frame = -1;
  std::vector<Area> areas;  // of that frame, those in front last
  std::string transcript;

  WindowId window;  // the one that is being filled
  Rect windowPlace;

  // The press that goes on, unless it began while nobody drew a GUI.
  std::optional<Vector2> pressed;
  WindowId pressedWindow;
  bool isTaken = false;  // by a button, so that it drags no window
  WindowId dragged;
  Vector2 grip;  // from the window's corner
} gui;

Vector2 Pointer() {
  const Vector3 mouse = Input::MousePosition();
  return {mouse.x, static_cast<float>(Screen::Height()) - 1 - mouse.y};
}

// Searches from the end, as later areas lie in front. The result points into the list, so it is
// valid only until the list changes.
const Area* FrontAt(const Vector2& point) {
  const auto found = std::ranges::find_if(
      gui.areas.rbegin(), gui.areas.rend(), [&](const Area& area) { return area.place.Contains(point); });
  return found == gui.areas.rend() ? nullptr : &*found;
}

/// Every function that draws calls this first. The first call in a frame decides who gets the press, by what the last
/// frame showed.
void Enter() {
  if (gui.frame == Frame::Count()) return;
  // After a frame without a GUI, the old areas are no longer on the screen and mustn't take the
  // press.
  if (gui.frame != Frame::Count() - 1) gui.areas.clear();
  if (Input::IsMouseDown(0)) {
    gui.pressed = Pointer();
    const Area* area = FrontAt(*gui.pressed);
    gui.pressedWindow = area ? area->window : WindowId();
    gui.isTaken = false;
    gui.dragged.reset();
  } else if (gui.frame != Frame::Count() - 1 || !(Input::IsMousePressed(0) || Input::IsMouseUp(0))) {
    // The frame of the release still keeps the press, because Button needs to know then where it
    // began. It is forgotten in the frame after.
    gui.pressed.reset();
    gui.dragged.reset();
  }
  gui.frame = Frame::Count();
  // Must come after FrontAt, which needs the old areas.
  gui.areas.clear();
  gui.transcript.clear();
}

/// From a place in the present window to one on the screen.
Rect OnScreen(const Rect& place) {
  // The window's place is already one on the screen, so a single addition is enough for nested
  // windows, too.
  return gui.window ? Rect{place.x + gui.windowPlace.x, place.y + gui.windowPlace.y, place.width, place.height} : place;
}
bool IsPressed(const Rect& place) {
  // Asks where the press began, not where the pointer is now. Comparing the windows keeps a button
  // from reacting to a press on another window that covers it.
  return gui.pressed && gui.pressedWindow == gui.window && place.Contains(*gui.pressed);
}

/// Its geometry counts from the lower left corner.
void Draw(const UiGeometry& geometry, const std::shared_ptr<Texture>& texture) {
  // The material and the stream are made at the first call and never freed, so their destructors
  // don't run when the program ends.
  static const auto& material = *new std::shared_ptr<Material>(std::make_shared<Material>(Shader::Parse(kShader)));
  static auto& stream = *new Gpu::QuadStream();
  static const int32_t kMainTexture = Shader::PropertyId("_MainTex");
  if (geometry.vertices.empty()) return;
  const auto width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
  Gpu::DrawInto(nullptr, {0, 0, width, height});
  Gpu::SetView(Matrix4x4::Identity(), Matrix4x4::Orthographic(0, width, 0, height, -1, 1));
  Gpu::PropertyBlock own;
  own.SetTexture(kMainTexture, texture);
  if (!Gpu::UsePass(*material, 0, {Matrix4x4::Identity(), &own})) return;
  stream.Clear();
  for (const UiVertex& vertex : geometry.vertices)
    stream.Vertices().push_back({vertex.position, vertex.uv, vertex.color});
  stream.SendTriangles();
  stream.DrawTrianglesAgain(0, static_cast<int32_t>(geometry.vertices.size()));
}

// On a screen 1080 high, a box at 10 with a height of 40 begins at 1030 from below.
Rect FromBelow(const Rect& place) {
  return {place.x, static_cast<float>(Screen::Height()) - place.y - place.height, place.width, place.height};
}
void DrawBox(const Rect& place, const Color32& color) {
  UiGeometry geometry;
  geometry.AddQuad(FromBelow(place), {0, 0, 1, 1}, color);
  Draw(geometry, Texture::White());
}
void DrawText(const Rect& place, std::string_view text, const GuiStyle& style) {
  const Font::Face& font = Font::Default()->GetFace();
  const ShapedText shaped(text, font);
  const TextLayout layout(shaped, font, static_cast<float>(std::clamp(style.fontSize, 1, 1000)));
  UiGeometry geometry;
  const auto letters = layout.AddTo(geometry, FromBelow(place), style.alignment, ToColor32(style.color), 1,
                                    style.bold ? FontStyle::Bold : FontStyle::Normal);
  Draw(geometry, letters);
}

}  // namespace

bool Gui::Button(const Rect& place, const Text& text) {
  Enter();
  const Rect area = OnScreen(place);
  gui.areas.push_back({area, gui.window});
  gui.transcript += fmt::format("[{}]\n", text);
  const bool isPressed = IsPressed(area), isOver = area.Contains(Pointer());
  if (isPressed) {
    gui.isTaken = true;
    // Takes the press back from a DragWindow that was called earlier in the same content. One
    // called later is stopped by `isTaken`.
    gui.dragged.reset();
  }
  DrawBox(area, isPressed && isOver ? kPressedColor : kButtonColor);
  DrawText(area, text.View(), {.alignment = TextAnchor::MiddleCenter});
  return isPressed && isOver && Input::IsMouseUp(0);
}

void Gui::Label(const Rect& place, const Text& text, const GuiStyle& style) {
  Enter();
  gui.transcript += fmt::format("{}\n", text);
  DrawText(OnScreen(place), text.View(), style);
}

Rect Gui::Window(int32_t id, const Rect& place, const Action<int32_t>& content, const Text& title) {
  Enter();
  const Rect area = OnScreen(place);
  // Recorded before the content runs, so that the window's buttons lie in front of it.
  gui.areas.push_back({area, id});
  DrawBox(area, kWindowColor);
  const WindowId around = std::exchange(gui.window, id);
  const Rect aroundPlace = std::exchange(gui.windowPlace, area);
  if (!title.IsEmpty()) Label({0, 2, place.width, 20}, title, {.bold = true, .alignment = TextAnchor::UpperCenter});
  if (content) Guarded([&] { content(id); });
  // Without this, whatever is drawn next would count as part of this window.
  gui.window = around;
  gui.windowPlace = aroundPlace;
  if (gui.dragged != id) return place;
  // Pressed at 110, a window at 100 has a grip of 10. With the pointer at 130 its corner belongs
  // at 120, so it moves by 20. This frame still shows the old place; the caller has to pass the
  // new one next time.
  const Vector2 moved = Pointer() - gui.grip - area.Min();
  return {place.x + moved.x, place.y + moved.y, place.width, place.height};
}

void Gui::DragWindow(const Rect& handle) {
  Enter();
  if (!gui.window) throw InvalidOperationException("DragWindow belongs into the content of a window.");
  // Dragging starts only in the frame in which the button goes down; afterwards `dragged` keeps it
  // going.
  if (!Input::IsMouseDown(0) || gui.isTaken || !IsPressed(OnScreen(handle))) return;
  gui.dragged = gui.window;
  gui.grip = *gui.pressed - gui.windowPlace.Min();
}

Text Gui::Transcript() { return gui.frame == Frame::Count() ? gui.transcript : ""; }
bool Gui::Covers(const Vector2& screen) {
  const Vector2 point{screen.x, static_cast<float>(Screen::Height()) - 1 - screen.y};
  // The last frame counts, too, since this may be asked before anything is drawn in the present
  // one. Once drawing has begun, only the areas recorded so far are searched.
  return gui.frame >= Frame::Count() - 1 && FrontAt(point);
}

}  // namespace Engine
