/*
 * Runs a 2D physics world frame by frame and checks where shapes and bodies end up, which contacts
 * they are told of, and that odd input breaks nothing. The fixture's helpers build objects with a
 * shape and, if wanted, a body; a test then changes their fields or transforms, and Frame::Step,
 * mostly called through Run, carries the changes into the simulation. A listener turns an object's
 * contact callbacks into short notes in the fixture's one log, and can run a test's own code in
 * the middle of a callback.
 */
#include "engine/physics/contact_notes.h"
#include "engine/physics/contacts_2d.h"

namespace Engine {
namespace {

// A note is a verb plus the name of the other collider, such as "bump floor", so the space at the
// end of each prefix matters. Only the collision callbacks pass their collision on; that is where
// tests get the velocity and contact points they read from last.
class Listener2D : public ContactNotes<Collider2D, Collision2D>,
                   public ICollisionReceiver2D,
                   public ITriggerReceiver2D {
 public:
  void OnCollisionEnter2D(const Collision2DPtr& collision) override { Note("bump ", collision->collider, collision); }
  void OnCollisionStay2D(const Collision2DPtr& collision) override { Note("rest ", collision->collider, collision); }
  void OnCollisionExit2D(const Collision2DPtr& collision) override { Note("part ", collision->collider, collision); }
  void OnTriggerEnter2D(const Ref<Collider2D>& other) override { Note("enter ", other); }
  void OnTriggerStay2D(const Ref<Collider2D>& other) override { Note("stay ", other); }
  void OnTriggerExit2D(const Ref<Collider2D>& other) override { Note("exit ", other); }
};

class Flat : public World {
 protected:
  // The position is set before the shape is added, so the shape starts at its place instead of
  // jumping there from the origin.
  template <class T = BoxCollider2D>
  static Ref<T> Add(Text name, const Vector3& position) {
    Ref<SceneObject> object = SceneObject::Create(std::move(name));
    object->GetTransform()->SetPosition(position);
    return object->AddComponent<T>();
  }
  // The default radius is 0.5, so a ball lying on a surface at height 0 has its centre at 0.5.
  static Ref<Rigidbody2D> AddBall(const Vector3& position) {
    return Add<CircleCollider2D>("ball", position)->Owner()->AddComponent<Rigidbody2D>();
  }
  // A centre at -0.5 and a height of 1 put the upper side at y = 0. It spans x from -20 to 20.
  static Ref<BoxCollider2D> AddFloor() {
    Ref<BoxCollider2D> floor = Add("floor", {0, -0.5f, 0});
    floor->SetSize({40, 1});
    return floor;
  }
  // Any component of the object will do, since the listener goes to its owner. Several listeners
  // share the fixture's log, so their notes mix in the order in which they are told.
  Ref<Listener2D> Listen(const Ref<Component>& to) {
    Ref<Listener2D> listener = to->Owner()->AddComponent<Listener2D>();
    listener->log = &log;
    return listener;
  }
  // A remainder shorter than a frame still gets a whole frame, and rounding in the countdown can
  // add one, so results need tolerances. Zero or less runs nothing.
  static void Run(float seconds) {
    for (; seconds > 0; seconds -= 0.02f) Frame::Step(0.02f);
  }
};

TEST_F(Flat, ShapesKnowTheirPoints) {
  Ref<BoxCollider2D> box = Add("box", {10, 0, 3});
  box->SetSize({2, 4});
  box->SetOffset({0, 1});
  // The turn carries the offset {0, 1} to {-1, 0} and swaps the sides: the box now covers x from 7
  // to 11 and y from -1 to 1, around {9, 0}.
  box->GetTransform()->SetEulerAngles({0, 0, 90});
  Ref<CircleCollider2D> circle = Add<CircleCollider2D>("circle", {20, 0, 0});
  // A circle stays round under uneven scale: the largest factor counts, without its sign, so the
  // radius is 0.5 * 4 = 2. The point {21.5, 1.5} is within the bounds but 2.12 from the centre,
  // hence outside.
  circle->GetTransform()->SetLocalScale({1, -4, 1});
  Ref<PolygonCollider2D> polygon = Add<PolygonCollider2D>("polygon", {300, 200, 0});  // as on an overlay, in pixels
  polygon->GetTransform()->SetLocalScale({100, 100, 100});
  // The notch reaches down to {0.5, 0.2}. {350, 210} is {0.5, 0.1} in local terms and lies below
  // it; {350, 230} is {0.5, 0.3} and lies in the gap, which a convex hull would wrongly fill.
  polygon->SetPoints({{0, 0}, {1, 0}, {1, 1}, {0.5f, 0.2f}, {0, 1}});  // an M
  const struct {
    Ref<Collider2D> shape;
    Vector2 point;
    bool isIn;
  } cases[] = {{box, {7.1f, 0.9f}, true},      {box, {10.9f, -0.9f}, true},    {box, {11.1f, 0}, false},
               {circle, {20, 1.9f}, true},     {circle, {21.5f, 1.5f}, false}, {polygon, {350, 210}, true},
               {polygon, {350, 230}, false},   {polygon, {310, 270}, true},    {polygon, {250, 210}, false},
               {polygon, {kNowhere, 0}, false}};
  for (const auto& c : cases) EXPECT_EQ(c.shape->Contains(c.point), c.isIn) << c.point.x << " " << c.point.y;
  EXPECT_LT(Vector3::Distance(box->Bounds().center, {9, 0, 3}), 1e-4f);
  EXPECT_LT(Vector3::Distance(box->Bounds().size, {4, 2, 0}), 1e-4f);
  EXPECT_EQ(circle->Bounds().size, (Vector3{4, 4, 0}));
  polygon->SetEnabled(false);
  EXPECT_FALSE(polygon->Contains({350, 210}));
}

TEST_F(Flat, BodiesFallAndTellWhatTheyTouch) {
  Ref<BoxCollider2D> floor = AddFloor();
  Add("gate", {0, 3, 0})->SetIsTrigger(true);
  // The depth of 7 differs from the floor's 0 on purpose: it must not keep them from touching, and
  // has to be unchanged at the end.
  Ref<Rigidbody2D> ball = AddBall({0, 6, 7});
  Ref<Listener2D> listener = Listen(ball);
  listener->then = [&](std::string_view what) {
    if (what != "bump floor") return;
    EXPECT_GT(listener->last->relativeVelocity.y, 5) << "as fast as they met";
    ASSERT_FALSE(listener->last->contacts.empty());
    EXPECT_LT(Vector2::Distance(listener->last->contacts[0].normal, {0, 1}), 1e-3f);
    EXPECT_LT(Vector2::Distance(listener->last->contacts[0].point, {0, 0}), 0.3f);
  };
  Run(3);
  EXPECT_LT(Vector3::Distance(ball->GetTransform()->Position(), {0, 0.5f, 7}), 0.02f);
  // One "stay gate" and one "rest floor" are expected, however many frames each of them lasts.
  EXPECT_THAT(log, ElementsAre("enter gate", "stay gate", "exit gate", "bump floor", "rest floor"));
  // Thrown up at 5, the ball lands again at about 5, which could fail the check for more than 5 in
  // the callback.
  listener->then = nullptr;
  ball->SetVelocity({0, 5});
  Run(0.3f);
  EXPECT_EQ(log.back(), "part floor");
  Run(3);
  Destroy(floor->Owner());
  Run(0.5f);
  EXPECT_LT(ball->GetTransform()->Position().y, 0) << "a sleeping one wakes up";
}

TEST_F(Flat, SettingsShowInTheMovement) {
  AddFloor();
  auto rubber = std::make_shared<PhysicsMaterial2D>();
  rubber->bounciness = 0.9f;
  Ref<Rigidbody2D> bouncy = AddBall({0, 3, 0}), dull = AddBall({3, 3, 0}), light = AddBall({6, 3, 0}),
                   held = AddBall({9, 3, 0}), slow = AddBall({12, 3, 0});
  bouncy->sharedMaterial = rubber;
  light->gravityScale = 0;
  light->SetAngularVelocity(90);
  light->angularDrag = 0;
  held->constraints = BodyConstraints2D::FreezePositionY;
  held->SetVelocity({1, 0});
  slow->drag = 20;
  float highest = 0, highestDull = 0;
  for (int i = 0; i < 100; ++i) {
    Frame::Step(0.02f);
    // Skipping the fall keeps the starting height of 3 out of the maxima, so they measure the
    // bounce alone: up to about 0.5 + 2.5 * 0.9 * 0.9 = 2.5 for the rubber.
    if (i < 45) continue;  // they are down after 0.7 seconds
    highest = std::max(highest, bouncy->GetTransform()->Position().y);
    highestDull = std::max(highestDull, dull->GetTransform()->Position().y);
  }
  EXPECT_GT(highest, 1.5f);
  EXPECT_LT(highestDull, 0.6f);
  EXPECT_EQ(light->GetTransform()->Position(), (Vector3{6, 3, 0}));
  // 90 degrees a second for 100 frames of 0.02 seconds make 180.
  EXPECT_NEAR(light->GetTransform()->EulerAngles().z, 180, 1);
  EXPECT_NEAR(held->GetTransform()->Position().x, 11, 0.1f);
  EXPECT_EQ(held->GetTransform()->Position().y, 3);
  EXPECT_GT(slow->GetTransform()->Position().y, 1.5f);
}

TEST_F(Flat, AHollowShapeHoldsWhatFallsIntoIt) {
  Ref<PolygonCollider2D> bowl = Add<PolygonCollider2D>("bowl", {0, 0, 0});
  // A U whose inside has its floor at y = 1, so the ball should rest at 1.5; on a convex hull it
  // would stay at 3.5 or roll off. Its sideways speed also makes it meet the inner wall at x = 2.
  bowl->SetPoints({{-3, 3}, {-3, 0}, {3, 0}, {3, 3}, {2, 3}, {2, 1}, {-2, 1}, {-2, 3}});
  Ref<Rigidbody2D> ball = AddBall({0.5f, 4, 0});
  ball->SetVelocity({3, 0});
  Run(4);
  EXPECT_NEAR(ball->GetTransform()->Position().y, 1.5f, 0.03f);
}

TEST_F(Flat, CodeMovesKinematicBodiesWhichPushAndTrigger) {
  AddFloor();
  Ref<Rigidbody2D> ball = AddBall({2, 0.5f, 0});
  Add("goal", {4, 1, 0})->SetIsTrigger(true);
  // The wall reaches 0.1 into the floor, which would push an ordinary body up.
  Ref<Rigidbody2D> wall = Add("wall", {0, 0.4f, 0})->Owner()->AddComponent<Rigidbody2D>();
  wall->SetIsKinematic(true);
  Listen(wall);
  for (int i = 0; i < 100; ++i) {
    // Small moves with a frame after each let the wall push; one jump by 5 would skip the ball.
    // The wall's front ends at 5.5, so the ball's centre belongs near 6.
    wall->GetTransform()->Move({0.05f, 0, 0});
    Frame::Step(0.02f);
  }
  EXPECT_LT(Vector3::Distance(wall->GetTransform()->Position(), {5, 0.4f, 0}), 1e-3f) << "the floor doesn't hold it";
  EXPECT_GT(ball->GetTransform()->Position().x, 5.9f);
  EXPECT_THAT(log, testing::Contains("enter goal"));
  EXPECT_THAT(log, testing::Contains("bump ball"));
}

TEST_F(Flat, BodiesBelowOthersGoTheirOwnWay) {
  Ref<Rigidbody2D> child = AddBall({3, 0, 0}), parent = AddBall({0, 0, 0});
  child->Owner()->SetParent(parent->Owner());
  child->gravityScale = 0;
  parent->SetAngularVelocity(90);
  Run(1);
  EXPECT_LT(parent->GetTransform()->Position().y, -4);
  // The parent falls about 4.9 and turns; a child that merely followed its transform would have
  // left {3, 0, 0}.
  EXPECT_LT(Vector3::Distance(child->GetTransform()->Position(), {3, 0, 0}), 1e-3f);
  EXPECT_NEAR(Quaternion::Dot(child->GetTransform()->Rotation(), {}), 1, 1e-4f);
}

TEST_F(Flat, WhatGoesDuringACallbackHarmsNobody) {
  const std::pair<const char*, void (*)(Ref<SceneObject>)> ends[] = {
      {"destroyed", [](Ref<SceneObject> object) { Destroy(object); }},
      {"destroyed now", [](Ref<SceneObject> object) { DestroyNow(object); }},
      {"inactive", [](Ref<SceneObject> object) { object->SetActive(false); }},
      {"a body less", [](Ref<SceneObject> object) { DestroyNow(object->GetComponent<Rigidbody2D>()); }},
      {"a shape less", [](Ref<SceneObject> object) { DestroyNow(object->GetComponent<Collider2D>()); }}};
  for (const auto& [what, end] : ends) {
    for (const bool endsItself : {true, false}) {
      SCOPED_TRACE(fmt::format("{} {}", what, endsItself));
      Ref<Rigidbody2D> low = AddBall({0, 0, 0}), high = AddBall({0, 1.2f, 0});
      low->gravityScale = 0;
      bool isEnded = false;
      for (const auto& [self, other] : {std::pair(low, high), std::pair(high, low)}) {
        Listen(self)->then = [=, &isEnded, act = end](std::string_view) {
          // Both listeners share the flag, so only the first callback of the pair acts. The lambda
          // holds copies of both references, but isEnded by reference, so it must not be called
          // after this round.
          if (!std::exchange(isEnded, true)) act((endsItself ? self : other)->Owner());
        };
      }
      for (int i = 0; i < 10; ++i) Frame::Step(0.1f);  // each with several steps of the physics
      EXPECT_TRUE(isEnded);
      for (const Ref<Collider2D>& left : Scene::FindComponents<Collider2D>()) Destroy(left->Owner());
      Frame::Step(0.02f);
    }
  }
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Flat, NonsenseDoesNoHarm) {
  const std::vector<Vector2> polygons[] = {
      {},
      {{0, 0}},
      {{0, 0}, {1, 1}},
      {{0, 0}, {0, 0}, {0, 0}, {0, 0}},
      {{0, 0}, {1, 0}, {2, 0}, {3, 0}},
      {{0, 0}, {1, 1}, {1, 0}, {0, 1}},
      {{kNowhere, 0}, {1, 1}, {1, 0}},
      {{0, 0}, {1e30f, 1}, {1, 1e30f}},
      {{0, 0}, {1, 1e-5f}, {2, 0}, {1, 1}},
      std::vector<Vector2>(100'000, {1, 2})};
  // Each outline is tried on a moving body and on a still shape. There is nothing to compare: the
  // test passes if the steps below return.
  for (const std::vector<Vector2>& points : polygons) {
    Ref<PolygonCollider2D> shape = Add<PolygonCollider2D>("shape", {0, 0, 0});
    shape->SetPoints(Array<Vector2>(std::span<const Vector2>(points)));
    shape->Owner()->AddComponent<Rigidbody2D>();
    Add<PolygonCollider2D>("still", {0, 0, 0})->SetPoints(shape->Points());
  }
  for (const float number : {kNowhere, 0.f, -1.f, 1e38f, std::numeric_limits<float>::infinity()}) {
    Ref<Rigidbody2D> ball = AddBall({0, 0, 0});
    ball->mass = ball->drag = ball->angularDrag = ball->gravityScale = number;
    ball->Owner()->GetComponent<CircleCollider2D>()->SetRadius(number);
    Add<CircleCollider2D>("far", {0, 0, 0})->SetOffset({number, 0});
    AddBall({number, 0, 0});
    AddBall({0, 0, 0})->GetTransform()->SetLocalScale({number, 1, 1});
  }
  // The setter refuses kNowhere, whereas the huge but finite speed on the next line is accepted.
  EXPECT_THROW(AddBall({0, 0, 0})->SetVelocity({kNowhere, 0}), ArgumentOutOfRangeException);
  AddBall({0, 0, 0})->SetVelocity({1e18f, 0});
  Run(0.2f);
}

TEST_F(Flat, WhatRestsNoticesItsGravity) {
  AddFloor();
  Ref<Rigidbody2D> apple = AddBall({0, 5, 0}), balloon = AddBall({5, 0.5f, 0});
  apple->gravityScale = 0;
  Run(2);
  // The scale is assigned directly after two seconds without movement, so the physics itself has
  // to notice the new value on a body that may be asleep.
  apple->gravityScale = 1;
  balloon->gravityScale = -1;
  Run(0.5f);
  EXPECT_LT(apple->GetTransform()->Position().y, 4.5f);
  EXPECT_GT(balloon->GetTransform()->Position().y, 1);
}

TEST_F(Flat, WhatPopsUpOfNothingStaysOnTheFloor) {
  AddFloor();
  const Ref<Rigidbody2D> ball = AddBall({0, 0.6f, 0}), spark = AddBall({3, 0.6f, 0});
  const auto scaleTo = [&](float scale) {
    for (const auto& body : {ball, spark}) body->GetTransform()->SetLocalScale({scale, scale, scale});
    Frame::Step(0.02f);
  };
  spark->SetVelocity({0, 10});
  // A ball without size has nothing to land with. Falling freely for the coming second would take
  // it 4.9 down, below the floor for good.
  scaleTo(0);
  Run(1);
  for (float scale = 0; scale < 1; scale += 0.05f) scaleTo(scale);
  // The loop ends below 1, so the full size needs a call of its own.
  scaleTo(1);
  EXPECT_GT(spark->GetTransform()->Position().y, 2) << "has kept its speed";
  Run(3);
  for (const auto& body : {ball, spark}) EXPECT_NEAR(body->GetTransform()->Position().y, 0.5f, 0.05f);
}

}  // namespace
}  // namespace Engine
