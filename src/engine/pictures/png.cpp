#include <png.h>

#include "engine/pictures/decode.h"

namespace Engine {

bool DecodePng(std::span<const uint8_t> file, Picture& picture) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return false;
  image.format = PNG_FORMAT_RGBA;
  const bool fits = picture.Resize(image.width, image.height);
  const bool read = fits && png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr);
  png_image_free(&image);
  return read;
}

}  // namespace Engine
