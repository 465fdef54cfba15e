/*
 * Compares UI rectangles with the screen by way of their four corners. GetUIPoints turns the
 * corners into pixels, and the other two functions build on its result and on the order of the
 * corners.
 */
#include "host/interaction/math/ui_math.h"

#include <algorithm>

#include "engine/gpu/screen.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Math {

using namespace Engine;

Array<Vector2> UIMath::GetUIPoints(Ref<UiTransform> UIRect, Ref<Camera> UICamera) {
  const Array<Vector3> corners = UIRect->WorldCorners();
  Array<Vector2> points(corners.Length());
  for (size_t i = 0; i < points.Length(); ++i) {
    // Without a camera the corners count as pixels already, and just their depth is dropped.
    points[i] = (UICamera ? UICamera->WorldToScreen(corners[i]) : corners[i]).XY();
  }
  return points;
}

bool UIMath::IsUIInScreen(Ref<UiTransform> UIRect, Ref<Camera> UICamera) {
  const auto width = static_cast<float>(UICamera ? UICamera->PixelWidth() : Screen::Width());
  const auto height = static_cast<float>(UICamera ? UICamera->PixelHeight() : Screen::Height());
  return std::ranges::any_of(GetUIPoints(UIRect, UICamera), [&](const Vector2& point) {
    return point.x > 0 && point.x < width && point.y > 0 && point.y < height;
  });
}

Vector2 UIMath::ScreenPositionToUV(const Vector2& screenPosition, Ref<SceneObject> targetUI, Ref<Camera> UICamera) {
  const Array<Vector2> corners = GetUIPoints(targetUI->GetComponent<UiTransform>(), UICamera);
  const Vector2 way = screenPosition - corners[0];
  // The share of an edge that the point has covered. For an edge of (200, 0) and a way of (50, 30)
  // it is 10000 / 40000 = 0.25. It isn't limited, so points outside the rectangle give values
  // below 0 or above 1.
  const auto along = [&](const Vector2& edge) { return Vector2::Dot(way, edge) / edge.SquaredLength(); };
  return {along(corners[3] - corners[0]), along(corners[1] - corners[0])};
}

}  // namespace Lumora::Nimbra::Math
