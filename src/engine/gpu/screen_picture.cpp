/*
 * Copies the screen's render texture into memory with the top row first, and turns that copy into
 * PNG or JPEG bytes. Both encoders start from the same opaque copy; the remaining functions pass
 * on to the graphics layer or report its change count.
 */
#include "engine/gpu/screen_picture.h"

#include "engine/gpu/changes.h"
#include "engine/gpu/context.h"
#include "engine/gpu/device.h"
#include "engine/gpu/screen.h"
#include "engine/pictures/picture.h"

namespace Engine {
namespace {

Picture Take() {
  Picture picture;
  picture.width = Screen::Width();
  picture.height = Screen::Height();
  ScreenPicture::Read(picture.pixels);
  for (Color32& pixel : picture.pixels) pixel.a = 255;  // a screen isn't transparent
  return picture;
}

}  // namespace

void ScreenPicture::Prepare(Delegate<void(const Text&)> fail) { Gpu::Context::Prepare(std::move(fail)); }

bool ScreenPicture::Read(std::vector<Color32>& pixels) {
  RenderTexture& screen = *RenderTexture::Screen();
  const auto width = static_cast<size_t>(screen.Width()), height = static_cast<size_t>(screen.Height());
  // Sized before the check, so even a failed read leaves a full set of pixels, which Take then
  // makes opaque.
  pixels.resize(width * height);
  if (!screen.IsCreated()) return false;
  Gpu::Read(screen.Storage(), {0, 0, static_cast<float>(width), static_cast<float>(height)}, pixels);
  if (Gpu::IsTopLeft()) return true;
  // Swaps rows from the outside in: of 5 rows, 0 goes with 4 and 1 with 3, and row 2 stays.
  for (size_t y = 0; y < height / 2; ++y) {
    std::swap_ranges(&pixels[y * width], &pixels[y * width] + width, &pixels[(height - 1 - y) * width]);
  }
  return true;
}

void ScreenPicture::Finish() { Gpu::Context::Finish(); }

uint64_t ScreenPicture::Version() { return RenderTexture::Screen()->IsCreated() ? Gpu::ChangeCount() : 0; }

void ScreenPicture::Resume() { Gpu::Resume(); }

Bytes ScreenPicture::ToPng() { return Take().ToPng(); }
Bytes ScreenPicture::ToJpeg(int32_t quality) { return Take().ToJpeg(quality); }

}  // namespace Engine
