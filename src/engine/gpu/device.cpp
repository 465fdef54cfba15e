#include "engine/gpu/device.h"

#include <cstdlib>
#include <future>
#include <span>

#include <epoxy/egl.h>
#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/slow_assert.h"
#include "engine/gpu/drawing.h"

namespace Engine::Gpu {
namespace {

struct Framebuffer {
  const TextureStorage* colour;
  const TextureStorage* depth;
  GLuint name;
};

struct Context {
  EGLDisplay display = EGL_NO_DISPLAY;
  EGLContext context = EGL_NO_CONTEXT;
};

struct {
  bool isStarted = false;
  std::shared_future<Context> context;
  std::vector<Framebuffer> framebuffers;
  Target target;
  CameraTarget camera;
} device;

bool Is(const char* variable, std::string_view value) {
  const char* set = std::getenv(variable);
  return set && set == value;
}

/// The error text names the step, since each has its own cause: no driver, no GL, an old one.
void Check(bool succeeded, const char* step) {
  if (succeeded) return;
  throw InvalidOperationException(
      fmt::format("There is no OpenGL 4.5 here: {} failed (EGL error {:#x}).", step, eglGetError()));
}

Context MakeContext(EGLDisplay display) {
  Check(display != EGL_NO_DISPLAY, "finding a display");
  Check(eglInitialize(display, nullptr, nullptr), "starting EGL");
  Check(eglBindAPI(EGL_OPENGL_API), "choosing OpenGL");
  const EGLint attributes[] = {
      EGL_CONTEXT_MAJOR_VERSION,           4,       EGL_CONTEXT_MINOR_VERSION, 5, EGL_CONTEXT_OPENGL_PROFILE_MASK,
      EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
  EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
  Check(context != EGL_NO_CONTEXT, "making a context");
  return {display, context};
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

/// Any thread can do it. Nearly all of its time goes into loading the driver.
Context MakeContext() {
  try {
    return MakeContext(eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr));
  } catch (const InvalidOperationException& error) {
    const EGLDisplay software = SoftwareDisplay();
    if (software == EGL_NO_DISPLAY) throw;
    const Context context = MakeContext(software);
    Console::Warning(fmt::format("The processor draws, because the graphics driver can't. {}", error.Message()));
    return context;
  }
}

void MakeCurrent() {
  const auto& [display, context] = device.context.get();
  if (eglGetCurrentContext() == context) return;
  eglBindAPI(EGL_OPENGL_API);  // others may have chosen another one
  Check(eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context), "using the context");
}

void OnMessage(GLenum source, GLenum type, GLuint, GLenum severity, GLsizei length, const GLchar* text, const void*) {
  if (source == GL_DEBUG_SOURCE_SHADER_COMPILER) return;  // whoever compiles reads the log
  if (type != GL_DEBUG_TYPE_ERROR && severity != GL_DEBUG_SEVERITY_HIGH) return;
  Console::Error(fmt::format("OpenGL: {}", std::string_view(text, static_cast<size_t>(length))));
}

GLuint FramebufferFor(const Target& target) {
  for (const Framebuffer& known : device.framebuffers) {
    if (known.colour == target.colour && known.depth == target.depth) return known.name;
  }
  GLuint name = 0;
  glCreateFramebuffers(1, &name);
  if (target.colour) glNamedFramebufferTexture(name, GL_COLOR_ATTACHMENT0, target.colour->name, 0);
  else glNamedFramebufferDrawBuffer(name, GL_NONE);
  if (target.depth) glNamedFramebufferTexture(name, GL_DEPTH_ATTACHMENT, target.depth->name, 0);
  device.framebuffers.push_back({target.colour, target.depth, name});
  return name;
}

}  // namespace

void StartEarly() {
  if (!device.context.valid()) device.context = std::async(std::launch::async, [] { return MakeContext(); }).share();
}

Text Problem() {
  const auto& made = device.context;
  if (!made.valid() || made.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return {};
  try {
    made.get();
    return {};
  } catch (const InvalidOperationException& error) {
    return error.Message();
  }
}

void Start() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  if (device.isStarted) return;
  StartEarly();
  MakeCurrent();
  device.isStarted = true;
  glEnable(GL_DEBUG_OUTPUT);
  glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
  glDebugMessageCallback(&OnMessage, nullptr);
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
  glEnable(GL_PROGRAM_POINT_SIZE);
  if (!IsTopLeft()) return;
  glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
  RenewView();
}

bool IsStarted() { return device.isStarted; }

void Resume() {
  if (device.isStarted) MakeCurrent();
}

bool IsTopLeft() {
  static const bool isTopLeft = Is("NIMBRA_GPU", "d3d-class");
  return isTopLeft;
}

const FormatInfo& InfoOf(PixelFormat format) {
  static constexpr FormatInfo kFormats[] = {
      {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, false},
      {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE, 3, false},
      {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, false},
      {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, 2, false},
      {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, false},
      {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, 2, false},
      {GL_RG16F, GL_RG, GL_HALF_FLOAT, 4, false},
      {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8, false},
      {GL_R32F, GL_RED, GL_FLOAT, 4, false},
      {GL_RGBA32F, GL_RGBA, GL_FLOAT, 16, false},
      {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, 2, true},
      {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT, 4, true},
  };
  return kFormats[static_cast<size_t>(format)];
}

void TextureStorage::Create(PixelFormat format, int32_t width, int32_t height, int32_t mips, int32_t samples) {
  Free();
  Start();
  const GLenum internal = InfoOf(format).internal;
  target = samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
  glCreateTextures(target, 1, &name);
  if (samples > 1) glTextureStorage2DMultisample(name, samples, internal, width, height, GL_TRUE);
  else glTextureStorage2D(name, mips, internal, width, height);
  size_t pixels = 0;
  for (int32_t mip = 0; mip < mips; ++mip) {
    pixels += static_cast<size_t>(std::max(width >> mip, 1)) * static_cast<size_t>(std::max(height >> mip, 1));
  }
  _memory.Set(pixels * static_cast<size_t>(samples * InfoOf(format).size));
}

void TextureStorage::Free() {
  depth = nullptr;
  resolved = nullptr;
  if (name == 0) return;
  Forget(*this);
  glDeleteTextures(1, &name);
  name = 0;
  _memory.Set(0);
}

void ReadPixels(TextureStorage& texture, int32_t width, int32_t height, Color32* pixels) {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferFor({.colour = &texture}));
  glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferFor(device.target));
}

void Bind(const Target& target) {
  Start();
  const bool isOtherKind = target.isScreen != device.target.isScreen;
  device.target = target;
  static const int32_t kSize = Shader::PropertyId("_ScreenSize");
  const auto width = static_cast<float>(target.width), height = static_cast<float>(target.height);
  Globals().SetRaw(kSize, std::array{width, height, 1 / width, 1 / height});
  if (IsTopLeft() && isOtherKind) RenewView();
  if (target.colour) target.colour->isStale = true;
  else if (target.depth) target.depth->isStale = true;
  glBindFramebuffer(GL_FRAMEBUFFER, FramebufferFor(target));
  glDisable(GL_SCISSOR_TEST);
  SetViewport({0, 0, static_cast<float>(target.width), static_cast<float>(target.height)});
}

const Target& BoundTarget() { return device.target; }

void SetViewport(const Rect& pixels) {
  const Rect part = OnTarget(pixels);
  glViewport(Numbers::Truncate(part.x), Numbers::Truncate(part.y), Numbers::Truncate(part.width),
             Numbers::Truncate(part.height));
}
Rect OnTarget(const Rect& pixels) {
  if (!IsTopLeft() || !device.target.isScreen) return pixels;
  return {pixels.x, static_cast<float>(device.target.height) - pixels.y - pixels.height, pixels.width, pixels.height};
}

void Forget(const TextureStorage& storage) {
  std::erase_if(device.framebuffers, [&](const Framebuffer& known) {
    if (known.colour != &storage && known.depth != &storage) return false;
    glDeleteFramebuffers(1, &known.name);
    return true;
  });
  if (device.target.colour == &storage || device.target.depth == &storage) {
    device.target = {.isScreen = device.target.isScreen};
  }
}

void SetCameraTarget(CameraTarget target) { device.camera = std::move(target); }
const CameraTarget& CurrentCameraTarget() { return device.camera; }

Target TargetOf(RenderTexture& texture) {
  TextureStorage& storage = texture.Storage();
  Target target{
      .width = texture.Width(), .height = texture.Height(), .isScreen = &texture == RenderTexture::Screen().get()};
  if (InfoOf(texture.Format()).isDepth) {
    target.depth = &storage;
  } else {
    target.colour = &storage;
    target.depth = storage.depth.get();
  }
  return target;
}

TextureStorage& Readable(Texture& texture) {
  TextureStorage& storage = texture.Storage();
  TextureStorage& readable = storage.resolved ? *storage.resolved : storage;
  if (!std::exchange(storage.isStale, false)) return readable;
  if (storage.resolved) {
    const Target whole{.colour = &storage}, single{.colour = storage.resolved.get()};
    const bool isDepth = InfoOf(texture.Format()).isDepth;
    const GLuint from = FramebufferFor(isDepth ? Target{.depth = &storage} : whole);
    const GLuint to = FramebufferFor(isDepth ? Target{.depth = storage.resolved.get()} : single);
    const bool clips = glIsEnabled(GL_SCISSOR_TEST);  // blitting heeds it
    glDisable(GL_SCISSOR_TEST);
    glBlitNamedFramebuffer(from, to, 0, 0, texture.Width(), texture.Height(), 0, 0, texture.Width(), texture.Height(),
                           isDepth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT, GL_NEAREST);
    if (clips) glEnable(GL_SCISSOR_TEST);
  }
  if (storage.makesMipmaps) glGenerateTextureMipmap(readable.name);
  return readable;
}

PropertyBlock& Globals() {
  static PropertyBlock& globals = *new PropertyBlock();
  return globals;
}

bool IsTracing() {
  static const bool isTracing = std::getenv("NIMBRA_DRAW_TRACE") != nullptr;
  return isTracing;
}
void Trace(std::string_view line) {
  if (IsTracing()) Console::Info(fmt::format("draw: {}", line));
}

}  // namespace Engine::Gpu
