/*
 * Decodes arbitrary bytes and, when that succeeds, checks that the pixel list matches the width
 * and height.
 */
#include "engine/pictures/picture.h"

#include "support/fuzzing.h"

/// Any bytes are a picture within the limit, or none.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  constexpr int32_t kMost = 1 << 14;
  Engine::Picture picture;
  if (!picture.Decode({data, size}, kMost)) return 0;
  // Widened before multiplying, since the product of two int32_t values could overflow and hide a
  // wrong size.
  const auto count = static_cast<size_t>(picture.width) * static_cast<size_t>(picture.height);
  Engine::Require(count > 0 && count <= kMost, "the picture has another size than it may have");
  Engine::Require(picture.pixels.size() == count, "the picture has too few pixels");
  return 0;
}
