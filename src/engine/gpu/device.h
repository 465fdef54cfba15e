#pragma once

#include <epoxy/gl.h>

#include "engine/core/held_memory.h"
#include "engine/gpu/property_block.h"
#include "engine/gpu/render_texture.h"

/// What the sources of this room share: the context, and what is bound. Nothing outside calls GL.
///
/// The context needs no window, and no graphics card either: without one, or where its driver offers too little, the
/// software renderer draws. It comes up at the
/// first use. Everything here is for the main thread.
namespace Engine::Gpu {

/// Brings the context up; every function that calls GL does this first. `InvalidOperationException` where there is none.
void Start();
void StartEarly();  ///< Begins that on another thread; `Start` waits for it.
Text Problem();     ///< Why there is no context; none while that isn't known, and when there is one.
/// Makes the engine's context the thread's current one again, after a library has drawn with its own.
void Resume();
bool IsStarted();  ///< Objects that are freed before anything was drawn have nothing to free.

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
  GLenum layout;  ///< The layout of the pixels that are sent and read.
  GLenum part;
  int32_t size;  ///< How many bytes a pixel takes.
  bool isDepth;
};
const FormatInfo& InfoOf(PixelFormat format);

/// Where a texture's pixels lie for the device.
class TextureStorage {
 public:
  TextureStorage() = default;
  TextureStorage(const TextureStorage&) = delete;
  ~TextureStorage() { Free(); }

  void Create(PixelFormat format, int32_t width, int32_t height, int32_t mips, int32_t samples);
  void Free();

  GLuint name = 0;
  GLenum target = GL_TEXTURE_2D;
  // Only render textures have these two: their depth buffer, and for a multisampled texture the copy with one sample
  // for each pixel, which shaders read.
  std::unique_ptr<TextureStorage> depth;
  std::unique_ptr<TextureStorage> resolved;
  bool makesMipmaps = false;
  bool isStale = false;  ///< `resolved` and the mipmaps are older than what was drawn.

 private:
  HeldMemory _memory;
};

/// Reads the pixels of a texture with 8 bits for each of its four colours, beginning with the lowest row.
void ReadPixels(TextureStorage& texture, int32_t width, int32_t height, Color32* pixels);

/// What drawing goes into: a colour and a depth texture, either of which may be missing.
struct Target {
  TextureStorage* colour = nullptr;
  TextureStorage* depth = nullptr;
  int32_t width = 1;
  int32_t height = 1;
  bool isScreen = false;
};
void Bind(const Target& target);  ///< With a viewport of all of it.
const Target& BoundTarget();
void SetViewport(const Rect& pixels);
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
/// The storage to read a texture from, brought up to date. For a multisampled texture that is the copy with one sample
/// for each pixel.
TextureStorage& Readable(Texture& texture);

/// Values for all shaders, below the materials' own.
PropertyBlock& Globals();

/// With NIMBRA_DRAW_TRACE set, every operation is a console line.
bool IsTracing();
void Trace(std::string_view line);

}  // namespace Engine::Gpu
