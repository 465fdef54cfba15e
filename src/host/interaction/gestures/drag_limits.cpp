/*
 * Keeps a dragged screen point inside four pixel margins, and supplies geometry for dragging: axis
 * locks, a plane and the corners of a box. SetMargins and FindArea write the same four fields, so
 * the setter called last decides where the limits come from. In area mode, Apply first has
 * FindArea project the box, which is skipped while the screen keeps its size unless refreshing is
 * on. The banner is stored apart and holds in either mode.
 */
#include "host/interaction/gestures/drag_limits.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/gpu/screen.h"
#include "engine/scene/scene_object.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

// A pair names the locked axes, not the free ones: with XY only z follows the wanted place.
Vector3 WithLockedAxes(LimitShaft lock, const Vector3& own, const Vector3& wanted) {
  const auto isAny = [&](auto... locks) { return ((lock == locks) || ...); };
  using enum LimitShaft;
  return {
      isAny(X, XY, XZ) ? own.x : wanted.x, isAny(Y, XY, YZ) ? own.y : wanted.y, isAny(Z, XZ, YZ) ? own.z : wanted.z};
}

Plane DragPlane(const Vector3& point, const Vector3& normal, const Ref<Camera>& camera) {
  return Plane::Through(normal == Vector3{} ? camera->GetTransform()->Forward() : normal, point);
}

Array<Vector3> BoxPoints(const BoxCollider& box) {
  static constexpr Vector3 kCorners[] = {
      {-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}, {-1, 1, 1}, {1, 1, 1}, {1, 1, -1}, {-1, 1, -1}};
  const Ref<Transform> transform = box.GetTransform();
  const Vector3 half = Vector3::Multiply(box.Size(), transform->WorldScale()) / 2;
  Array<Vector3> points{std::span(kCorners)};
  for (Vector3& point : points) {
    point = box.Bounds().center + transform->Rotation() * Vector3::Multiply(point, half);
  }
  return points;
}

void DragLimits::SetMargins(int32_t left, int32_t right, int32_t up, int32_t down, ScreenAdapterType design) {
  const int32_t width = design == ScreenAdapterType::Adapter16x9 ? 1366 : 1024;
  const auto scaled = [](int32_t margin, int32_t screen, int32_t designed) {
    // The product is taken in 64 bits so that it can't overflow, and the fraction is dropped: 100
    // in the 1366 design becomes 140 on a screen 1920 wide.
    return static_cast<int32_t>(int64_t{margin} * screen / designed);
  };
  _left = scaled(left, Screen::Width(), width);
  _right = scaled(right, Screen::Width(), width);
  _up = scaled(up, Screen::Height(), 768);
  _down = scaled(down, Screen::Height(), 768);
  _type = LimitType::Screen;
}

void DragLimits::SetBanner(float scale) {
  _banner = scale;
  if (_type == LimitType::Null) _type = LimitType::Screen;
}

void DragLimits::SetArea(const Ref<BoxCollider>& box) {
  if (!box) return Console::Error("限制拖拽区域的物体没有BoxCollider组件！");
  _box = box;
  // Forgets the measured size, so that the next Apply measures the new box even on an unchanged
  // screen.
  _screen = {};
  _type = LimitType::Area;
}
void DragLimits::SetArea(const Ref<SceneObject>& object) { SetArea(object->GetComponent<BoxCollider>()); }

void DragLimits::FindArea(const Ref<Camera>& camera) {
  const Vector2 screen{static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
  if (_screen == screen && !_alwaysRefresh) return;
  Vector2 min{100000, 100000}, max;
  for (const Vector3& corner : BoxPoints(*_box)) {
    const Vector3 point = camera->WorldToScreen(corner);
    min = {std::min(min.x, point.x), std::min(min.y, point.y)};
    max = {std::max(max.x, point.x), std::max(max.y, point.y)};
  }
  _left = Numbers::Truncate(min.x);
  // Stored as a distance from the far edge, since Apply subtracts it from the width again: 1920 -
  // 1500 gives 420.
  _right = Screen::Width() - Numbers::Truncate(max.x);
  _down = Numbers::Truncate(min.y);
  _up = Screen::Height() - Numbers::Truncate(max.y);
  _screen = screen;
}

bool DragLimits::Apply(Vector3& screen, const Ref<Camera>& camera) {
  if (_type == LimitType::Area) FindArea(camera);
  const auto width = static_cast<float>(Screen::Width()), height = static_cast<float>(Screen::Height());
  const Vector3 before = screen;
  const auto limited = [](float value, int32_t least, float most) {
    return value > most ? most : std::max(value, static_cast<float>(least));
  };
  screen.x = limited(screen.x, _left, width - static_cast<float>(_right));
  screen.y = limited(screen.y, _down, height - static_cast<float>(_up));
  // At a scale of 1, a 1920x1080 screen loses its top 270 pixels, and a 1024x768 one 153.6.
  const float band = _banner * (width / height > 1.5f ? height * 0.25f : height / 5);
  if (band > 0) screen.y = std::min(screen.y, height - band);
  return !(screen == before);
}

}  // namespace Lumora::Nimbra::Interaction
