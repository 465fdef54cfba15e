#include <benchmark/benchmark.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include "compare.h"
#include "engine/drawing/camera.h"
#include "engine/gpu/screen.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/window/window_picture.h"
#include "support/display.h"

/// Showing a frame of a tablet's size in a window, beside the bare swap of a program that only clears. The limit is 1.5.
namespace Engine {
namespace {

constexpr int kWidth = 2048, kHeight = 1536;

SDL_Window* MakeWindow(uint32_t flags) { return SDL_CreateWindow("bench", 0, 0, kWidth, kHeight, flags); }

/// The program beside ours. Each call leaves the thread's context as it was.
class Clearing {
 public:
  bool Swap() {
    const EGLDisplay display = eglGetCurrentDisplay();
    const EGLContext context = eglGetCurrentContext();
    const EGLSurface surface = eglGetCurrentSurface(EGL_DRAW);
    SDL_GL_MakeCurrent(_window, _context);
    glClearColor(0.2f, 0.4f, 0.6f, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    SDL_GL_SwapWindow(_window);
    SDL_GL_MakeCurrent(nullptr, nullptr);
    return eglMakeCurrent(display, surface, surface, context);
  }

 private:
  SDL_Window* _window = MakeWindow(SDL_WINDOW_OPENGL);
  SDL_GLContext _context = SDL_GL_CreateContext(_window);
};

void Show(benchmark::State& state) {
  const Display display(kWidth, kHeight);
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
  SDL_Init(SDL_INIT_VIDEO);
  Screen::SetSize(kWidth, kHeight);
  WindowPicture picture(MakeWindow(0));
  SceneObject::Create("Camera")->AddComponent<Camera>();
  Clearing clearing;
  Frame::Step(0);
  picture.Show();
  Compare(
      state,
      [&] {
        picture.Repeat();
        picture.Show();
        return true;
      },
      [&] { return clearing.Swap(); });
}
BENCHMARK(Show)->Iterations(100)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
