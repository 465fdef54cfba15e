#include <csetjmp>
#include <cstring>

#include <png.h>

#include "engine/core/exception.h"
#include "engine/pictures/picture.h"

namespace Engine {
namespace {

void ReadNext(png_structp reader, png_bytep into, size_t size) {
  auto& left = *static_cast<std::span<const uint8_t>*>(png_get_io_ptr(reader));
  if (size > left.size()) png_error(reader, "The file ends too early.");
  std::memcpy(into, left.data(), size);
  left = left.subspan(size);
}

/// Whatever a file holds becomes colours as screens have them, with 8 bits for each part.
void ChooseColors(png_structp reader) {
  png_set_expand(reader);
  png_set_scale_16(reader);
  png_set_gray_to_rgb(reader);
  png_set_add_alpha(reader, 255, PNG_FILLER_AFTER);
  png_set_alpha_mode(reader, PNG_ALPHA_PNG, PNG_DEFAULT_sRGB);
}

}  // namespace

/// `png_image_finish_read` would be shorter, but some releases of the library mix the rows of interlaced files with 16 bits.
bool DecodePng(std::span<const uint8_t> file, Picture& picture, int32_t mostPixels) {
  // The library reports an error by a jump back to whoever called it.
  png_structp reader = png_create_read_struct(
      PNG_LIBPNG_VER_STRING, nullptr, [](png_structp failed, png_const_charp) { png_longjmp(failed, 1); },
      [](png_structp, png_const_charp) {});
  png_infop info = png_create_info_struct(reader);
  if (setjmp(png_jmpbuf(reader)) != 0) {  // nothing below has a destructor that the jump would skip
    png_destroy_read_struct(&reader, &info, nullptr);
    return false;
  }
  png_set_benign_errors(reader, 1);
  png_set_read_fn(reader, &file, &ReadNext);
  png_read_info(reader, info);
  const png_uint_32 width = png_get_image_width(reader, info), height = png_get_image_height(reader, info);
  const bool fits = FitsAsWhole(width, height, mostPixels) && picture.Resize(width, height);
  if (fits) {
    ChooseColors(reader);
    for (int rounds = png_set_interlace_handling(reader); rounds > 0; --rounds) {
      for (size_t y = 0; y < height; ++y) {
        png_read_row(reader, reinterpret_cast<png_bytep>(&picture.pixels[y * width]), nullptr);
      }
    }
  }
  png_destroy_read_struct(&reader, &info, nullptr);
  while (fits && picture.pixels.size() > static_cast<size_t>(mostPixels)) picture.Halve();
  return fits;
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
