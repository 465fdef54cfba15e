#include "engine/gpu/context.h"

#include <cstdlib>
#include <future>
#include <span>

#include <dlfcn.h>
#include <epoxy/egl.h>
#include <fmt/format.h>

#include "engine/application/app.h"
#include "engine/core/console.h"

namespace Engine::Gpu {
namespace {

struct Made {
  EGLDisplay display = EGL_NO_DISPLAY;
  EGLContext context = EGL_NO_CONTEXT;
  EGLenum api = EGL_OPENGL_API;
};
std::shared_future<Made> made;
Delegate<void(const Text&)> onFailure;
bool isLost = false;

/// The error text names the step, since each has its own cause: no driver, no GL, an old one.
void Check(bool succeeded, const char* step) {
  if (succeeded) return;
  throw InvalidOperationException(fmt::format(
      "There is neither OpenGL 4.5 nor OpenGL ES 3.1 here: {} failed (EGL error {:#x}).", step, eglGetError()));
}

struct Version {
  EGLenum api;
  EGLint major, minor;
};
/// What will do, the best first.
std::span<const Version> Versions() {
  static constexpr Version kAll[] = {{EGL_OPENGL_API, 4, 5}, {EGL_OPENGL_ES_API, 3, 2}, {EGL_OPENGL_ES_API, 3, 1}};
  const std::span all(kAll);
  const std::string_view kind = Context::WantedKind();
  return kind == "least" ? all.last(1) : kind == "es" ? all.subspan(1) : kind == "d3d-class" ? all.first(1) : all;
}

Made MakeContext(EGLDisplay display) {
  Check(display != EGL_NO_DISPLAY, "finding a display");
  Check(eglInitialize(display, nullptr, nullptr), "starting EGL");
  EGLContext context = EGL_NO_CONTEXT;
  for (const auto& [api, major, minor] : Versions()) {
    const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION, major, EGL_CONTEXT_MINOR_VERSION, minor, EGL_NONE};
    if (eglBindAPI(api)) context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
    if (context != EGL_NO_CONTEXT) return {display, context, api};
  }
  Check(false, "making a context");
  return {};
}

/// None where the library knows no devices, or has none that draws by software.
EGLDisplay SoftwareDisplay() {
  EGLDeviceEXT devices[16];
  EGLint count = 0;
  if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_EXT_device_enumeration") ||
      !eglQueryDevicesEXT(std::size(devices), devices, &count)) {
    return EGL_NO_DISPLAY;
  }
  for (EGLDeviceEXT each : std::span(devices).first(static_cast<size_t>(count))) {
    const std::string_view extensions = eglQueryDeviceStringEXT(each, EGL_EXTENSIONS);
    if (extensions.find("EGL_MESA_device_software") == extensions.npos) continue;
    return eglGetPlatformDisplayEXT(EGL_PLATFORM_DEVICE_EXT, each, nullptr);
  }
  return EGL_NO_DISPLAY;
}

/// A display as EGL finds it.
struct DisplayName {
  EGLenum platform = EGL_PLATFORM_SURFACELESS_MESA;
  void* connection = EGL_DEFAULT_DISPLAY;
};

/// Connects to X11 for as long as the process lives. By itself, EGL would open and close some connections in search of a
/// driver. A server that loses its only client begins anew, which takes a tenth of a second, and whoever opens a window at
/// that moment gets none.
void* ConnectToX11() {
  void* const library = dlopen("libX11.so.6", RTLD_NOW);
  auto* const open = reinterpret_cast<void* (*)(const char*)>(library ? dlsym(library, "XOpenDisplay") : nullptr);
  return open ? open(nullptr) : EGL_DEFAULT_DISPLAY;
}

/// Any thread can do it. Nearly all of its time goes into loading the driver.
Made MakeContext(const DisplayName& name) {
  try {
    void* const connection = name.platform == EGL_PLATFORM_X11_KHR ? ConnectToX11() : name.connection;
    return MakeContext(eglGetPlatformDisplayEXT(name.platform, connection, nullptr));
  } catch (const InvalidOperationException& error) {
    if (name.platform != DisplayName().platform)
      return MakeContext(DisplayName());  // whose pictures windows take as pixels
    const EGLDisplay software = SoftwareDisplay();
    if (software == EGL_NO_DISPLAY) throw;
    const Made context = MakeContext(software);
    Console::Warning(fmt::format("The processor draws, because the graphics driver can't. {}", error.Message()));
    return context;
  }
}

void StartOn(const DisplayName& name) {
  if (made.valid()) return;
  made = std::async(std::launch::async, [name, fail = onFailure] {
           try {
             return MakeContext(name);
           } catch (const InvalidOperationException& error) {
             if (fail) fail(error.Message());
             throw;
           }
         }).share();
}

bool IsSet(const char* variable) {
  const char* value = std::getenv(variable);
  return value && *value;
}

}  // namespace

void Context::Prepare(Delegate<void(const Text&)> fail) {
  onFailure = std::move(fail);
  if (IsSet("DISPLAY")) StartOn({.platform = EGL_PLATFORM_X11_KHR});
  else if (!IsSet("WAYLAND_DISPLAY")) StartOn({});
}
void Context::PrepareForWindow(void* waylandConnection) {
  if (waylandConnection) StartOn({EGL_PLATFORM_WAYLAND_KHR, waylandConnection});
  else StartOn({.platform = EGL_PLATFORM_X11_KHR});
}

bool Context::IsEs() { return made.get().api == EGL_OPENGL_ES_API; }
std::string_view Context::WantedKind() {
  const char* kind = std::getenv("NIMBRA_GPU");
  return kind ? kind : "";
}

bool Context::Succeeded(bool result) {
  if (!result && eglGetError() == EGL_CONTEXT_LOST && !std::exchange(isLost, true)) {
    Console::Error("The graphics driver has lost all pictures, so the app ends.");
    App::BeginAnew();
  }
  return result;
}
bool Context::IsLost() { return isLost; }
void Context::CheckPictures() {
  // A driver tells of a loss only when its context is bound or shown. Until then, all pictures read as black.
  Succeeded(eglMakeCurrent(
      eglGetCurrentDisplay(), eglGetCurrentSurface(EGL_DRAW), eglGetCurrentSurface(EGL_READ), eglGetCurrentContext()));
  if (isLost) throw InvalidOperationException("The graphics driver has lost all pictures.");
}

void Context::Finish() {
  if (made.valid()) made.wait();
}

void Context::MakeCurrent() {
  StartOn({});
  const auto& [display, context, api] = made.get();
  eglBindAPI(api);  // others may have chosen another one
  if (eglGetCurrentContext() == context) return;
  Check(Succeeded(eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)), "using the context");
}

}  // namespace Engine::Gpu
