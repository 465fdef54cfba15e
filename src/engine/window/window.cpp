#include "engine/window/window.h"

#include <algorithm>

#include <SDL.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/gpu/screen.h"
#include "engine/gpu/screen_picture.h"
#include "engine/input/touch_input.h"

namespace Engine {
namespace {

class Window {
 public:
  explicit Window(SDL_Window* window) : _window(window) {
    App::BeforeFrame() += {this, &Window::TakeEvents};
    App::AfterFrame() += {this, &Window::Show};
  }

 private:
  void TakeEvents();
  void Show();

  SDL_Window* _window;
  std::vector<SDL_FingerID> _fingers;  // by the ids that the app knows; 0 is free
  std::vector<uint32_t> _pixels;
  bool _neverSleeps = false;
};

/// Windows count from the top.
Vector2 PointAt(int32_t x, int32_t y) { return {static_cast<float>(x), static_cast<float>(Screen::Height() - 1 - y)}; }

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
  Hands::MoveMouse(PointAt(event.x, event.y));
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
  const Vector2 position{
      event.x * static_cast<float>(Screen::Width()), (1 - event.y) * static_cast<float>(Screen::Height())};
  if (event.type == SDL_FINGERDOWN) {
    Hands::Touch(finger, position);
  } else if (event.type == SDL_FINGERMOTION) {
    Hands::Move(finger, position);
  } else {
    Hands::Lift(finger);
    *place = 0;
  }
}

void TakeChange(const SDL_WindowEvent& event) {
  switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED: return Screen::SetSize(event.data1, event.data2);
    case SDL_WINDOWEVENT_HIDDEN:
    case SDL_WINDOWEVENT_MINIMIZED: return App::SetPaused(true);
    case SDL_WINDOWEVENT_SHOWN:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED: return App::SetPaused(false);
    default: return;
  }
}

void Window::TakeEvents() {
  for (SDL_Event event; SDL_PollEvent(&event);) {
    switch (event.type) {
      case SDL_QUIT: App::Quit(); break;
      case SDL_APP_LOWMEMORY: App::MemoryIsShort()(); break;
      case SDL_WINDOWEVENT: TakeChange(event.window); break;
      case SDL_MOUSEMOTION: Hands::MoveMouse(PointAt(event.motion.x, event.motion.y)); break;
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

/// Where SDL draws by itself, it does so with another graphics context. SDL has to know that it lost the thread's.
void GiveBackDevice() {
  SDL_GL_MakeCurrent(nullptr, nullptr);
  ScreenPicture::Resume();
}

void Window::Show() {
  if (Screen::NeverSleeps() != _neverSleeps) {
    _neverSleeps = Screen::NeverSleeps();
    if (_neverSleeps) SDL_DisableScreenSaver();
    else SDL_EnableScreenSaver();
  }
  const SDL_Surface* surface = SDL_GetWindowSurface(_window);  // a new one after each change of its size
  GiveBackDevice();
  const int width = Screen::Width(), height = Screen::Height();
  if (!surface || surface->w != width || surface->h != height || !ScreenPicture::Read(_pixels)) return;
  SDL_ConvertPixels(width, height, SDL_PIXELFORMAT_RGB888, _pixels.data(), width * 4, surface->format->format,
                    surface->pixels, surface->pitch);
  SDL_UpdateWindowSurface(_window);
  GiveBackDevice();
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
  SDL_Window* window = nullptr;
  if (SDL_Init(SDL_INIT_VIDEO) == 0) {
    // The picture comes as pixels. X11 takes them as they are; for Wayland, SDL has to draw them itself.
    if (SDL_GetCurrentVideoDriver() == std::string_view("x11")) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    window = SDL_CreateWindow(title, SDL_WINDOWPOS_UNDEFINED, SDL_WINDOWPOS_UNDEFINED, Screen::Width(),
                              Screen::Height(), SDL_WINDOW_RESIZABLE);
  }
  if (window) new Window(window);  // it stays until the process ends
  else Console::Warning(fmt::format("The app runs without a window. {}", SDL_GetError()));
}
