#include "engine/gpu/screen.h"

#include <algorithm>

namespace Engine {
namespace {

struct {
  int32_t width = 1280;
  int32_t height = 720;
  Rect safeArea{0, 0, 1280, 720};
  ScreenOrientation picture = ScreenOrientation::LandscapeLeft;
  ScreenOrientation device = ScreenOrientation::LandscapeLeft;
  bool neverSleeps = false;
} screen;

}  // namespace

int32_t Screen::Width() { return screen.width; }
int32_t Screen::Height() { return screen.height; }
ScreenOrientation Screen::Orientation() { return screen.picture; }
ScreenOrientation Screen::DeviceOrientation() { return screen.device; }
bool Screen::IsPortrait() {
  return screen.picture == ScreenOrientation::Portrait || screen.picture == ScreenOrientation::PortraitUpsideDown;
}
Rect Screen::SafeArea() { return screen.safeArea; }
bool Screen::NeverSleeps() { return screen.neverSleeps; }
void Screen::SetNeverSleeps(bool never) { screen.neverSleeps = never; }

void Screen::SetSize(int32_t width, int32_t height) {
  screen.width = std::max(width, 1);
  screen.height = std::max(height, 1);
  screen.safeArea = {0, 0, static_cast<float>(screen.width), static_cast<float>(screen.height)};
  const bool isPortrait = height > width;
  if (isPortrait == IsPortrait()) return;
  screen.picture = screen.device = isPortrait ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft;
}
void Screen::SetSafeArea(const Rect& area) { screen.safeArea = area; }
void Screen::SetOrientation(ScreenOrientation picture, ScreenOrientation device) {
  screen.picture = picture;
  screen.device = device;
}

}  // namespace Engine
