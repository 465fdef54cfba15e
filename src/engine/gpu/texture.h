#pragma once

#include <limits>
#include <span>

#include "engine/core/array.h"
#include "engine/core/held_memory.h"
#include "engine/core/ref.h"
#include "engine/math/color.h"
#include "engine/math/shapes.h"

namespace Engine {

namespace Gpu {
class TextureStorage;
}

/// What one pixel holds. Depth formats are for render textures.
enum class PixelFormat {
  RGBA8,
  RGB8,
  R8,
  RG8,
  RGBA8Srgb,
  RGBA4,
  RG16Float,
  RGBA16Float,
  R32Float,
  RGBA32Float,
  Depth16,
  /// Also used when 24 bits are asked for, because only float depth stays exact when a shader copies it.
  Depth32Float,
};
enum class FilterMode { Point, Bilinear, Trilinear };
enum class WrapMode { Repeat, Clamp, Mirror };

/// A picture for drawing whose pixels code can read and change.
///
///     auto texture = std::make_shared<Texture>(64, 64);
///     texture->SetPixel(0, 0, Color{1, 0, 0, 1});
///     texture->Apply();                                  // from now on it is drawn like that
///
/// Pixels are counted from the lower left corner. A texture that nobody holds any more is freed; a destroyed one is drawn
/// white.
///
/// Where the picture is wider or higher than the device's textures can be, a smaller version of it is drawn. Its size, and
/// the pixels that code can read, stay the same.
///
/// The pixels of a picture file leave the main memory once the graphics device has them. They are read back from there
/// when code asks for them, and stay from then on.
class Texture : public Object {
  REFLECT()
 public:
  static constexpr int32_t kMostPixels = 1 << 26;  ///< The most pixels that a texture can have: 8192 by 8192.

  /// Makes a transparent texture. Sizes below 1 count as 1.
  Texture(int32_t width, int32_t height, PixelFormat format = PixelFormat::RGBA8, bool hasMipmaps = false);
  ~Texture() override;

  /// A white texture of 4 by 4 pixels, for things that have no texture of their own.
  static std::shared_ptr<Texture> White();
  static std::shared_ptr<Texture> Black();

  PROPERTY int32_t Width() const { return _width; }
  PROPERTY int32_t Height() const { return _height; }
  PROPERTY PixelFormat Format() const { return _format; }
  PROPERTY FilterMode Filter() const { return _filter; }
  void SetFilter(FilterMode filter);
  PROPERTY WrapMode Wrap() const { return _wrap; }
  void SetWrap(WrapMode wrap);

  /// Whether code can read and change the pixels. If not, the functions below throw `InvalidOperationException`.
  PROPERTY bool IsReadable() const { return _readable; }
  /// The colour of a pixel. For a place outside the texture it is that of the nearest pixel.
  Color GetPixel(int32_t x, int32_t y) const;
  void SetPixel(int32_t x, int32_t y, const Color& color);
  Array<Color> GetPixels(int32_t x, int32_t y, int32_t width, int32_t height) const;
  void SetPixels(int32_t x, int32_t y, int32_t width, int32_t height, const Array<Color>& colors);
  HIDDEN const std::vector<Color32>& Pixels() const;  ///< All pixels, beginning with the lowest row.
  Bytes RawData() const;  ///< The pixels in the texture's own format, beginning with the lowest row.
  /// Copies changed pixels into the graphics device's memory, so that they are drawn. With `release` the main memory is
  /// freed, so code can't read the pixels any more.
  void Apply(bool release = false);
  /// Copies the next strip of a changed picture into the graphics device's memory, which takes well under a millisecond.
  /// Returns false when there is nothing more to copy, and before anything was drawn. Whoever loads large pictures while
  /// frames run calls this, because drawing one copies all that is left of it at once.
  HIDDEN bool SendStrip();
  /// Replaces all pixels in the graphics device's memory by rows in the texture's own format, beginning with the lowest.
  /// For pictures that come in quick succession: no copy is kept that code could read.
  HIDDEN void Send(const uint8_t* rows, int32_t bytesPerRow);

  /// Takes size and pixels from a PNG or JPEG file. Returns false, and changes nothing, when the file is damaged or of
  /// another kind.
  bool LoadImage(const Bytes& file, bool release = false) { return LoadImage(file, release, kMostPixels); }
  HIDDEN bool LoadImage(const Bytes& file, bool release, int32_t mostPixels);  ///< A larger picture gets smaller.
  /// Makes a texture of a picture file; none when the file can't be read.
  HIDDEN static std::shared_ptr<Texture> Decode(const Bytes& file, bool release = false,
                                                int32_t mostPixels = kMostPixels, bool hasMipmaps = true);
  Bytes ToPng() const;
  Bytes ToJpeg(int32_t quality = 80) const;

  /// Copies a part of the active render target, placed so that its lower left corner lies at `x`, `y` here.
  void ReadTarget(const Rect& source, int32_t x, int32_t y);

  /// Where the pixels lie for drawing; made, and brought up to date, by this call.
  HIDDEN virtual Gpu::TextureStorage& Storage();

 protected:
  struct WithoutPixels {};
  HIDDEN Texture(WithoutPixels, int32_t width, int32_t height, PixelFormat format);
  HIDDEN void End(bool now) override;
  HIDDEN void Resize(int32_t width, int32_t height);
  HIDDEN void ApplySampler(Gpu::TextureStorage& storage);
  HIDDEN bool _hasMipmaps = false;

 private:
  size_t IndexOf(int32_t x, int32_t y) const;
  void MarkRows(int32_t first, int32_t last);
  void CheckReadable() const;
  void CheckBlock(int32_t x, int32_t y, int32_t width, int32_t height) const;
  void MakeMipmaps();
  void MakeStorage();  // unless it is there
  void CountMemory() const;

  int32_t _width;
  int32_t _height;
  PixelFormat _format;
  FilterMode _filter = FilterMode::Bilinear;
  WrapMode _wrap = WrapMode::Clamp;
  bool _readable = true;
  mutable bool _keepsPixels = true;  // once the device has them
  bool _isApplied = true;            // changes may be sent
  // The rows that have changed, and how far they were sent: so many of this level. Level 0 is the picture itself, and its
  // mipmaps follow it.
  struct Changes {
    int32_t first = std::numeric_limits<int32_t>::max(), last = -1;
    int32_t level = 0, sent = 0;
    bool areInMipmaps = false;
  };
  Changes _changes{.first = 0, .last = std::numeric_limits<int32_t>::max()};
  bool _samplerChanged = true;
  mutable std::vector<Color32> _pixels;        // beginning with the lowest row; empty while only the device has them
  std::vector<std::vector<Color32>> _mipmaps;  // kept while code changes parts of the picture
  std::unique_ptr<Gpu::TextureStorage> _storage;
  mutable HeldMemory _memory;  // of the pixels here; the storage counts its own
};

}  // namespace Engine
