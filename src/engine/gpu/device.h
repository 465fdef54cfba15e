#pragma once

#include <epoxy/gl.h>

#include "engine/core/held_memory.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/render_texture.h"

/// What the sources of this room share: the context, and what is bound. Nothing outside calls GL.
///
/// The context comes up at the first use. Everything here is for the main thread.
///
/// A device speaks desktop OpenGL 4.5, or OpenGL ES 3.1 and later as tablets do. The calls here are those that both have,
/// so textures and buffers are bound before they are changed. `GpuInfo` tells where the two differ.
namespace Engine::Gpu {

/// Brings the context up; every function that calls GL does this first. `InvalidOperationException` where there is none.
void Start();
/// Makes the engine's context the thread's current one again, after a library has drawn with its own.
void Resume();

/// The device draws as some others do: depth is reversed, and the screen begins with its top row. Chosen by the environment
/// variable NIMBRA_GPU=d3d-class before the first use.
bool IsTopLeft();

/// Refuses what is no member of an enumeration: C# can cast any number to one.
template <class Enum>
void CheckMember(Enum value, Enum last, const char* parameter) {
  if (static_cast<uint32_t>(value) > static_cast<uint32_t>(last)) throw ArgumentOutOfRangeException(parameter);
}

struct FormatInfo {
  GLenum internal;
  GLenum layout;  ///< The layout of the pixels that are sent.
  GLenum part;
  int32_t parts;  ///< How many values a pixel has.
  int32_t size;   ///< How many bytes a pixel takes.
  bool isDepth;
  bool isFloat;
};
const FormatInfo& InfoOf(PixelFormat format);

/// Where a texture's pixels lie for the device. What is wider or higher than the device's textures can be lies there in a
/// smaller version, of which only `leftOut` tells: places in a target are still counted in the pixels of the whole.
class TextureStorage {
 public:
  TextureStorage() = default;
  TextureStorage(const TextureStorage&) = delete;
  ~TextureStorage() { Free(); }

  /// With `samples`, even with one, shaders have to read single samples. Without, it is an ordinary texture.
  void Create(PixelFormat format, int32_t width, int32_t height, int32_t mips, int32_t samples = 0);
  void Free();
  /// Makes it the texture that the next calls change. No shader reads from the place where it is bound for that.
  void Choose() const;
  /// Replaces some rows of a level that is there, counted from the lowest, by colours in the texture's own format.
  void Write(int32_t mip, int32_t firstRow, int32_t rows, std::span<const Color32> colors) const;
  /// Replaces all rows by pixels that have that format. Nobody waits while the device still draws with the last ones.
  void Write(const uint8_t* rows, int32_t bytesPerRow) const;
  bool HasMipmaps() const { return _mips > 1; }
  // The texture must be bound for these two.
  void SetFilter(FilterMode filter);
  void ShowMipmaps(bool shown);  ///< Lets shaders read the mipmaps, or only the picture itself, which costs much less.

  // Whoever changes the pixels on the device calls one of these three, and the storage knows what follows from that.
  void Written(bool byCamera = false);  ///< Something was drawn, copied or computed into it.
  /// All of its depths, or those in a part of it, have this value now. 1 is the farthest.
  void DepthsCleared(float value, bool isPart);
  /// Nobody needs what it and its depth buffer have. Lost depths count as the farthest.
  void Lost();

  /// The storage to read the pixels from, brought up to date. For a multisampled texture that is the copy with one sample
  /// for each pixel.
  TextureStorage& Readable();
  /// Whether a camera has drawn into it, so that its colours are multiplied by their alpha.
  bool IsOfCamera() const { return _isOfCamera; }
  /// Whether all depths are the farthest. Those that were lost have to be cleared before somebody needs them.
  bool HidesNothing() const { return _depths != Depths::Various; }
  bool HasLostDepths() const { return _depths == Depths::Lost; }

  GLuint name = 0;
  GLenum target = GL_TEXTURE_2D;
  PixelFormat format = PixelFormat::RGBA8;
  int32_t width = 0;
  int32_t height = 0;
  int32_t leftOut = 0;  ///< So many times its sides were halved.
  // Only render textures have these two: their depth buffer, and for a multisampled texture the copy with one sample
  // for each pixel, which shaders read.
  std::unique_ptr<TextureStorage> depth;
  std::unique_ptr<TextureStorage> resolved;
  bool makesMipmaps = false;
  bool compares = false;  ///< Shaders get the result of comparing a depth with it.

 private:
  enum class Depths { Lost, Farthest, Various };
  Depths _depths = Depths::Lost;
  bool _isOfCamera = false;
  bool _isStale = false;  // `resolved` and the mipmaps are older than the pixels
  HeldMemory _memory;
  int32_t _mips = 1;
  FilterMode _filter = FilterMode::Bilinear;
  bool _showsMipmaps = true;
};

/// A buffer that nobody changes.
GLuint MakeBuffer(std::span<const std::byte> content);

/// What drawing goes into: a colour and a depth texture, either of which may be missing.
struct Target {
  TextureStorage* colour = nullptr;
  TextureStorage* depth = nullptr;
  int32_t width = 1;
  int32_t height = 1;
  bool isScreen = false;
};
/// Begins with a viewport of all of it. The device hears of a target only when something is drawn into it, because chips
/// load each target when it is bound, and store it afterwards.
void Bind(const Target& target);
const Target& BoundTarget();
/// Gets the bound target ready. Whatever draws or clears does this right before, and says whether it needs the depths that
/// are there.
void BeginDrawing(bool needsDepths);
/// Says that nobody reads again what the bound target has, so that the device needn't keep it.
void Discard(bool colour, bool depth);
void SetViewport(const Rect& pixels);
const Rect& Viewport();  ///< In the pixels that the bound target really has.
/// Leaves the rest of the target alone, also when it is cleared, until the next one is bound.
void SetClip(const Rect& pixels);
bool IsClipped();
Rect OnTarget(const Rect& pixels);           ///< The same part, counted in the rows that the bound target has.
void Forget(const TextureStorage& storage);  ///< Before its texture is deleted.

/// The camera that is being drawn, for `TargetName::Camera`.
struct CameraTarget {
  std::shared_ptr<RenderTexture> texture;  ///< None is the screen.
  Rect pixels;
};
void SetCameraTarget(CameraTarget target);
const CameraTarget& CurrentCameraTarget();

Target TargetOf(RenderTexture& texture);

/// Binds another framebuffer while it lives. Whatever is drawn meanwhile isn't clipped, and the next drawing goes into the
/// bound target again.
class OtherFramebuffer {
 public:
  /// `use` is what it is bound for: GL_READ_FRAMEBUFFER or GL_DRAW_FRAMEBUFFER. A target with nothing is the window.
  OtherFramebuffer(GLenum use, const Target& target, int32_t mip = 0);
  OtherFramebuffer(const OtherFramebuffer&) = delete;
  ~OtherFramebuffer();
};

/// Copies all pixels into a level of another texture, which has the same format and size.
void Copy(TextureStorage& from, TextureStorage& to, int32_t mip = 0);
/// Reads a part, the lowest row first. It waits until the device has drawn everything. `InvalidOperationException` where the
/// context is lost, so that nobody saves an empty picture over a child's.
void Read(TextureStorage& from, const Rect& part, std::span<Color32> into);

/// Values for all shaders, below the materials' own.
PropertyBlock& Globals();

/// With NIMBRA_DRAW_TRACE set, every operation is a console line.
bool IsTracing();
void Trace(std::string_view line);

}  // namespace Engine::Gpu
