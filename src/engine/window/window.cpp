#include "engine/window/window.h"

#include <algorithm>

#include <SDL.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/gpu/screen.h"
#include "engine/input/touch_input.h"
#include "engine/window/window_picture.h"

namespace Engine {
namespace {

class Window {
 public:
  explicit Window(SDL_Window* window) : _window(window), _picture(window) {
    TakeSize();
    App::BeforeFrame() += {this, &Window::TakeEvents};
    App::AfterFrame() += {this, &Window::Show};
  }

 private:
  void TakeEvents();
  void TakeChange(const SDL_WindowEvent& event);
  void TakeSize();
  void SetPaused(bool paused);
  void FollowTyping();
  void Show();

  SDL_Window* _window;
  WindowPicture _picture;
  std::vector<SDL_FingerID> _fingers;  // by the ids that the app knows; 0 is free
  std::optional<Rect> _typing;         // what SDL knows of `Input::TypingPlace`
  bool _neverSleeps = false;
};

/// How many pixels of the screen lie in one of the points that windows count. Displays with small pixels have several.
float PixelsPerPoint(SDL_Window* window) {
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  return static_cast<float>(Screen::Width()) / static_cast<float>(std::max(width, 1));
}

/// Windows count their pixels from the top.
Vector2 FromTop(float x, float y) { return {x, static_cast<float>(Screen::Height() - 1) - y}; }

Vector2 PointAt(uint32_t window, int32_t x, int32_t y) {
  const float pixels = PixelsPerPoint(SDL_GetWindowFromID(window));
  return FromTop(static_cast<float>(x) * pixels, static_cast<float>(y) * pixels);
}

/// The place of a finger, which counts in parts of the window. At the far edges it is 1, and still on the last pixel.
Vector2 PointAt(const SDL_TouchFingerEvent& finger) {
  const auto pixel = [](float part, int32_t count) {
    const auto all = static_cast<float>(count);
    return part == 1 ? all - 1 : part * all;
  };
  return FromTop(pixel(finger.x, Screen::Width()), pixel(finger.y, Screen::Height()));
}

std::optional<Key> KeyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return static_cast<Key>(static_cast<int>(Key::A) + code - SDLK_a);
  switch (code) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: return Key::Escape;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return Key::Return;
    case SDLK_SPACE: return Key::Space;
    case SDLK_BACKSPACE: return Key::Backspace;
    case SDLK_TAB: return Key::Tab;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    default: return std::nullopt;
  }
}

void TakeKey(const SDL_KeyboardEvent& event) {
  const auto key = KeyOf(event.keysym.sym);
  if (!key) return;
  if (event.type == SDL_KEYDOWN) Hands::Press(*key);
  else Hands::Release(*key);
}

void TakeButton(const SDL_MouseButtonEvent& event) {
  int32_t button = 0;
  switch (event.button) {
    case SDL_BUTTON_RIGHT: button = 1; break;
    case SDL_BUTTON_MIDDLE: button = 2; break;
    default: return;
  }
  Hands::MoveMouse(PointAt(event.windowID, event.x, event.y));
  if (event.type == SDL_MOUSEBUTTONDOWN) Hands::PressMouse(button);
  else Hands::ReleaseMouse(button);
}

void TakeFinger(const SDL_TouchFingerEvent& event, std::vector<SDL_FingerID>& fingers) {
  const SDL_FingerID id = event.fingerId + 1;  // so that none is 0
  auto place = std::ranges::find(fingers, id);
  if (place == fingers.end()) {
    if (event.type != SDL_FINGERDOWN) return;
    place = std::ranges::find(fingers, 0);
    if (place == fingers.end()) place = fingers.insert(place, 0);
    *place = id;
  }
  const auto finger = static_cast<int32_t>(place - fingers.begin());
  const Vector2 position = PointAt(event);
  if (event.type == SDL_FINGERDOWN) {
    Hands::Touch(finger, position);
  } else if (event.type == SDL_FINGERMOTION) {
    Hands::Move(finger, position);
  } else {
    Hands::Lift(finger);
    *place = 0;
  }
}

void Window::TakeSize() {
  int width = 0, height = 0;
  SDL_GetWindowSizeInPixels(_window, &width, &height);
  Screen::SetSize(width, height);
}

void Window::SetPaused(bool paused) {
  App::SetPaused(paused);
  if (paused) _picture.Release();
}

void Window::TakeChange(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return TakeSize();
    case SDL_WINDOWEVENT_EXPOSED: return _picture.Repeat();
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED: return SetPaused(true);
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED: return SetPaused(false);
    default: return;
  }
}

void Window::TakeEvents() {
  for (SDL_Event event; SDL_PollEvent(&event);) {
    switch (event.type) {
      case SDL_QUIT: App::Quit(); break;
      case SDL_APP_LOWMEMORY: App::MemoryIsShort()(); break;
      case SDL_WINDOWEVENT: TakeChange(event.window); break;
      case SDL_MOUSEMOTION: Hands::MoveMouse(PointAt(event.motion.windowID, event.motion.x, event.motion.y)); break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP: TakeButton(event.button); break;
      case SDL_MOUSEWHEEL: Hands::Scroll({event.wheel.preciseX, event.wheel.preciseY}); break;
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: TakeFinger(event.tfinger, _fingers); break;
      case SDL_KEYDOWN:
      case SDL_KEYUP: TakeKey(event.key); break;
      case SDL_TEXTINPUT: Hands::Type(event.text.text); break;
      default: break;
    }
  }
}

/// A keyboard on the screen comes when somebody types, and leaves the place free where that happens. Other keyboards are
/// always heard.
void Window::FollowTyping() {
  const std::optional<Rect> place = Input::TypingPlace();
  if (place == _typing) return;
  if (place) {
    const float pixels = PixelsPerPoint(_window);
    const auto points = [&](float length) { return static_cast<int>(length / pixels); };
    const SDL_Rect fromTop{points(place->x), points(static_cast<float>(Screen::Height()) - place->y - place->height),
                           points(place->width), points(place->height)};
    SDL_SetTextInputRect(&fromTop);
  }
  if (SDL_HasScreenKeyboardSupport() && place.has_value() != _typing.has_value()) {
    place ? SDL_StartTextInput() : SDL_StopTextInput();
  }
  _typing = place;
}

void Window::Show() {
  FollowTyping();
  if (Screen::NeverSleeps() != _neverSleeps) {
    _neverSleeps = Screen::NeverSleeps();
    if (_neverSleeps) SDL_DisableScreenSaver();
    else SDL_EnableScreenSaver();
  }
  _picture.Show();
}

}  // namespace
}  // namespace Engine

void OpenWindow(const char* title) {
  using namespace Engine;
  SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland");  // others would make a window that nobody sees
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // the first finger counts as the mouse already
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "1");  // and the mouse is a finger, since many gestures follow nothing else
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  SDL_SetHint(SDL_HINT_ANDROID_BLOCK_ON_PAUSE, "0");  // or else nobody would hear that the app is paused
  SDL_Window* window = nullptr;
  if (SDL_Init(SDL_INIT_VIDEO) == 0) {
    // The picture comes as pixels. X11 takes them as they are; for Wayland, SDL has to draw them itself.
    if (SDL_GetCurrentVideoDriver() == std::string_view("x11")) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    window = SDL_CreateWindow(title, SDL_WINDOWPOS_UNDEFINED, SDL_WINDOWPOS_UNDEFINED, Screen::Width(),
                              Screen::Height(), SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  }
  if (window) new Window(window);  // it stays until the process ends
  else Console::Warning(fmt::format("The app runs without a window. {}", SDL_GetError()));
}
