/*
 * Keeps a Box2D world in line with the scene's 2D colliders and bodies, and reports what touches.
 * Each step first mounts colliders that are new or changed, then builds or updates the bodies,
 * steps the world in one or more parts while noting touches, writes the results back to the
 * transforms and calls the receivers last. Forgetting something destroys its Box2D object, and the
 * next step makes it again from the scene. Transform versions, kept for colliders and bodies, tell
 * changes made by other code from the moves written here.
 */
#include "engine/physics/dynamics_2d.h"

#include <algorithm>
#include <cmath>

#include "engine/math/angles.h"
#include "engine/physics/box2d.h"
#include "engine/physics/moved_bodies.h"
#include "engine/physics/polygons.h"

namespace Engine {
namespace {

using Outline = Collider2D::Outline;

/// Where an object is in 2D, and how it is turned, in radians.
struct Place {
  Vector2 position;
  float angle = 0;

  Vector2 ToWorld(const Vector2& point) const { return position + Turn(point, angle); }
  Vector2 ToLocal(const Vector2& point) const { return Turn(point - position, -angle); }
  static Vector2 Turn(const Vector2& v, float angle) {
    const float sine = std::sin(angle), cosine = std::cos(angle);
    return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
  }
};
// The angle is that of the object's right side in the XY plane: turned by 90 degrees around Z, it
// gives atan2(1, 0), about 1.57. Tilt around the other axes is lost here, so Move has to preserve
// it.
Place FlatPlaceOf(const Transform& transform) {
  const Vector3 right = transform.Right();
  return {transform.Position().XY(), std::atan2(right.y, right.x)};
}

// Box2D ends the program when it gets what it can't compute with.
bool IsFinite(const Vector2& point) { return std::fabs(point.x) < 1e6f && std::fabs(point.y) < 1e6f; }
bool IsFinite(const Place& place) { return IsFinite(place.position) && std::isfinite(place.angle); }
// NaN and infinity become `otherwise`, and finite values are clamped. With the limits 1e-4 and 1e9
// and the fallback 1, a mass of 0 gives 1e-4 and NaN gives 1.
float Finite(float value, float least, float most, float otherwise) {
  return std::isfinite(value) ? std::clamp(value, least, most) : otherwise;
}

/// The outline as a body sees it.
Outline Within(const Place& place, Outline outline) {
  for (Vector2& point : outline.points) point = place.ToLocal(point);
  return outline;
}
// An outline that goes through world space and back picks up rounding errors. Without the
// tolerance, a collider that merely moved along with its body would be mounted anew, and its body
// rebuilt.
bool IsSame(const Outline& a, const Outline& b) {
  constexpr float kSame = 1e-3f;
  return std::fabs(a.radius - b.radius) < kSame &&
         std::ranges::equal(
             a.points, b.points, [](const Vector2& p, const Vector2& q) { return Vector2::Distance(p, q) < kSame; });
}

// Corners in either direction will do, as long as all turn the same way. A corner on a straight
// line counts as a right turn, so a counterclockwise outline with such a corner is cut into
// triangles instead.
bool IsConvex(const std::vector<Vector2>& points) {
  bool turnsLeft = false, turnsRight = false;
  for (size_t i = 0; i < points.size(); ++i) {
    const Vector2 to = points[(i + 1) % points.size()] - points[i];
    const Vector2 next = points[(i + 2) % points.size()] - points[(i + 1) % points.size()];
    (to.x * next.y > to.y * next.x ? turnsLeft : turnsRight) = true;
  }
  return turnsLeft != turnsRight;
}

/// Adds a shape to `body`, in pieces where Box2D needs that. What is too small for it is left out.
void AddPieces(b2Body& body, b2FixtureDef settings, const Outline& outline, b2MassData& total) {
  constexpr float kLeast = 4 * b2_linearSlop;
  // Fixtures get no density, so Box2D derives no mass from them. The mass is summed up here at
  // density 1, with the center weighted by mass and the inertia taken about the body's origin, and
  // Build scales it later. Triggers add no weight.
  auto add = [&](const b2Shape& shape) {
    settings.shape = &shape;
    body.CreateFixture(&settings);
    if (settings.isSensor) return;
    b2MassData own;
    shape.ComputeMass(&own, 1);
    total.center += own.mass * own.center;
    total.mass += own.mass;
    total.I += own.I;
  };
  if (!std::ranges::all_of(outline.points, [](const Vector2& p) { return IsFinite(p); })) return;
  // A single point stands for a circle around it.
  if (outline.points.size() == 1) {
    b2CircleShape circle;
    circle.m_p = ToBox2D(outline.points[0]);
    circle.m_radius = outline.radius;
    if (outline.radius >= b2_linearSlop && outline.radius < 1e6f) add(circle);
    return;
  }
  auto addPolygon = [&](std::span<const Vector2> points) {
    std::vector<b2Vec2> corners;
    float area = 0;
    for (size_t i = 0; i < points.size(); ++i) {
      const Vector2 &a = points[i], &b = points[(i + 1) % points.size()];
      // Box2D merges corners that are very close together, which could leave too few for a
      // polygon.
      if (Vector2::Distance(a, b) < kLeast) return false;
      area += (a.x - points[0].x) * (b.y - points[0].y) - (a.y - points[0].y) * (b.x - points[0].x);
      corners.push_back(ToBox2D(a));
    }
    // The sum is twice the signed area: a square with side 1 gives 2 or -2. Written as a negated
    // comparison, the test turns down NaN too.
    if (!(std::fabs(area) > kLeast * kLeast)) return false;
    b2PolygonShape polygon;
    polygon.Set(corners.data(), static_cast<int32>(corners.size()));
    add(polygon);
    return true;
  };
  std::vector<Vector2> points = outline.points;
  if (points.size() <= b2_maxPolygonVertices && IsConvex(points) && addPolygon(points)) return;
  // Cutting takes long with many corners, and bodies hardly feel the difference.
  constexpr size_t kMost = 300;
  // Keeps every step-th corner: 650 corners give the step 3 and leave 216. Copying in place works
  // because the source index is never behind the target.
  if (const size_t step = points.size() / kMost + 1; step > 1) {
    for (size_t i = 0; i < points.size() / step; ++i) points[i] = points[i * step];
    points.resize(points.size() / step);
  }
  for (const auto& triangle : Triangulate(std::move(points))) addPolygon(triangle);
}

Surface SurfaceOf(const Collider2D& collider, const Rigidbody2D* body) {
  return Surface::Of(collider.SharedMaterial().get(), body ? body->sharedMaterial.get() : nullptr);
}

// Initializing this constant hooks the physics into the frame before main code needs it. Both
// calls return at once until the first body has been added.
const bool flatWorldJoined = [] {
  Frame::At(Frame::BeforeSteps) += &Dynamics2D::BeginFrame;
  Frame::At(Frame::Physics) += [] { Dynamics2D::Step(Time::FixedDelta()); };
  return true;
}();

}  // namespace

// What physics remembers of a mounted collider. With a body, `object` stays null and the fixtures
// belong to the body's object; without one, the collider has a static object of its own. Both are
// null where the position was out of range.
struct Collider2D::Solid {
  b2Body* object = nullptr;  // none where it is a part of a body
  Rigidbody2D* body = nullptr;
  Outline within;  // its body
  Surface surface;
  uint32_t version = 0;

  b2FixtureDef Settings(Collider2D& collider) const {
    b2FixtureDef settings;
    settings.isSensor = collider.IsTrigger();
    settings.friction = surface.friction;
    settings.restitution = surface.bounciness;
    // Leads from a fixture back to its collider, for FindTouches and FindPassedTriggers. Unmount
    // destroys the fixtures before the collider is let go.
    settings.userData.pointer = reinterpret_cast<uintptr_t>(&collider);
    return settings;
  }
};

// The physics side of a rigid body. It outlives the Box2D object, so the place and the parts are
// still known when Dismantle has destroyed that and Prepare builds it again.
struct Rigidbody2D::Body {
  b2Body* object = nullptr;  // none when it has to be built
  std::vector<Collider2D*> parts;
  Vector2 center;  // of the parts, in the place of the scene object
  Place place;     // of that, as physics has it
  float mass = 0;
  float radius = 0;  // half of the smallest side of all parts
  float reach = 0;   // from the center
  BodyConstraints2D constraints = BodyConstraints2D::None;
  uint32_t versionInFrame = 0;  // before the steps
  uint32_t version = 0;
  bool isSolid = false;  // others could bump into it in the last step
  bool isAwake = true;
};

// Box2D asks this when the bounds of two fixtures begin to overlap, which is also the moment to
// find out whether the pair is fast. Two solid fixtures of which neither falls have nothing to
// push, so they get no contact.
bool Dynamics2D::Filter::ShouldCollide(b2Fixture* a, b2Fixture* b) {
  Watch(*a->GetBody(), *b->GetBody());
  return a->IsSensor() || b->IsSensor() || Falls(*a->GetBody()) || Falls(*b->GetBody());
}

/// Box2D takes long to look for the moment at which two bodies meet, so it only does that for those which could pass through
/// each other within a step.
void Dynamics2D::Watch(b2Body& a, b2Body& b) {
  const Rigidbody2D *one = RigidbodyOf(a), *other = RigidbodyOf(b);
  // One of the two is a lone static collider, against which Box2D looks for the moment of impact
  // anyway.
  if (!one || !other) return;
  const b2Vec2 way = Time::FixedDelta() * (a.GetLinearVelocity() - b.GetLinearVelocity());
  // At 60 units per second relative to each other and steps of 0.02 s, the way is 1.2, more than
  // two radii of 0.5 together. One bullet is enough for a pair, and a kinematic body isn't the one
  // chosen.
  if (way.Length() > one->_body->radius + other->_body->radius) (one->IsKinematic() ? b : a).SetBullet(true);
}

Dynamics2D::Dynamics2D() : _world(ToBox2D(gravity)) {
  _world.SetContactFilter(&_filter);
  _world.SetContactListener(&_seams);
}

void Dynamics2D::Add(Rigidbody2D& body) {
  if (!started) started = new Dynamics2D();
  body._body = std::make_shared<Rigidbody2D::Body>();
  started->_bodies.push_back(&body);
  // Colliders mounted before this body existed have static objects of their own. Forgetting them
  // makes the next step mount them as parts of the body.
  for (const Ref<Collider2D>& collider : body.Owner()->GetComponentsInChildren<Collider2D>(true)) Forget(*collider);
}
void Dynamics2D::Remove(Rigidbody2D& body) {
  Forget(body);
  std::erase(started->_bodies, &body);
  body._body = nullptr;
}
void Dynamics2D::Forget(Collider2D& collider) {
  if (collider._solid) started->Unmount(collider);
}
void Dynamics2D::Forget(Rigidbody2D& body) {
  if (!body._body) return;
  // Goes through a copy, because Unmount erases from the list of parts.
  for (Collider2D* part : std::vector(body._body->parts)) started->Unmount(*part);
  started->Dismantle(body);
}

// Leaves the parts in place, so that the next Prepare can build the body again from them.
void Dynamics2D::Dismantle(Rigidbody2D& body) {
  if (body._body->object) _world.DestroyBody(std::exchange(body._body->object, nullptr));
}
void Dynamics2D::Unmount(Collider2D& collider) {
  const Collider2D::Solid& solid = *collider._solid;
  if (solid.object) _world.DestroyBody(solid.object);
  if (solid.body) {
    std::erase(solid.body->_body->parts, &collider);
    // Pieces of one collider aren't tracked apart from the others, so losing a part takes down the
    // whole object. Prepare rebuilds it from what remains.
    Dismantle(*solid.body);
  }
  collider._solid = nullptr;
  collider._hearing = {};
}

void Dynamics2D::Mount(Collider2D& collider) {
  collider._solid = std::make_shared<Collider2D::Solid>();
  Collider2D::Solid& solid = *collider._solid;
  const Ref<Transform> transform = collider.GetTransform();
  const Outline outline = collider.WorldOutline();
  solid.version = transform->Version();
  const Ref<Rigidbody2D> body = collider.GetBody();
  solid.surface = SurfaceOf(collider, body.Get());
  if (body) {
    solid.body = body.Get();
    // The outline is kept relative to the scene object and not to Box2D's origin, which Build
    // picks only when all parts are known.
    solid.within = Within(FlatPlaceOf(*body->GetTransform()), outline);
    body->_body->parts.push_back(&collider);
    Dismantle(*body);
    return;
  }
  // The angle stays 0, because the points of the world outline are already turned.
  const Place place{transform->Position().XY()};
  if (!IsFinite(place)) return;
  b2BodyDef where;
  where.position = ToBox2D(place.position);
  solid.object = _world.CreateBody(&where);
  // A static body needs no mass, so this sum is dropped.
  b2MassData mass{0, {0, 0}, 0};
  AddPieces(*solid.object, solid.Settings(collider), Within(place, outline), mass);
}

void Dynamics2D::FollowScene(float seconds) {
  // Colliders come before bodies: mounting one takes its body's object down, and Prepare then
  // builds that once with all its parts.
  for (Collider2D* collider : Collider2D::All()) {
    const Ref<Transform> transform = collider->GetTransform();
    if (!transform || collider->IsDestroyed()) continue;
    if (!collider->_solid) {
      Mount(*collider);
      continue;
    }
    Collider2D::Solid& solid = *collider->_solid;
    if (solid.surface == SurfaceOf(*collider, solid.body)) {
      if (solid.version == transform->Version()) continue;
      // The collider may have moved only together with its body, and then nothing has changed for the two.
      const Outline outline = collider->WorldOutline();
      // Stored even where the outline turns out to be the same, so that the next step can skip the
      // comparison.
      solid.version = transform->Version();
      const Ref<Transform> ofBody = solid.body ? solid.body->GetTransform() : nullptr;
      if (ofBody && IsSame(Within(FlatPlaceOf(*ofBody), outline), solid.within)) continue;
    }
    Unmount(*collider);
    Mount(*collider);
  }
  for (Rigidbody2D* body : _bodies) {
    if (!body->IsDestroyed() && body->GetTransform()) Prepare(*body, seconds);
  }
}

void Dynamics2D::Build(Rigidbody2D& rigid) {
  Rigidbody2D::Body& body = *rigid._body;
  // Box2D computes best near a body's origin, which so stands amid the parts.
  body.center = {};
  size_t corners = 0;
  for (const Collider2D* part : body.parts) {
    for (const Vector2& point : part->_solid->within.points) {
      // AddPieces leaves out such outlines as well. A single NaN here would spoil the center for
      // all parts.
      if (!IsFinite(point)) continue;
      body.center += point;
      ++corners;
    }
  }
  if (corners > 0) body.center = body.center / static_cast<float>(corners);
  body.mass = rigid.mass;
  body.constraints = rigid.constraints;
  body.isAwake = true;

  // Kinematic bodies are dynamic for Box2D too, since it makes no contact between two bodies of
  // which neither is dynamic, and they would miss triggers that stand alone. They don't sleep, and
  // their fixed rotation keeps contacts from turning them, while a set angular velocity still
  // does.
  b2BodyDef where;
  where.type = b2_dynamicBody;
  where.position = ToBox2D(body.place.ToWorld(body.center));
  where.angle = body.place.angle;
  where.allowSleep = !rigid.IsKinematic();
  where.fixedRotation =
      rigid.IsKinematic() ||
      (static_cast<int>(rigid.constraints) & static_cast<int>(BodyConstraints2D::FreezeRotation)) != 0;
  where.userData.pointer = reinterpret_cast<uintptr_t>(&rigid);
  body.object = _world.CreateBody(&where);
  b2MassData total{0, {0, 0}, 0};  // Box2D leaves vectors as they are
  for (Collider2D* part : body.parts) {
    Outline within = part->_solid->within;
    for (Vector2& point : within.points) point = point - body.center;
    AddPieces(*body.object, part->_solid->Settings(*part), within, total);
  }
  // The radius is the smallest half side among the pieces, so a box of 1 by 2 gives about 0.5. The
  // reach is an upper bound for the distance of any corner from the origin. Both decide what
  // counts as fast.
  body.radius = body.object->GetFixtureList() ? b2_maxFloat : 0;
  body.reach = 0;
  for (const b2Fixture* fixture = body.object->GetFixtureList(); fixture; fixture = fixture->GetNext()) {
    b2AABB extent;
    fixture->GetShape()->ComputeAABB(&extent, b2Transform({0, 0}, b2Rot(0)), 0);
    body.radius = std::min({body.radius, extent.GetExtents().x, extent.GetExtents().y});
    body.reach = std::max(body.reach, extent.GetCenter().Length() + extent.GetExtents().Length());
  }
  // Where its shapes are too small for Box2D, as with the scale 0, a body would fall through the floor. It waits, and keeps
  // its speed.
  if (!body.parts.empty() && !body.object->GetFixtureList()) body.object->SetType(b2_staticBody);
  // Against a mass of 1e12, whatever a kinematic body meets gives way, and the body itself hardly
  // feels it.
  b2MassData mass{rigid.IsKinematic() ? 1e12f : Finite(rigid.mass, 1e-4f, 1e9f, 1), {0, 0}, 0};
  if (total.mass > 0) {
    mass.center = 1 / total.mass * total.center;
    // Scales the inertia from density 1 to the real mass: a square with side 1 has 1/6, and 0.5 at
    // mass 3. Box2D subtracts mass times squared center distance from it and requires a positive
    // rest, which the factor 1.01 ensures when the center is off the origin.
    mass.I = std::max(total.I / total.mass, 1.01f * mass.center.LengthSquared()) * mass.mass;
  }
  body.object->SetMassData(&mass);
}

/// Tells Box2D what code has changed since the last step.
void Dynamics2D::Prepare(Rigidbody2D& rigid, float seconds) {
  Rigidbody2D::Body& body = *rigid._body;
  const Ref<Transform> transform = rigid.GetTransform();
  if (body.object && (body.mass != rigid.mass || body.constraints != rigid.constraints)) Dismantle(rigid);
  const bool isNew = !body.object;
  if (isNew || rigid.IsKinematic() || body.version != transform->Version()) {
    const Place place = FlatPlaceOf(*transform);
    // The version stays as it was, so the next step tries again. A new body has no object until
    // then, which is why others check for it.
    if (!IsFinite(place)) return;
    body.version = transform->Version();
    // `isSolid` still tells of the last step here. A kinematic body that was solid then has to
    // travel to its new place and push what is in the way; otherwise it is simply put there.
    const bool follows = rigid.IsKinematic() && body.isSolid;
    // Must come before Build, which puts the object at `body.place`. A following body is built at
    // its old place and travels from there.
    if (!follows) body.place = place;
    if (isNew) Build(rigid);
    body.isSolid = body.object->GetFixtureList();
    const b2Vec2 goal = ToBox2D(place.ToWorld(body.center)), way = goal - body.object->GetPosition();
    // Takes the shorter way round: from 3 to -3 radians the difference is -6, and the turn becomes
    // about 0.28.
    const float turn = std::remainder(place.angle - body.object->GetAngle(), 2 * b2_pi);
    const float time = _following.TimeLeft(*transform, body.versionInFrame);
    if (follows && !Following::IsLeap(way.Length(), turn)) {
      body.object->SetLinearVelocity(1 / time * way);
      body.object->SetAngularVelocity(turn / time);
    } else if (!isNew || follows) {
      body.place = place;
      body.object->SetTransform(goal, place.angle);
      body.object->SetAwake(true);
    }
  }
  // A rebuilt object starts at rest, so it gets back the speed that the scene side has kept.
  // Kinematic bodies are left out, as their speed was just derived from their way.
  if (isNew || rigid._isPushed) {
    if (!rigid.IsKinematic()) {
      body.object->SetLinearVelocity(ToBox2D(rigid._velocity));
      body.object->SetAngularVelocity(rigid._angularVelocity * Angles::kToRadians);
    }
    rigid._isPushed = false;
  }
  const float gravityScale = rigid.IsKinematic() ? 0 : Finite(rigid.gravityScale, -1e3f, 1e3f, 1);
  if (body.object->GetGravityScale() != gravityScale) {
    body.object->SetGravityScale(gravityScale);
    body.object->SetAwake(true);
  }
  // Being a bullet is decided anew in each step. The filter sees just the pairs whose bounds begin
  // to overlap, so pairs that already have a contact are checked here.
  body.object->SetBullet(false);
  if (body.object->GetLinearVelocity().Length() * seconds > body.radius) {
    for (b2ContactEdge* edge = body.object->GetContactList(); edge; edge = edge->next)
      Watch(*body.object, *edge->other);
  }
  body.object->SetLinearDamping(Finite(rigid.drag, 0, 1e6f, 0));
  body.object->SetAngularDamping(Finite(rigid.angularDrag, 0, 1e6f, 0));
}

/// Brings a body's scene object to where Box2D has moved it.
void Dynamics2D::Move(Rigidbody2D& rigid) {
  Rigidbody2D::Body& body = *rigid._body;
  b2Body& object = *body.object;
  const Ref<Transform> transform = rigid.GetTransform();
  // The previous state counts too: a body that fell asleep in this step must still be brought to
  // its last position.
  const bool wasAwake = std::exchange(body.isAwake, object.IsAwake()),
             isDisplaced = body.version != transform->Version();
  if (!wasAwake && !body.isAwake && !isDisplaced) return;
  Vector2 velocity = FromBox2D(object.GetLinearVelocity());
  Place place{{}, object.GetAngle()};
  // Undoes the shift by `center`. With the center (1, 0), a quarter turn and Box2D's origin at (5,
  // 5), the scene object is at (5, 4).
  place.position = FromBox2D(object.GetPosition()) - Place::Turn(body.center, place.angle);
  // Here the scene leads, so the transform isn't written. Clearing the speed stops the body until
  // Prepare gives it a new goal.
  if (rigid.IsKinematic()) {
    body.place = place;
    object.SetLinearVelocity({0, 0});
    object.SetAngularVelocity(0);
    return;
  }
  // Box2D can't hold a single axis, so the step moves the body freely, and the frozen coordinate
  // is put back afterwards, in Box2D as well.
  if (const int held = static_cast<int>(rigid.constraints) & static_cast<int>(BodyConstraints2D::FreezePosition)) {
    if (held & static_cast<int>(BodyConstraints2D::FreezePositionX)) {
      place.position.x = body.place.position.x;
      velocity.x = 0;
    }
    if (held & static_cast<int>(BodyConstraints2D::FreezePositionY)) {
      place.position.y = body.place.position.y;
      velocity.y = 0;
    }
    object.SetTransform(ToBox2D(place.ToWorld(body.center)), place.angle);
    object.SetLinearVelocity(ToBox2D(velocity));
  }
  // A body that waits as a static one has speed 0 in Box2D. Copying that would lose the speed it
  // is to go on with.
  if (object.GetType() != b2_staticBody) {
    rigid._velocity = velocity;
    rigid._angularVelocity = object.GetAngularVelocity() * Angles::kToDegrees;
  }
  // Unless something else has moved the object, the angle comes from the last step and not from
  // the transform, so rounding in atan2 causes no needless turns.
  const float angle = isDisplaced ? FlatPlaceOf(*transform).angle : body.place.angle;
  if (place.angle != angle) {
    // Applies just the difference, around the world's Z axis, which preserves any tilt of the
    // object in 3D.
    transform->SetRotation(
        Quaternion::AngleAxis((place.angle - angle) * Angles::kToDegrees, {0, 0, 1}) * transform->Rotation());
  }
  transform->SetPosition({place.position.x, place.position.y, transform->Position().z});
  transform->ToWorld();  // so that the version tells the next move
  body.place = place;
  body.version = transform->Version();
  for (Collider2D* part : body.parts) {
    const Ref<Transform> moved = part->GetTransform();
    if (!moved) continue;
    moved->ToWorld();
    // Marks the parts as seen, so that FollowScene doesn't compute their outlines after every move
    // of the body.
    part->_solid->version = moved->Version();
  }
}

void Dynamics2D::BeginFrame() {
  if (!started) return;
  started->_following.BeginFrame();
  for (Rigidbody2D* body : started->_bodies) {
    // Prepare passes this version to TimeLeft when it works out how fast a kinematic body has to
    // go.
    if (body->IsKinematic() && body->GetTransform())
      body->_body->versionInFrame = Following::VersionOf(*body->GetTransform());
  }
}

void Dynamics2D::Step(float seconds) {
  // Touches that remain after the last body has gone keep the steps running.
  if (started && (!started->_bodies.empty() || !started->_touches.IsEmpty())) started->StepWorld(seconds);
}
void Dynamics2D::StepWorld(float seconds) {
  if (FromBox2D(_world.GetGravity()) != gravity) {
    _world.SetGravity(ToBox2D(gravity));
    // Sleeping bodies don't feel gravity, so they would hang where they are after a change.
    for (b2Body* object = _world.GetBodyList(); object; object = object->GetNext()) object->SetAwake(true);
  }
  _following.BeginStep();
  FollowScene(seconds);
  _touches.BeginStep();
  const int parts = PartsOf(seconds);
  for (int i = 0; i < parts; ++i) {
    // One part gets 8 velocity rounds, two get 4 each, and three or more get 3 each.
    _world.Step(seconds / static_cast<float>(parts), std::max(8 / parts, 3), 3);  // small steps need fewer rounds
    FindTouches();  // while bodies still say how fast they were before
  }
  // Has to come before the moves, because `place` still holds where each body started.
  for (const Rigidbody2D* rigid : _bodies) {
    if (rigid->_body->object && rigid->_body->object->IsAwake()) FindPassedTriggers(*rigid);
  }
  MoveBodies(
      _bodies,
      [](const Rigidbody2D& rigid) { return rigid._body->object && !rigid.IsDestroyed() && rigid.GetTransform(); },
      [](const Rigidbody2D& rigid) {
        // True for a body whose transform has changed since its version was noted, for example
        // along with a parent.
        return !rigid.IsKinematic() && rigid._body->version != rigid.GetTransform()->Version();
      },
      [this](Rigidbody2D& rigid) { Move(rigid); });
  // Comes last, so receivers find the bodies at their new places.
  _touches.Tell();
}

/// The number of parts in which this step has to be done, so that kinematic bodies push whatever they meet, and pass no
/// trigger unnoticed.
int Dynamics2D::PartsOf(float seconds) const {
  struct Smallest : b2QueryCallback {
    const b2Body* except = nullptr;
    float radius = b2_maxFloat;
    bool ReportFixture(b2Fixture* fixture) override {
      const b2Body& beside = *fixture->GetBody();
      const b2Vec2 half = fixture->GetAABB(0).GetExtents();
      // Only what can be pushed or noticed matters: falling bodies and triggers other than the
      // body's own. Solid static colliders don't ask for smaller parts.
      if (Falls(beside)) radius = std::min(radius, RigidbodyOf(beside)->_body->radius);
      else if (fixture->IsSensor() && &beside != except) radius = std::min({radius, half.x, half.y});
      return true;
    }
  };
  int parts = 1;
  for (const Rigidbody2D* rigid : _bodies) {
    const Rigidbody2D::Body& body = *rigid->_body;
    if (!rigid->IsKinematic() || !body.object) continue;
    // Adds the way of the outermost point when turning. At speed 3, angular speed 2, reach 1.5 and
    // 0.02 s, this is (3 + 3) * 0.02 = 0.12.
    const float way =
        (body.object->GetLinearVelocity().Length() + std::fabs(body.object->GetAngularVelocity()) * body.reach) *
        seconds;
    if (way <= body.radius) continue;
    const b2Vec2 around(body.reach + way, body.reach + way);
    Smallest beside;
    beside.except = body.object;
    _world.QueryAABB(&beside, {body.object->GetPosition() - around, body.object->GetPosition() + around});
    parts = std::max(parts, Following::PartsOf(way, body.radius + beside.radius));
  }
  return parts;
}

void Dynamics2D::FindTouches() {
  _touches.BeginPart();
  for (b2Contact* contact = _world.GetContactList(); contact; contact = contact->GetNext()) {
    // A contact exists as soon as the bounds overlap, which doesn't mean that the shapes touch.
    if (!contact->IsTouching() || !contact->IsEnabled()) continue;
    auto* a = reinterpret_cast<Collider2D*>(contact->GetFixtureA()->GetUserData().pointer);
    auto* b = reinterpret_cast<Collider2D*>(contact->GetFixtureB()->GetUserData().pointer);
    if (a->IsDestroyed() || b->IsDestroyed()) continue;
    float side = -1;  // Box2D's normal leads from the first to the second
    // Orders the pair by id, so that it is the same whichever collider Box2D names first. With
    // `side`, the normal points towards `a` in both cases.
    if (a->InstanceId() > b->InstanceId()) {
      std::swap(a, b);
      side = 1;
    }
    auto* touch = _touches.Note(*a, *b);
    if (!touch) continue;
    // A falling body's `_velocity` is updated in Move, so it still holds the speed before the
    // impact. Move doesn't set it for kinematic bodies, whose speed comes from Box2D.
    const auto velocity = [](const Rigidbody2D* rigid) {
      if (!rigid) return Vector2{};
      return rigid->IsKinematic() ? FromBox2D(rigid->_body->object->GetLinearVelocity()) : rigid->_velocity;
    };
    touch->velocity = velocity(b->_solid->body) - velocity(a->_solid->body);
    b2WorldManifold where;
    contact->GetWorldManifold(&where);
    // Triggers have no points in Box2D, so their list of contacts stays empty.
    for (int32 i = 0; i < contact->GetManifold()->pointCount; ++i) {
      touch->contacts.push_back({FromBox2D(where.points[i]), FromBox2D(where.normal) * side});
    }
  }
}

/// Box2D only knows the triggers in which a body is at the end of a step.
void Dynamics2D::FindPassedTriggers(const Rigidbody2D& rigid) {
  struct Passed : b2RayCastCallback {
    const Rigidbody2D& rigid;
    Touches<In2D>& touches;
    Passed(const Rigidbody2D& rigid, Touches<In2D>& touches) : rigid(rigid), touches(touches) {}
    float ReportFixture(b2Fixture* fixture, const b2Vec2&, const b2Vec2&, float) override {
      if (fixture->GetBody() == rigid._body->object) return 1;
      auto& passed = *reinterpret_cast<Collider2D*>(fixture->GetUserData().pointer);
      for (Collider2D* part : rigid._body->parts) touches.NotePassing(*part, passed);
      // Returning 1 keeps the ray at its full length, so it goes on to whatever lies behind.
      return 1;
    }
  } passed(rigid, _touches);
  const Rigidbody2D::Body& body = *rigid._body;
  const b2Vec2 from = ToBox2D(body.place.ToWorld(body.center)), to = body.object->GetPosition();
  // A shorter way is left to FindTouches. The strict comparison also holds back a ray without
  // length, which Box2D doesn't accept, even where the radius is 0.
  if ((to - from).Length() > body.radius) _world.RayCast(&passed, from, to);
}

}  // namespace Engine
