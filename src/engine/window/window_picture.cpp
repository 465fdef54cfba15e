#include "engine/window/window_picture.h"

#include <SDL_syswm.h>

#include "engine/application/app.h"
#include "engine/core/console.h"
#include "engine/gpu/screen.h"
#include "engine/gpu/screen_picture.h"
#include "engine/gpu/window_surface.h"
#include "engine/window/wayland_window.h"

namespace Engine {
namespace {

SDL_SysWMinfo SystemsOwn(SDL_Window* window) {
  SDL_SysWMinfo info{};
  SDL_VERSION(&info.version);
  SDL_GetWindowWMInfo(window, &info);
  return info;
}

int RefreshRateOf(SDL_Window* window) {
  SDL_DisplayMode mode{};
  const bool isKnown = SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(window), 0), &mode) == 0;
  return isKnown && mode.refresh_rate > 0 ? mode.refresh_rate : 60;
}

/// Where SDL draws by itself, it does so with another graphics context. SDL has to know that it lost the thread's.
void GiveBackDevice() {
  SDL_GL_MakeCurrent(nullptr, nullptr);
  ScreenPicture::Resume();
}

}  // namespace

WindowPicture::WindowPicture(SDL_Window* window) : _window(window) {
  const SDL_SysWMinfo own = SystemsOwn(window);
  WindowSurface::Prepare(own.subsystem == SDL_SYSWM_WAYLAND ? own.info.wl.display : nullptr);
}
WindowPicture::~WindowPicture() { Release(); }

bool WindowPicture::Open() {
  SDL_SysWMinfo own = SystemsOwn(_window);
  switch (own.subsystem) {
    case SDL_SYSWM_X11: return WindowSurface::Open(&own.info.x11.window);
    case SDL_SYSWM_WAYLAND:
      _wayland =
          std::make_unique<WaylandWindow>(own.info.wl.display, own.info.wl.surface, Screen::Width(), Screen::Height());
      return WindowSurface::Open(_wayland->Handle());
    default: return false;
  }
}

void WindowPicture::Release() {
  WindowSurface::Close();
  _wayland = nullptr;
  _isOpen = false;
  Repeat();
}

void WindowPicture::Repeat() { _shown = 0; }

void WindowPicture::Show() {
  const uint64_t version = ScreenPicture::Version();
  if (version != 0 && version != _shown && Bring()) _shown = version;
}

bool WindowPicture::Bring() {
  if (_showsPixels) return BringPixels();
  if (!_isOpen && !(_isOpen = Open())) {
    Release();
    _showsPixels = true;
    Console::Warning(
        "The graphics device can't draw into the window, so each picture is copied there, which takes longer.");
    return BringPixels();
  }
  if (_wayland) {
    _wayland->SetSize(Screen::Width(), Screen::Height());
    if (!_wayland->WantsPicture()) return false;
  }
  const int pictures = App::PicturesPerFrame(RefreshRateOf(_window));
  if (!WindowSurface::Show(_wayland ? 0 : std::max(pictures, 1))) {
    Release();
    return false;
  }
  if (pictures > 0) App::FollowDisplay();
  return true;
}

bool WindowPicture::BringPixels() {
  const SDL_Surface* surface = SDL_GetWindowSurface(_window);  // a new one after each change of its size
  GiveBackDevice();
  const int width = Screen::Width(), height = Screen::Height();
  if (!surface || surface->w != width || surface->h != height || !ScreenPicture::Read(_pixels)) return false;
  SDL_ConvertPixels(width, height, SDL_PIXELFORMAT_RGBA32, _pixels.data(), width * 4, surface->format->format,
                    surface->pixels, surface->pitch);
  SDL_UpdateWindowSurface(_window);
  GiveBackDevice();
  return true;
}

}  // namespace Engine
