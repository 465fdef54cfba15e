#include <png.h>

#include "engine/core/exception.h"
#include "engine/pictures/picture.h"

namespace Engine {

bool DecodePng(std::span<const uint8_t> file, Picture& picture, int32_t mostPixels) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return false;
  image.format = PNG_FORMAT_RGBA;
  image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // unless the file says more, its values are colours as screens have them
  const bool fits = FitsAsWhole(image.width, image.height, mostPixels) && picture.Resize(image.width, image.height);
  const bool read = fits && png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr);
  png_image_free(&image);
  while (read && picture.pixels.size() > static_cast<size_t>(mostPixels)) picture.Halve();
  return read;
}

Bytes Picture::ToPng() const {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.width = static_cast<png_uint_32>(width);
  image.height = static_cast<png_uint_32>(height);
  image.format = PNG_FORMAT_RGBA;
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::vector<uint8_t> file(size);
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr)) {
    throw InvalidOperationException(image.message);
  }
  return Bytes(std::span<const uint8_t>(file.data(), size));
}

}  // namespace Engine
