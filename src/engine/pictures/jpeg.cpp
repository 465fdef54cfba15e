#include <csetjmp>
#include <cstdio>

#include <jerror.h>
#include <jpeglib.h>

#include "engine/pictures/decode.h"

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

}  // namespace Engine
