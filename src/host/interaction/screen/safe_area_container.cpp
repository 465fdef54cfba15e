/*
 * Turns the safe area from screen pixels into canvas units and places the rectangle there. This
 * happens on start, on each later enabling and whenever the screen reports a change while the
 * component is enabled.
 */
#include "host/interaction/screen/safe_area_container.h"

#include <cmath>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/math/floats.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

Vector2 ScreenSize() { return {static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())}; }
Vector2 Truncated(const Vector2& vector) {
  return {static_cast<float>(Numbers::Truncate(vector.x)), static_cast<float>(Numbers::Truncate(vector.y))};
}

}  // namespace

void SafeAreaContainer::OnStart() {
  _scaler = Owner()->GetComponentInParents<CanvasScaler>();
  _hasStarted = true;
  OnEnable();
}

void SafeAreaContainer::OnEnable() {
  // Before `OnStart` the scaler isn't known yet; `OnStart` then calls this method itself.
  if (!_hasStarted) return;
  MakeSafeArea();
  Screen::Changed(Screen::Follower::Place) += {Ref(this), &SafeAreaContainer::MakeSafeArea};
}
void SafeAreaContainer::OnDisable() {
  Screen::Changed(Screen::Follower::Place) -= {Ref(this), &SafeAreaContainer::MakeSafeArea};
}

void SafeAreaContainer::MakeSafeArea() {
  if (!_scaler || _scaler->screenMatch != ScreenMatch::WidthOrHeight) {
    return Console::Error("SafeAreaContainer仅支持MatchWidthOrHeight模式的Canvas");
  }
  const Vector2 screen = ScreenSize();
  Rect area = Screen::SafeArea();
  // An area under 100 pixels in either direction, or as large as the screen, counts as no
  // information. Truncating lets fractional sizes match whole pixels.
  if (area.width < 100 || area.height < 100 || Truncated(area.Size()) == screen) area = GetSafeAreaCustom();
  if (fitMode == FitMode::Width) area = {area.x, 0, area.width, screen.y};
  if (fitMode == FitMode::Height) area = {0, area.y, screen.x, area.height};

  const Vector2 reference = _scaler->referenceResolution;
  // Blends the two ratios by their logarithms: 2 and 0.5 with a match of 0.5 give 1, not 1.25.
  const float scale =
      std::exp2(Floats::Lerp(std::log2(screen.x / reference.x), std::log2(screen.y / reference.y), _scaler->match));
  const Vector2 size = area.Size() / scale;
  const Ref<UiTransform> rectangle = GetTransform().As<UiTransform>();
  // With both anchors in the lower left corner, the size delta is the size itself and the position
  // counts from that corner.
  rectangle->SetAnchors({}, {});
  // The position is that of the pivot: at scale 1, a width of 1000 from x = 100 with a pivot of
  // 0.5 gives 600.
  rectangle->SetAnchoredPosition(Truncated(Vector2::Multiply(size, rectangle->Pivot()) + area.Min() / scale));
  rectangle->SetSizeDelta(Truncated(size));
  OnSafeAreaChange();
}

Rect SafeAreaContainer::GetSafeAreaCustom() const {
  const Vector2 screen = ScreenSize();
  const float aspect = screen.x / screen.y;
  if (aspect >= 1 && aspect <= 2) return {0, 0, screen.x, screen.y};
  // On 2340 × 1080 the aspect is 2.17 and the margin 1080 / 768 * 66 = 92.8 pixels. Portrait
  // screens scale it by their width.
  const float margin = (aspect < 1 ? screen.x / 1366 : screen.y / 768) * DISTANCE_TO_EDGE;
  return {margin, 0, screen.x - 2 * margin, screen.y};
}

}  // namespace Lumora::Nimbra::Interaction
