/*
 * Holds a picture's pixels in main memory and copies them to the graphics device in strips. Code
 * that changes pixels marks the rows, Apply permits sending, and SendStrip then works through the
 * picture and its mipmaps, remembering its place between calls. Storage repeats SendStrip until
 * nothing is left, so the picture is complete when it is drawn. Afterwards the pixels here may be
 * dropped, and Pixels reads them back. Rows lie lowest first, so pictures are turned over on the
 * way from and to files.
 */
#include "engine/gpu/texture.h"

#include <algorithm>
#include <utility>

#include "engine/gpu/changes.h"
#include "engine/gpu/device.h"
#include "engine/gpu/drawing.h"
#include "engine/gpu/gpu_info.h"
#include "engine/pictures/picture.h"

namespace Engine {
namespace {

// Counts the picture itself as a level: 8 by 2 has the longer sides 8, 4, 2 and 1, which makes 4.
int32_t MipsOf(int32_t width, int32_t height) {
  int32_t mips = 1;
  for (int32_t side = std::max(width, height); side > 1; side /= 2) ++mips;
  return mips;
}

void CheckSize(int32_t width, int32_t height) {
  // Multiplied in 64 bits, because the product of two large sides would overflow 32.
  if (int64_t{width} * height > Texture::kMostPixels) throw ArgumentOutOfRangeException("width");
}

/// Makes these rows of the picture in half its size. Pixels count as much as they can be seen, so what is invisible darkens
/// no edge.
void Halve(const std::vector<Color32>& pixels, size_t width, size_t height, std::vector<Color32>& half, size_t first,
           size_t last) {
  const size_t halfWidth = std::max(width / 2, size_t{1});
  // A side of 1 has no neighbour, so the offset 0 counts the same pixel twice instead of reading
  // past the end.
  const size_t right = width > 1 ? 1 : 0, above = height > 1 ? width : 0;
  for (size_t y = first; y <= last; ++y) {
    for (size_t x = 0; x < halfWidth; ++x) {
      const Color32* from = &pixels[y * 2 * width + x * 2];
      uint32_t red = 0, green = 0, blue = 0, sum = 0;
      const uint32_t alpha = from[0].a + from[right].a + from[above].a + from[above + right].a;
      for (const size_t at : {size_t{0}, right, above, above + right}) {
        const Color32& pixel = from[at];
        // One opaque red pixel beside three invisible ones gives full red with alpha 64, not a
        // dark red. When all four are invisible each counts 1, which also keeps the sum from being
        // 0.
        const uint32_t weight = alpha == 0 ? 1 : pixel.a;
        red += pixel.r * weight;
        green += pixel.g * weight;
        blue += pixel.b * weight;
        sum += weight;
      }
      auto part = [](uint32_t value, uint32_t by) { return static_cast<uint8_t>((value + by / 2) / by); };
      half[y * halfWidth + x] = {part(red, sum), part(green, sum), part(blue, sum), part(alpha, 4)};
    }
  }
}

// A strip is 262144 pixels, which is 128 rows of a picture 2048 wide.
constexpr int32_t kPixelsOfStrip = 1 << 18;

}  // namespace

Texture::Texture(int32_t width, int32_t height, PixelFormat format, bool hasMipmaps)
    : Texture(WithoutPixels(), width, height, format) {
  _hasMipmaps = hasMipmaps;
  _readable = true;
  _pixels.resize(static_cast<size_t>(_width) * static_cast<size_t>(_height));
  CountMemory();
}

Texture::Texture(WithoutPixels, int32_t width, int32_t height, PixelFormat format)
    : _width(std::max(width, 1)), _height(std::max(height, 1)), _format(format), _readable(false) {
  Gpu::CheckMember(format, PixelFormat::Depth32Float, "format");
  CheckSize(_width, _height);
}

// Defined here because the header only declares TextureStorage, and the unique_ptr needs the whole
// type to delete it.
Texture::~Texture() = default;

void Texture::End(bool now) {
  Object::End(now);
  _readable = false;
  _pixels = std::vector<Color32>();  // `{}` would keep the memory
  _mipmaps.clear();
  _storage = nullptr;
  CountMemory();
}

// Counts capacity rather than size, as that is what the vectors really occupy. It must be called
// after each change to them.
void Texture::CountMemory() const {
  size_t pixels = _pixels.capacity();
  for (const auto& mipmap : _mipmaps) pixels += mipmap.capacity();
  _memory.Set(pixels * sizeof(Color32));
}

// Leaves the pixels alone, so the caller must replace them to fit the new size. Without a storage,
// the next sending makes one of that size.
void Texture::Resize(int32_t width, int32_t height) {
  _width = std::max(width, 1);
  _height = std::max(height, 1);
  CheckSize(_width, _height);
  _storage = nullptr;
  _mipmaps.clear();
  MarkRows(0, _height - 1);
}

namespace {
/// A game may destroy the one that all share.
void Renew(std::shared_ptr<Texture>& shared, const Color& color) {
  if (shared && !shared->IsDestroyed()) return;
  constexpr int32_t kSide = 4;
  shared = std::make_shared<Texture>(kSide, kSide);
  shared->SetPixels(0, 0, kSide, kSide, Array<Color>(std::vector<Color>(kSide * kSide, color)));
}
}  // namespace

std::shared_ptr<Texture> Texture::White() {
  static auto& white = *new std::shared_ptr<Texture>();
  Renew(white, Color::White());
  return white;
}
std::shared_ptr<Texture> Texture::Black() {
  static auto& black = *new std::shared_ptr<Texture>();
  Renew(black, Color::Black());
  return black;
}

// Only notes the wish. ApplySampler passes it to the device when Storage is called.
void Texture::SetFilter(FilterMode filter) {
  Gpu::CheckMember(filter, FilterMode::Trilinear, "filter");
  _filter = filter;
  _samplerChanged = true;
  Gpu::MarkChanged();
}
void Texture::SetWrap(WrapMode wrap) {
  Gpu::CheckMember(wrap, WrapMode::Mirror, "wrap");
  _wrap = wrap;
  _samplerChanged = true;
  Gpu::MarkChanged();
}

void Texture::CheckReadable() const {
  if (!_readable) throw InvalidOperationException("The texture isn't readable.");
}

const std::vector<Color32>& Texture::Pixels() const {
  CheckReadable();
  // From now on SendStrip leaves the pixels in main memory, so repeated access needn't read them
  // back again.
  _keepsPixels = true;
  // Empty means that only the device has them. SendStrip drops them only after a storage exists,
  // so there is one to read from.
  if (_pixels.empty()) {
    std::vector<Color32> pixels(static_cast<size_t>(_width) * static_cast<size_t>(_height));
    Gpu::Read(*_storage, {0, 0, static_cast<float>(_width), static_cast<float>(_height)}, pixels);
    _pixels = std::move(pixels);
    CountMemory();
  }
  return _pixels;
}

// Moves places outside to the nearest pixel. Writers must therefore check their range first, or
// they would paint on the edge.
size_t Texture::IndexOf(int32_t x, int32_t y) const {
  x = std::clamp(x, 0, _width - 1);
  y = std::clamp(y, 0, _height - 1);
  return static_cast<size_t>(y) * static_cast<size_t>(_width) + static_cast<size_t>(x);
}

Color Texture::GetPixel(int32_t x, int32_t y) const { return ToColor(Pixels()[IndexOf(x, y)]); }
void Texture::SetPixel(int32_t x, int32_t y, const Color& color) {
  // Throws if the texture isn't readable, and fetches the pixels if they are away, before one of
  // them is written.
  Pixels();
  if (x < 0 || y < 0 || x >= _width || y >= _height) return;
  _pixels[IndexOf(x, y)] = ToColor32(color);
  MarkRows(y, y);
}
void Texture::MarkRows(int32_t first, int32_t last) {
  Gpu::MarkChanged();
  // Joins the spans: row 10 and then row 40 give 10 to 40. The fields not named here return to
  // their defaults, so sending starts again at level 0 and the mipmaps count as outdated.
  _changes = {.first = std::min(_changes.first, first), .last = std::max(_changes.last, last)};
}

void Texture::CheckBlock(int32_t x, int32_t y, int32_t width, int32_t height) const {
  Pixels();
  // Subtracts instead of adding x and width, since that sum could overflow. Blocks without any
  // pixels pass.
  if (x < 0 || y < 0 || width < 0 || height < 0 || width > _width - x || height > _height - y) {
    throw ArgumentOutOfRangeException("width");
  }
}

Array<Color> Texture::GetPixels(int32_t x, int32_t y, int32_t width, int32_t height) const {
  CheckBlock(x, y, width, height);
  Array<Color> colors(static_cast<size_t>(width) * static_cast<size_t>(height));
  Color* next = colors.Data();
  for (int32_t row = y; row < y + height; ++row) {
    for (int32_t column = x; column < x + width; ++column) *next++ = ToColor(_pixels[IndexOf(column, row)]);
  }
  return colors;
}

void Texture::SetPixels(int32_t x, int32_t y, int32_t width, int32_t height, const Array<Color>& colors) {
  CheckBlock(x, y, width, height);
  if (colors.Length() != static_cast<size_t>(width) * static_cast<size_t>(height))
    throw ArgumentException("There must be one colour for each pixel.", "colors");
  MarkRows(y, y + height - 1);
  const Color* next = colors.Data();
  for (int32_t row = y; row < y + height; ++row) {
    for (int32_t column = x; column < x + width; ++column) _pixels[IndexOf(column, row)] = ToColor32(*next++);
  }
}

Bytes Texture::RawData() const {
  const std::vector<Color32>& pixels = Pixels();
  const int32_t parts = std::min(Gpu::InfoOf(_format).size, 4);
  Bytes raw(pixels.size() * static_cast<size_t>(parts));
  uint8_t* next = raw.Data();
  for (int32_t y = 0; y < _height; ++y) {
    for (int32_t x = 0; x < _width; ++x) {
      next = std::copy_n(&pixels[IndexOf(x, y)].r, parts, next);
    }
  }
  return raw;
}

// Without release this only sets a flag, and the copying happens later. With it, both flags must
// be cleared before Storage runs, so that SendStrip drops the pixels once they are sent.
void Texture::Apply(bool release) {
  CheckReadable();
  _isApplied = true;
  Gpu::MarkChanged();
  if (!release) return;
  _readable = _keepsPixels = false;
  Storage();
}

void Texture::Send(const uint8_t* rows, int32_t bytesPerRow) {
  // Pixels kept here would no longer match what is drawn, so the texture gives them up and stops
  // being readable.
  if (_readable) Apply(true);
  Storage().Write(rows, bytesPerRow);
  Gpu::MarkChanged();
}

bool Texture::LoadImage(const Bytes& file, bool release, int32_t mostPixels) {
  if (dynamic_cast<const RenderTexture*>(this)) {
    throw InvalidOperationException(
        "Files are loaded into a Texture, and Graphics.Blit draws that into a RenderTexture.");
  }
  Picture picture;
  // Decoded into a picture of its own, so that a failure leaves the texture as it was.
  if (!picture.Decode(file.Span(), mostPixels)) return false;
  picture.TurnOver();
  // Comes before the pixels are set: it also empties the mipmaps and marks all rows, so
  // MakeMipmaps below builds every level in full.
  Resize(picture.width, picture.height);
  _pixels = std::move(picture.pixels);
  _isApplied = true;
  _readable = !release;
  _keepsPixels = _readable && _format != PixelFormat::RGBA8;  // the device has less of the others
  if (_hasMipmaps) MakeMipmaps();                             // now, since files are mostly read in the background
  CountMemory();
  return true;
}

/// Brings the mipmaps up to date with the changed rows.
void Texture::MakeMipmaps() {
  auto width = static_cast<size_t>(_width), height = static_cast<size_t>(_height);
  const bool areThere = !_mipmaps.empty();
  size_t first = areThere ? static_cast<size_t>(_changes.first) : 0;
  size_t last = areThere ? static_cast<size_t>(_changes.last) : height;
  // Sized before the loop, because larger points at elements of this vector.
  _mipmaps.resize(static_cast<size_t>(MipsOf(_width, _height) - 1));
  const std::vector<Color32>* larger = &_pixels;
  for (std::vector<Color32>& mipmap : _mipmaps) {
    const size_t halfWidth = std::max(width / 2, size_t{1}), halfHeight = std::max(height / 2, size_t{1});
    // The span halves with each level: rows 10 to 13 become 5 to 6, then 2 to 3. With an odd
    // height the last row has no half of its own and is limited to the topmost one, as row 4 of 5
    // becomes 1.
    first = std::min(first / 2, halfHeight - 1);
    last = std::min(last / 2, halfHeight - 1);
    mipmap.resize(halfWidth * halfHeight);
    Halve(*larger, width, height, mipmap, first, last);
    larger = &mipmap;
    width = halfWidth;
    height = halfHeight;
  }
  _changes.areInMipmaps = true;
}

std::shared_ptr<Texture> Texture::Decode(const Bytes& file, bool release, int32_t mostPixels, bool hasMipmaps) {
  // The size is only a start, since LoadImage replaces it.
  auto texture = std::make_shared<Texture>(1, 1, PixelFormat::RGBA8, hasMipmaps);
  return texture->LoadImage(file, release, mostPixels) ? texture : nullptr;
}

namespace {
// Turns over a copy, so the texture keeps its order. Pixels throws if the texture isn't readable.
Picture PictureOf(const Texture& texture) {
  Picture picture{texture.Width(), texture.Height(), texture.Pixels()};
  picture.TurnOver();
  return picture;
}
}  // namespace

Bytes Texture::ToPng() const { return PictureOf(*this).ToPng(); }
Bytes Texture::ToJpeg(int32_t quality) const { return PictureOf(*this).ToJpeg(quality); }

void Texture::ReadTarget(const Rect& source, int32_t x, int32_t y) {
  const auto width = static_cast<int32_t>(source.width), height = static_cast<int32_t>(source.height);
  CheckBlock(x, y, width, height);
  // With no colour target bound, the screen is read.
  if (!Gpu::BoundTarget().colour) Gpu::Bind(Gpu::TargetOf(*RenderTexture::Screen()));
  std::vector<Color32> rows(static_cast<size_t>(width) * static_cast<size_t>(height));
  Gpu::Read(*Gpu::BoundTarget().colour, Gpu::OnTarget(source), rows);
  // Here the rows arrive highest first and are stored in reverse: of 3 rows, row 0 goes to y + 2.
  const bool isTopFirst = Gpu::IsTopLeft() && Gpu::BoundTarget().isScreen;
  for (int32_t row = 0; row < height; ++row) {
    std::copy_n(&rows[static_cast<size_t>(row) * static_cast<size_t>(width)], width,
                &_pixels[IndexOf(x, isTopFirst ? y + height - 1 - row : y + row)]);
  }
  MarkRows(y, y + height - 1);
  _isApplied = true;
}

// Each call writes at most one strip and returns true while another is due. A level is finished
// before the next begins.
bool Texture::SendStrip() {
  if (!_isApplied || _pixels.empty() || !Gpu::IsStarted()) return false;
  MakeStorage();
  // These names refer to the fields themselves, so MakeMipmaps changes areInMipmaps here, too.
  auto& [firstChanged, lastChanged, level, sent, areInMipmaps] = _changes;
  if (firstChanged <= lastChanged) {
    // The device can't hold the largest levels, so sending begins with the first one it has. If
    // leftOut is 1, level 1 comes from the first mipmap and is written as the device's level 0.
    if (level < _storage->leftOut) {
      if (!areInMipmaps) MakeMipmaps();
      level = _storage->leftOut;
    }
    const auto& pixels = level == 0 ? _pixels : _mipmaps[static_cast<size_t>(level - 1)];
    const int32_t width = std::max(_width >> level, 1), height = std::max(_height >> level, 1);
    // Finds the changed rows at this level and skips those already sent. Rows 10 to 13 are 5 to 6
    // at level 1, and after one sent row it goes on at 6.
    const int32_t first = std::min(firstChanged >> level, height - 1) + sent;
    const int32_t left = std::min(lastChanged >> level, height - 1) - first + 1;
    // Sends at least one row, even if that is wider than a strip.
    const int32_t rows = std::clamp(kPixelsOfStrip / width, 1, left);
    const auto length = static_cast<size_t>(width);
    _storage->Write(level - _storage->leftOut, first, rows,
                    std::span(pixels).subspan(static_cast<size_t>(first) * length, static_cast<size_t>(rows) * length));
    sent += rows;
    if (rows < left) return true;
    if (_hasMipmaps && !areInMipmaps) MakeMipmaps();
    if (_hasMipmaps && std::cmp_less(level, _mipmaps.size())) {
      ++level;
      sent = 0;
      return true;
    }
  }
  // Who paints on a part of a picture will go on with it.
  const bool isPainted = _keepsPixels && (firstChanged > 0 || lastChanged < _height - 1);
  if (!isPainted) _mipmaps.clear();
  if (!_keepsPixels) _pixels = std::vector<Color32>();
  // Must follow the test for painting, which reads these fields. The defaults have first above
  // last, which means that nothing has changed.
  _changes = {};
  _isApplied = false;
  CountMemory();
  return false;
}

void Texture::MakeStorage() {
  if (_storage) return;
  _storage = std::make_unique<Gpu::TextureStorage>();
  _storage->Create(_format, _width, _height, _hasMipmaps ? MipsOf(_width, _height) : 1);
  // Reading back would give only the smaller version, so a readable texture keeps its own pixels.
  if (_storage->leftOut > 0) _keepsPixels = _readable;  // the device has less of them
  _samplerChanged = true;
}

// Changes without Apply stay unsent once an earlier sending has finished, and the old picture is
// drawn.
Gpu::TextureStorage& Texture::Storage() {
  MakeStorage();
  while (SendStrip()) continue;
  ApplySampler(*_storage);
  return *_storage;
}

void Texture::ApplySampler(Gpu::TextureStorage& storage) {
  // The flag is cleared even when the storage is of another kind and nothing is set.
  if (!std::exchange(_samplerChanged, false) || storage.target != GL_TEXTURE_2D) return;
  // In the order of WrapMode, whose value is the index.
  static constexpr GLint kWraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
  const GLint wrap = kWraps[static_cast<size_t>(_wrap)];
  storage.Choose();
  glTexParameteri(storage.target, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(storage.target, GL_TEXTURE_WRAP_T, wrap);
  // Where the device can't mix the pixels of a format, the chosen filter gives way to Point.
  // Storages that compare are exempt.
  const bool canBeMixed = storage.compares || GpuInfo::Get().Of(storage.format).canBeMixed;
  storage.SetFilter(canBeMixed ? _filter : FilterMode::Point);
}

}  // namespace Engine
