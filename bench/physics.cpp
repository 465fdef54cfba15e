/*
 * Runs the engine's physics and a bare library through the same scene and hands both to Compare,
 * the engine first. Bodies2D steps moving balls beside Box2D, and Rays casts rays among resting
 * shapes beside Bullet. Each wall, ball or shape is made twice in the same pass of a loop, once as
 * a scene object through Add and once in the library's world, so that both sides begin with equal
 * positions and sizes.
 */
#include "engine/physics/physics.h"

#include <cmath>

#include <benchmark/benchmark.h>
#include <box2d/box2d.h>
#include <btBulletCollisionCommon.h>

#include "compare.h"
#include "engine/math/random.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody_2d.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"

/// Scene objects that physics moves, and rays among them, beside the libraries that do the work alone.
namespace Engine {
namespace {

// The object is placed before the component is added, so the component is created on an object
// that already stands where it belongs.
template <class T>
Ref<T> Add(const Vector3& position) {
  Ref<SceneObject> object = SceneObject::Create("body");
  object->GetTransform()->SetPosition(position);
  return object->AddComponent<T>();
}

/// A thousand balls in a box that is turned without an end, so that none comes to rest.
void Bodies2D(benchmark::State& state) {
  constexpr int kBodies = 1000, kWide = 40;
  constexpr float kRadius = 0.45f;
  b2World world({0, -9.81f});
  // The walls leave the square from 0 to 40 free on both axes. The floor, for one, has its center
  // at y = -1 and is 2 high, so it ends at y = 0.
  const std::pair<Vector2, Vector2> walls[] = {
      {{20, -1}, {44, 2}}, {{20, 41}, {44, 2}}, {{-1, 20}, {2, 44}}, {{41, 20}, {2, 44}}};
  for (const auto& [center, size] : walls) {
    b2BodyDef where;
    where.position = {center.x, center.y};
    b2PolygonShape shape;
    // Box2D takes half sizes, and CreateFixture copies the shape, so a local one is enough.
    shape.SetAsBox(size.x / 2, size.y / 2);
    world.CreateBody(&where)->CreateFixture(&shape, 0);
    Add<BoxCollider2D>({center.x, center.y, 0})->SetSize(size);
  }
  Ref<Rigidbody2D> first;
  for (int i = 0; i < kBodies; ++i) {
    // The balls stand 40 to a row in cells of 1. The shift breaks up the exact columns but is 0.06
    // at most, so neighbours in a row stay about 0.94 or more apart, which is over the 0.9 of two
    // radii.
    const float x = static_cast<float>(i % kWide) + 0.5f + static_cast<float>(i % 7) * 0.01f;
    const float y = static_cast<float>(i / kWide) + 0.5f;
    b2BodyDef where;
    where.type = b2_dynamicBody;
    where.position = {x, y};
    where.angularDamping = 0.05f;
    b2CircleShape shape;
    shape.m_radius = kRadius;
    b2FixtureDef settings;
    settings.shape = &shape;
    settings.density = 1;
    settings.friction = 0.4f;
    world.CreateBody(&where)->CreateFixture(&settings);
    Ref<CircleCollider2D> ball = Add<CircleCollider2D>({x, y, 0});
    ball->SetRadius(kRadius);
    Ref<Rigidbody2D> body = ball->Owner()->AddComponent<Rigidbody2D>();
    if (i == 0) first = body;
  }

  float ours = 0, theirs = 0;
  // Each side keeps its own angle, so its gravity depends only on how many steps it has made
  // itself. With 0.02 radians a step a full turn takes about 314 steps, and the strength stays
  // 9.81.
  auto gravityAt = [](float& turn) {
    turn += 0.02f;
    return Vector2{9.81f * std::sin(turn), -9.81f * std::cos(turn)};
  };
  Compare(
      state,
      [&] {
        Physics2D::SetGravity(gravityAt(ours));
        Frame::Step(0.02f);
        return first->GetTransform()->Position().y;
      },
      [&] {
        const Vector2 gravity = gravityAt(theirs);
        world.SetGravity({gravity.x, gravity.y});
        world.Step(0.02f, 8, 3);
        return world.GetContactCount();
      });
}
BENCHMARK(Bodies2D)->UseManualTime()->Iterations(1000);

/// A thousand boxes and balls, and a hundred thousand rays that look for the nearest.
void Rays(benchmark::State& state) {
  constexpr int kShapes = 1000, kRays = 100'000;
  btDefaultCollisionConfiguration settings;
  btCollisionDispatcher dispatcher(&settings);
  btDbvtBroadphase broadphase;
  btCollisionWorld world(&dispatcher, &broadphase, &settings);
  btBoxShape box({0.5f, 0.5f, 0.5f});
  btSphereShape sphere(0.5f);
  std::vector<std::unique_ptr<btCollisionObject>> objects;
  auto somewhere = [] {
    return Vector3{Random::Range(-20.f, 20.f), Random::Range(-20.f, 20.f), Random::Range(-20.f, 20.f)};
  };
  for (int i = 0; i < kShapes; ++i) {
    const Vector3 place = somewhere();
    if (i % 2 == 0) Add<BoxCollider>(place);
    else Add<SphereCollider>(place);
    objects.push_back(std::make_unique<btCollisionObject>());
    objects.back()->setCollisionShape(i % 2 == 0 ? static_cast<btCollisionShape*>(&box) : &sphere);
    // This comes before the object is added, because Bullet then works out its bounds for the
    // broadphase from the transform.
    objects.back()->setWorldTransform(btTransform(btQuaternion::getIdentity(), {place.x, place.y, place.z}));
    world.addCollisionObject(objects.back().get());
  }
  // Made before the timing, so that both sides cast the same rays.
  std::vector<Ray> rays;
  while (rays.size() < kRays) rays.push_back(Ray::From(somewhere() * 2, somewhere()));
  Compare(
      state,
      [&] {
        int hits = 0;
        RayHit hit;
        for (const Ray& ray : rays) hits += Physics::Raycast(ray, hit, 100);
        return hits;
      },
      [&] {
        int hits = 0;
        for (const Ray& ray : rays) {
          // Bullet tests the stretch between two points, so the reach of 100 becomes an end point.
          const Vector3 end = ray.GetPoint(100);
          const btVector3 from(ray.origin.x, ray.origin.y, ray.origin.z), to(end.x, end.y, end.z);
          // The callback keeps the closest hit it has met, so each ray needs a new one.
          btCollisionWorld::ClosestRayResultCallback nearest(from, to);
          world.rayTest(from, to, nearest);
          hits += nearest.hasHit();
        }
        return hits;
      });
  // The objects are declared after the world and therefore destroyed first, while Bullet's world
  // still reaches into those it holds when it is destroyed.
  for (const auto& object : objects) world.removeCollisionObject(object.get());
}
BENCHMARK(Rays)->UseManualTime();

}  // namespace
}  // namespace Engine
