#pragma once

struct wl_callback;
struct wl_display;
struct wl_egl_window;
struct wl_surface;

namespace Engine {

/// A window of a Wayland desktop for the graphics device to draw into.
///
/// Wayland says when it wants another picture, and says nothing while nobody can see the window. The device would wait for
/// that for ever, so this class does it, and the device swaps without waiting.
class WaylandWindow {
 public:
  WaylandWindow(wl_display* display, wl_surface* surface, int width, int height);
  ~WaylandWindow();

  wl_egl_window* Handle() const { return _handle; }
  void SetSize(int width, int height);  ///< In pixels.
  /// Waits until the window's last picture was shown, though not for long. Returns whether another one is wanted. After
  /// that, one has to be shown.
  bool WantsPicture();

 private:
  wl_display* _display;
  wl_surface* _surface;
  wl_egl_window* _handle;
  wl_callback* _shown = nullptr;  // called when the last picture was shown
  bool _isHidden = false;
};

}  // namespace Engine
