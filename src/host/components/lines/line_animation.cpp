/*
 * Moves the points of a line from the mouth to their targets, each by its own clock, and lists
 * where they are now.
 */
#include "host/components/lines/line_animation.h"

#include "engine/scene/frame.h"

namespace App::Main {

using namespace Engine;

void LineAnimation::UpdatePoints() {
  constexpr float kTiny = 0.000001f;
  for (SimplePoint& point : *Points) {
    if (!(point.Time < point.LifeTime)) continue;
    // The position is taken before `Time` grows, so a point's first pass leaves it at its start.
    point.CurPositionWS =
        Vector3::Lerp(point.InitPositionWS, point.TargetPositionWS, point.Time / (point.LifeTime + kTiny));
    point.Time += Time::Delta();
  }
}

Array<Vector3> LineAnimation::GetPositions() const {
  Array<Vector3> positions(Points->size());
  std::ranges::transform(*Points, positions.begin(), &SimplePoint::CurPositionWS);
  return positions;
}
Array<Vector3> LineAnimation::GetInvPosition() const {
  const Array<Vector3> positions = GetPositions();
  std::ranges::reverse(positions);
  return positions;
}

}  // namespace App::Main
