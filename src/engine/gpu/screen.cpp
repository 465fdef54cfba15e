/*
 * Keeps the screen's size, safe area and orientation in one shared record and tells followers
 * about changes in batches. Setters store a value at once and only raise a flag; a handler hooked
 * to the beginning of a frame lowers it and calls the follower groups in the order of their enum.
 * Getters therefore give new values before followers have heard of them.
 */
#include "engine/gpu/screen.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/scene/frame.h"

namespace Engine {
namespace {

struct {
  int32_t width = 1280;
  int32_t height = 720;
  Rect safeArea{0, 0, 1280, 720};
  ScreenOrientation picture = ScreenOrientation::LandscapeLeft;
  ScreenOrientation device = ScreenOrientation::LandscapeLeft;
  bool neverSleeps = false;
  bool hasChanged = false;  // and nobody has heard of it
} screen;

template <class T>
void Change(T& member, const T& value) {
  // An equal value never lowers the flag, so going from 1280 to 1000 and back within a frame is
  // still announced.
  screen.hasChanged |= !(std::exchange(member, value) == value);
}

using Followers = std::array<Event<>, static_cast<size_t>(Screen::Follower::Layout) + 1>;
Followers& AllFollowers() {
  static auto& followers = *new Followers();
  return followers;
}

const bool joined = [] {
  Frame::At(Frame::Beginning) += [] {
    // Lowered before the calls, so a change that a listener makes is announced at the next
    // beginning of a frame.
    if (!std::exchange(screen.hasChanged, false)) return;
    for (const Event<>& followers : AllFollowers()) {
      const auto listeners = followers.Snapshot();
      for (size_t i = 0; listeners && i < listeners->size(); ++i) Guarded((*listeners)[i]);
    }
  };
  return true;
}();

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

Event<>& Screen::Changed(Follower follower) { return AllFollowers()[static_cast<size_t>(follower)]; }

void Screen::SetSize(int32_t width, int32_t height) {
  Change(screen.width, std::max(width, 1));
  Change(screen.height, std::max(height, 1));
  SetSafeArea({0, 0, static_cast<float>(screen.width), static_cast<float>(screen.height)});
  const bool isPortrait = height > width;
  // A fitting orientation is kept: LandscapeRight survives a change to 1920 by 1080, while 720 by
  // 1280 turns it into Portrait. A square counts as landscape.
  if (isPortrait == IsPortrait()) return;
  const auto held = isPortrait ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft;
  SetOrientation(held, held);
}
void Screen::SetSafeArea(const Rect& area) { Change(screen.safeArea, area); }
void Screen::SetOrientation(ScreenOrientation picture, ScreenOrientation device) {
  Change(screen.picture, picture);
  Change(screen.device, device);
}

}  // namespace Engine
