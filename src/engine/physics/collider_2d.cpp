/*
 * Keeps the list of enabled flat colliders and works out where their shapes lie in the world. A
 * shape class gives only its local outline; `WorldOutline` adds the offset and the object's
 * matrix, and `Bounds` and `Contains` start from that result, computed anew at each call. The
 * setters here store their value first and then call `Reshape`, which passes the collider to
 * `Dynamics2D::Forget`.
 */
#include "engine/physics/collider_2d.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/dynamics_2d.h"
#include "engine/physics/polygons.h"

namespace Engine {
namespace {
std::vector<Collider2D*>& AllEnabled() {
  // Never freed, so a collider that is disabled while the program exits still finds a list to
  // leave.
  static auto& enabled = *new std::vector<Collider2D*>();
  return enabled;
}
}  // namespace

const std::vector<Collider2D*>& Collider2D::All() { return AllEnabled(); }
void Collider2D::OnEnable() { AllEnabled().push_back(this); }
void Collider2D::OnDisable() {
  std::erase(AllEnabled(), this);
  Reshape();
}
void Collider2D::OnParentChange() { Reshape(); }
void Collider2D::Reshape() { Dynamics2D::Forget(*this); }
void Collider2D::SetIsTrigger(bool isTrigger) {
  _isTrigger = isTrigger;
  Reshape();
}
void Collider2D::SetOffset(const Vector2& offset) {
  _offset = offset;
  Reshape();
}
Ref<Rigidbody2D> Collider2D::GetBody() const {
  const Ref<SceneObject> owner = Owner();
  const Ref<Rigidbody2D> body = owner ? owner->GetComponentInParents<Rigidbody2D>() : nullptr;
  return body && body->IsActiveAndEnabled() ? body : nullptr;
}

Collider2D::Outline Collider2D::WorldOutline() const {
  const Matrix4x4& m = GetTransform()->ToWorld();
  Outline outline = GetOutline();
  for (Vector2& point : outline.points) {
    // Added before the matrix, so the offset turns and stretches with the object.
    point += _offset;
    point = {m.m00 * point.x + m.m01 * point.y + m.m03, m.m10 * point.x + m.m11 * point.y + m.m13};
  }
  // The lengths of the matrix's first two columns are the scales along x and y: with 2 and 3, a
  // radius of 0.5 becomes 1.5.
  outline.radius *= std::max(Vector2{m.m00, m.m10}.Length(), Vector2{m.m01, m.m11}.Length());
  return outline;
}
Bounds Collider2D::Bounds() const {
  const Outline outline = WorldOutline();
  const Vector3 position = GetTransform()->Position();
  if (outline.points.empty()) return {position, {}};
  Vector2 min = outline.points.front(), max = min;
  for (const Vector2& point : outline.points) {
    // `std::fmin` and `std::fmax` pass over a NaN when the other value is a number.
    min = {std::fmin(min.x, point.x), std::fmin(min.y, point.y)};
    max = {std::fmax(max.x, point.x), std::fmax(max.y, point.y)};
  }
  const Vector3 around{outline.radius, outline.radius, 0};
  return Engine::Bounds::FromCorners(
      Vector3{min.x, min.y, position.z} - around, Vector3{max.x, max.y, position.z} + around);
}
bool Collider2D::Contains(const Vector2& point) const {
  if (!IsActiveAndEnabled()) return false;
  const Outline outline = WorldOutline();
  // One point is a ball, edge included. Two points enclose no area and contain nothing.
  if (outline.points.size() == 1) return Vector2::Distance(outline.points[0], point) <= outline.radius;
  return outline.points.size() > 2 && IsInside(outline.points, point);
}

void BoxCollider2D::SetSize(const Vector2& size) {
  _size = size;
  Reshape();
}
Collider2D::Outline BoxCollider2D::GetOutline() const {
  const Vector2 half = _size / 2;
  return {{{-half.x, -half.y}, {half.x, -half.y}, {half.x, half.y}, {-half.x, half.y}}};
}

void CircleCollider2D::SetRadius(float radius) {
  _radius = radius;
  Reshape();
}
// A negative radius counts as its positive size; otherwise no distance could be within it.
Collider2D::Outline CircleCollider2D::GetOutline() const { return {{{0, 0}}, std::fabs(_radius)}; }

Array<Vector2> PolygonCollider2D::Points() const { return Array<Vector2>(std::span<const Vector2>(_points)); }
void PolygonCollider2D::SetPoints(const Array<Vector2>& points) {
  _points.assign(points.begin(), points.end());
  Reshape();
}
Collider2D::Outline PolygonCollider2D::GetOutline() const { return {_points}; }

}  // namespace Engine
