#include "engine/gpu/window_surface.h"

#include <algorithm>
#include <span>

#include <epoxy/egl.h>

#include "engine/gpu/context.h"
#include "engine/gpu/device.h"

namespace Engine {
namespace {

EGLSurface surface = EGL_NO_SURFACE;

/// The context has no configuration of its own, so each surface may have the one that its window wants. An opaque one comes
/// first, because the picture's alpha means nothing.
EGLSurface MakeSurface(EGLDisplay display, void* window) {
  const EGLint wanted[] = {
      EGL_SURFACE_TYPE, EGL_WINDOW_BIT, EGL_RED_SIZE, 8, EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_NONE};
  EGLConfig all[256];
  EGLint count = 0;
  if (!eglChooseConfig(display, wanted, all, std::size(all), &count)) return EGL_NO_SURFACE;
  const std::span configurations(all, static_cast<size_t>(count));
  std::ranges::stable_partition(configurations, [&](EGLConfig configuration) {
    EGLint alpha = 0;
    return eglGetConfigAttrib(display, configuration, EGL_ALPHA_SIZE, &alpha) && alpha == 0;
  });
  for (EGLConfig configuration : configurations) {
    const EGLSurface made = eglCreatePlatformWindowSurfaceEXT(display, configuration, window, nullptr);
    if (made != EGL_NO_SURFACE) return made;
  }
  return EGL_NO_SURFACE;
}

}  // namespace

void WindowSurface::Prepare(void* waylandConnection) { Gpu::Context::PrepareForWindow(waylandConnection); }

bool WindowSurface::Open(void* window) {
  Gpu::Start();
  Close();
  const EGLDisplay display = eglGetCurrentDisplay();
  surface = MakeSurface(display, window);
  if (surface == EGL_NO_SURFACE) return false;
  if (!Gpu::Context::Succeeded(eglMakeCurrent(display, surface, surface, eglGetCurrentContext()))) {
    Close();
    return false;
  }
  // A context that began without a surface draws into none until it is told.
  const Gpu::OtherFramebuffer itsOwn(GL_DRAW_FRAMEBUFFER, {});
  const GLenum back = GL_BACK;
  glDrawBuffers(1, &back);
  return true;
}

void WindowSurface::Close() {
  if (surface == EGL_NO_SURFACE) return;
  const EGLDisplay display = eglGetCurrentDisplay();
  eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, eglGetCurrentContext());
  eglDestroySurface(display, std::exchange(surface, EGL_NO_SURFACE));
}

bool WindowSurface::Show(int32_t interval) {
  const EGLDisplay display = eglGetCurrentDisplay();
  const std::shared_ptr<RenderTexture> screen = RenderTexture::Screen();
  const GLint width = screen->Width(), height = screen->Height();
  const Gpu::TextureStorage& stored = screen->Storage();
  // While a window changes its size, the picture stays in its upper left corner, and the rest is black.
  EGLint right = width, top = height;
  eglQuerySurface(display, surface, EGL_WIDTH, &right);
  eglQuerySurface(display, surface, EGL_HEIGHT, &top);
  const bool isCovered = right <= width && top <= height;
  GLint bottom = top - height;
  if (Gpu::IsTopLeft()) std::swap(top, bottom);
  const Gpu::OtherFramebuffer picture(GL_READ_FRAMEBUFFER, Gpu::TargetOf(*screen)), itsOwn(GL_DRAW_FRAMEBUFFER, {});
  if (!isCovered) {
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  glBlitFramebuffer(0, 0, stored.width, stored.height, 0, bottom, width, top, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  eglSwapInterval(display, interval);
  return Gpu::Context::Succeeded(eglSwapBuffers(display, surface));
}

}  // namespace Engine
