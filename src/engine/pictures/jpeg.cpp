#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>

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

/// Usual files have some ten scans. Each one costs a round through all pixels, so a small file with thousands of them would
/// keep us busy for minutes.
void LimitScans(j_common_ptr info) {
  constexpr int kMost = 100;
  if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number > kMost) info->err->error_exit(info);
}

/// How the camera was held, by the numbers of EXIF: an entry in the first list of a TIFF file. 1 is upright.
int32_t OrientationIn(std::span<const uint8_t> marker) {
  constexpr size_t kTiff = 6, kEntry = 12;
  constexpr uint32_t kOrientation = 0x112;
  if (marker.size() < kTiff || std::memcmp(marker.data(), "Exif\0", kTiff) != 0) return 1;
  const auto tiff = marker.subspan(kTiff);
  const bool isBigEndian = !tiff.empty() && tiff[0] == 'M';
  const auto number = [&](size_t place, size_t size) {
    uint32_t value = 0;
    for (size_t i = 0; i < size; ++i) {
      const size_t at = place + (isBigEndian ? i : size - 1 - i);
      value = value << 8 | (at < tiff.size() ? tiff[at] : 0U);
    }
    return value;
  };
  const size_t list = number(4, 4), count = number(list, 2);
  for (size_t entry = list + 2; entry < list + 2 + count * kEntry; entry += kEntry) {
    if (number(entry, 2) == kOrientation) return static_cast<int32_t>(number(entry + 8, 2));
  }
  return 1;
}
int32_t OrientationOf(const jpeg_decompress_struct& decoder) {
  int32_t orientation = 1;
  for (const auto* marker = decoder.marker_list; marker && orientation == 1; marker = marker->next) {
    orientation = OrientationIn({marker->data, marker->data_length});
  }
  return orientation;
}

/// Makes colours for screens of those for printers, which hold the ink's cyan, magenta, yellow and black. Files by Adobe's
/// rules say how much ink is missing.
void ShowInk(std::span<Color32> row, bool saysMissing) {
  const uint8_t turn = saysMissing ? 0 : 255;
  for (Color32& pixel : row) {
    const int white = pixel.a ^ turn;
    const auto light = [&](uint8_t ink) { return static_cast<uint8_t>((ink ^ turn) * white / 255); };
    pixel = {light(pixel.r), light(pixel.g), light(pixel.b), 255};
  }
}

/// Chooses the size in eighths of the file's own, which costs less time and memory than to read all of it.
bool ChooseSize(jpeg_decompress_struct& decoder, int32_t mostPixels) {
  const uint64_t all = uint64_t{decoder.image_width} * decoder.image_height;
  const bool isWhole = jpeg_has_multiple_scans(&decoder);
  if (isWhole ? !FitsAsWhole(decoder.image_width, decoder.image_height, mostPixels) : all > Picture::kMostPixels)
    return false;
  decoder.scale_denom = 8;
  for (decoder.scale_num = 8; decoder.scale_num > 0; --decoder.scale_num) {
    jpeg_calc_output_dimensions(&decoder);
    if (uint64_t{decoder.output_width} * decoder.output_height <= static_cast<uint32_t>(mostPixels)) return true;
  }
  return false;
}

}  // namespace

bool DecodeJpeg(std::span<const uint8_t> file, Picture& picture, int32_t mostPixels) {
  Errors errors;
  jpeg_progress_mgr progress{};
  progress.progress_monitor = &LimitScans;
  jpeg_decompress_struct decoder{};
  decoder.err = &errors;
  if (setjmp(errors.caller) != 0) {  // nothing below has a destructor that the jump would skip
    jpeg_destroy_decompress(&decoder);
    return false;
  }
  jpeg_create_decompress(&decoder);
  decoder.progress = &progress;
  jpeg_mem_src(&decoder, file.data(), file.size());
  jpeg_save_markers(&decoder, JPEG_APP0 + 1, 0xFFFF);  // those of EXIF
  jpeg_read_header(&decoder, TRUE);
  const bool isForPrinters = decoder.num_components == 4;
  decoder.out_color_space = isForPrinters ? JCS_CMYK : JCS_EXT_RGBA;
  const bool fits = ChooseSize(decoder, mostPixels) && picture.Resize(decoder.output_width, decoder.output_height);
  if (fits) {
    jpeg_start_decompress(&decoder);
    while (decoder.output_scanline < decoder.output_height) {
      const std::span row(
          &picture.pixels[size_t{decoder.output_scanline} * decoder.output_width], decoder.output_width);
      auto* samples = reinterpret_cast<JSAMPLE*>(row.data());
      jpeg_read_scanlines(&decoder, &samples, 1);
      if (isForPrinters) ShowInk(row, decoder.saw_Adobe_marker);
    }
    const int32_t orientation = OrientationOf(decoder);
    jpeg_finish_decompress(&decoder);
    picture.SetUpright(orientation);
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
