/*
 * Takes each new version of the screen's picture to the window. Show compares versions and calls
 * Bring, which picks the way: Open and Swap for the device, or BringPixels. The version counts as
 * shown only when Bring succeeds, so a failed or postponed picture is tried again at the next
 * Show. Release drops the surface and that version together.
 */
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
  // On failure the subsystem stays unknown, and Open then returns false.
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
  // The surface draws into the window that _wayland owns, so it closes first.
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
  if (_way == Way::Pixels) return BringPixels();
  // Once the device has worked, a failure here is taken as passing; before that, it settles on
  // pixels for good.
  if (!_isOpen && !Open()) {
    Release();
    if (_way == Way::Device) return false;  // the system has taken the window's surface away, and will give another one
    _way = Way::Pixels;
    Console::Warning(
        "The graphics device can't draw into the window, so each picture is copied there, which takes longer.");
    return BringPixels();
  }
  _isOpen = true;
  _way = Way::Device;
  if (_wayland) {
    _wayland->SetSize(Screen::Width(), Screen::Height());
    if (!_wayland->WantsPicture()) return false;
  }
  return Swap();
}

bool WindowPicture::Swap() {
  const int pictures = App::PicturesPerFrame(RefreshRateOf(_window));
  // WantsPicture already keeps the pace on Wayland, so the swap gets 0 there.
  const bool waits = !_wayland && _hurriedFrames == 0;
  const uint64_t begin = SDL_GetTicks64();
  if (!WindowSurface::Show(waits ? std::max(pictures, 1) : 0)) {
    Release();
    return false;
  }
  // X11 holds the pictures for a display that is switched off, each for a second.
  constexpr uint64_t kHeld = 500;
  // A swap that took 1000 ms is over 500, so the next 600 go without waiting; after those, one
  // waits again and tests the display.
  if (_hurriedFrames > 0) --_hurriedFrames;
  else if (SDL_GetTicks64() - begin > kHeld) _hurriedFrames = 600;
  if (pictures > 0 && (waits || _wayland)) App::FollowDisplay();
  return true;
}

bool WindowPicture::BringPixels() {
  const SDL_Surface* surface = SDL_GetWindowSurface(_window);  // a new one after each change of its size
  // Comes before the checks, so that an early return also leaves the device its context.
  GiveBackDevice();
  const int width = Screen::Width(), height = Screen::Height();
  // While SDL's surface and the screen differ in size, a copy wouldn't fit; the next Show tries
  // again.
  if (!surface || surface->w != width || surface->h != height || !ScreenPicture::Read(_pixels)) return false;
  SDL_ConvertPixels(width, height, SDL_PIXELFORMAT_RGBA32, _pixels.data(), width * 4, surface->format->format,
                    surface->pixels, surface->pitch);
  SDL_UpdateWindowSurface(_window);
  GiveBackDevice();
  return true;
}

}  // namespace Engine
