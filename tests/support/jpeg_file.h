/*
 * Compresses raw samples with libjpeg into a buffer in memory and gives the finished file back as
 * bytes.
 */
#pragma once

#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>

#include "engine/core/array.h"

namespace Engine {

/// A JPEG file of these samples, which begin with the top row.
inline Bytes JpegFile(uint32_t width, uint32_t height, J_COLOR_SPACE colors, std::vector<JSAMPLE> samples,
                      bool isProgressive = false) {
  jpeg_compress_struct encoder{};
  jpeg_error_mgr errors{};
  encoder.err = jpeg_std_error(&errors);
  jpeg_create_compress(&encoder);
  unsigned char* memory = nullptr;
  unsigned long size = 0;
  jpeg_mem_dest(&encoder, &memory, &size);
  encoder.image_width = width;
  encoder.image_height = height;
  // Two by two pixels with 12 samples give 12 / 4 = 3 components, which must fit `colors`.
  encoder.input_components = static_cast<int>(samples.size() / (size_t{width} * height));
  encoder.in_color_space = colors;
  jpeg_set_defaults(&encoder);
  // Comes after the defaults, which would clear the progressive scans again.
  if (isProgressive) jpeg_simple_progression(&encoder);
  jpeg_start_compress(&encoder, TRUE);
  for (size_t y = 0; y < height; ++y) {
    JSAMPLE* row = &samples[y * samples.size() / height];
    jpeg_write_scanlines(&encoder, &row, 1);
  }
  jpeg_finish_compress(&encoder);
  jpeg_destroy_compress(&encoder);
  Bytes file(std::span(memory, size));
  // libjpeg allocated this buffer and leaves it to the caller, even once the encoder is destroyed.
  std::free(memory);
  return file;
}

}  // namespace Engine
