#pragma once

#include <cstdint>

/// The window in which the device shows the screen. The device copies the finished picture there by itself, so nothing is
/// read back.
///
///     if (!WindowSurface::Open(window)) ShowPixels();
///     WindowSurface::Show();                            // after each frame
namespace Engine::WindowSurface {

/// Begins to load the graphics driver for a window, on another thread, unless `ScreenPicture::Prepare` has done it.
/// Wayland's driver needs the connection that has made the window; for X11 there is none.
void Prepare(void* waylandConnection);

/// Makes a surface for a window, which is what EGL takes for one: a pointer to a window's number for X11, a `wl_egl_window`
/// for Wayland. Returns false where the device can't show anything there.
bool Open(void* window);
void Close();  ///< Before the window goes, or while nobody can see it.

/// Copies the screen into the window, and waits for the display until `interval` of its pictures have been shown since the
/// last one; 0 never waits. Returns false when the surface has been lost.
bool Show(int32_t interval);

}  // namespace Engine::WindowSurface
