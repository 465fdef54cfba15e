#include <csetjmp>
#include <cstdio>
#include <cstdlib>

#include <jerror.h>
#include <jpeglib.h>

#include "engine/core/exception.h"
#include "engine/pictures/picture.h"

namespace Engine {
namespace {

/// The library reports an error by a jump back to whoever called it.
struct Errors : jpeg_error_mgr {
  std::jmp_buf caller;

  Errors() : jpeg_error_mgr() {
    jpeg_std_error(this);
    error_exit = [](j_common_ptr info) { std::longjmp(static_cast<Errors*>(info->err)->caller, 1); };
    emit_message = [](j_common_ptr info, int) {
      if (info->err->msg_code == JWRN_JPEG_EOF) info->err->error_exit(info);  // the rest would be grey
    };
    output_message = [](j_common_ptr) {};
  }
};

}  // namespace

bool DecodeJpeg(std::span<const uint8_t> file, Picture& picture) {
  Errors errors;
  jpeg_decompress_struct decoder{};
  decoder.err = &errors;
  if (setjmp(errors.caller) != 0) {  // nothing below has a destructor that the jump would skip
    jpeg_destroy_decompress(&decoder);
    return false;
  }
  jpeg_create_decompress(&decoder);
  jpeg_mem_src(&decoder, file.data(), file.size());
  jpeg_read_header(&decoder, TRUE);
  decoder.out_color_space = JCS_EXT_RGBA;
  const bool fits = picture.Resize(decoder.image_width, decoder.image_height);
  if (fits) {
    jpeg_start_decompress(&decoder);
    while (decoder.output_scanline < decoder.output_height) {
      auto* row = reinterpret_cast<JSAMPLE*>(&picture.pixels[size_t{decoder.output_scanline} * decoder.output_width]);
      jpeg_read_scanlines(&decoder, &row, 1);
    }
    jpeg_finish_decompress(&decoder);
  }
  jpeg_destroy_decompress(&decoder);
  return fits;
}

Bytes Picture::ToJpeg(int32_t quality) const {
  unsigned char* memory = nullptr;
  unsigned long size = 0;
  Errors errors;
  jpeg_compress_struct encoder{};
  encoder.err = &errors;
  if (setjmp(errors.caller) != 0) {
    jpeg_destroy_compress(&encoder);
    std::free(memory);
    throw InvalidOperationException("The picture can't be written as JPEG.");
  }
  jpeg_create_compress(&encoder);
  jpeg_mem_dest(&encoder, &memory, &size);
  encoder.image_width = static_cast<JDIMENSION>(width);
  encoder.image_height = static_cast<JDIMENSION>(height);
  encoder.input_components = 4;
  encoder.in_color_space = JCS_EXT_RGBX;
  jpeg_set_defaults(&encoder);
  jpeg_set_quality(&encoder, quality, TRUE);
  jpeg_start_compress(&encoder, TRUE);
  while (encoder.next_scanline < encoder.image_height) {
    auto* row = const_cast<Color32*>(&pixels[size_t{encoder.next_scanline} * encoder.image_width]);
    auto* samples = reinterpret_cast<JSAMPLE*>(row);
    jpeg_write_scanlines(&encoder, &samples, 1);
  }
  jpeg_finish_compress(&encoder);
  jpeg_destroy_compress(&encoder);
  const Bytes file(std::span<const uint8_t>(memory, size));
  std::free(memory);
  return file;
}

}  // namespace Engine
