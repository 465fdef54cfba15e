#include "engine/gpu/device.h"

#include <cstdlib>
#include <map>
#include <span>

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/slow_assert.h"
#include "engine/gpu/context.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/graphics.h"

namespace Engine::Gpu {
namespace {

struct Framebuffer {
  const TextureStorage* colour;
  const TextureStorage* depth;
  int32_t mip;
  GLuint name;
};

struct {
  bool isStarted = false;
  std::vector<Framebuffer> framebuffers;
  Target target;
  bool isBound = false;  // the framebuffer of that target
  bool clips = false;
  Rect viewport;
  bool isPart = false;  // the viewport, of the target
  CameraTarget camera;
} device;

void OnMessage(GLenum source, GLenum type, GLuint, GLenum severity, GLsizei length, const GLchar* text, const void*) {
  if (source == GL_DEBUG_SOURCE_SHADER_COMPILER) return;  // whoever compiles reads the log
  if (type != GL_DEBUG_TYPE_ERROR && severity != GL_DEBUG_SEVERITY_HIGH) return;
  Console::Error(fmt::format("OpenGL: {}", std::string_view(text, static_cast<size_t>(length))));
}

void Attach(GLenum place, const TextureStorage* texture, int32_t mip) {
  if (texture) glFramebufferTexture2D(GL_FRAMEBUFFER, place, texture->target, texture->name, mip);
}

/// Drivers take long to check a new one, so each is kept as long as its textures. A new one is bound afterwards.
GLuint FramebufferFor(const TextureStorage* colour, const TextureStorage* depth, int32_t mip) {
  if (!colour && !depth) return 0;
  for (const Framebuffer& known : device.framebuffers) {
    if (known.colour == colour && known.depth == depth && known.mip == mip) return known.name;
  }
  GLuint name = 0;
  glGenFramebuffers(1, &name);
  glBindFramebuffer(GL_FRAMEBUFFER, name);
  Attach(GL_COLOR_ATTACHMENT0, colour, mip);
  Attach(GL_DEPTH_ATTACHMENT, depth, mip);
  if (!colour) glDrawBuffers(1, std::array<GLenum, 1>{GL_NONE}.data());
  device.framebuffers.push_back({colour, depth, mip, name});
  return name;
}
GLuint FramebufferFor(const TextureStorage& texture, int32_t mip = 0) {
  return InfoOf(texture.format).isDepth ? FramebufferFor(nullptr, &texture, mip)
                                        : FramebufferFor(&texture, nullptr, mip);
}

bool IsWhole(const Rect& pixels) {
  return pixels == Rect{0, 0, static_cast<float>(device.target.width), static_cast<float>(device.target.height)};
}

/// The first values of each colour, since OpenGL ES leaves out none by itself.
template <class Part>
std::vector<Part> PartsOf(std::span<const Color32> colors, int32_t count, Part scale) {
  std::vector<Part> parts;
  parts.reserve(colors.size() * static_cast<size_t>(count));
  for (const Color32& color : colors) {
    for (const uint8_t part : std::span(&color.r, static_cast<size_t>(count))) {
      parts.push_back(static_cast<Part>(part * scale));
    }
  }
  return parts;
}

}  // namespace

void Start() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  if (device.isStarted) return;
  Context::MakeCurrent();
  device.isStarted = true;
  if (epoxy_gl_version() >= 32 || epoxy_has_gl_extension("GL_KHR_debug")) {
    glEnable(GL_DEBUG_OUTPUT);
#ifndef NDEBUG
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);  // so that a debugger shows the call
#endif
    glDebugMessageCallback(&OnMessage, nullptr);
  }
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  // Colours are drawn into every texture as they are. Desktop OpenGL begins with that.
  if (epoxy_has_gl_extension("GL_EXT_sRGB_write_control")) glDisable(GL_FRAMEBUFFER_SRGB);
  if (IsEs()) return;  // the rest is always so there
  glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
  glEnable(GL_PROGRAM_POINT_SIZE);
  if (!IsTopLeft()) return;
  glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
  RenewView();
}

bool IsStarted() { return device.isStarted; }

void Resume() {
  if (device.isStarted) Context::MakeCurrent();
}

bool IsEs() {
  Start();
  return Context::IsEs();
}

bool HasGeometryStages() { return epoxy_gl_version() >= 32 || epoxy_has_gl_extension("GL_EXT_geometry_shader"); }

bool IsTopLeft() {
  static const bool isTopLeft = Context::WantedKind() == "d3d-class";
  return isTopLeft;
}

const FormatInfo& InfoOf(PixelFormat format) {
  static constexpr FormatInfo kFormats[] = {
      {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, 4, false, false},
      {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE, 3, 3, false, false},
      {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, 1, false, false},
      {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, 2, 2, false, false},
      {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, 4, false, false},
      {GL_RGBA4, GL_RGBA, GL_UNSIGNED_SHORT_4_4_4_4, 4, 2, false, false},
      {GL_RG16F, GL_RG, GL_HALF_FLOAT, 2, 4, false, true},
      {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 4, 8, false, true},
      {GL_R32F, GL_RED, GL_FLOAT, 1, 4, false, true},
      {GL_RGBA32F, GL_RGBA, GL_FLOAT, 4, 16, false, true},
      {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, 1, 2, true, false},
      {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT, 1, 4, true, true},
  };
  return kFormats[static_cast<size_t>(format)];
}

bool CanDrawInto(PixelFormat format) {
  static std::map<PixelFormat, bool> known;
  const auto [entry, isNew] = known.try_emplace(format);
  if (isNew) {
    TextureStorage trial;
    trial.Create(format, 1, 1, 1, 1);
    glBindFramebuffer(GL_FRAMEBUFFER, FramebufferFor(trial));
    entry->second = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    device.isBound = false;
  }
  return entry->second;
}

bool CanMix(PixelFormat format) {
  static const bool mixesExactly = !IsEs() || epoxy_has_gl_extension("GL_OES_texture_float_linear");
  const FormatInfo& info = InfoOf(format);
  return !info.isDepth && (info.part != GL_FLOAT || mixesExactly);
}

void TextureStorage::Create(PixelFormat itsFormat, int32_t itsWidth, int32_t itsHeight, int32_t mips, int32_t samples) {
  Free();
  Start();
  format = itsFormat;
  width = itsWidth;
  height = itsHeight;
  const GLenum internal = InfoOf(format).internal;
  target = samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
  glGenTextures(1, &name);
  Choose();
  if (samples > 1) glTexStorage2DMultisample(target, samples, internal, width, height, GL_TRUE);
  else glTexStorage2D(target, mips, internal, width, height);
  _mips = mips;
  _showsMipmaps = true;
  size_t pixels = 0;
  for (int32_t mip = 0; mip < mips; ++mip) {
    pixels += static_cast<size_t>(std::max(width >> mip, 1)) * static_cast<size_t>(std::max(height >> mip, 1));
  }
  _memory.Set(pixels * static_cast<size_t>(samples * InfoOf(format).size));
}

void TextureStorage::Choose() const {
  glActiveTexture(GL_TEXTURE31);
  glBindTexture(target, name);
}

void TextureStorage::Write(int32_t mip, int32_t firstRow, int32_t rows, std::span<const Color32> colors) const {
  const FormatInfo& info = InfoOf(format);
  auto send = [&](GLenum kind, const void* pixels) {
    Choose();
    glTexSubImage2D(target, mip, 0, firstRow, std::max(width >> mip, 1), rows, info.layout, kind, pixels);
  };
  if (info.isFloat) send(GL_FLOAT, PartsOf(colors, info.parts, 1 / 255.f).data());
  else if (info.parts < 4) send(GL_UNSIGNED_BYTE, PartsOf(colors, info.parts, uint8_t{1}).data());
  else send(GL_UNSIGNED_BYTE, colors.data());
}

void TextureStorage::Write(const uint8_t* rows, int32_t bytesPerRow) const {
  static const GLuint buffer = MakeBuffer({});
  const FormatInfo& info = InfoOf(format);
  Choose();
  glBindBuffer(GL_PIXEL_UNPACK_BUFFER, buffer);
  glBufferData(GL_PIXEL_UNPACK_BUFFER, GLsizeiptr{bytesPerRow} * (height - 1) + GLsizeiptr{width} * info.size, rows,
               GL_STREAM_DRAW);  // a new store each time, from which the device copies when it is ready
  glPixelStorei(GL_UNPACK_ROW_LENGTH, bytesPerRow / info.size);
  glTexSubImage2D(target, 0, 0, 0, width, height, info.layout, info.part, nullptr);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
  glBindBuffer(GL_PIXEL_UNPACK_BUFFER, 0);
}

void TextureStorage::ShowMipmaps(bool shown) {
  if (_mips == 1 || std::exchange(_showsMipmaps, shown) == shown) return;
  constexpr float kAll = 1000;
  glTexParameterf(target, GL_TEXTURE_MAX_LOD, shown ? kAll : 0);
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

GLuint MakeBuffer(std::span<const std::byte> content) {
  GLuint name = 0;
  glGenBuffers(1, &name);
  glBindBuffer(GL_COPY_WRITE_BUFFER, name);
  glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(content.size()), content.data(), GL_STATIC_DRAW);
  return name;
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
  device.isBound = false;
  if (std::exchange(device.clips, false)) glDisable(GL_SCISSOR_TEST);
  SetViewport({0, 0, static_cast<float>(target.width), static_cast<float>(target.height)});
}

const Target& BoundTarget() { return device.target; }

GLuint FramebufferFor(const Target& target) { return FramebufferFor(target.colour, target.depth, 0); }
void BindAgain() { device.isBound = false; }

void BeginDrawing(bool clearsDepth) {
  if (!std::exchange(device.isBound, true)) glBindFramebuffer(GL_FRAMEBUFFER, FramebufferFor(device.target));
  TextureStorage* const depth = device.target.depth;
  if (!depth || !std::exchange(depth->isEmpty, false) || (clearsDepth && !device.clips)) return;
  if (device.clips) glDisable(GL_SCISSOR_TEST);
  DrawNow::Clear(true, false, {});
  if (device.clips) glEnable(GL_SCISSOR_TEST);
}
void ClearDepthLater() {
  if (device.target.depth) device.target.depth->isEmpty = true;
}

void Discard(bool colour, bool depth) {
  if (device.isPart) return;  // the rest may be another camera's
  std::vector<GLenum> parts;
  if (colour && device.target.colour) parts.push_back(GL_COLOR_ATTACHMENT0);
  if (depth && device.target.depth) parts.push_back(GL_DEPTH_ATTACHMENT);
  if (parts.empty()) return;
  BeginDrawing(depth);
#ifndef NDEBUG  // so that tests see it when somebody reads it nevertheless
  DrawNow::Clear(depth, colour, {1, 0, 1, 1}, 0.5f);
#endif
  glInvalidateFramebuffer(GL_FRAMEBUFFER, static_cast<GLsizei>(parts.size()), parts.data());
}

const Rect& Viewport() { return device.viewport; }
void SetViewport(const Rect& pixels) {
  device.viewport = pixels;
  device.isPart = !IsWhole(pixels);
  const Rect part = OnTarget(pixels);
  glViewport(Numbers::Truncate(part.x), Numbers::Truncate(part.y), Numbers::Truncate(part.width),
             Numbers::Truncate(part.height));
}
void SetClip(const Rect& pixels) {
  // Chips clear a whole target at no cost, but a clipped one like a picture that is drawn over it.
  device.clips = !IsWhole(pixels);
  if (!device.clips) return glDisable(GL_SCISSOR_TEST);
  const Rect part = OnTarget(pixels);
  glEnable(GL_SCISSOR_TEST);
  glScissor(static_cast<GLint>(part.x), static_cast<GLint>(part.y), static_cast<GLsizei>(part.width),
            static_cast<GLsizei>(part.height));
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
    device.isBound = false;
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

TextureStorage& Readable(TextureStorage& storage) {
  TextureStorage& readable = storage.resolved ? *storage.resolved : storage;
  if (!storage.isStale) return readable;
  storage.isStale = device.target.colour == &storage || device.target.depth == &storage;  // more may be drawn into it
  if (storage.resolved) Copy(storage, readable);
  if (storage.makesMipmaps) {
    readable.Choose();
    glGenerateMipmap(readable.target);
  }
  return readable;
}

void Copy(const TextureStorage& from, const TextureStorage& to, int32_t mip) {
  const GLuint source = FramebufferFor(from), goal = FramebufferFor(to, mip);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, source);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, goal);
  const int32_t width = std::min(from.width, std::max(to.width >> mip, 1));
  const int32_t height = std::min(from.height, std::max(to.height >> mip, 1));
  if (device.clips) glDisable(GL_SCISSOR_TEST);
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height,
                    InfoOf(from.format).isDepth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT, GL_NEAREST);
  if (device.clips) glEnable(GL_SCISSOR_TEST);
  device.isBound = false;
}

void Read(TextureStorage& from, const Rect& part, std::span<Color32> into) {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, FramebufferFor(Readable(from)));
  const auto x = static_cast<GLint>(part.x), y = static_cast<GLint>(part.y);
  const auto width = static_cast<GLsizei>(part.width), height = static_cast<GLsizei>(part.height);
  if (InfoOf(from.format).isFloat) {
    std::vector<Color> colors(into.size());
    glReadPixels(x, y, width, height, GL_RGBA, GL_FLOAT, colors.data());
    std::ranges::transform(colors, into.begin(), &ToColor32);
  } else {
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, into.data());
  }
  device.isBound = false;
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
