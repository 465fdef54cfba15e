/*
 * Makes textures of a given size or from picture files. Files are decoded into a separate
 * `Picture`, so a failure leaves the texture as it was.
 */
#include "engine/pictures/texture.h"

#include "engine/pictures/decode.h"

namespace Engine {

Texture::Texture(int32_t width, int32_t height) : _width(width), _height(height) {
  // The product needs 64 bits: 65536 by 65536 would wrap to 0 in 32.
  if (width < 0 || height < 0 || int64_t{width} * height > kMostPixels) throw ArgumentOutOfRangeException("width");
  _pixels.resize(static_cast<size_t>(width) * static_cast<size_t>(height));
}

const std::vector<Color32>& Texture::Pixels() const {
  if (!_readable) throw InvalidOperationException("The texture isn't readable.");
  return _pixels;
}

bool Texture::LoadImage(const Bytes& file, bool release) {
  Picture picture;
  if (!DecodePng(file, picture) && !DecodeJpeg(file, picture)) return false;
  _width = picture.width;
  _height = picture.height;
  _pixels = std::move(picture.pixels);
  _readable = !release;
  return true;
}

std::shared_ptr<Texture> Texture::Decode(const Bytes& file, bool release) {
  // The size is a placeholder until `LoadImage` sets that of the file.
  auto texture = std::make_shared<Texture>(1, 1);
  return texture->LoadImage(file, release) ? texture : nullptr;
}

}  // namespace Engine
