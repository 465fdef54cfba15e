/*
 * Reads picture files and rearranges their pixels in memory. The pixels lie row after row, and
 * `Halve` and `SetUpright` change them together with the size, so that both still agree. The PNG
 * decoder uses `Halve` to get below its limit, and the JPEG decoder ends with `SetUpright`.
 */
#include "engine/pictures/picture.h"

#include <algorithm>
#include <array>

namespace Engine {

bool Picture::Decode(std::span<const uint8_t> file, int32_t mostPixels) {
  return DecodePng(file, *this, mostPixels) || DecodeJpeg(file, *this, mostPixels);
}

void Picture::TurnOver() {
  const auto length = static_cast<ptrdiff_t>(width);
  // The middle row of an odd height stays: with 5 rows, 0 changes with 4 and 1 with 3.
  for (ptrdiff_t y = 0; y < height / 2; ++y) {
    std::swap_ranges(
        pixels.begin() + y * length, pixels.begin() + (y + 1) * length, pixels.begin() + (height - 1 - y) * length);
  }
}

void Picture::Halve() {
  const auto oldWidth = static_cast<size_t>(width), oldHeight = static_cast<size_t>(height);
  // An odd last column or row is dropped: a width of 5 becomes 2, made of columns 0 to 3. A width
  // of 1 stays, and its column counts twice.
  width = std::max(width / 2, 1);
  height = std::max(height / 2, 1);
  auto next = pixels.begin();  // never overtakes what is still to be read
  for (size_t y = 0; y < static_cast<size_t>(height); ++y) {
    for (size_t x = 0; x < static_cast<size_t>(width); ++x) {
      const size_t left = 2 * x, right = std::min(left + 1, oldWidth - 1);
      const size_t upper = 2 * y * oldWidth, lower = std::min(2 * y + 1, oldHeight - 1) * oldWidth;
      uint32_t r = 0, g = 0, b = 0, a = 0;
      for (const size_t place : {upper + left, upper + right, lower + left, lower + right}) {
        const Color32& from = pixels[place];
        // One opaque red pixel among three transparent ones gives full red with an alpha of 255 /
        // 4 = 63, not a dark red.
        r += from.r * from.a;  // the colours of transparent pixels don't show
        g += from.g * from.a;
        b += from.b * from.a;
        a += from.a;
      }
      const auto mean = [a](uint32_t sum) { return static_cast<uint8_t>(a == 0 ? 0 : sum / a); };
      *next++ = {mean(r), mean(g), mean(b), static_cast<uint8_t>(a / 4)};
    }
  }
  pixels.erase(next, pixels.end());
  pixels.shrink_to_fit();
}

void Picture::SetUpright(int32_t orientation) {
  struct Change {
    bool swapsSides, fromRight, fromBottom;
  };
  // The index is the orientation. The flags tell how to find the stored pixel for a new place; 0
  // and 1 change nothing.
  static constexpr std::array<Change, 9> kChanges{
      {{},
       {},
       {false, true, false},
       {false, true, true},
       {false, false, true},
       {true, false, false},
       {true, false, true},
       {true, true, true},
       {true, true, false}}};
  if (orientation < 2 || orientation > 8) return;
  const auto [swapsSides, fromRight, fromBottom] = kChanges[static_cast<size_t>(orientation)];
  const std::vector<Color32> stored = std::move(pixels);
  const auto oldWidth = static_cast<size_t>(width), oldHeight = static_cast<size_t>(height);
  if (swapsSides) std::swap(width, height);
  pixels.clear();
  pixels.reserve(stored.size());
  for (size_t y = 0; y < static_cast<size_t>(height); ++y) {
    for (size_t x = 0; x < static_cast<size_t>(width); ++x) {
      // With orientation 6, a picture of 3 by 2 becomes 2 by 3. Its first pixel has column 0 and
      // row 0, counted from the bottom, so it comes from index 1 * 3 + 0 = 3, the lower left.
      const size_t column = swapsSides ? y : x, row = swapsSides ? x : y;
      pixels.push_back(
          stored[(fromBottom ? oldHeight - 1 - row : row) * oldWidth + (fromRight ? oldWidth - 1 - column : column)]);
    }
  }
}

}  // namespace Engine
