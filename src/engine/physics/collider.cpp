/*
 * Tests rays against boxes, balls and triangle meshes, and builds the Bullet shapes with which
 * bodies bump into them. A ray goes through `Raycast`, which lets the tree catch up, hands an
 * evened ray to the `Meet` of the shape and then adds the collider and the point. `Meet` works
 * from `_place`, while `Bounds` and `MakeShape` ask the transform itself. Setters that change a
 * shape end in `Reshape`, so that neither the tree nor `Dynamics` goes on with the old one. A mesh
 * is copied once into a `Surface`, which serves both rays and bodies.
 */
#include "engine/physics/collider.h"

#include <algorithm>
#include <cmath>

#include "engine/core/guarded.h"
#include "engine/math/bounds_in_world.h"
#include "engine/physics/bullet.h"
#include "engine/physics/collider_tree.h"
#include "engine/physics/dynamics.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

/// The part of a line inside a box, by the length of its direction. `axis` is the one whose side it enters.
struct LinePart {
  float from = -std::numeric_limits<float>::infinity(), to = std::numeric_limits<float>::infinity();
  int axis = 0;
};
// Narrows `part` axis by axis to the stretch that lies between both sides of the box. With origin
// -3, direction 1 and sides at -1 and 1, an axis gives 2 to 4. The latest entry and the earliest
// exit win, and the line misses if the entry comes after the exit. A flat box can still be met,
// since the two may be equal.
bool Clip(const Ray& line, const Vector3& min, const Vector3& max, LinePart& part) {
  const float origin[] = {line.origin.x, line.origin.y, line.origin.z};
  const float direction[] = {line.direction.x, line.direction.y, line.direction.z};
  const float lowest[] = {min.x, min.y, min.z}, highest[] = {max.x, max.y, max.z};
  for (int axis = 0; axis < 3; ++axis) {
    // A line parallel to these two sides never crosses them, so dividing would be useless: it is
    // between them everywhere or nowhere. The negated test also turns away an origin that is not a
    // number.
    if (direction[axis] == 0) {
      if (!(origin[axis] >= lowest[axis] && origin[axis] <= highest[axis])) return false;
      continue;
    }
    float from = (lowest[axis] - origin[axis]) / direction[axis], to = (highest[axis] - origin[axis]) / direction[axis];
    if (from > to) std::swap(from, to);
    if (from > part.from) {
      part.from = from;
      part.axis = axis;
    }
    part.to = std::min(part.to, to);
  }
  return part.from <= part.to;
}

/// As a collider's object sees it. The direction keeps no length, so that distances stay those of the world.
Ray ToLocal(const Ray& ray, const Matrix4x4& toLocal) {
  // In an object scaled by 2, a direction of length 1 becomes 0.5 long. A side 4 away in the world
  // is 2 away here, and 2 / 0.5 gives 4 again. Normalizing the direction would break this.
  return {toLocal.TransformPoint(ray.origin), toLocal.TransformVector(ray.direction)};
}

/// What stands upright on a surface there, in the world and against the ray.
Vector3 NormalToWorld(const Vector3& normal, const Matrix4x4& toLocal, const Ray& ray) {
  // Multiplies by the transposed inverse of the object's matrix, since a normal that was scaled
  // like a point would lean over on an unevenly stretched object.
  const Matrix4x4& m = toLocal;
  const Vector3 turned = Vector3{
      m.m00 * normal.x + m.m10 * normal.y + m.m20 * normal.z, m.m01 * normal.x + m.m11 * normal.y + m.m21 * normal.z,
      m.m02 * normal.x + m.m12 * normal.y + m.m22 * normal.z};
  const float length = turned.Length();
  // A normal without length stays zero instead of being divided by zero.
  return turned * ((Vector3::Dot(turned, ray.direction) > 0 ? -1 : 1) / (length > 0 ? length : 1));
}

}  // namespace

void Collider::OnEnable() { ColliderTree::The().Add(*this); }
void Collider::OnDisable() {
  ColliderTree::The().Remove(*this);
  Dynamics::Forget(*this);
}
// `GetBody` searches upwards, so another parent can mean another body.
void Collider::OnParentChange() { Dynamics::Forget(*this); }
void Collider::Reshape() {
  // A disabled collider isn't in the tree; `OnEnable` adds it with the values it has by then.
  if (!IsActiveAndEnabled()) return;
  ColliderTree::The().Update(*this);
  Dynamics::Forget(*this);
}
void Collider::SetIsTrigger(bool isTrigger) {
  // The tree needs no update here, because the bounds don't depend on this.
  _isTrigger = isTrigger;
  Dynamics::Forget(*this);
}

Ref<Rigidbody> Collider::GetBody() const {
  const Ref<SceneObject> owner = Owner();
  const Ref<Rigidbody> body = owner ? owner->GetComponentInParents<Rigidbody>() : nullptr;
  // A body that is found but switched off counts as none; the search doesn't go on above it.
  return body && body->IsActiveAndEnabled() ? body : nullptr;
}

bool Collider::Raycast(const Ray& ray, RayHit& hit, float distance) const {
  // After a miss the caller finds an empty hit, not what a `Meet` that failed halfway has written
  // into `found`.
  hit = {};
  const Ray even = Ray::From(ray.origin, ray.direction);
  RayHit found;
  // Must come before `Meet`, which relies on `_place` being up to date.
  ColliderTree::The().Follow();
  if (!_leaf || !Meet(even, found) || !(found.distance <= distance)) return false;
  hit = found;
  hit.collider = const_cast<Collider*>(this);
  hit.point = even.GetPoint(hit.distance);
  return true;
}

void BoxCollider::SetCenter(const Vector3& center) {
  _center = center;
  Reshape();
}
void BoxCollider::SetSize(const Vector3& size) {
  _size = size;
  Reshape();
}
Bounds BoxCollider::Bounds() const {
  // The larger of size and negated size is the size without its sign, so a negative size gives the
  // same box.
  return BoundsInWorld({_center, Vector3::Max(_size, -_size)}, GetTransform()->ToWorld());
}
bool BoxCollider::Meet(const Ray& ray, RayHit& hit) const {
  const Vector3 half = Vector3::Max(_size, -_size) / 2;
  LinePart part;
  // A ray that begins inside enters at a negative distance and so doesn't meet the box.
  if (!Clip(ToLocal(ray, _place.toLocal), _center - half, _center + half, part) || !(part.from >= 0)) return false;
  hit.distance = part.from;
  hit.normal = NormalToWorld(
      {part.axis == 0 ? 1.f : 0, part.axis == 1 ? 1.f : 0, part.axis == 2 ? 1.f : 0}, _place.toLocal, ray);
  return std::isfinite(part.from);
}
std::unique_ptr<btCollisionShape> BoxCollider::MakeShape(bool falls, Vector3& center) const {
  // The shape gets the scale worked into its numbers: size 1, 1, 1 at scale 2, -3, 1 gives half
  // sides of 1, 1.5 and 0.5.
  const Vector3 scale = GetTransform()->WorldScale(), size = Vector3::Multiply(_size, scale);
  center = Vector3::Multiply(_center, scale);
  auto box = std::make_unique<btBoxShape>(ToBullet(Vector3::Max(size, -size) / 2));
  if (!falls) box->setMargin(0.01f);  // Bullet rounds its edges by that, which is felt between two tiles
  return box;
}

void SphereCollider::SetCenter(const Vector3& center) {
  _center = center;
  Reshape();
}
void SphereCollider::SetRadius(float radius) {
  _radius = radius;
  Reshape();
}
float SphereCollider::WorldRadius() const {
  const Vector3 scale = GetTransform()->WorldScale();
  // A radius of 0.5 at scale 1, -4, 2 gives 2.
  return std::fabs(_radius) * std::max({std::fabs(scale.x), std::fabs(scale.y), std::fabs(scale.z)});
}
Bounds SphereCollider::Bounds() const {
  const float size = 2 * WorldRadius();
  return {GetTransform()->PointToWorld(_center), {size, size, size}};
}
bool SphereCollider::Meet(const Ray& ray, RayHit& hit) const {
  // The ball is read back from the bounds, so `Bounds` must keep returning a cube around it with
  // the diameter as its side.
  const Vector3 center = _place.bounds.center, toCenter = center - ray.origin;
  const float radius = _place.bounds.size.x / 2, along = Vector3::Dot(toCenter, ray.direction);
  // This is the squared distance between the ball's middle and the line. It holds only for a
  // direction of length 1.
  const float aside = (toCenter - ray.direction * along).SquaredLength();
  if (!(aside <= radius * radius)) return false;
  // Goes back from the point nearest to the middle by half the chord. With radius 5, a line
  // passing 3 aside and `along` 10, that is 10 - 4 = 6. From inside the ball the result is
  // negative, which counts as a miss.
  hit.distance = along - std::sqrt(radius * radius - aside);
  hit.normal = (ray.GetPoint(hit.distance) - center).Normalized();
  return hit.distance >= 0;
}
std::unique_ptr<btCollisionShape> SphereCollider::MakeShape(bool, Vector3& center) const {
  center = Vector3::Multiply(_center, GetTransform()->WorldScale());
  return std::make_unique<btSphereShape>(WorldRadius());
}

/// A copy of a mesh's triangles with a tree over them.
struct MeshCollider::Surface {
  // Bullet's triangle array points into `positions` and `corners` without copying them, and the
  // shape points to that array. They must stay unchanged as long as the shape is used, and the
  // order of the fields has the shape destroyed first.
  Array<Vector3> positions;
  Array<int32_t> corners;
  Array<Vector2> uv, uv2;
  Engine::Bounds bounds;
  std::unique_ptr<btTriangleIndexVertexArray> triangles;
  std::unique_ptr<btBvhTriangleMeshShape> shape;  // none without triangles

  explicit Surface(const Mesh& mesh)
      : positions(mesh.Vertices()), corners(mesh.Triangles()), uv(mesh.GetUv(0)), uv2(mesh.GetUv(1)) {
    constexpr size_t kMostPacked = 1 << 21;  // triangles in Bullet's small kind of tree
    const size_t count = corners.Span().size() / 3;
    if (count == 0) return;
    for (const Vector3& position : positions) {
      // The squared length also overflows for finite but huge corners, so those are refused too.
      if (!std::isfinite(position.SquaredLength())) {
        throw ArgumentException("A mesh with a corner that is nowhere can't be hit.");
      }
    }
    Vector3 min = positions[static_cast<size_t>(corners[0])], max = min;
    for (const int32_t corner : corners) {
      min = Vector3::Min(min, positions[static_cast<size_t>(corner)]);
      max = Vector3::Max(max, positions[static_cast<size_t>(corner)]);
    }
    bounds = Engine::Bounds::FromCorners(min, max);
    triangles = std::make_unique<btTriangleIndexVertexArray>(
        static_cast<int>(count), corners.Data(), static_cast<int>(3 * sizeof(int32_t)),
        static_cast<int>(positions.Length()), &positions.Data()->x, static_cast<int>(sizeof(Vector3)));
    shape = std::make_unique<btBvhTriangleMeshShape>(triangles.get(), count < kMostPacked);
  }
  Surface() = default;

  Vector2 Mix(const Array<Vector2>& values, int32_t triangle, float v, float w) const {
    // Without one value for each corner position there is nothing to look up, and the result is
    // zero.
    if (values.Span().size() != positions.Length()) return {};
    auto at = [&](size_t corner) {
      return values[static_cast<size_t>(corners[static_cast<size_t>(triangle) * 3 + corner])];
    };
    // The weights add up to 1: with v = 0.25 and w = 0.5, the first corner counts 0.25.
    return at(0) * (1 - v - w) + at(1) * v + at(2) * w;
  }
};

void MeshCollider::SetSharedMesh(std::shared_ptr<Mesh> mesh) {
  Dynamics::Forget(*this);  // its shape uses the surface
  _mesh = std::move(mesh);
  // Dropping the copy even for the same mesh is what makes setting it again pick up changes.
  _surface = nullptr;
  Reshape();
}
const MeshCollider::Surface& MeshCollider::Read() const {
  if (!_surface && _mesh && !_mesh->IsDestroyed()) {
    Guarded([&] { _surface = std::make_shared<Surface>(*_mesh); });
  }
  // An empty surface is kept where no copy came about, so later calls don't try again until
  // `SetSharedMesh` clears it.
  if (!_surface) _surface = std::make_shared<Surface>();
  return *_surface;
}
Bounds MeshCollider::Bounds() const { return BoundsInWorld(Read().bounds, GetTransform()->ToWorld()); }

bool MeshCollider::Meet(const Ray& ray, RayHit& hit) const {
  const Surface& surface = Read();
  if (!surface.shape) return false;
  const Ray line = ToLocal(ray, _place.toLocal);
  const float length = line.direction.Length();
  // A little more than its box, since the box may be flat.
  const float edge = surface.bounds.size.Length() / 100 + 1e-6f;
  const Vector3 around{edge, edge, edge};
  LinePart part;
  if (!(length > 0) || !Clip(line, surface.bounds.Min() - around, surface.bounds.Max() + around, part)) return false;
  // The exit lies behind the origin when the whole box does. It must be finite because Bullet
  // needs an end point for its ray.
  if (!(part.to >= 0) || !std::isfinite(part.to)) return false;

  struct Nearest : btTriangleCallback {
    Ray line;
    float distance = std::numeric_limits<float>::infinity(), v = 0, w = 0;
    int32_t triangle = -1;
    Vector3 normal;
    // Gets the triangles that Bullet's tree offers, in no order of distance, and keeps the
    // nearest. It solves for the weights of the second and third corner and for the distance along
    // the line. The sign of `volume` isn't tested, which is why both sides are met.
    void processTriangle(btVector3* corners, int, int index) override {
      const Vector3 a = FromBullet(corners[0]), b = FromBullet(corners[1]) - a, c = FromBullet(corners[2]) - a;
      const Vector3 across = Vector3::Cross(line.direction, c), from = line.origin - a;
      const float volume = Vector3::Dot(b, across);
      // The ray runs parallel to the triangle, or the triangle has no area.
      if (volume == 0) return;
      const Vector3 beside = Vector3::Cross(from, b);
      const float atB = Vector3::Dot(from, across) / volume, atC = Vector3::Dot(line.direction, beside) / volume;
      const float along = Vector3::Dot(c, beside) / volume;
      constexpr float kSlip = 1e-5f;  // or a ray could slip through between two triangles
      if (!(atB >= -kSlip && atC >= -kSlip && atB + atC <= 1 + kSlip && along >= 0 && along < distance)) return;
      distance = along;
      v = atB;
      w = atC;
      triangle = index;
      normal = Vector3::Cross(b, c);
    }
  } nearest;
  nearest.line = line;
  // Bullet only searches the stretch inside the box, but `processTriangle` measures from the ray's
  // own origin, so distances need no correction.
  surface.shape->performRaycast(
      &nearest, ToBullet(line.GetPoint(std::max(part.from, 0.f))), ToBullet(line.GetPoint(part.to)));
  if (nearest.triangle < 0) return false;
  hit.distance = nearest.distance;
  hit.normal = NormalToWorld(nearest.normal, _place.toLocal, ray);
  hit.triangleIndex = nearest.triangle;
  hit.uv = surface.Mix(surface.uv, nearest.triangle, nearest.v, nearest.w);
  hit.uv2 = surface.Mix(surface.uv2, nearest.triangle, nearest.v, nearest.w);
  return true;
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(bool falls, Vector3& center) const {
  center = {};
  const Surface& surface = Read();
  if (!surface.shape) return nullptr;
  const btVector3 scale = ToBullet(GetTransform()->WorldScale());
  // The tree is shared with `Meet`, which needs it unscaled, so the scale goes into a wrapper.
  // That wrapper only points to the surface's shape and must not outlive it.
  if (!falls) return std::make_unique<btScaledBvhTriangleMeshShape>(surface.shape.get(), scale);
  // The hull takes in all positions of the mesh, even those that no triangle uses, and copies
  // them.
  auto hull = std::make_unique<btConvexHullShape>(
      &surface.positions.Data()->x, static_cast<int>(surface.positions.Length()), sizeof(Vector3));
  hull->setMargin(0.002f);  // Bullet adds that all around, from the next change on
  hull->setLocalScaling(scale);
  hull->optimizeConvexHull();
  return hull;
}

}  // namespace Engine
