/*
 * Paces drawing by Wayland's frame callbacks: each approved picture asks for one, and the next
 * WantsPicture waits for it before it approves another, so the caller must swap after each true.
 */
#include "engine/window/wayland_window.h"

#include <chrono>
#include <utility>

#include <SDL.h>
#include <poll.h>
#include <wayland-client.h>
#include <wayland-egl.h>

namespace Engine {

WaylandWindow::WaylandWindow(wl_display* display, wl_surface* surface, int width, int height)
    : _display(display), _surface(surface), _handle(wl_egl_window_create(surface, width, height)) {}

WaylandWindow::~WaylandWindow() {
  // A pending callback holds the address of _shown, so it has to go before the object does.
  if (_shown) wl_callback_destroy(_shown);
  wl_egl_window_destroy(_handle);
}

void WaylandWindow::SetSize(int width, int height) { wl_egl_window_resize(_handle, width, height, 0, 0); }

bool WaylandWindow::WantsPicture() {
  using namespace std::chrono;
  constexpr auto kPatience = 100ms;
  const auto end = steady_clock::now() + (_isHidden ? 0ms : kPatience);
  for (;;) {
    SDL_PumpEvents();  // which also calls what Wayland has to tell
    const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
    if (!_shown || left <= 0) break;
    pollfd connection{wl_display_get_fd(_display), POLLIN, 0};
    poll(&connection, 1, static_cast<int>(left));
  }
  // Still pending after 100 ms counts as hidden; later calls then check once without waiting,
  // until the callback comes.
  _isHidden = _shown;
  if (_isHidden) return false;

  static constexpr wl_callback_listener kListener{.done = [](void* shown, wl_callback* callback, uint32_t) {
    wl_callback_destroy(callback);
    *static_cast<wl_callback**>(shown) = nullptr;
  }};
  _shown = wl_surface_frame(_surface);
  wl_callback_add_listener(_shown, &kListener, &_shown);
  return true;
}

}  // namespace Engine
