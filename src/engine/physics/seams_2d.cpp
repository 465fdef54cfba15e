/*
 * Swaps the contact Box2D found between a body and a polygon of ground for one with a side that
 * seems to go on past both ends, so that the inner edges of neighbouring pieces don't stop the
 * body. `PreSolve` tries both fixtures as ground, gathers the pieces beside the contact, lets
 * `GroundPiece` choose the side, and collides the body with that side alone. Nothing is kept
 * between calls.
 */
#include "engine/physics/seams_2d.h"

#include "engine/physics/box2d.h"
#include "engine/physics/ground_piece.h"

namespace Engine {
namespace {

using FlatPiece = GroundPiece<Vector2>;

const b2PolygonShape& PolygonOf(const b2Fixture& fixture) {
  return static_cast<const b2PolygonShape&>(*fixture.GetShape());
}
// Corners and normals are in world space. A side holds its normal and its distance from the origin
// along that: normal (1, 0) at corner (3, 2) gives 3. Sides keep the order of the polygon's
// vertices, on which `PreSolve` relies.
FlatPiece PieceOf(const b2Fixture& fixture) {
  const b2PolygonShape& polygon = PolygonOf(fixture);
  const b2Transform& place = fixture.GetBody()->GetTransform();
  FlatPiece piece;
  for (int i = 0; i < polygon.m_count; ++i) {
    const Vector2 corner = FromBox2D(b2Mul(place, polygon.m_vertices[i]));
    const Vector2 normal = FromBox2D(b2Mul(place.q, polygon.m_normals[i]));
    piece.corners.push_back(corner);
    piece.sides.push_back({normal, Vector2::Dot(normal, corner)});
  }
  return piece;
}

/// Whether other pieces may go on where this one ends.
bool IsGround(const b2Fixture& fixture) {
  // A falling body counts only with a second fixture, since only its own pieces can form a seam.
  return fixture.GetType() == b2Shape::e_polygon &&
         (!Falls(*fixture.GetBody()) || fixture.GetBody()->GetFixtureList()->GetNext());
}

/// The pieces that go on at `point` where `ground` ends. The body there is close to all of them.
std::vector<FlatPiece> PiecesBeside(const b2Fixture& ground, const b2Body& body, const Vector2& point) {
  std::vector<FlatPiece> pieces;
  // Box2D lists contacts as soon as bounding boxes overlap, so the distance to `point` still has
  // to be checked.
  for (const b2ContactEdge* edge = body.GetContactList(); edge; edge = edge->next) {
    const b2Fixture* other = edge->contact->GetFixtureA();
    if (other->GetBody() == &body) other = edge->contact->GetFixtureB();
    if (other == &ground || other->IsSensor() || other->GetType() != b2Shape::e_polygon) continue;
    // Pieces of different bodies join only when neither falls, as otherwise they could drift
    // apart.
    if (other->GetBody() != ground.GetBody() && (Falls(*other->GetBody()) || Falls(*ground.GetBody()))) continue;
    FlatPiece piece = PieceOf(*other);
    if (piece.Distance(point) < FlatPiece::kNear) pieces.push_back(std::move(piece));
  }
  return pieces;
}

/// The contact of `body` with a side of `ground`, as if that went on at both ends.
b2Manifold Touch(const b2Fixture& ground, size_t side, const b2Fixture& body) {
  const b2PolygonShape& polygon = PolygonOf(ground);
  const b2Vec2 from = polygon.m_vertices[side], to = polygon.m_vertices[(side + 1) % polygon.m_count];
  const b2Vec2 up = polygon.m_normals[side], along = to - from;
  b2EdgeShape surface;
  // The outer points are raised along the normal, so the side seems to lie in a valley. Box2D then
  // keeps to the side's own normal, and finds no contact for a circle whose centre is past an end.
  // A side from (2, 0) to (0, 0) with normal (0, 1) gets (4, 1) and (-2, 1).
  surface.SetOneSided(from - along + up, from, to, to + along + up);
  const b2Transform &ofGround = ground.GetBody()->GetTransform(), &ofBody = body.GetBody()->GetTransform();
  b2Manifold touch;
  if (body.GetType() == b2Shape::e_polygon)
    b2CollideEdgeAndPolygon(&touch, &surface, ofGround, &PolygonOf(body), ofBody);
  else b2CollideEdgeAndCircle(&touch, &surface, ofGround, static_cast<const b2CircleShape*>(body.GetShape()), ofBody);
  return touch;
}

}  // namespace

void Seams2D::PreSolve(b2Contact* contact, const b2Manifold* before) {
  b2Manifold& manifold = *contact->GetManifold();
  // Without points, the index `pointCount - 1` below would be -1.
  if (manifold.pointCount == 0 || (!IsGround(*contact->GetFixtureA()) && !IsGround(*contact->GetFixtureB()))) return;
  b2WorldManifold where;
  contact->GetWorldManifold(&where);
  const Vector2 point = FromBox2D(0.5f * (where.points[0] + where.points[manifold.pointCount - 1]));
  for (const bool isFirst : {true, false}) {
    const b2Fixture& ground = isFirst ? *contact->GetFixtureA() : *contact->GetFixtureB();
    const b2Fixture& body = isFirst ? *contact->GetFixtureB() : *contact->GetFixtureA();
    if (!IsGround(ground)) continue;
    const std::vector<FlatPiece> beside = PiecesBeside(ground, *body.GetBody(), point);
    if (beside.empty()) continue;
    b2MassData mass;
    // Only the centre is used, which doesn't depend on the density.
    body.GetShape()->ComputeMass(&mass, 1);
    const FlatPiece piece = PieceOf(ground);
    // Box2D's normal goes from A to B; turned round for B, it goes from the ground to the body.
    const FlatPiece::Side* side = piece.TouchedSide(point, FromBox2D(isFirst ? where.normal : -where.normal),
                                                    FromBox2D(body.GetBody()->GetWorldPoint(mass.center)), beside);
    if (!side) continue;
    b2Manifold touch = Touch(ground, static_cast<size_t>(side - piece.sides.data()), body);
    // This lasts for one step, as Box2D enables the contact again when it next updates it.
    if (touch.pointCount == 0) return contact->SetEnabled(false);  // it only touches the pieces beside this one
    // `Touch` takes the ground as shape A. When it is fixture B, the face that the manifold refers
    // to changes sides.
    if (!isFirst) touch.type = touch.type == b2Manifold::e_faceA ? b2Manifold::e_faceB : b2Manifold::e_faceA;
    for (int i = 0; i < touch.pointCount; ++i) {  // Box2D begins with the forces of the last step
      b2ManifoldPoint& now = touch.points[i];
      // The collision functions leave the impulses unset, so points without a match in `before`
      // must start from 0.
      now.normalImpulse = now.tangentImpulse = 0;
      for (int k = 0; k < before->pointCount; ++k) {
        if (before->points[k].id.key != now.id.key) continue;
        now.normalImpulse = before->points[k].normalImpulse;
        now.tangentImpulse = before->points[k].tangentImpulse;
      }
    }
    manifold = touch;
    return;
  }
}

}  // namespace Engine
