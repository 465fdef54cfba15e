/*
 * Follows a finger on a picture and finds out what it touches in the world that the picture shows.
 * `OnUpdate` polls the touches, and the hooks of the derived classes get each change of the
 * followed one. A screen position becomes a share of the picture, then a ray from
 * `RenderTexutreCamera`, and then a test against the colliders. One of the `Init` methods has to
 * come first, since without a picture there is no ray and no touch can hit.
 */
#include "host/interaction/gestures/v_base_event.h"

#include <algorithm>

#include "engine/input/touch_input.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void VBaseEvent::Init(Ref<Camera> screenCamera, Ref<UiTransform> screen, Ref<Camera> renderTextureCamera) {
  _screenCamera = screenCamera;
  _screen = screen;
  RenderTexutreCamera = renderTextureCamera;
  // This decides which fields `GetViewportPosition` reads, so whatever an earlier `Init` of the
  // other kind left behind is not looked at.
  _renderType = RenderType::RawImage;
}
void VBaseEvent::Init(Ref<Camera> screenCamera, Ref<Transform> point0, Ref<Transform> point1,
                      Ref<Camera> renderTextureCamera) {
  _screenCamera = screenCamera;
  _point0 = point0;
  _point1 = point1;
  RenderTexutreCamera = renderTextureCamera;
  _renderType = RenderType::Model;
}

// Gives the position as a share of the picture's width and height. With the first corner at (100,
// 200) and a size of (400, 300), the point (300, 275) becomes (0.5, 0.25). Points outside the
// picture are not cut off, but give values below 0 or above 1.
std::optional<Vector2> VBaseEvent::GetViewportPosition(const Vector2& screen) const {
  Vector3 corners[2];
  Ref<Transform> surface;
  if (_renderType == RenderType::RawImage && _screen) {
    const Array<Vector3> all = _screen->WorldCorners();
    corners[0] = all[0];
    corners[1] = all[2];
    surface = _screen;
  } else if (_renderType == RenderType::Model && _point0 && _point1) {
    corners[0] = _point0->Position();
    corners[1] = _point1->Position();
    surface = _point0;
  } else {
    return std::nullopt;
  }
  const Ref<Camera> camera = CameraOf(surface, _screenCamera);
  const Vector2 begin = ScreenPointOf(corners[0], camera), size = ScreenPointOf(corners[1], camera) - begin;
  // A picture without width or height, such as a surface seen edge on, would lead to a division by
  // zero.
  if (size.x == 0 || size.y == 0) return std::nullopt;
  return Vector2{(screen.x - begin.x) / size.x, (screen.y - begin.y) / size.y};
}

// For callers that need a ray. The class itself uses `FindRay`, where having no picture is an
// ordinary result.
Ray VBaseEvent::GetRay(const Vector2& screen) const {
  if (const auto ray = FindRay(screen)) return *ray;
  throw InvalidOperationException(fmt::format("{} is shown in no picture.", Name()));
}

std::optional<Ray> VBaseEvent::FindRay(const Vector2& screen) const {
  const auto viewport = GetViewportPosition(screen);
  if (!viewport || !RenderTexutreCamera) return std::nullopt;
  return RenderTexutreCamera->ViewportRay({viewport->x, viewport->y, 0});
}

// Looks at all hits along the ray, so the object also counts when another collider is in front of
// it.
bool VBaseEvent::IsHit(const Vector2& screen) const {
  const auto ray = FindRay(screen);
  return ray && std::ranges::any_of(
                    Physics::RaycastAll(*ray), [&](const RayHit& hit) { return hit.GetTransform() == GetTransform(); });
}

void VBaseEvent::Release(const Vector2& screen) {
  // The state is cleared before the hook runs, so `Ended` comes once per press, even if the hook
  // calls `Release` again.
  if (std::exchange(DownState, false)) Ended(screen);
}

void VBaseEvent::OnUpdate() {
  const Array<Touch> touches = Input::Touches();
  if (!DownState) {
    // Only a touch that begins in this frame is taken. A finger that slides onto the object from
    // elsewhere is ignored.
    const auto* began = std::ranges::find_if(
        touches, [&](const Touch& touch) { return touch.phase == TouchPhase::Began && IsHit(touch.position); });
    if (began == touches.end()) return;
    _fingerId = began->fingerId;
    DownState = true;
    return Began(began->position);
  }
  const auto* touch = std::ranges::find(touches, _fingerId, &Touch::fingerId);
  if (touch == touches.end()) return;
  switch (touch->phase) {
    case TouchPhase::Began: break;
    case TouchPhase::Moved: Moved(touch->position); break;
    case TouchPhase::Stationary: Stationary(touch->position); break;
    case TouchPhase::Ended:
    case TouchPhase::Cancelled: Release(touch->position); break;
  }
}

void VDownEvent::Began(const Vector2&) {
  Call(_downAction1);
  Call(_downAction2, this);
}

// The ray is cast again at the place of release, as the object or the finger may have moved since
// the press.
void VClickEvent::Ended(const Vector2& screen) {
  if (!IsHit(screen)) return;
  Call(_clickAction1);
  Call(_clickAction2, this);
}

}  // namespace Lumora::Nimbra::Interaction
