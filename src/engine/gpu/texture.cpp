#include "engine/gpu/texture.h"

#include <algorithm>
#include <utility>

#include "engine/gpu/device.h"
#include "engine/pictures/picture.h"

namespace Engine {
namespace {

int32_t MipsOf(int32_t width, int32_t height) {
  int32_t mips = 1;
  for (int32_t side = std::max(width, height); side > 1; side /= 2) ++mips;
  return mips;
}

void CheckSize(int32_t width, int32_t height) {
  if (int64_t{width} * height > Texture::kMostPixels) throw ArgumentOutOfRangeException("width");
}

}  // namespace

Texture::Texture(int32_t width, int32_t height, PixelFormat format, bool hasMipmaps)
    : Texture(WithoutPixels(), width, height, format) {
  _hasMipmaps = hasMipmaps;
  _readable = true;
  _pixels.resize(static_cast<size_t>(_width) * static_cast<size_t>(_height));
}

Texture::Texture(WithoutPixels, int32_t width, int32_t height, PixelFormat format)
    : _width(std::max(width, 1)), _height(std::max(height, 1)), _format(format), _readable(false) {
  CheckSize(_width, _height);
}

Texture::~Texture() = default;

void Texture::Resize(int32_t width, int32_t height) {
  _width = std::max(width, 1);
  _height = std::max(height, 1);
  CheckSize(_width, _height);
  _storage = nullptr;
  MarkRows(0, _height - 1);
}

std::shared_ptr<Texture> Texture::White() {
  static const auto white = [] {
    auto texture = std::make_shared<Texture>(4, 4);
    std::ranges::fill(texture->_pixels, Color32{255, 255, 255, 255});
    return texture;
  }();
  return white;
}
std::shared_ptr<Texture> Texture::Black() {
  static const auto black = [] {
    auto texture = std::make_shared<Texture>(4, 4);
    std::ranges::fill(texture->_pixels, Color32{0, 0, 0, 255});
    return texture;
  }();
  return black;
}

void Texture::SetFilter(FilterMode filter) {
  _filter = filter;
  _samplerChanged = true;
}
void Texture::SetWrap(WrapMode wrap) {
  _wrap = wrap;
  _samplerChanged = true;
}

const std::vector<Color32>& Texture::Pixels() const {
  if (!_readable) throw InvalidOperationException("The texture isn't readable.");
  return _pixels;
}

size_t Texture::IndexOf(int32_t x, int32_t y) const {
  x = std::clamp(x, 0, _width - 1);
  y = _height - 1 - std::clamp(y, 0, _height - 1);
  return static_cast<size_t>(y) * static_cast<size_t>(_width) + static_cast<size_t>(x);
}

Color Texture::GetPixel(int32_t x, int32_t y) const { return ToColor(Pixels()[IndexOf(x, y)]); }
void Texture::SetPixel(int32_t x, int32_t y, const Color& color) {
  Pixels();
  if (x < 0 || y < 0 || x >= _width || y >= _height) return;
  _pixels[IndexOf(x, y)] = ToColor32(color);
  MarkRows(y, y);
}
void Texture::MarkRows(int32_t first, int32_t last) {
  _firstChanged = std::min(_firstChanged, first);
  _lastChanged = std::max(_lastChanged, last);
}

void Texture::CheckBlock(int32_t x, int32_t y, int32_t width, int32_t height) const {
  Pixels();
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

void Texture::Apply(bool release) {
  Pixels();
  _changed = true;
  if (!release) return;
  Storage();
  _readable = false;
  _pixels = {};
}

void Texture::Send(const uint8_t* rows, int32_t bytesPerRow) {
  if (_readable) Apply(true);
  const Gpu::FormatInfo& info = Gpu::InfoOf(_format);
  const GLuint name = Storage().name;
  glPixelStorei(GL_UNPACK_ROW_LENGTH, bytesPerRow / info.size);
  glTextureSubImage2D(name, 0, 0, 0, _width, _height, info.layout, info.part, rows);
  glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

bool Texture::LoadImage(const Bytes& file, bool release, int32_t mostPixels) {
  Picture picture;
  if (!picture.Decode(file.Span(), mostPixels)) return false;
  Resize(picture.width, picture.height);
  _pixels = std::move(picture.pixels);
  _changed = true;
  _readable = !release;  // the pixels go once the device has them
  return true;
}

std::shared_ptr<Texture> Texture::Decode(const Bytes& file, bool release, int32_t mostPixels) {
  auto texture = std::make_shared<Texture>(1, 1);
  return texture->LoadImage(file, release, mostPixels) ? texture : nullptr;
}

Bytes Texture::ToPng() const { return Picture{_width, _height, Pixels()}.ToPng(); }
Bytes Texture::ToJpeg(int32_t quality) const { return Picture{_width, _height, Pixels()}.ToJpeg(quality); }

void Texture::ReadTarget(const Rect& source, int32_t x, int32_t y) {
  const auto width = static_cast<int32_t>(source.width), height = static_cast<int32_t>(source.height);
  CheckBlock(x, y, width, height);
  if (!Gpu::BoundTarget().colour) Gpu::Bind(Gpu::TargetOf(*RenderTexture::Screen()));
  std::vector<Color32> rows(static_cast<size_t>(width) * static_cast<size_t>(height));
  const Rect part = Gpu::OnTarget(source);
  glReadPixels(
      static_cast<GLint>(part.x), static_cast<GLint>(part.y), width, height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
  const bool isTopFirst = Gpu::IsTopLeft() && Gpu::BoundTarget().isScreen;
  for (int32_t row = 0; row < height; ++row) {
    std::copy_n(&rows[static_cast<size_t>(row) * static_cast<size_t>(width)], width,
                &_pixels[IndexOf(x, isTopFirst ? y + height - 1 - row : y + row)]);
  }
  MarkRows(y, y + height - 1);
  _changed = true;
}

Gpu::TextureStorage& Texture::Storage() {
  if (!_storage) {
    _storage = std::make_unique<Gpu::TextureStorage>();
    _storage->Create(_format, _width, _height, _hasMipmaps ? MipsOf(_width, _height) : 1, 1);
    _samplerChanged = true;
  }
  if (std::exchange(_changed, false) && !_pixels.empty()) {
    // The device takes the lowest row first, and only those that changed.
    const int32_t first = std::clamp(_firstChanged, 0, _height - 1),
                  last = std::clamp(_lastChanged, first, _height - 1);
    std::vector<Color32> rows(static_cast<size_t>(last - first + 1) * static_cast<size_t>(_width));
    for (int32_t y = first; y <= last; ++y) {
      std::copy_n(&_pixels[IndexOf(0, y)], _width, &rows[static_cast<size_t>(y - first) * static_cast<size_t>(_width)]);
    }
    glTextureSubImage2D(_storage->name, 0, 0, first, _width, last - first + 1, GL_RGBA, GL_UNSIGNED_BYTE, rows.data());
    _firstChanged = std::numeric_limits<int32_t>::max();
    _lastChanged = -1;
    if (_hasMipmaps) glGenerateTextureMipmap(_storage->name);
    if (!_readable) _pixels = {};
  }
  ApplySampler(*_storage);
  return *_storage;
}

void Texture::ApplySampler(Gpu::TextureStorage& storage) {
  if (!std::exchange(_samplerChanged, false) || storage.target != GL_TEXTURE_2D) return;
  static constexpr GLint kWraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
  static constexpr GLint kPlain[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR};
  static constexpr GLint kMipped[] = {GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR};
  const auto filter = static_cast<size_t>(_filter);
  const GLint wrap = kWraps[static_cast<size_t>(_wrap)];
  glTextureParameteri(storage.name, GL_TEXTURE_WRAP_S, wrap);
  glTextureParameteri(storage.name, GL_TEXTURE_WRAP_T, wrap);
  glTextureParameteri(storage.name, GL_TEXTURE_MAG_FILTER, kPlain[filter]);
  glTextureParameteri(storage.name, GL_TEXTURE_MIN_FILTER, (_hasMipmaps ? kMipped : kPlain)[filter]);
}

}  // namespace Engine
