/*
 * Corrects contacts of a body with boxes and triangles of ground where one piece ends and the next
 * begins. SmoothSeam rebuilds the touched ground as a GroundPiece in world space, gathers the
 * pieces around the contact point only if that is near an edge, and lets TouchedSide choose the
 * side that counts. The contact then stays, is moved onto that side, or is reported as one to
 * drop. Balls on triangles are never moved, only kept or dropped.
 */
#include "engine/physics/seams.h"

#include <algorithm>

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
  // The corners may run either way round, so the face is turned towards the body. A mesh thus
  // counts as ground from both sides.
  if (Vector3::Dot(up, body - a) < 0) up = -up;
  piece.sides.push_back({up, Vector3::Dot(up, a)});
  // The underside lies 0.1 below the face, twice kNear. A point on the face is then at -0.1 from
  // it and isn't counted as near a second side, so IsAmid can hold in the middle.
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
  // A side's height is measured along its own normal: with the center at x = 5 and a half extent
  // of 2, the two sides have the heights 7 and -3.
  for (int axis = 0; axis < 3; ++axis) {
    const Vector3 normal = FromBullet(place.getBasis().getColumn(axis));
    for (const Vector3& side : {normal, -normal})
      piece.sides.push_back({side, Vector3::Dot(side, center) + half[axis]});
  }
  return piece;
}

/// Finds the pieces that go on where `ground` ends.
struct PiecesNearby : btBroadphaseAabbCallback, btTriangleCallback {
  PiecesNearby(const btCollisionObjectWrapper& ground, const btVector3& point, const Vector3& body,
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
    // processTriangle reads the place and _isSame, so both must be set before the triangles are
    // asked for.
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
    // Overlapping boxes are only a rough test: a slanted triangle can be far from the point
    // although its box isn't.
    if (piece.Distance(FromBullet(_point)) < Piece::kNear) found.push_back(std::move(piece));
  }

  inline static const btVector3 kAround{Piece::kNear, Piece::kNear, Piece::kNear};
  const btCollisionObjectWrapper& _ground;
  const btVector3 _point;
  const Vector3 _body;
  btTransform _place;
  bool _isSame = false;
};

Vector3 NearestOnTriangle(const Piece& triangle, const Vector3& point) {
  const Piece::Side& face = triangle.sides[0];
  const Vector3 foot = point - face.normal * face.Distance(point);
  if (triangle.Distance(foot) <= 1e-4f) return foot;
  Vector3 nearest = triangle.corners[0];
  for (size_t i = 0; i < 3; ++i) {
    const Vector3 &from = triangle.corners[i], way = triangle.corners[(i + 1) % 3] - from;
    // Clamping keeps the point on the edge: for one from x = 0 to 4 and a foot at x = 5, 20 / 16 =
    // 1.25 becomes 1, the end.
    const Vector3 on = from + way * std::clamp(Vector3::Dot(foot - from, way) / way.SquaredLength(), 0.f, 1.f);
    if (Vector3::Distance(on, foot) < Vector3::Distance(nearest, foot)) nearest = on;
  }
  return nearest;
}

/// Whether a ball that has a contact with the edge of a triangle only lies on another triangle beside that.
bool LiesBeside(const Vector3& center, const Vector3& point, const std::vector<Piece>& beside) {
  // The other triangle must be nearer by more than this. At a shared edge both are equally near,
  // and without the margin rounding could drop both contacts.
  constexpr float kSame = 1e-4f;
  const float distance = Vector3::Distance(point, center) - kSame;
  return std::ranges::any_of(beside, [&](const Piece& other) {
    return other.corners.size() == 3 && Vector3::Distance(NearestOnTriangle(other, center), center) < distance;
  });
}

}  // namespace

bool SmoothSeam(FoundContact& contact, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b,
                btBroadphaseInterface& objects) {
  const bool isFirst = a.getCollisionObject()->isStaticOrKinematicObject();
  const btCollisionObjectWrapper &ground = isFirst ? a : b, &body = isFirst ? b : a;
  const btCollisionShape& shape = *ground.getCollisionShape();
  const bool isTriangle = shape.getShapeType() == TRIANGLE_SHAPE_PROXYTYPE;
  if (!isTriangle && shape.getShapeType() != BOX_SHAPE_PROXYTYPE) return true;
  const btTransform& place = ground.getWorldTransform();
  const btVector3 across = contact.normal * contact.distance;
  const Vector3 center = FromBullet(body.getWorldTransform().getOrigin());
  // The contact's point lies on b and its normal leads from b to a, so adding the way across gives
  // the point on a.
  const Vector3 point = FromBullet(isFirst ? contact.point + across : contact.point);
  const Vector3 normal = FromBullet(contact.normal) * (isFirst ? -1 : 1);
  const Piece piece = isTriangle ? TriangleAt(place, static_cast<const btTriangleShape&>(shape).m_vertices1, center)
                                 : BoxAt(place, static_cast<const btBoxShape&>(shape));
  std::vector<Piece> beside;
  if (!piece.IsAmid(point)) beside = PiecesNearby(ground, ToBullet(point), center, objects).found;
  const Piece::Side* side = piece.TouchedSide(point, normal, center, beside);
  if (!side) return true;
  const bool isBall = body.getCollisionShape()->getShapeType() == SPHERE_SHAPE_PROXYTYPE;
  if (isBall && isTriangle) return !LiesBeside(center, point, beside);

  const btVector3 up = ToBullet(side->normal);
  btVector3 onBody = isFirst ? contact.point : contact.point + across;
  if (isBall) {
    // The ball's lowest point against the new side: a radius of 0.5 with the center 0.48 above it
    // gives a distance of -0.02.
    onBody = ToBullet(center) - up * static_cast<const btSphereShape&>(*body.getCollisionShape()).getRadius();
  }
  contact.distance = side->Distance(FromBullet(onBody));
  const btVector3 onGround = onBody - up * contact.distance;
  contact.normal = isFirst ? -up : up;
  contact.point = isFirst ? onBody : onGround;
  // Only a ball's point was taken anew from its center, so only that can land past the edge of the
  // piece.
  return !isBall || piece.Distance(FromBullet(onGround)) <= 1e-3f;  // or else the ball lies on another piece
}

}  // namespace Engine
