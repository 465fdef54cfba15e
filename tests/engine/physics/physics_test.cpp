/*
 * Checks rays, collisions and rigid bodies in 3D by building small scenes, stepping frames and
 * comparing places, velocities and notes with values worked out by hand. Rays are asked directly
 * and must see changes to the scene without a frame in between, while bodies only move as
 * Frame::Step runs. Listeners write contacts to one log shared by the fixture, and their hook lets
 * a test inspect a collision or remove objects while the physics is still telling of it. Several
 * tests first let bodies fall asleep, then change something and expect them to react.
 */
#include "engine/physics/physics.h"

#include <cmath>

#include "engine/physics/contact_notes.h"
#include "engine/physics/contacts.h"
#include "support/near.h"

namespace Engine {
namespace {

// The callbacks name the collider on the other side, so the same contact reads "bump floor" for
// the ball and "bump ball" for the floor.
class Listener : public ContactNotes<Collider, Collision>, public ICollisionReceiver, public ITriggerReceiver {
 public:
  void OnCollisionEnter(const CollisionPtr& collision) override { Note("bump ", collision->collider, collision); }
  void OnCollisionStay(const CollisionPtr& collision) override { Note("rest ", collision->collider, collision); }
  void OnCollisionExit(const CollisionPtr& collision) override { Note("part ", collision->collider, collision); }
  void OnTriggerEnter(const Ref<Collider>& other) override { Note("enter ", other); }
  void OnTriggerStay(const Ref<Collider>& other) override { Note("stay ", other); }
  void OnTriggerExit(const Ref<Collider>& other) override { Note("exit ", other); }
};

class Solids : public World {
 protected:
  // The position is a place in the world even with a parent, and it is set once the parent is
  // known. A part at {-2, 2, 0} below an object at {0, 2, 0} is thus level with it, not 2 above.
  template <class T = BoxCollider>
  static Ref<T> Add(Text name, const Vector3& position, Ref<SceneObject> parent = nullptr) {
    Ref<SceneObject> object = SceneObject::Create(std::move(name));
    if (parent) object->SetParent(parent);
    object->GetTransform()->SetPosition(position);
    return object->AddComponent<T>();
  }
  // The shape has the default radius of 0.5, so on a floor whose top is at 0 the ball rests at
  // 0.5.
  static Ref<Rigidbody> AddBall(const Vector3& position) {
    return Add<SphereCollider>("ball", position)->Owner()->AddComponent<Rigidbody>();
  }
  Ref<Listener> Listen(const Ref<Component>& to) {
    Ref<Listener> listener = to->Owner()->AddComponent<Listener>();
    listener->log = &log;
    return listener;
  }
  // Counts down in frames of 0.02 seconds; any positive rest gets a full frame, so the time
  // simulated can be slightly more than asked for.
  static void Run(float seconds) {
    for (; seconds > 0; seconds -= 0.02f) Frame::Step(0.02f);
  }
  // Joins the names without separators, in the order RaycastAll returns them. Tests that expect
  // several hits therefore end their names with a space.
  static std::string NamesOnRay(const Ray& ray, int32_t layers = Physics::kDefaultLayers) {
    std::string names;
    for (const RayHit& hit : Physics::RaycastAll(ray, Physics::kUnlimited, layers))
      names += hit.collider->Name().View();
    return names;
  }
};

TEST_F(Solids, RaysMeetShapesWhereTheyAre) {
  Ref<BoxCollider> box = Add("box", {0, 0, 10});
  box->SetSize({2, 4, 6});
  // The centre shifts the shape within its object: the box spans x from -1 to 1, y from -1 to 3
  // and z from 7 to 13. That puts the face at z = 7, the top at y = 3 and a ray at y = -1.5 below
  // it.
  box->SetCenter({0, 1, 0});
  Ref<SphereCollider> ball = Add<SphereCollider>("ball", {10, 0, 10});
  ball->GetTransform()->SetLocalScale({1, 4, 2});  // a radius of 2
  auto mesh = std::make_shared<Mesh>();
  // With the scale of {4, 2, 1} below, the ray at {21, 1.5} meets the sheet at {0.25, 0.75} in
  // local terms. That is exactly on the diagonal both triangles share, so a ray must not slip
  // through the seam.
  mesh->SetVertices({{0, 0, 0}, {0, 1, 0}, {1, 0, 0}, {1, 1, 0}});
  mesh->SetTriangles({0, 1, 2, 2, 1, 3});
  mesh->SetUv({{0, 0}, {0, 1}, {1, 0}, {1, 1}});
  mesh->SetUv(1, {{0.5f, 0}, {0.5f, 1}, {1, 0}, {1, 1}});
  Ref<MeshCollider> sheet = Add<MeshCollider>("sheet", {20, 0, 10});
  sheet->SetSharedMesh(mesh);
  sheet->GetTransform()->SetLocalScale({4, 2, 1});

  const struct {
    const char* what;
    Ray ray;
    Ref<Collider> collider;
    Vector3 point, normal;
  } cases[] = {
      {"a box's face", {{0, 2.5f, 0}, {0, 0, 1}}, box, {0, 2.5f, 7}, {0, 0, -1}},
      {"its top", {{0, 50, 10}, {0, -2, 0}}, box, {0, 3, 10}, {0, 1, 0}},
      {"past it", {{0, -1.5f, 0}, {0, 0, 1}}, nullptr, {}, {}},
      {"out of it", {{0, 1, 10}, {0, 0, 1}}, nullptr, {}, {}},
      {"away from it", {{0, 1, 0}, {0, 0, -1}}, nullptr, {}, {}},
      {"no direction", {{0, 1, 0}, {0, 0, 0}}, nullptr, {}, {}},
      {"nowhere", {{kNowhere, 1, 0}, {0, 0, 1}}, nullptr, {}, {}},
      {"a ball", {{10, 0, 0}, {0, 0, 1}}, ball, {10, 0, 8}, {0, 0, -1}},
      {"a ball's side",
       {{11.9f, 0, 0}, {0, 0, 1}},
       ball,
       {11.9f, 0, 10 - std::sqrt(4 - 1.9f * 1.9f)},
       {0.95f, 0, -0.3122f}},
      {"a mesh", {{21, 1.5f, 0}, {0, 0, 1}}, sheet, {21, 1.5f, 10}, {0, 0, -1}},
      {"its back", {{21, 1.5f, 90}, {0, 0, -1}}, sheet, {21, 1.5f, 10}, {0, 0, 1}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    // Made anew for each case, so a miss has to leave the collider null rather than keep the one
    // hit before.
    RayHit hit;
    EXPECT_EQ(Physics::Raycast(c.ray, hit), static_cast<bool>(c.collider));
    EXPECT_EQ(hit.collider, c.collider);
    if (!c.collider) continue;
    ExpectNear(hit.point, c.point);
    ExpectNear(hit.normal, c.normal);
    // The distance is in world units even if the direction isn't of length 1: the ray with {0, -2,
    // 0} from y = 50 to the top at 3 has to report 47.
    EXPECT_NEAR(hit.distance, Vector3::Distance(c.ray.origin, c.point), 1e-3f);
    // The same ray, ending just short of the surface, must find nothing; this proves that the
    // limit counts and that nothing lies in front.
    EXPECT_FALSE(Physics::Raycast(c.ray, hit.distance - 0.01f));
    EXPECT_TRUE(c.collider->Raycast(c.ray, hit));
    // Only a mesh has triangles, so the other shapes have to report a negative index.
    EXPECT_EQ(hit.triangleIndex >= 0, c.collider == sheet);
  }
  RayHit hit;
  ASSERT_TRUE(Physics::Raycast({{21, 1.5f, 0}, {0, 0, 1}}, hit));
  EXPECT_NEAR(hit.uv.x, 0.25f, 1e-4f);
  EXPECT_NEAR(hit.uv.y, 0.75f, 1e-4f);
  // On the diagonal the second set blends the corners with 0.5 and 1: 0.75 * 0.5 + 0.25 * 1 =
  // 0.625. Either triangle gives the same.
  EXPECT_NEAR(hit.uv2.x, 0.625f, 1e-4f);
}

TEST_F(Solids, RaysFollowTheScene) {
  const Ray ahead{{0, 0, 0}, {0, 0, 1}};
  Ref<BoxCollider> far = Add("far ", {0, 0, 20}), near = Add("near ", {0, 0, 10}), other = Add("other ", {50, 0, 0});
  EXPECT_EQ(NamesOnRay(ahead), "far near ") << "in the order in which they were made";
  RayHit hit;
  EXPECT_TRUE(Physics::Raycast(ahead, hit));
  // Unlike the list, the single ray picks the nearest: 10 away rather than 20, although "far " was
  // made first.
  EXPECT_EQ(hit.GetTransform(), near->GetTransform());

  // No frame runs in this test, so a query has to take in moves, new parents and settings by
  // itself.
  other->GetTransform()->SetPosition({0, 0, 5});
  EXPECT_EQ(NamesOnRay(ahead), "far near other ");
  other->Owner()->SetParent(near->Owner());
  near->GetTransform()->Move({0, 30, 0});
  EXPECT_EQ(NamesOnRay(ahead), "far ") << "with the object above";
  near->GetTransform()->SetPosition({kNowhere, 0, 0});
  EXPECT_EQ(NamesOnRay(ahead), "far ");
  // A valid place must bring back both objects: the child kept its place relative to its parent
  // while that was nowhere.
  near->GetTransform()->SetPosition({0, 0, 10});
  EXPECT_EQ(NamesOnRay(ahead), "far near other ");

  near->Owner()->layer = 2;
  // The layer belongs to the object alone; its child "other " stays on the default one and is
  // still hit.
  EXPECT_EQ(NamesOnRay(ahead), "far other ");
  EXPECT_EQ(NamesOnRay(ahead, 1 << 2), "near ");
  far->SetEnabled(false);
  EXPECT_FALSE(far->Raycast(ahead, hit));
  other->SetSize({0, 0, 0});
  // Without size and 3 to the side, the shape is off the ray for the rest of the test.
  other->SetCenter({3, 0, 0});
  EXPECT_EQ(NamesOnRay(ahead), "");
  // Enabled again first, so that its absence afterwards is due to Destroy and not to the switch.
  // The mask of -1 has every bit set and thus leaves no layer out.
  far->SetEnabled(true);
  Destroy(far->Owner());
  EXPECT_EQ(NamesOnRay(ahead, -1), "near ") << "gone at once";
}

TEST_F(Solids, BodiesFallAndTellWhatTheyTouch) {
  Ref<BoxCollider> floor = Add("floor", {0, -0.5f, 0});
  floor->SetSize({20, 1, 20});
  Ref<BoxCollider> gate = Add("gate", {0, 3, 0});
  gate->SetIsTrigger(true);
  Ref<Rigidbody> ball = AddBall({0, 6, 0});
  Ref<Listener> listener = Listen(ball);
  // Half a second of free fall is 9.81 / 2 * 0.25 = 1.23, which leaves the ball at about 4.8,
  // still above the gate, whose top is at 3.5.
  Run(0.5f);
  EXPECT_NEAR(ball->GetTransform()->Position().y, 6 - 9.81f / 2 * 0.25f, 0.2f);
  EXPECT_NEAR(ball->Velocity().y, -9.81f * 0.5f, 0.3f);
  listener->then = [&](std::string_view what) {
    if (what != "bump floor") return;
    // The collision has to carry the speed from before the impact, not the one left after it. It
    // is positive because it is the floor's motion as seen from the falling ball.
    EXPECT_GT(listener->last->relativeVelocity.y, 5) << "as fast as they met";
    ASSERT_FALSE(listener->last->contacts.empty());
    ExpectNear(listener->last->contacts[0].normal, {0, 1, 0});
    ExpectNear(listener->last->contacts[0].point, {0, 0, 0}, 0.3f);
  };
  Run(2);
  EXPECT_NEAR(ball->GetTransform()->Position().y, 0.5f, 0.02f);
  EXPECT_THAT(log, ElementsAre("enter gate", "stay gate", "exit gate", "bump floor", "rest floor"));
  // The next landing comes at about the throwing speed of 5, so the check for more than 5 must be
  // gone by then.
  listener->then = nullptr;
  ball->SetVelocity({0, 5, 0});
  Run(0.2f);
  EXPECT_EQ(log.back(), "part floor");

  log.clear();
  // The floor has no body of its own and is still told of what lands on it. The ball is in the air
  // at this moment, so its return gives a fresh "bump".
  Listen(floor);
  Run(2);
  EXPECT_THAT(log, testing::Contains("bump ball")) << "both hear of it";
  Destroy(floor->Owner());
  Run(0.5f);
  EXPECT_LT(ball->GetTransform()->Position().y, 0) << "nothing holds it any more";
}

TEST_F(Solids, ABodyHasAllShapesBelowIt) {
  Add("floor", {0, -0.5f, 0})->SetSize({20, 1, 20});
  Ref<SceneObject> dumbbell = SceneObject::Create("dumbbell");
  dumbbell->GetTransform()->SetPosition({0, 2, 0});
  Ref<SphereCollider> left = Add<SphereCollider>("left", {-2, 2, 0}, dumbbell),
                      right = Add<SphereCollider>("right", {2, 2, 0}, dumbbell);
  // The body comes after the shapes below it and must still adopt them, as GetBody shows before
  // any frame has run.
  Ref<Rigidbody> body = dumbbell->AddComponent<Rigidbody>();
  EXPECT_EQ(left->GetBody(), body);
  // One listener is on the body's object and one on a part. A contact of the right ball must reach
  // the part as well, not just the owner of the body.
  Ref<Listener> ofBody = Listen(body), ofRight = Listen(right);
  std::vector<std::string> heard;
  ofRight->then = [&](std::string_view what) { heard.push_back(std::string(what)); };
  Run(2);
  // The parts are level with the dumbbell, so it lies at their radius of 0.5.
  ExpectNear(dumbbell->GetTransform()->Position(), {0, 0.5f, 0}, 0.05f);
  EXPECT_THAT(heard, testing::Contains("bump floor"));
  EXPECT_THAT(log, testing::Each(testing::HasSubstr("floor"))) << "its parts don't touch each other";
  // One part is switched off and the other reports without holding, so the body has nothing left
  // to stand on, although it lay still.
  left->SetEnabled(false);
  right->SetIsTrigger(true);
  Run(1);
  EXPECT_LT(dumbbell->GetTransform()->Position().y, 0) << "nothing solid is left of it";
}

TEST_F(Solids, CodeMovesKinematicBodiesWhichPushOthers) {
  Add("floor", {0, -0.5f, 0})->SetSize({40, 1, 20});
  Ref<Rigidbody> ball = AddBall({2, 0.5f, 0});
  // The box's lower side is at 0.5: clear of the floor, but low enough to catch the ball, which is
  // 1 high.
  Ref<Rigidbody> wall = Add("wall", {0, 1, 0})->Owner()->AddComponent<Rigidbody>();
  wall->SetIsKinematic(true);
  for (int i = 0; i < 100; ++i) {
    wall->GetTransform()->Move({0.05f, 0, 0});
    Frame::Step(0.02f);
  }
  ExpectNear(wall->GetTransform()->Position(), {5, 1, 0});
  // The wall ends with its front at 5.5, and the ball's radius adds 0.5, so about 6 is due.
  EXPECT_GT(ball->GetTransform()->Position().x, 5.9f);
  wall->SetIsKinematic(false);
  Run(1);
  EXPECT_NEAR(wall->GetTransform()->Position().y, 0.5f, 0.05f) << "falls from now on";
}

TEST_F(Solids, BodiesBelowOthersGoTheirOwnWay) {
  Ref<Rigidbody> child = AddBall({3, 0, 0}), parent = AddBall({0, 0, 0});
  child->Owner()->SetParent(parent->Owner());
  // Without gravity of its own the child has no reason to move, so any shift would come from the
  // parent, which falls about 4.9 and turns.
  child->useGravity = false;
  parent->SetAngularVelocity({0, 0, 2});
  Run(1);
  EXPECT_LT(parent->GetTransform()->Position().y, -4);
  EXPECT_LT(Vector3::Distance(child->GetTransform()->Position(), {3, 0, 0}), 1e-3f);
  EXPECT_NEAR(Quaternion::Dot(child->GetTransform()->Rotation(), {}), 1, 1e-4f);
}

TEST_F(Solids, WhatGoesDuringACallbackHarmsNobody) {
  const std::pair<const char*, void (*)(Ref<SceneObject>)> ends[] = {
      {"destroyed", [](Ref<SceneObject> object) { Destroy(object); }},
      {"destroyed now", [](Ref<SceneObject> object) { DestroyNow(object); }},
      {"inactive", [](Ref<SceneObject> object) { object->SetActive(false); }},
      {"a body less", [](Ref<SceneObject> object) { DestroyNow(object->GetComponent<Rigidbody>()); }},
      {"a shape less", [](Ref<SceneObject> object) { DestroyNow(object->GetComponent<Collider>()); }}};
  // With "bump" an object goes as a contact begins, with "rest" while it lasts, when the physics
  // already keeps something about the pair.
  for (const char* moment : {"bump", "rest"}) {
    for (const auto& [what, end] : ends) {
      for (const bool endsItself : {true, false}) {
        SCOPED_TRACE(fmt::format("{}, {} {}", moment, what, endsItself));
        Ref<Rigidbody> low = AddBall({0, 0, 0}), high = AddBall({0, 1.2f, 0});
        low->useGravity = false;
        // The heavy, floating lower ball hardly gives way, so the upper one stays on it long
        // enough for a "rest".
        low->mass = 1000;
        Ref<Listener> ofLow = Listen(low), ofHigh = Listen(high);
        bool isEnded = false;
        for (const auto& [self, other] : {std::pair(low, high), std::pair(high, low)}) {
          self->Owner()->GetComponent<Listener>()->then = [=, &isEnded, act = end](std::string_view told) {
            // The order counts: a note of another kind must not set the flag, or the end would
            // never come at the moment under test. After the first match the exchange stops both
            // listeners.
            if (!told.starts_with(moment) || std::exchange(isEnded, true)) return;
            act((endsItself ? self : other)->Owner());
          };
        }
        for (int i = 0; i < 10; ++i) Frame::Step(0.1f);  // each with several steps of the physics
        EXPECT_TRUE(isEnded);
        // An object that lost its shape can only be reached through its body, and one that lost
        // its body only through its shape; hence these two lines and the loop after them. A
        // reference to something destroyed tests as false, and Destroy is then given null.
        Destroy(low ? low->Owner() : nullptr);
        Destroy(high ? high->Owner() : nullptr);
        for (const Ref<Collider>& left : Scene::FindComponents<Collider>()) Destroy(left->Owner());
        Frame::Step(0.02f);
      }
    }
  }
  // Removing things in a callback must not leave a complaint in the console either, in any
  // combination.
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Solids, TowersStand) {
  Add("floor", {0, -0.5f, 0})->SetSize({20, 1, 20});
  const auto build = [](float size, int count, float x) {
    std::vector<Ref<Rigidbody>> tower;
    for (int i = 0; i < count; ++i) {
      // Box i is centred at (i + 0.5) * size, so neighbours touch exactly: the tenth of size 1 is
      // at 9.5, the third of size 0.2 at 0.5.
      Ref<BoxCollider> box = Add("box", {x, (static_cast<float>(i) + 0.5f) * size, 0});
      box->SetSize({size, size, size});
      tower.push_back(box->Owner()->AddComponent<Rigidbody>());
    }
    return tower;
  };
  const auto high = build(1, 10, 0), small = build(0.2f, 3, 5);
  // A minute is some 3000 frames, enough for slow creeping or swaying to add up and show.
  Run(60);
  EXPECT_NEAR(high.back()->GetTransform()->Position().y, 9.5f, 0.1f);
  EXPECT_NEAR(small.back()->GetTransform()->Position().y, 0.5f, 0.02f);
  // Compared exactly: a body that has come to rest has no velocity at all, not just a small one.
  EXPECT_EQ(high.back()->Velocity(), Vector3{});

  // Whatever changes beside them wakes them up.
  Destroy(high.front()->Owner());
  Run(1);
  // With the lowest of ten gone the others drop by one size, from 9.5 to 8.5.
  EXPECT_NEAR(high.back()->GetTransform()->Position().y, 8.5f, 0.2f);
}

TEST_F(Solids, LargePilesComeToRest) {
  Add("floor", {0, -0.5f, 0})->SetSize({40, 1, 40});
  std::vector<Ref<Rigidbody>> pile;
  for (int i = 0; i < 100; ++i) {
    // Nine boxes to a layer, 0.8 apart, with a shift that repeats every seven. Some overlap from
    // the start: box 6 is at 0.42 and box 7 at 0.8, in the same row, though they are 0.7 wide. The
    // pile has to push itself apart and still settle.
    const float aside = static_cast<float>(i % 3) * 0.8f + static_cast<float>(i % 7) * 0.07f;
    const float behind = static_cast<float>(i / 3 % 3) * 0.8f + static_cast<float>(i % 5) * 0.05f;
    Ref<BoxCollider> box = Add("box", {aside, 1 + static_cast<float>(i / 9) * 0.9f, behind});
    box->SetSize({0.7f, 0.7f, 0.7f});
    pile.push_back(box->Owner()->AddComponent<Rigidbody>());
  }
  Run(12);
  EXPECT_EQ(std::ranges::count_if(pile, [](const auto& body) { return body->Velocity() != Vector3{}; }), 0);
}

TEST_F(Solids, WhatRestsNoticesChanges) {
  Ref<BoxCollider> floor = Add("floor", {0, -0.5f, 0});
  floor->SetSize({200, 1, 20});
  const std::pair<const char*, void (*)(Ref<Rigidbody>, Ref<BoxCollider>)> changes[] = {
      {"gravity", [](Ref<Rigidbody>, Ref<BoxCollider>) { Physics::SetGravity({0, 9.81f, 0}); }},
      {"velocity", [](Ref<Rigidbody> ball, Ref<BoxCollider>) { ball->SetVelocity({0, 2, 0}); }},
      {"place", [](Ref<Rigidbody> ball, Ref<BoxCollider>) { ball->GetTransform()->Move({0, 1, 0}); }},
      {"floor's place", [](Ref<Rigidbody>, Ref<BoxCollider> under) { under->GetTransform()->Move({0, -1, 0}); }},
      {"floor's size", [](Ref<Rigidbody>, Ref<BoxCollider> under) { under->SetSize({0.1f, 0.1f, 0.1f}); }},
      {"floor's end", [](Ref<Rigidbody>, Ref<BoxCollider> under) { Destroy(under->Owner()); }}};
  for (const auto& [what, change] : changes) {
    Ref<BoxCollider> under = Add("under", {0, 9.5f, 0});
    // The support's top is at 9.5 + 0.5 = 10, which puts the ball in contact from the start.
    Ref<Rigidbody> ball = AddBall({0, 10.5f, 0});
    Run(6);
    // Proves that the ball is at rest before the change; otherwise the movement below would say
    // nothing about waking up.
    EXPECT_EQ(ball->Velocity(), Vector3{}) << what;
    change(ball, under);
    Run(0.1f);
    // A fall of 0.1 seconds covers about 0.05, well beyond the limit of 0.01.
    EXPECT_GT(Vector3::Distance(ball->GetTransform()->Position(), {0, 10.5f, 0}), 0.01f) << what;
    // Gravity holds for the whole world, so it is restored for the changes that follow.
    Physics::SetGravity({0, -9.81f, 0});
    Destroy(ball->Owner());
    // The last change has destroyed the support already.
    if (under) Destroy(under->Owner());
    Frame::Step(0);
  }

  Ref<Rigidbody> sleeper = AddBall({0, 0.5f, 0});
  Ref<Listener> listener = Listen(sleeper);
  Run(6);
  // Drops the notes of lying on the floor, so that what follows comes from the gate put around the
  // sleeping ball.
  log.clear();
  Add("gate", {0, 0.5f, 0})->SetIsTrigger(true);
  Run(0.1f);
  EXPECT_THAT(log, testing::Contains("enter gate"));
}

TEST_F(Solids, WhatPopsUpOfNothingStaysOnTheFloor) {
  Add("floor", {0, -0.5f, 0})->SetSize({20, 1, 20});
  const Ref<Rigidbody> ball = AddBall({0, 0.6f, 0}), spark = AddBall({3, 0.6f, 0});
  const Ref<Rigidbody> box = Add("box", {-3, 0.6f, 0})->Owner()->AddComponent<Rigidbody>();
  const auto scaleTo = [&](float scale) {
    for (const auto& body : {ball, spark, box}) body->GetTransform()->SetLocalScale({scale, scale, scale});
    Frame::Step(0.02f);
  };
  spark->SetVelocity({0, 10, 0});
  // For a second the shapes have no extent and can't hold anything up; ball and box must
  // nevertheless not sink through the floor.
  scaleTo(0);
  Run(1);
  // Each step adds 0.025 to the radius, so a shape lying on the floor grows into it and has to be
  // lifted out gently rather than thrown.
  for (float scale = 0; scale < 1; scale += 0.05f) scaleTo(scale);
  scaleTo(1);
  EXPECT_GT(spark->GetTransform()->Position().y, 2) << "has kept its speed";
  Run(3);
  for (const auto& body : {ball, spark, box}) EXPECT_NEAR(body->GetTransform()->Position().y, 0.5f, 0.05f);
}

TEST_F(Solids, SurfacesRubAndBounce) {
  auto rubber = std::make_shared<PhysicsMaterial>(), ice = std::make_shared<PhysicsMaterial>();
  rubber->bounciness = 0.8f;
  ice->friction = 0;
  Add("floor", {0, -0.5f, 0})->SetSize({100, 1, 20});
  Ref<BoxCollider> slope = Add("slope", {20, 5, 0});
  slope->SetSize({20, 1, 4});
  slope->GetTransform()->SetLocalEulerAngles({0, 0, 15});
  auto place = [&](float z) {
    // Half the slope and half the box make 1, and 0.01 is left as a gap. Both are tilted by 15
    // degrees, so the box lands flat.
    Ref<BoxCollider> box = Add("box", slope->GetTransform()->PointToWorld({0, 1.01f, z}));
    box->GetTransform()->SetLocalEulerAngles({0, 0, 15});
    return box->Owner()->AddComponent<Rigidbody>();
  };
  Ref<Rigidbody> stays = place(-1.2f), slides = place(1.2f), ball = AddBall({0, 5.5f, 0}),
                 stone = AddBall({3, 5.5f, 0});
  // A material can be given to the body, as here, or to a single shape, as on the next line; both
  // have to work.
  slides->sharedMaterial = ice;
  ball->Owner()->GetComponent<Collider>()->SetSharedMaterial(rubber);
  float highest = 0, afterStone = 0;
  const Vector3 start = stays->GetTransform()->Position();
  for (int i = 0; i < 100; ++i) {
    Frame::Step(0.02f);
    // The drop by 5 takes about a second, so after 1.2 seconds the maxima hold only what follows
    // the impact.
    if (i < 60) continue;  // both have met the floor
    highest = std::max(highest, ball->GetTransform()->Position().y);
    afterStone = std::max(afterStone, stone->GetTransform()->Position().y);
  }
  // The bounce keeps 0.8 of the speed and thus 0.8 * 0.8 of the height: 5 * 0.64 = 3.2 above the
  // resting height of 0.5.
  EXPECT_NEAR(highest, 0.5f + 5 * 0.8f * 0.8f, 0.4f);
  EXPECT_LT(afterStone, 0.6f);
  EXPECT_LT(Vector3::Distance(stays->GetTransform()->Position(), start), 0.1f);
  // The slope rises towards greater x, so sliding down makes x smaller.
  EXPECT_LT(slides->GetTransform()->Position().x, start.x - 2);
}

TEST_F(Solids, FastBodiesStopAtThinWalls) {
  Add("floor", {0, 0, 0})->SetSize({20, 0.1f, 20});
  Add("wall", {5, 5, 0})->SetSize({0.1f, 20, 20});
  Ref<Rigidbody> falling = AddBall({0, 5, 0}), thrown = AddBall({0, 5, 5});
  Ref<Rigidbody> pair = AddBall({0, 5, -5});
  // A second shape makes this a compound body, which must be stopped just like one with a single
  // ball.
  Add<SphereCollider>("other", {0, 5.2f, -5}, pair->Owner())->SetRadius(0.1f);
  for (const auto& body : {falling, thrown, pair}) body->Owner()->GetComponent<SphereCollider>()->SetRadius(0.1f);
  thrown->SetVelocity({90, 0, 0});
  // In a frame of 0.02 seconds this covers 4 units and the other throw 1.8, while the wall is only
  // 0.1 thick: looking at the places after each move alone would miss it.
  pair->SetVelocity({200, 0, 0});
  Run(2);
  // The floor's top is at 0.05, and the radius adds 0.1.
  EXPECT_NEAR(falling->GetTransform()->Position().y, 0.15f, 0.03f);
  for (const auto& body : {thrown, pair}) {
    EXPECT_LT(body->GetTransform()->Position().x, 5);
    EXPECT_GT(body->GetTransform()->Position().y, 0);
  }
}

TEST_F(Solids, NonsenseIsToldOrIgnored) {
  Ref<Rigidbody> ball = AddBall({0, 0, 0});
  EXPECT_THROW(ball->SetVelocity({kNowhere, 0, 0}), ArgumentOutOfRangeException);
  EXPECT_THROW(Physics::SetGravity({0, kNowhere, 0}), ArgumentOutOfRangeException);
  // Setters throw on such values; a plain field can't, so the steps have to cope with it. It stays
  // in place for the rest of the test.
  ball->mass = kNowhere;
  ball->GetTransform()->SetLocalScale({0, 0, 0});
  Ref<MeshCollider> none = Add<MeshCollider>("none", {0, 0, 0});
  none->SetSharedMesh(std::make_shared<Mesh>());
  none->Owner()->AddComponent<Rigidbody>();
  Run(0.1f);
  // Once it is nowhere, no ray may find the ball, yet a valid place and size must bring it back.
  ball->GetTransform()->SetPosition({0, kNowhere, 0});
  Run(0.1f);
  EXPECT_FALSE(Physics::Raycast({{0, 0, -9}, {0, 0, 1}}));
  ball->GetTransform()->SetLocalScale({1, 1, 1});
  ball->GetTransform()->SetPosition({0, 1, 0});
  Run(0.1f);
  EXPECT_TRUE(Physics::Raycast({{0, 1, -9}, {0, 0, 1}})) << "back again";
  // Five of them at one spot also make the physics face many enormous overlaps at once in the
  // final run.
  for (int i = 0; i < 5; ++i) Add("endless", {0, 0, 0})->GetTransform()->SetLocalScale({1e14f, 1e14f, 1e14f});
  EXPECT_TRUE(Physics::Raycast({{0, 1, -9}, {0, 0, 1}})) << "what has no end is in nobody's way";
  Run(0.1f);
}

}  // namespace
}  // namespace Engine
