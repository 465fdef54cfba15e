/*
 * Checks how picture files are decoded: their colours, the order of their rows, which way is up,
 * and when a file is refused or made smaller. Files are made in memory, and some are then altered
 * byte by byte before Decode gets them. Decode fills the picture it is called on, so one picture
 * can serve for several files in turn.
 */
#include "engine/pictures/picture.h"

#include <png.h>

#include "support/jpeg_file.h"

namespace Engine {
namespace {

/// A square of grey pixels with 16 bits, and no word on what the numbers mean.
Bytes DeepPng(uint32_t side, std::span<const uint16_t> greys, int interlacing = PNG_INTERLACE_NONE) {
  std::vector<uint8_t> file;
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
  png_infop info = png_create_info_struct(png);
  const auto write = [](png_structp to, png_bytep data, size_t size) {
    auto* into = static_cast<std::vector<uint8_t>*>(png_get_io_ptr(to));
    into->insert(into->end(), data, data + size);
  };
  png_set_write_fn(png, &file, write, nullptr);
  png_set_IHDR(png, info, side, side, 16, PNG_COLOR_TYPE_GRAY, interlacing, PNG_COMPRESSION_TYPE_DEFAULT,
               PNG_FILTER_TYPE_DEFAULT);
  png_write_info(png, info);
  // This has to come after the header and before the first row. The greys are taken to have their
  // lower byte first in memory.
  png_set_swap(png);  // the file has the higher byte first
  // Adam7 takes seven rounds, a plain file one. Every round is handed all the rows, and libpng
  // picks the pixels that belong to it.
  for (int rounds = png_set_interlace_handling(png); rounds > 0; --rounds) {
    for (uint32_t y = 0; y < side; ++y) png_write_row(png, reinterpret_cast<png_const_bytep>(&greys[y * side]));
  }
  png_write_end(png, info);
  png_destroy_write_struct(&png, &info);
  return Bytes(std::span<const uint8_t>(file));
}

std::vector<uint8_t> Joined(std::initializer_list<std::span<const uint8_t>> parts) {
  std::vector<uint8_t> all;
  for (const auto& part : parts) all.insert(all.end(), part.begin(), part.end());
  return all;
}

TEST(Picture, HasTheColoursThatTheFileMeans) {
  Picture picture;
  ASSERT_TRUE(picture.Decode(DeepPng(1, std::array<uint16_t, 1>{0x8080}).Span()));
  EXPECT_EQ(picture.pixels, std::vector(1, Color32{128, 128, 128, 255}));

  // For printers, and by Adobe's rules: 255 is no ink.
  for (const auto& [ink, color] : {std::pair(std::array<uint8_t, 4>{0, 255, 255, 255}, Color32{0, 255, 255, 255}),
                                   {{255, 255, 0, 128}, {128, 128, 0, 255}}}) {
    std::vector<JSAMPLE> samples;
    for (int i = 0; i < 64; ++i) samples.insert(samples.end(), ink.begin(), ink.end());
    ASSERT_TRUE(picture.Decode(JpegFile(8, 8, JCS_CMYK, samples).Span()));
    // The first ink is all cyan. The second is all yellow with about half of black: 255 * 128 /
    // 255 leaves 128 of red and green. JPEG loses a little, hence the 2.
    EXPECT_NEAR(picture.pixels[20].r, color.r, 2);
    EXPECT_NEAR(picture.pixels[20].g, color.g, 2);
    EXPECT_NEAR(picture.pixels[20].b, color.b, 2);
    EXPECT_EQ(picture.pixels[20].a, 255);
  }
}

TEST(Picture, HasItsRowsInTheirOrderWhereAFileShowsItCoarselyFirst) {
  std::vector<uint16_t> greys;
  std::vector<Color32> pixels;
  for (uint8_t i = 0; i < 144; ++i) {
    // 0x101 repeats the byte in both halves, so grey i comes back as exactly i. No two pixels are
    // alike, so a misplaced row shows.
    greys.push_back(static_cast<uint16_t>(i * 0x101));
    pixels.push_back({i, i, i, 255});
  }
  for (const int interlacing : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
    Picture picture;
    ASSERT_TRUE(picture.Decode(DeepPng(12, greys, interlacing).Span()));
    EXPECT_EQ(picture.pixels, pixels) << interlacing;
  }
}

TEST(Picture, StandsUprightHoweverTheCameraWasHeld) {
  // Four parts, 16 pixels wide and 8 high, with different greys: "ab" above "cd".
  std::vector<JSAMPLE> samples;
  // Eight rows of 32 are 256 pixels, so i / 256 tells the upper half from the lower. That makes a
  // 50, b 100, c 150 and d 200.
  for (size_t i = 0; i < 32 * 16; ++i) samples.push_back(static_cast<JSAMPLE>(50 + i % 32 / 16 * 50 + i / 256 * 100));
  const Bytes photo = JpegFile(32, 16, JCS_GRAYSCALE, samples);
  const char* const kUpright[] = {"abcd", "badc", "dcba", "cdab", "acbd", "cadb", "dbca", "bdac"};
  for (const bool isBigEndian : {false, true}) {
    for (uint8_t orientation = 1; orientation <= 8; ++orientation) {
      // The length of 34 counts its own two bytes, six for the Exif name and 26 for either block
      // below, so it changes with them.
      std::vector<uint8_t> exif{0xFF, 0xE1, 0, 34, 'E', 'x', 'i', 'f', 0, 0};
      // One entry, tag 0x0112 for the orientation, with a single 16-bit number in the first two of
      // its four value bytes.
      const std::vector<uint8_t> little{
          'I', 'I', 42, 0, 8, 0, 0, 0, 1, 0, 0x12, 1, 3, 0, 1, 0, 0, 0, orientation, 0, 0, 0, 0, 0, 0, 0};
      const std::vector<uint8_t> big{
          'M', 'M', 0, 42, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0};
      Picture picture;
      ASSERT_TRUE(
          picture.Decode(Joined({photo.Span().first(2), exif, isBigEndian ? big : little, photo.Span().subspan(2)})));
      EXPECT_EQ(picture.width, orientation < 5 ? 32 : 16);
      std::string parts;
      for (const int32_t y : {picture.height / 4, picture.height * 3 / 4}) {
        for (const int32_t x : {picture.width / 4, picture.width * 3 / 4}) {
          const auto place = static_cast<ptrdiff_t>(y) * picture.width + x;
          // Greys from 25 to 74 give a, 75 to 124 b and so on, which leaves room for JPEG's
          // losses.
          parts += static_cast<char>('a' + (picture.pixels.begin()[place].r - 25) / 50);
        }
      }
      EXPECT_EQ(parts, kUpright[orientation - 1]) << int{orientation};
    }
  }
}

/// Each round through the pixels takes time, and costs the sender only some bytes.
TEST(Picture, RefusesAJpegThatNeverComesToAnEnd) {
  std::vector<JSAMPLE> samples;
  for (size_t i = 0; i < 64 * 64; ++i) samples.push_back(static_cast<JSAMPLE>(i * i % 251));
  const Bytes file = JpegFile(64, 64, JCS_GRAYSCALE, samples, true);
  const std::array<uint8_t, 2> kScan{0xFF, 0xDA};
  // Within packed pixel data 0xFF is followed by a zero or a restart marker, so the last match is
  // where the last scan begins.
  const auto last = std::ranges::find_end(file.Span(), kScan);
  const std::span<const uint8_t> scan(last.begin(), file.Span().end() - 2);
  for (const int rounds : {5, 200}) {
    std::vector<uint8_t> longer(file.Span().begin(), file.Span().end() - 2);
    for (int i = 0; i < rounds; ++i) longer.insert(longer.end(), scan.begin(), scan.end());
    longer.insert(longer.end(), {0xFF, 0xD9});
    EXPECT_EQ(Picture().Decode(longer), rounds < 100) << rounds;
  }
}

TEST(Picture, GetsAsSmallAsItIsWanted) {
  const std::vector<JSAMPLE> grey(64 * 64, 200);
  Picture picture;
  // Half the size would be 32 * 32 = 1024 pixels, just over the limit of 1000; three eighths give
  // 576.
  ASSERT_TRUE(picture.Decode(JpegFile(64, 64, JCS_GRAYSCALE, grey).Span(), 1000));
  EXPECT_EQ(picture.width, 24) << "three eighths";
  EXPECT_EQ(picture.pixels, std::vector(24 * 24, Color32{200, 200, 200, 255}));

  Picture leaf{40, 40, std::vector(1600, Color32{0, 200, 0, 255})};
  for (size_t i = 1; i < 1600; i += 2) leaf.pixels[i] = {};  // every other column is transparent
  ASSERT_TRUE(picture.Decode(leaf.ToPng().Span(), 1000));
  EXPECT_EQ(picture.height, 20);
  // Colours count by their alpha. A plain mean with the transparent columns would turn the green
  // from 200 to 100.
  EXPECT_EQ(picture.pixels, std::vector(400, Color32{0, 200, 0, 127})) << "no darker at its edges";

  ASSERT_TRUE(picture.Decode(Picture{1, 3000, std::vector<Color32>(3000)}.ToPng().Span(), 1000));
  EXPECT_EQ(picture.height, 750) << "its width can't be halved";

  // 1600 pixels are just over four times 399, and 4096 just over four times 1000. The 3000 above
  // were within four times their limit.
  EXPECT_FALSE(picture.Decode(leaf.ToPng().Span(), 399)) << "it would have to be read as a whole";
  EXPECT_FALSE(picture.Decode(JpegFile(64, 64, JCS_GRAYSCALE, grey, true).Span(), 1000));
}

}  // namespace
}  // namespace Engine
