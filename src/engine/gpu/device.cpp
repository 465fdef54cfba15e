/*
 * Holds the OpenGL state that drawing shares: the bound target, its viewport and clip, and a cache
 * of framebuffers. `Bind` merely notes a target, and `BeginDrawing` binds its framebuffer, so
 * whatever draws must call that first. Callers give sizes and places in the pixels that they asked
 * for; a texture too large for the device is stored smaller, and the code here converts between
 * the two. Textures note when they are written, so that resolving samples and making mipmaps waits
 * until `Readable` is called. The state has no lock and belongs to the main thread.
 */
#include "engine/gpu/device.h"

#include <cstdlib>
#include <span>

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/slow_assert.h"
#include "engine/gpu/context.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/gpu_info.h"
#include "engine/gpu/graphics.h"

namespace Engine::Gpu {
namespace {

// The two addresses and the mip are the key of the cache. The textures aren't owned, so `Forget`
// must drop the entry before one goes; a new texture at the same address would otherwise get the
// old framebuffer.
struct Framebuffer {
  const TextureStorage* colour;
  const TextureStorage* depth;
  int32_t mip;
  GLuint name;
};

// What OpenGL has been told, kept here so that it needn't be asked. The target's pointers are
// borrowed, and `Forget` clears them when their texture goes.
struct {
  bool isStarted = false;
  std::vector<Framebuffer> framebuffers;
  Target target;
  // Goes false whenever another framebuffer may be bound, and `BeginDrawing` then binds the right
  // one again.
  bool isBound = false;  // the framebuffer of that target
  bool clips = false;
  // In stored pixels, already turned and scaled, unlike the rectangle that `SetViewport` takes.
  Rect viewport;
  bool isPart = false;  // the viewport, of the target
  CameraTarget camera;
} device;

void OnMessage(GLenum source, GLenum type, GLuint, GLenum severity, GLsizei length, const GLchar* text, const void*) {
  if (source == GL_DEBUG_SOURCE_SHADER_COMPILER) return;  // whoever compiles reads the log
  if (Context::IsLost()) return;                          // every call fails then
  if (type != GL_DEBUG_TYPE_ERROR && severity != GL_DEBUG_SEVERITY_HIGH) return;
  Console::Error(fmt::format("OpenGL: {}", std::string_view(text, static_cast<size_t>(length))));
}

void Attach(GLenum place, const TextureStorage* texture, int32_t mip) {
  if (texture) glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, place, texture->target, texture->name, mip);
}

/// Drivers take long to check a new one, so each is kept as long as its textures. A new one is bound for drawing.
GLuint FramebufferFor(const Target& target, int32_t mip = 0) {
  const TextureStorage* const colour = target.colour;
  const TextureStorage* const depth = target.depth;
  // With nothing attached this is framebuffer 0, the context's own. `BeginDrawing` gets here after
  // `Forget` has emptied the target.
  if (!colour && !depth) return 0;
  for (const Framebuffer& known : device.framebuffers) {
    if (known.colour == colour && known.depth == depth && known.mip == mip) return known.name;
  }
  GLuint name = 0;
  glGenFramebuffers(1, &name);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, name);
  Attach(GL_COLOR_ATTACHMENT0, colour, mip);
  Attach(GL_DEPTH_ATTACHMENT, depth, mip);
  // A framebuffer remembers its draw buffers, so it is enough to say once that this one takes no
  // colour.
  if (!colour) glDrawBuffers(1, std::array<GLenum, 1>{GL_NONE}.data());
  device.framebuffers.push_back({colour, depth, mip, name});
  return name;
}

/// The texture alone, without the depths that go with it.
Target Alone(TextureStorage& texture) {
  return InfoOf(texture.format).isDepth ? Target{.depth = &texture} : Target{.colour = &texture};
}

/// Where a part of the bound target lies in its textures.
Rect InStorage(const Rect& pixels) {
  // Colour and depth of a target are taken to be stored at the same scale, so either can tell it.
  const TextureStorage* storage = device.target.colour ? device.target.colour : device.target.depth;
  if (!storage || storage->leftOut == 0) return pixels;
  const float scale = 1 / static_cast<float>(1 << storage->leftOut);
  // What is a pixel thin must not vanish.
  const auto side = [&](float length) { return std::max(length * scale, std::min(length, 1.f)); };
  // With `leftOut` 2, a width of 100 becomes 25. A width of 2 would become 0.5 and is kept at 1,
  // while an empty one stays 0.
  return {pixels.x * scale, pixels.y * scale, side(pixels.width), side(pixels.height)};
}

// Compares exactly, in the pixels that callers use, so call it before `InStorage` has scaled the
// rectangle.
bool IsWhole(const Rect& pixels) {
  return pixels == Rect{0, 0, static_cast<float>(device.target.width), static_cast<float>(device.target.height)};
}

/// The first values of each colour, since OpenGL ES leaves out none by itself.
template <class Part>
std::vector<Part> PartsOf(std::span<const Color32> colors, int32_t count, Part scale) {
  // Takes the parts in memory order, which relies on r, g, b and a lying side by side. With a
  // count of 2, the colour 10, 20, 30, 40 gives 10, 20.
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
  // Makes later calls cheap, so whatever needs the device can simply call this first.
  if (device.isStarted) return;
  Context::MakeCurrent();
  // Set only once the context is there. If `MakeCurrent` throws, the next call tries again.
  device.isStarted = true;
  const GpuInfo& info = GpuInfo::Get();
  const bool isOldEs = info.language == ShaderLanguage::Es310;
  if (!isOldEs || epoxy_has_gl_extension("GL_KHR_debug")) {
    glEnable(GL_DEBUG_OUTPUT);
#ifndef NDEBUG
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);  // so that a debugger shows the call
#endif
    // OpenGL ES 3.1 knows it by the extension's name only.
    (isOldEs ? glDebugMessageCallbackKHR : glDebugMessageCallback)(&OnMessage, nullptr);
  }
  // OpenGL otherwise expects rows to begin at multiples of 4 bytes. A row of three one-byte pixels
  // would then be read with a byte too many, and the picture would slant.
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  // Colours are drawn into every texture as they are. Desktop OpenGL begins with that.
  if (epoxy_has_gl_extension("GL_EXT_sRGB_write_control")) glDisable(GL_FRAMEBUFFER_SRGB);
  if (info.IsEs()) return;  // the rest is always so there
  glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
  glEnable(GL_PROGRAM_POINT_SIZE);
  if (!IsTopLeft()) return;
  // Puts the origin at the top left and depths between 0 and 1, as Direct3D has them. The view is
  // renewed because it may have been set under the other convention.
  glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
  RenewView();
}

bool IsStarted() { return device.isStarted; }

// Doesn't start the device by itself, so an app that has drawn nothing yet isn't made to wait for
// the context.
void Resume() {
  if (device.isStarted) Context::MakeCurrent();
}

bool IsTopLeft() {
  static const bool isTopLeft = Context::WantedKind() == "d3d-class";
  return isTopLeft;
}

// The format is the index, so the rows must keep the order of `PixelFormat`. `parts` counts colour
// values and `size` counts bytes, which differ: GL_RGBA4 has 4 parts in 2 bytes. The last two
// columns are `isDepth` and `isFloat`.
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

void TextureStorage::Create(PixelFormat itsFormat, int32_t itsWidth, int32_t itsHeight, int32_t mips, int32_t samples) {
  // Storage made by `glTexStorage2D` can't change its size or format, so a second `Create` begins
  // with a new texture. This also drops the depth buffer and the resolved copy.
  Free();
  Start();
  format = itsFormat;
  const int32_t most = GpuInfo::Get().mostTextureSize;
  // Halves the size until the longer side fits. If the device takes 4096, 10000 x 3000 gets
  // `leftOut` 2 and is stored as 2500 x 750.
  for (leftOut = 0; std::max(itsWidth, itsHeight) >> leftOut > most;) ++leftOut;
  width = std::max(itsWidth >> leftOut, 1);
  height = std::max(itsHeight >> leftOut, 1);
  // Each halving takes the largest level away: of 14 levels for 10000 pixels, 12 remain for 2500.
  // At least one must stay.
  mips = std::max(mips - leftOut, 1);
  const GLenum internal = InfoOf(format).internal;
  target = samples > 0 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
  glGenTextures(1, &name);
  Choose();
  if (samples > 0) glTexStorage2DMultisample(target, samples, internal, width, height, GL_TRUE);
  else glTexStorage2D(target, mips, internal, width, height);
  _mips = mips;
  _showsMipmaps = true;
  // Adds up the levels for the memory count. A 4 x 4 texture with 3 levels has 16 + 4 + 1 = 21
  // pixels, which makes 84 bytes at 4 bytes each.
  size_t pixels = 0;
  for (int32_t mip = 0; mip < mips; ++mip) {
    pixels += static_cast<size_t>(std::max(width >> mip, 1)) * static_cast<size_t>(std::max(height >> mip, 1));
  }
  _memory.Set(pixels * static_cast<size_t>(std::max(samples, 1) * InfoOf(format).size));
}

// Uses unit 31 so that textures bound to lower units for drawing stay in place. It leaves that
// unit active, so code that binds a texture elsewhere must choose its unit itself.
void TextureStorage::Choose() const {
  glActiveTexture(GL_TEXTURE31);
  glBindTexture(target, name);
}

// Writes whole rows of one level. Rows and widths count stored pixels here, and `colors` must hold
// a full row for each of `rows`.
void TextureStorage::Write(int32_t mip, int32_t firstRow, int32_t rows, std::span<const Color32> colors) const {
  const FormatInfo& info = InfoOf(format);
  auto send = [&](GLenum kind, const void* pixels) {
    Choose();
    glTexSubImage2D(target, mip, 0, firstRow, std::max(width >> mip, 1), rows, info.layout, kind, pixels);
  };
  // Float formats get 255 as 1. The converted values are a temporary that lives until `send`
  // returns, by which time OpenGL has copied them.
  if (info.isFloat) send(GL_FLOAT, PartsOf(colors, info.parts, 1 / 255.f).data());
  else if (info.parts < 4) send(GL_UNSIGNED_BYTE, PartsOf(colors, info.parts, uint8_t{1}).data());
  else send(GL_UNSIGNED_BYTE, colors.data());
}

void TextureStorage::Write(const uint8_t* rows, int32_t bytesPerRow) const {
  // One buffer serves the uploads of all textures and is kept until the process ends.
  static const GLuint buffer = MakeBuffer({});
  const FormatInfo& info = InfoOf(format);
  std::vector<uint8_t> some;  // of the pixels, where there is no room for all
  // The caller's rows have the full size, so one pixel is taken from each step of 1 << leftOut:
  // with `leftOut` 1, those at 0, 2, 4 and so on. The counters are `ptrdiff_t` so that the offsets
  // of large pictures don't overflow an int.
  if (leftOut > 0) {
    for (ptrdiff_t y = 0; y < height; ++y) {
      for (ptrdiff_t x = 0; x < width; ++x) {
        const uint8_t* pixel = rows + (y << leftOut) * bytesPerRow + (x << leftOut) * info.size;
        some.insert(some.end(), pixel, pixel + info.size);
      }
    }
    rows = some.data();
    bytesPerRow = width * info.size;
  }
  Choose();
  glBindBuffer(GL_PIXEL_UNPACK_BUFFER, buffer);
  // The last row counts without its padding, because the caller's memory may end there. Two rows
  // of 3 pixels at 4 bytes, 16 bytes apart, make 16 + 12 = 28 bytes.
  glBufferData(GL_PIXEL_UNPACK_BUFFER, GLsizeiptr{bytesPerRow} * (height - 1) + GLsizeiptr{width} * info.size, rows,
               GL_STREAM_DRAW);  // a new store each time, from which the device copies when it is ready
  // OpenGL counts this in pixels, so `bytesPerRow` must be a multiple of the pixel size.
  glPixelStorei(GL_UNPACK_ROW_LENGTH, bytesPerRow / info.size);
  // While a buffer is bound for unpacking, the pointer is an offset into it, so null means its
  // start.
  glTexSubImage2D(target, 0, 0, 0, width, height, info.layout, info.part, nullptr);
  // Both must be put back. The other `Write` passes a real pointer, which would be taken for an
  // offset into the buffer, and its rows have no padding.
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
  glBindBuffer(GL_PIXEL_UNPACK_BUFFER, 0);
}

// Acts on whatever texture is bound at the active unit, so this one must be bound there first; the
// same holds for `ShowMipmaps`. The tables follow the order of `FilterMode`. Magnifying knows no
// mipmaps, so it uses the plain one.
void TextureStorage::SetFilter(FilterMode filter) {
  static constexpr GLint kPlain[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR};
  static constexpr GLint kMipped[] = {GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR};
  _filter = filter;
  const auto index = static_cast<size_t>(filter);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, kPlain[index]);
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, (HasMipmaps() && _showsMipmaps ? kMipped : kPlain)[index]);
}

void TextureStorage::ShowMipmaps(bool shown) {
  if (HasMipmaps() && std::exchange(_showsMipmaps, shown) != shown) SetFilter(_filter);
}

// Makes the next `Readable` do its work again. Once a camera has drawn here, the mark stays until
// `Lost`.
void TextureStorage::Written(bool byCamera) {
  _isStale = true;
  _isOfCamera |= byCamera;
  _depths = Depths::Various;
}
void TextureStorage::DepthsCleared(float value, bool isPart) {
  // Decided before `Written`, which resets `_depths`. Clearing a part to 1 leaves the whole at the
  // farthest depth only if the rest was there already.
  const bool areFarthest = value == 1 && (!isPart || _depths == Depths::Farthest);
  Written();
  if (areFarthest) _depths = Depths::Farthest;
}
// The content is undefined from now on. `BeginDrawing` clears such depths before a drawing that
// needs them.
void TextureStorage::Lost() {
  _isOfCamera = false;
  _depths = Depths::Lost;
  if (depth) depth->Lost();
}

TextureStorage& TextureStorage::Readable() {
  TextureStorage& readable = resolved ? *resolved : *this;
  // Takes the mark away, so reading repeatedly costs nothing until the next `Written`.
  if (!std::exchange(_isStale, false)) return readable;
  // Must come before the mipmaps, which are made from the largest level of the resolved copy.
  if (resolved) Copy(*this, readable);
  if (makesMipmaps) {
    readable.Choose();
    glGenerateMipmap(readable.target);
  }
  return readable;
}

void TextureStorage::Free() {
  depth = nullptr;
  resolved = nullptr;
  if (name == 0) return;
  // Has to happen while the texture still exists, since cached framebuffers refer to it. The
  // return above lets `Free` be called twice, or before `Create`.
  Forget(*this);
  glDeleteTextures(1, &name);
  name = 0;
  _memory.Set(0);
}

// Binds to the copy target, so the buffers bound for vertices or indices stay as they are. The
// caller owns the name. Empty content gives a buffer without room, to be filled later.
GLuint MakeBuffer(std::span<const std::byte> content) {
  GLuint name = 0;
  glGenBuffers(1, &name);
  glBindBuffer(GL_COPY_WRITE_BUFFER, name);
  glBufferData(GL_COPY_WRITE_BUFFER, static_cast<GLsizeiptr>(content.size()), content.data(), GL_STATIC_DRAW);
  return name;
}

void Bind(const Target& target) {
  Start();
  // Compared before the old target is overwritten, because the view may need renewing below.
  const bool isOtherKind = target.isScreen != device.target.isScreen;
  device.target = target;
  static const int32_t kSize = Shader::PropertyId("_ScreenSize");
  const Rect whole{0, 0, static_cast<float>(target.width), static_cast<float>(target.height)};
  // Reads the target that was just set, so it can't move further up. Shaders get the stored size,
  // since their fragment coordinates count stored pixels.
  const auto [x, y, width, height] = InStorage(whole);
  Globals().SetRaw(kSize, std::array{width, height, 1 / width, 1 / height});
  // With the origin at the top left, the screen is turned against other targets, as `OnTarget`
  // shows, so the view depends on which kind is bound.
  if (IsTopLeft() && isOtherKind) RenewView();
  device.isBound = false;
  if (std::exchange(device.clips, false)) glDisable(GL_SCISSOR_TEST);
  SetViewport(whole);
}

const Target& BoundTarget() { return device.target; }

void BeginDrawing(bool needsDepths) {
  if (!std::exchange(device.isBound, true)) glBindFramebuffer(GL_FRAMEBUFFER, FramebufferFor(device.target));
  if (device.target.colour) device.target.colour->Written();
  if (!needsDepths || !device.target.depth || !device.target.depth->HasLostDepths()) return;
  // A clear obeys the scissor, but lost depths must be replaced everywhere, so the clip is lifted
  // and then put back. The flag goes too, so that `IsClipped` tells the truth meanwhile.
  const bool clips = std::exchange(device.clips, false);
  if (clips) glDisable(GL_SCISSOR_TEST);
  DrawNow::Clear(true, false, {});
  if (clips) glEnable(GL_SCISSOR_TEST);
  device.clips = clips;
}

void Discard(bool colour, bool depth) {
  if (device.isPart) return;  // the rest may be another camera's
  std::vector<GLenum> parts;
  if (colour && device.target.colour) parts.push_back(GL_COLOR_ATTACHMENT0);
  if (depth && device.target.depth) parts.push_back(GL_DEPTH_ATTACHMENT);
  if (parts.empty()) return;
  // Passes false, as it would be wasted work to restore depths that are about to be thrown away.
  BeginDrawing(false);
#ifndef NDEBUG  // so that tests see it when somebody reads it nevertheless
  DrawNow::Clear(depth, colour, {1, 0, 1, 1}, 0.5f);
#endif
  // Tells the driver that it needn't load or keep these pixels, which saves memory traffic on
  // chips that draw in tiles.
  glInvalidateFramebuffer(GL_FRAMEBUFFER, static_cast<GLsizei>(parts.size()), parts.data());
  if (depth && device.target.depth) device.target.depth->Lost();
}

const Rect& Viewport() { return device.viewport; }
void SetViewport(const Rect& pixels) {
  device.isPart = !IsWhole(pixels);
  // Turning comes first because it uses the target's height in the caller's pixels; scaling to
  // stored ones follows.
  const Rect part = device.viewport = InStorage(OnTarget(pixels));
  glViewport(Numbers::Truncate(part.x), Numbers::Truncate(part.y), Numbers::Truncate(part.width),
             Numbers::Truncate(part.height));
}
bool IsClipped() { return device.clips; }
void SetClip(const Rect& pixels) {
  // Chips clear a whole target at no cost, but a clipped one like a picture that is drawn over it.
  device.clips = !IsWhole(pixels);
  if (!device.clips) return glDisable(GL_SCISSOR_TEST);
  const Rect part = InStorage(OnTarget(pixels));
  glEnable(GL_SCISSOR_TEST);
  glScissor(static_cast<GLint>(part.x), static_cast<GLint>(part.y), static_cast<GLsizei>(part.width),
            static_cast<GLsizei>(part.height));
}
Rect OnTarget(const Rect& pixels) {
  if (!IsTopLeft() || !device.target.isScreen) return pixels;
  // On a screen 600 high, a part 100 high at y 0 moves to 600 - 0 - 100 = 500. Doing it twice
  // gives the first rectangle back.
  return {pixels.x, static_cast<float>(device.target.height) - pixels.y - pixels.height, pixels.width, pixels.height};
}

void Forget(const TextureStorage& storage) {
  std::erase_if(device.framebuffers, [&](const Framebuffer& known) {
    if (known.colour != &storage && known.depth != &storage) return false;
    glDeleteFramebuffers(1, &known.name);
    return true;
  });
  if (device.target.colour == &storage || device.target.depth == &storage) {
    // Keeps `isScreen`, so that the next `Bind` still notices a change of kind. Until then there
    // is nothing to draw into.
    device.target = {.isScreen = device.target.isScreen};
    device.isBound = false;
  }
}

void SetCameraTarget(CameraTarget target) { device.camera = std::move(target); }
const CameraTarget& CurrentCameraTarget() { return device.camera; }

// The width and height are those asked for, not the stored ones. The target borrows the storage,
// so the texture must outlive its use.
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

// Binds a framebuffer for a copy or a read. The scissor would cut a blit, so it is off until the
// destructor runs. The former framebuffer isn't restored there; `BeginDrawing` does that.
OtherFramebuffer::OtherFramebuffer(GLenum use, const Target& target, int32_t mip) {
  device.isBound = false;
  glBindFramebuffer(use, FramebufferFor(target, mip));
  if (device.clips) glDisable(GL_SCISSOR_TEST);
}
OtherFramebuffer::~OtherFramebuffer() {
  if (device.clips) glEnable(GL_SCISSOR_TEST);
}

void Copy(TextureStorage& from, TextureStorage& to, int32_t mip) {
  // The source must come first: making a new framebuffer binds it for drawing, which would push
  // out the goal if that were bound already.
  const OtherFramebuffer source(GL_READ_FRAMEBUFFER, Alone(from)), goal(GL_DRAW_FRAMEBUFFER, Alone(to), mip);
  // Nothing is scaled, so the smaller size counts. From 256 pixels into level 1 of a texture of
  // 256, a corner of 128 is copied. Equal rectangles also let a source with several samples be
  // resolved.
  const int32_t width = std::min(from.width, std::max(to.width >> mip, 1));
  const int32_t height = std::min(from.height, std::max(to.height >> mip, 1));
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height,
                    InfoOf(from.format).isDepth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT, GL_NEAREST);
  // A smaller level isn't marked, because `Readable` might then make the mipmaps anew and
  // overwrite what was just copied.
  if (mip == 0) to.Written(from.IsOfCamera());
}

namespace {
void ReadStored(TextureStorage& from, GLint x, GLint y, GLsizei width, GLsizei height, std::span<Color32> into) {
  // OpenGL can't read pixels from a texture with several samples, so the resolved one is read.
  const OtherFramebuffer source(GL_READ_FRAMEBUFFER, Alone(from.Readable()));
  if (InfoOf(from.format).isFloat) {
    std::vector<Color> colors(into.size());
    glReadPixels(x, y, width, height, GL_RGBA, GL_FLOAT, colors.data());
    std::ranges::transform(colors, into.begin(), &ToColor32);
  } else {
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, into.data());
  }
}
}  // namespace

void Read(TextureStorage& from, const Rect& part, std::span<Color32> into) {
  // A lost context would give black pixels without an error, so this throws before they are taken
  // for a picture.
  Context::CheckPictures();
  // Mesa's software driver doesn't wait by itself for a drawing into the texture when an earlier one, which isn't done
  // either, reads from it.
  glFinish();
  const auto x = static_cast<GLint>(part.x), y = static_cast<GLint>(part.y);
  const auto width = static_cast<GLsizei>(part.width), height = static_cast<GLsizei>(part.height);
  // `into` needs room for width times height pixels. When the texture is stored smaller, the whole
  // of it is read and stored pixels are repeated to fill the part.
  if (from.leftOut == 0) return ReadStored(from, x, y, width, height, into);
  std::vector<Color32> all(static_cast<size_t>(from.width) * static_cast<size_t>(from.height));
  ReadStored(from, 0, 0, from.width, from.height, all);
  for (GLint row = 0; row < height; ++row) {
    for (GLint column = 0; column < width; ++column) {
      // The limit matters for odd sizes. A width of 5001 with `leftOut` 1 is stored as 2500, and
      // column 5000 would fall on 2500, one past the last.
      const GLint storedX = std::min((x + column) >> from.leftOut, from.width - 1);
      const GLint storedY = std::min((y + row) >> from.leftOut, from.height - 1);
      into[static_cast<size_t>(row) * static_cast<size_t>(width) + static_cast<size_t>(column)] =
          all[static_cast<size_t>(storedY) * static_cast<size_t>(from.width) + static_cast<size_t>(storedX)];
    }
  }
}

PropertyBlock& Globals() {
  // Is not destroyed at exit, so destructors that run then can still use it.
  static PropertyBlock& globals = *new PropertyBlock();
  return globals;
}

bool IsTracing() {
  // Read once, so a later change has no effect. The variable just has to exist; even an empty one
  // turns the trace on.
  static const bool isTracing = std::getenv("NIMBRA_DRAW_TRACE") != nullptr;
  return isTracing;
}
void Trace(std::string_view line) {
  if (IsTracing()) Console::Info(fmt::format("draw: {}", line));
}

}  // namespace Engine::Gpu
