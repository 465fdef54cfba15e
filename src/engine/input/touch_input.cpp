#include "engine/input/touch_input.h"

#include <algorithm>
#include <array>
#include <set>

#include "engine/scene/frame.h"

namespace Engine {
namespace {

constexpr int kButtons = 3;

/// What can be held down: whether it is, and whether that changed in this frame.
struct Button {
  bool isHeld = false, wentDown = false, wentUp = false, isStruck = false;
  /// It went down while something stood in front of the app, which hears nothing of it until it goes up.
  bool isOfFront = false;

  void Press() {
    isStruck = true;
    wentDown = wentDown || !std::exchange(isHeld, true);
  }
  void Release() { wentUp = wentUp || std::exchange(isHeld, false); }
  void Settle() { wentDown = wentUp = isStruck = false; }
};

/// One thing that the device reported, to count from the next frame on.
struct Report {
  int32_t source;               // a finger or a button of the mouse: what it does stays in order
  std::function<bool()> apply;  // false when it has to wait for another frame
};
constexpr int32_t kAnySource = INT32_MIN;

constexpr int32_t kMouse = -1;  // among pointers, whose other ids are those of fingers

struct State {
  std::vector<Report> reports;

  std::vector<Touch> touches;  // in the order in which the fingers came
  bool multiTouch = true;

  std::optional<int32_t> mousePointer;  // whose place `mouse` is
  Vector2 mouse, mouseBefore, scroll;
  std::array<Button, kButtons> buttons;
  std::array<Button, static_cast<size_t>(Key::Z) + 1> keys;
  Ref<Object> front;  // what stands in front of the app
  Action<Vector2> frontTouched;
  Action<Key> frontPressed;
  std::string typed;
  std::optional<Rect> typingPlace;
};

State& The() {
  static State& state = *new State();
  return state;
}

Touch* Find(int32_t finger) {
  const auto found = std::ranges::find(The().touches, finger, &Touch::fingerId);
  return found == The().touches.end() ? nullptr : &*found;
}

bool IsMouse(const Touch& touch) { return touch.fingerId == The().mousePointer; }

void Begin(int32_t finger, Vector2 position) {
  State& state = The();
  if (state.front) return state.frontTouched(position);
  if (Find(finger)) return;
  if (!state.multiTouch && !state.touches.empty()) return;
  state.touches.push_back({finger, position, {}, TouchPhase::Began});
  if (state.mousePointer.value_or(kMouse) != kMouse) return;
  state.mousePointer = finger;
  state.mouse = state.mouseBefore = position;  // a finger doesn't come from where the last one left
  state.buttons[0].Press();
}

void Follow(int32_t finger, Vector2 position) {
  Touch* touch = Find(finger);
  if (!touch || position == touch->position) return;
  touch->delta += position - touch->position;
  touch->position = position;
  if (touch->phase == TouchPhase::Stationary) touch->phase = TouchPhase::Moved;
  if (IsMouse(*touch)) The().mouse = position;
}

void End(int32_t finger, TouchPhase phase) {
  Touch* touch = Find(finger);
  if (!touch) return;
  touch->phase = phase;
  if (IsMouse(*touch)) The().buttons[0].Release();
}

bool HasJustBegun(int32_t finger) {
  const Touch* touch = Find(finger);
  return touch && touch->phase == TouchPhase::Began;
}
bool HasEnded(const Touch& touch) { return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled; }

/// Begins a frame. What a finger does after it came down counts from the next frame on. So nobody misses a quick tap, nor
/// the one after it, and a stroke begins where the finger came down.
void Sample() {
  State& state = The();
  std::erase_if(state.touches, [&](const Touch& touch) {
    if (!HasEnded(touch)) return false;
    if (IsMouse(touch)) state.mousePointer.reset();
    return true;
  });
  for (Touch& touch : state.touches) {
    touch.phase = TouchPhase::Stationary;
    touch.delta = {};
  }
  state.mouseBefore = state.mouse;
  state.scroll = {};
  state.typed.clear();
  state.typingPlace.reset();
  for (Button& button : state.buttons) button.Settle();
  for (Button& key : state.keys) key.Settle();
  std::set<int32_t> late;
  for (Report& report : std::exchange(state.reports, {})) {
    if (!late.contains(report.source) && report.apply()) continue;
    late.insert(report.source);
    state.reports.push_back(std::move(report));
  }
}

const bool joined = [] {
  Frame::At(Frame::Input) += &Sample;
  return true;
}();

void Tell(int32_t source, std::function<bool()> apply) { The().reports.push_back({source, std::move(apply)}); }
void Tell(std::function<void()> apply) {
  Tell(kAnySource, [apply = std::move(apply)] {
    apply();
    return true;
  });
}
int32_t SourceOf(int32_t button) { return -1 - button; }

/// A real mouse was used. A finger that is down goes before it.
State& WithMouse() {
  if (!The().mousePointer) The().mousePointer = kMouse;
  return The();
}

Button& ButtonAt(int32_t button) {
  if (button < 0 || button >= kButtons) throw ArgumentOutOfRangeException("button");
  return The().buttons[static_cast<size_t>(button)];
}

}  // namespace

int32_t Input::TouchCount() { return static_cast<int32_t>(The().touches.size()); }
Touch Input::GetTouch(int32_t index) {
  if (index < 0 || index >= TouchCount()) throw ArgumentOutOfRangeException("index");
  return The().touches[static_cast<size_t>(index)];
}
Array<Touch> Input::Touches() { return Array<Touch>(std::span<const Touch>(The().touches)); }
bool Input::MultiTouchEnabled() { return The().multiTouch; }
void Input::SetMultiTouchEnabled(bool enabled) { The().multiTouch = enabled; }

Vector3 Input::MousePosition() { return {The().mouse.x, The().mouse.y, 0}; }
Vector2 Input::MouseDelta() { return The().mouse - The().mouseBefore; }
std::optional<int32_t> Input::MousePointer() { return The().mousePointer; }
Vector2 Input::ScrollDelta() { return The().scroll; }
bool Input::IsMousePressed(int32_t button) { return ButtonAt(button).isHeld; }
bool Input::IsMouseDown(int32_t button) { return ButtonAt(button).wentDown; }
bool Input::IsMouseUp(int32_t button) { return ButtonAt(button).wentUp; }
bool Input::IsKeyDown(Key key) { return The().keys[static_cast<size_t>(key)].wentDown; }
bool Input::IsKeyPressed(Key key) { return The().keys[static_cast<size_t>(key)].isHeld; }
bool Input::IsKeyStruck(Key key) { return The().keys[static_cast<size_t>(key)].isStruck; }
Text Input::TypedText() { return The().typed; }
void Input::SetFront(Ref<Object> front, Action<Vector2> touched, Action<Key> pressed) {
  The().front = front;
  The().frontTouched = std::move(touched);
  The().frontPressed = std::move(pressed);
  for (const Touch& touch : The().touches) Hands::Cancel(touch.fingerId);
  for (int32_t button = 0; button < kButtons; ++button) Hands::ReleaseMouse(button);
}
std::optional<Rect> Input::TypingPlace() { return The().front ? std::nullopt : The().typingPlace; }
void Input::SetTypingPlace(std::optional<Rect> place) { The().typingPlace = place; }

void Hands::Touch(int32_t finger, Vector2 position) {
  Tell(finger, [=] {
    // Neither a finger nor the mouse's button goes up and down again in one frame.
    const auto blocks = [=](const Engine::Touch& before) {
      return HasEnded(before) && (before.fingerId == finger || IsMouse(before));
    };
    if (std::ranges::any_of(The().touches, blocks)) return false;
    Begin(finger, position);
    return true;
  });
}
void Hands::Move(int32_t finger, Vector2 position) {
  Tell(finger, [=] {
    if (HasJustBegun(finger)) return false;
    Follow(finger, position);
    return true;
  });
}
void Hands::Lift(int32_t finger) {
  Tell(finger, [=] {
    if (HasJustBegun(finger)) return false;
    End(finger, TouchPhase::Ended);
    return true;
  });
}
void Hands::Cancel(int32_t finger) {
  Tell(finger, [=] {
    End(finger, TouchPhase::Cancelled);
    return true;
  });
}
void Hands::MoveMouse(Vector2 position) {
  Tell([=] { WithMouse().mouse = position; });
}
void Hands::PressMouse(int32_t button) {
  Tell(SourceOf(button), [&pressed = ButtonAt(button)] {
    if (pressed.wentUp) return false;
    const Vector2 place = WithMouse().mouse;
    if (The().front) The().frontTouched(place);
    else pressed.Press();
    return true;
  });
}
void Hands::ReleaseMouse(int32_t button) {
  Tell(SourceOf(button), [&released = ButtonAt(button)] {
    if (released.wentDown) return false;
    released.Release();
    return true;
  });
}
void Hands::Scroll(Vector2 delta) {
  Tell([=] {
    if (!The().front) WithMouse().scroll += delta;
  });
}
void Hands::Press(Key key) {
  Tell([=] {
    Button& pressed = The().keys[static_cast<size_t>(key)];
    if (pressed.isOfFront) return;  // it repeats
    pressed.isOfFront = The().front && !pressed.isHeld;
    if (pressed.isOfFront) The().frontPressed(key);
    else pressed.Press();
  });
}
void Hands::Release(Key key) {
  Tell([=] {
    Button& released = The().keys[static_cast<size_t>(key)];
    released.Release();
    released.isOfFront = false;
  });
}
void Hands::Type(Text text) {
  Tell([=] {
    if (!The().front) The().typed += text.View();
  });
}

}  // namespace Engine
