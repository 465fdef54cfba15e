#include "engine/physics/seams.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>

#include "engine/physics/bullet.h"
#include "engine/physics/ground_piece.h"

namespace Engine {
namespace {

using Piece = GroundPiece<Vector3>;

/// A triangle as a thin plate whose upper side is towards `body`.
Piece TriangleAt(const btTransform& place, const btVector3* corners, const Vector3& body) {
  Piece piece;
  for (int i = 0; i < 3; ++i) piece.corners.push_back(FromBullet(place * corners[i]));
  const Vector3 &a = piece.corners[0], &b = piece.corners[1], &c = piece.corners[2];
  Vector3 up = Vector3::Cross(b - a, c - a).Normalized();
  if (Vector3::Dot(up, body - a) < 0) up = -up;
  piece.sides.push_back({up, Vector3::Dot(up, a)});
  piece.sides.push_back({-up, 2 * Piece::kNear - Vector3::Dot(up, a), false});
  for (const auto& [from, to, opposite] : {std::tuple(a, b, c), {b, c, a}, {c, a, b}}) {
    Vector3 out = Vector3::Cross(to - from, up).Normalized();
    if (Vector3::Dot(out, opposite - from) > 0) out = -out;
    piece.sides.push_back({out, Vector3::Dot(out, from), false});
  }
  return piece;
}

Piece BoxAt(const btTransform& place, const btBoxShape& box) {
  Piece piece;
  const btVector3 half = box.getHalfExtentsWithMargin();
  for (int i = 0; i < 8; ++i) {
    const btVector3 corner(i & 1 ? 1 : -1, i & 2 ? 1 : -1, i & 4 ? 1 : -1);
    piece.corners.push_back(FromBullet(place * (half * corner)));
  }
  const Vector3 center = FromBullet(place.getOrigin());
  for (int axis = 0; axis < 3; ++axis) {
    const Vector3 normal = FromBullet(place.getBasis().getColumn(axis));
    for (const Vector3& side : {normal, -normal})
      piece.sides.push_back({side, Vector3::Dot(side, center) + half[axis]});
  }
  return piece;
}

/// Finds the pieces that go on where `ground` ends.
struct PiecesBeside : btBroadphaseAabbCallback, btTriangleCallback {
  PiecesBeside(const btCollisionObjectWrapper& ground, const btVector3& point, const Vector3& body,
               btBroadphaseInterface& objects)
      : _ground(ground), _point(point), _body(body) {
    objects.aabbTest(point - kAround, point + kAround, *this);
  }
  std::vector<Piece> found;

 private:
  bool process(const btBroadphaseProxy* proxy) override {
    const auto& object = *static_cast<const btCollisionObject*>(proxy->m_clientObject);
    if (!object.isStaticOrKinematicObject() || !object.hasContactResponse()) return true;
    const btCollisionShape& shape = *object.getCollisionShape();
    _place = object.getWorldTransform();
    _isSame = &object == _ground.getCollisionObject();
    if (shape.isConcave()) {
      const btVector3 local = _place.invXform(_point);
      static_cast<const btConcaveShape&>(shape).processAllTriangles(this, local - kAround, local + kAround);
    } else if (shape.getShapeType() == BOX_SHAPE_PROXYTYPE && !_isSame) {
      Take(BoxAt(_place, static_cast<const btBoxShape&>(shape)));
    }
    return true;
  }
  void processTriangle(btVector3* corners, int, int index) override {
    if (!_isSame || index != _ground.m_index) Take(TriangleAt(_place, corners, _body));
  }
  void Take(Piece piece) {
    if (piece.Distance(FromBullet(_point)) < Piece::kNear) found.push_back(std::move(piece));
  }

  inline static const btVector3 kAround{Piece::kNear, Piece::kNear, Piece::kNear};
  const btCollisionObjectWrapper& _ground;
  const btVector3 _point;
  const Vector3 _body;
  btTransform _place;
  bool _isSame = false;
};

}  // namespace

void SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b,
                btBroadphaseInterface& objects) {
  const bool isFirst = a.getCollisionObject()->isStaticOrKinematicObject();
  const btCollisionObjectWrapper &ground = isFirst ? a : b, &body = isFirst ? b : a;
  const btCollisionShape& shape = *ground.getCollisionShape();
  const bool isTriangle = shape.getShapeType() == TRIANGLE_SHAPE_PROXYTYPE;
  if (!isTriangle && shape.getShapeType() != BOX_SHAPE_PROXYTYPE) return;
  const btTransform& place = ground.getWorldTransform();
  btVector3& onGround = isFirst ? contact.m_positionWorldOnA : contact.m_positionWorldOnB;
  btVector3& onBody = isFirst ? contact.m_positionWorldOnB : contact.m_positionWorldOnA;
  const Vector3 center = FromBullet(body.getWorldTransform().getOrigin()), point = FromBullet(onGround);
  const Vector3 normal = FromBullet(contact.m_normalWorldOnB) * (isFirst ? -1 : 1);
  const Piece piece = isTriangle ? TriangleAt(place, static_cast<const btTriangleShape&>(shape).m_vertices1, center)
                                 : BoxAt(place, static_cast<const btBoxShape&>(shape));
  std::vector<Piece> beside;
  if (!piece.IsAmid(point)) beside = PiecesBeside(ground, onGround, center, objects).found;
  const Piece::Side* side = piece.TouchedSide(point, normal, center, beside);
  if (!side) return;

  const bool isBall = body.getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE;
  const Piece::Side* below = isBall ? piece.SideBelow(center) : side;
  // Bullet lets this contact replace one with the neighbour, if that is close, so it has to become the same.
  for (size_t i = 0; !below && i < beside.size(); ++i) below = beside[i].SideBelow(center);
  if (below) side = below;
  const btVector3 up = ToBullet(side->normal);
  if (isBall) {
    onBody = ToBullet(center) - up * static_cast<const btSphereShape&>(*body.getCollisionShape()).getRadius();
  }
  contact.m_distance1 = side->Distance(FromBullet(onBody));
  onGround = onBody - up * contact.m_distance1;
  contact.m_normalWorldOnB = isFirst ? -up : up;
  if (!below) {
    // The ball lies on a piece further away. Bullet drops contacts whose points are far apart.
    onBody += up;
    contact.m_distance1 = BT_INFINITY;
  }
  contact.m_localPointA = a.getCollisionObject()->getWorldTransform().invXform(contact.m_positionWorldOnA);
  contact.m_localPointB = b.getCollisionObject()->getWorldTransform().invXform(contact.m_positionWorldOnB);
}

}  // namespace Engine
