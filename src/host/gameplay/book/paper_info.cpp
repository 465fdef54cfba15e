/*
 * Computes how a folded page lies from the place of its corner. `Rectangle` carries values from
 * and to widgets, and `ComputePaper` works on these values alone. It finds the fold, then the
 * cover along it, the back of the page and the two shadows. It updates `paper` in place, so fields
 * that it doesn't set keep their values.
 */
#include "host/gameplay/book/paper_info.h"

#include "engine/core/console.h"
#include "engine/math/angles.h"
#include "host/gameplay/basics/clamp.h"

namespace Lumora::GamePlay {

using namespace Engine;

Rectangle Rectangle::identity() {
  constexpr Vector2 kMiddle = {0.5f, 0.5f};
  return {{}, {100, 100}, kMiddle, kMiddle, kMiddle, {}, {1, 1, 1}};
}

Rectangle Rectangle::At(const Vector2& position) {
  Rectangle result = identity();
  result.anchoredPosition = {position.x, position.y, 0};
  return result;
}

Rectangle Rectangle::Of(Ref<UiTransform> node) {
  if (!node) return identity();
  return {node->AnchoredPosition3D(), node->SizeDelta(), node->AnchorMin(), node->AnchorMax(), node->Pivot(),
          node->LocalEulerAngles(),   node->LocalScale()};
}

// Since pivots are not written, the widgets must already have the central pivot that
// `ComputePaper` assumes.
void Rectangle::Apply(const Ref<UiTransform>& node) const {
  if (!node) return Console::Warning("You are trying apply to data to a null object!");
  node->SetAnchoredPosition3D(anchoredPosition);
  node->SetSizeDelta(sizeDelta);
  node->SetLocalEulerAngles(localEuler);
  node->SetLocalScale(localScale);
}

void PaperInfo::ComputePaper(PaperInfo& paper, const Rectangle& point) {
  const float w = paper.width, h = paper.height;
  paper.root.sizeDelta = {w, h};

  // How far the corner was moved, and where the fold meets the lower and the right edge, as seen from the corner at rest.
  const float dy = Clamp(point.anchoredPosition.y + h / 2, 0.001f, 2 * h);
  // The lower limits keep the divisions below away from 0 when the corner is at rest.
  const float dx = Clamp(w / 2 - point.anchoredPosition.x, 0.001f, 2 * w);
  const float half = (dx * dx + dy * dy) / 2;
  // On a page 400 by 300 with the corner at (0, -50), dx is 200 and dy 100. Then `half` is 25000,
  // and the fold meets the lower edge 125 left of the corner and the right edge 250 above it.
  const float x = Clamp(half / dx, -200 * w, 200 * w), y = Clamp(half / dy, -300 * h, 300 * h);

  // The upper limit is just below a right angle. It keeps the cosine, a divisor below, above 0 and
  // the tangent at about 634 or less.
  const float angle = Clamp(Angles::Atan2(y, x), 0, 1.56922f), degrees = angle * Angles::kToDegrees;
  const float c = Angles::Cos(angle), s = Angles::Sin(angle), tangent = Angles::Tan(angle);
  const float rest = w - x;  // of the lower edge, which still lies
  // `-rest * tangent` is the height at which the fold crosses the left edge. Above `h` it would
  // miss the page, and the rectangles other than the root's size keep their last values.
  if (x > w && h < -rest * tangent) return;

  // The cover lies along the fold, which is its lower edge, and reaches over all of the page and of its back.
  const float coverWidth = std::max(std::min(w, h), rest * c + x / c + (h - y) * s);
  // The larger of two distances from the fold: that of the moved corner and that of the upper left
  // one. In the example these are 112 and 380.
  const float coverHeight = std::max(x * s, rest * s + h * c);
  // The back lies inside the cover and turns with it, so it is turned by twice the angle in all,
  // as a reflection at the fold requires.
  paper.topCover.localEuler.z = paper.topBack.localEuler.z = degrees;
  paper.top.localEuler.z = -degrees;
  paper.topCover.sizeDelta = {coverWidth, coverHeight};
  paper.topCover.pivot = {0.5f, 0.5f};
  // From the foot of the lower left corner on the fold, half the width along the fold and half the
  // height across it. The example gives (-50, 25).
  const Vector2 middle = {c * coverWidth / 2 + rest * s * s - w / 2 - s * coverHeight / 2,
                          s * coverWidth / 2 - rest * s * c - h / 2 + c * coverHeight / 2};
  paper.topCover.anchoredPosition = {middle.x, middle.y, 0};
  paper.topBack.sizeDelta = {w, h};
  paper.topBack.anchoredPosition = {0, (x - w / 2) * s - coverHeight / 2 - h / 2 * c, 0};

  const float shadowLength = std::max(h, (x + (h - y) / tangent) / c - c * (h - y) / tangent);
  paper.topBackShadow.sizeDelta = {w, shadowLength};
  paper.topBackShadow.localEuler.z = -90 - degrees;
  paper.topBackShadow.pivot = {0.5f, 0.5f};
  const float topOffset = paper.topShadowOffset + std::max(0.f, -rest * s);
  paper.topBackShadow.anchoredPosition = {
      w / 2 * s + std::max(w / 2 - x, -w / 2) - s * topOffset + c * shadowLength / 2,
      w / 2 * c + h / 2 - c * topOffset - s * shadowLength / 2, 0};

  const float sideX = paper.bottomCover.localScale.x < 0 ? -1.f : 1.f;
  const float sideY = paper.bottomCover.localScale.y < 0 ? -1.f : 1.f;
  // At 63.4 degrees this is 153.4 for a plain page and 26.6 for one mirrored from left to right.
  paper.bottomShadow.localEuler.z = degrees * sideX * sideY + 90 * sideY;
  paper.bottomShadow.sizeDelta = {w, shadowLength};
  paper.bottomShadow.pivot = {0.5f, 0.5f};
  const float above = -rest * s * c * sideY, isAbove = above >= 0 ? 1.f : 0.f, bottomOffset = paper.bottomShadowOffset;
  paper.bottomShadow.anchoredPosition = {
      rest * sideX * (1 - c * c * isAbove) - (w / 2 - w / 2 * s - c * shadowLength / 2 + s * bottomOffset) * sideX,
      std::max(0.f, above) - (h / 2 + w / 2 * c - s * shadowLength / 2 - c * bottomOffset) * sideY, 0};

  // `Tick` uses this only without `stableTop`.
  paper.top.anchoredPosition.y = -middle.Length();
}

}  // namespace Lumora::GamePlay
