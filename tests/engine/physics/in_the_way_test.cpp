/*
 * Builds small scenes, drives them with Frame::Step and checks where bodies end up or how often
 * receivers were called. In2D and In3D supply the types and the few calls that differ, so that a
 * typed test runs the same scene in both kinds of physics. Pieces hang below a stage: Throw gives
 * them a body that physics moves, Hold puts them under one that only code moves, and Clear empties
 * the stage for the next case. Speeds, distances and frame rates are varied because a body may
 * skip an obstacle at some of them and hit it at others.
 */
#include <cmath>
#include <numbers>

#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/physics/contacts.h"
#include "engine/physics/contacts_2d.h"
#include "engine/physics/rigidbody.h"
#include "engine/physics/rigidbody_2d.h"
#include "engine/scene/world.h"

/// Bodies meet what is in their way, at every speed and on every ground, and nothing else holds them up.
namespace Engine {
namespace {

struct In2D {
  using Body = Rigidbody2D;
  using Box = BoxCollider2D;
  using Ball = CircleCollider2D;
  static Vector2 Of(const Vector3& v) { return v.XY(); }
  // Each kind of body has its own field for doing without gravity, so tests go through this.
  static void Float(Body& body) { body.gravityScale = 0; }
};
struct In3D {
  using Body = Rigidbody;
  using Box = BoxCollider;
  using Ball = SphereCollider;
  // Returns the reference it was given, so the result must not be kept longer than the argument.
  // The callers here use it within the same expression.
  static const Vector3& Of(const Vector3& v) { return v; }
  static void Float(Body& body) { body.useGravity = false; }
};

// Counts what enters it, flat or solid. It takes both interfaces so that the typed tests need just
// one class.
class Goal : public Component, public ITriggerReceiver, public ITriggerReceiver2D {
 public:
  int balls = 0;
  void OnTriggerEnter(const Ref<Collider>&) override { ++balls; }
  void OnTriggerStay(const Ref<Collider>&) override {}
  void OnTriggerExit(const Ref<Collider>&) override {}
  void OnTriggerEnter2D(const Ref<Collider2D>&) override { ++balls; }
  void OnTriggerStay2D(const Ref<Collider2D>&) override {}
  void OnTriggerExit2D(const Ref<Collider2D>&) override {}
};

// Counts how often a contact begins. One that breaks and forms again counts twice, which is how a
// test notices a hop.
class Thuds : public Component, public ICollisionReceiver, public ICollisionReceiver2D {
 public:
  int count = 0;
  void OnCollisionEnter(const std::shared_ptr<Collision>&) override { ++count; }
  void OnCollisionStay(const std::shared_ptr<Collision>&) override {}
  void OnCollisionExit(const std::shared_ptr<Collision>&) override {}
  void OnCollisionEnter2D(const std::shared_ptr<Collision2D>&) override { ++count; }
  void OnCollisionStay2D(const std::shared_ptr<Collision2D>&) override {}
  void OnCollisionExit2D(const std::shared_ptr<Collision2D>&) override {}
};

template <class Kind>
class InTheWay : public World {
 protected:
  using Body = Kind::Body;
  using Ground = std::pair<std::string, std::function<void()>>;

  template <class T>
  Ref<T> Add(const Vector3& position) {
    Ref<SceneObject> object = SceneObject::Create("piece");
    object->SetParent(stage);
    object->GetTransform()->SetPosition(position);
    return object->AddComponent<T>();
  }
  Ref<SceneObject> AddBox(const Vector3& position, const Vector3& size) {
    const auto box = Add<typename Kind::Box>(position);
    box->SetSize(Kind::Of(size));
    return box->Owner();
  }
  Ref<SceneObject> AddBall(const Vector3& position, float radius) {
    const auto ball = Add<typename Kind::Ball>(position);
    ball->SetRadius(radius);
    return ball->Owner();
  }
  static Ref<Body> Throw(const Ref<SceneObject>& object, const Vector3& velocity) {
    // Even with a velocity of zero the object gets a body, so it falls and can be pushed. Without
    // one it is a fixed obstacle.
    const Ref<Body> body = object->AddComponent<Body>();
    body->SetVelocity(Kind::Of(velocity));
    return body;
  }
  /// Makes one body of the objects, which only code moves.
  Ref<SceneObject> Hold(const std::vector<Ref<SceneObject>>& parts) {
    Ref<SceneObject> whole = SceneObject::Create("held");
    whole->SetParent(stage);
    // The parts keep their shapes, and the body on the object above them makes them move as one.
    for (const Ref<SceneObject>& part : parts) part->SetParent(whole);
    whole->AddComponent<Body>()->SetIsKinematic(true);
    return whole;
  }
  void Clear() {
    // Destroyed at once rather than later, so that pieces of the last case aren't in the way of
    // the next.
    DestroyNow(stage);
    stage = SceneObject::Create("stage");
  }

  /// From 0 to 16 in x, and up to the height 0.
  void AddTiles(float size, bool areKinematic = false) {
    // Starts at the centre of the first tile. With a size of 0.25 that makes 64 tiles in a row,
    // with 63 seams to cross.
    for (float x = size / 2; x < 16; x += size) {
      // Solid ground needs rows from -1 to 1 in z. In flat physics they would all lie on top of
      // each other, so the limit lets just the first one through.
      for (float z = size / 2 - 1; z < (std::is_same_v<Kind, In3D> ? 1 : size - 1); z += size) {
        const Ref<SceneObject> tile = AddBox({x, -size / 2, z}, {size, size, size});
        // Each tile gets a body of its own here, instead of one body for the whole floor.
        if (areKinematic) Hold({tile});
      }
    }
  }
  void AddMesh(float size, float (*height)(float x, float z) = [](float, float) { return 0.f; }) {
    std::vector<Vector3> corners;
    std::vector<int32_t> triangles;
    // The number of corners across, from -1 to 1 in z: 2 / 0.25 + 1 = 9.
    const int32_t wide = static_cast<int32_t>(2 / size) + 1;
    for (float x = 0; x <= 16; x += size) {
      for (int32_t k = 0; k < wide; ++k) {
        const auto i = static_cast<int32_t>(corners.size());
        const float z = static_cast<float>(k) * size - 1;
        corners.push_back({x, height(x, z), z});
        // A cell is complete when its last corner has neighbours behind it in x and z. With 9
        // corners across, the first cell ends at i = 10 and gives the triangles 0, 1, 9 and 9, 1,
        // 10, which both face up.
        if (x > 0 && k > 0) triangles.insert(triangles.end(), {i - wide - 1, i - wide, i - 1, i - 1, i - wide, i});
      }
    }
    const auto mesh = std::make_shared<Mesh>();
    mesh->SetVertices(Array<Vector3>(std::span<const Vector3>(corners)));
    mesh->SetTriangles(Array<int32_t>(std::span<const int32_t>(triangles)));
    Add<MeshCollider>({0, 0, 0})->SetSharedMesh(mesh);
  }
  void AddPolygon() {  // has so many corners that it is cut into triangles
    std::vector<Vector2> corners{{16, 0}, {16, -2}, {0, -2}};
    // The corners at 0 to 15 continue from the lower left one, and the outline closes at (16, 0),
    // so the top is a straight line of 16 pieces.
    for (int i = 0; i < 16; ++i) corners.push_back({static_cast<float>(i), 0});
    Add<PolygonCollider2D>({0, 0, 0})->SetPoints(Array<Vector2>(std::span<const Vector2>(corners)));
  }
  std::vector<Ground> Grounds() {
    // The functions are only called after the stage has been cleared, so each lays its ground on
    // the stage of that moment.
    std::vector<Ground> grounds{{"tiles", [this] { AddTiles(1); }},
                                {"small tiles", [this] { AddTiles(0.25f); }},
                                {"tiles that code moves", [this] { AddTiles(1, true); }}};
    if constexpr (std::is_same_v<Kind, In2D>) {
      grounds.push_back({"a polygon", [this] { AddPolygon(); }});
    } else {
      for (const float size : {2.f, 1.f, 0.25f})
        grounds.push_back({fmt::format("a mesh of {}", size), [this, size] { AddMesh(size); }});
    }
    return grounds;
  }
  std::vector<std::pair<const char*, std::function<Ref<SceneObject>()>>> Shapes() {
    // The shapes start on the ground at height 0, and away from the seams between tiles of size 1.
    auto shapes = std::vector<std::pair<const char*, std::function<Ref<SceneObject>()>>>{
        {"ball", [this] { return AddBall({1.1f, 0.25f, 0.1f}, 0.25f); }},
        {"box", [this] { return AddBox({1.1f, 0.25f, 0.1f}, {0.5f, 0.5f, 0.5f}); }}};
    if constexpr (std::is_same_v<Kind, In3D>) {
      shapes.push_back({"hull", [this] {
                          // Starts 0.002 higher than the others, which is well within the height
                          // that the test allows it to leave.
                          const Ref<MeshCollider> hull = Add<MeshCollider>({1.1f, 0.252f, 0.1f});
                          hull->SetSharedMesh(Mesh::Cube());
                          hull->GetTransform()->SetLocalScale({0.5f, 0.5f, 0.5f});
                          return hull->Owner();
                        }});
    }
    return shapes;
  }

  /// Where a second takes it, and how far it leaves its height.
  std::pair<Vector3, float> Slide(const Ref<SceneObject>& object, float speed) {
    const Ref<Transform> transform = object->GetTransform();
    const float height = transform->Position().y;
    Throw(object, {speed, 0, 0});
    float off = 0;
    for (int i = 0; i < 50; ++i) {
      Frame::Step(0.02f);
      // Keeps the largest distance, since a body that hops at a seam may be back at its height
      // when the second is over.
      off = std::max(off, std::fabs(transform->Position().y - height));
    }
    return {transform->Position(), off};
  }

  Ref<SceneObject> stage = SceneObject::Create("stage");
};
using Kinds = testing::Types<In2D, In3D>;
// Instantiates the typed tests once for each kind, with TypeParam as In2D or In3D.
TYPED_TEST_SUITE(InTheWay, Kinds);

TYPED_TEST(InTheWay, BodiesMoveOverManyPiecesAsOverOne) {
  for (const auto& [shape, make] : this->Shapes()) {
    for (const float speed : {2.f, 6.f, 9.f, 10.75f}) {
      // A single box as long as all the tiles has no seams, so the way made on it is the measure
      // for the other grounds.
      this->AddBox({8, -1, 0}, {16, 2, 2});
      const Vector3 expected = this->Slide(make(), speed).first;
      this->Clear();
      for (const auto& [ground, lay] : this->Grounds()) {
        SCOPED_TRACE(fmt::format("a {} with the speed {} on {}", shape, speed, ground));
        lay();
        const auto [place, off] = this->Slide(make(), speed);
        // The distance allowed grows with the speed: 0.06 at 2, but 0.32 at 10.75.
        EXPECT_NEAR(place.x, expected.x, 0.03f * speed);
        EXPECT_NEAR(place.z, 0.1f, 0.1f);
        EXPECT_LT(off, 0.03f);
        this->Clear();
      }
    }
  }
}

using OnMeshes = InTheWay<In3D>;
TEST_F(OnMeshes, BallsRollThroughValleys) {
  for (const float size : {1.f, 0.25f, 0.125f, 0.0625f}) {
    // The valley is lowest at x = 8. At x = 2 it is 1.8 high, and the ball starts just above that.
    AddMesh(size, [](float x, float) { return 0.05f * (x - 8) * (x - 8); });
    const auto ball = Throw(AddBall({2, 2.1f, 0.1f}, 0.25f), {});
    for (int i = 0; i < 150; ++i) Frame::Step(0.02f);
    // The ball has rolled through the bottom and up the other side. Edges that caught it would
    // cost it speed, the more so the finer the mesh, but the place must be the same for all sizes.
    EXPECT_NEAR(ball->GetTransform()->Position().x, 11.25f, 0.5f) << "on triangles of " << size;
    Clear();
  }
}

TEST_F(OnMeshes, WhatFallsOnRoughGroundComesToRest) {
  for (const float size : {0.3f, 0.15f}) {
    // Slopes in x and z lead the balls together, and the sine makes the ground uneven.
    AddMesh(size, [](float x, float z) { return 0.1f * (x - 8) * (x - 8) + z * z + 0.2f * std::sin(2.3f * x + z); });
    std::vector<Ref<Rigidbody>> balls;
    for (int i = 0; i < 20; ++i) {
      // Starts from 3 to 12.5 in x, in three lanes, with four radii in turn.
      const float x = 3 + 0.5f * static_cast<float>(i), z = 0.2f * static_cast<float>(i % 3 - 1);
      balls.push_back(Throw(AddBall({x, 4, z}, 0.1f + 0.05f * static_cast<float>(i % 4)), {}));
    }
    for (int i = 0; i < 400; ++i) Frame::Step(0.02f);
    for (const Ref<Rigidbody>& ball : balls) {
      // The ground is nowhere lower than -0.2, as only the sine can be negative. A centre below
      // that has fallen through.
      EXPECT_GT(ball->GetTransform()->Position().y, -0.2f);
      EXPECT_LT(ball->Velocity().Length(), 1);  // those that can't move on get ever faster
    }
    Clear();
  }
}

TYPED_TEST(InTheWay, ThrownBodiesHitEachOther) {
  for (const float speed : {8.f, 20.f, 60.f}) {
    // The small steps in distance change where the ball stands at the end of a physics step. At 60
    // it covers 1.2 in 0.02 seconds, six times the width of the can.
    for (float away = 3; away < 3.7f; away += 0.07f) {
      SCOPED_TRACE(fmt::format("the speed {}, {} away", speed, away));
      // All four bodies fall alike, so gravity doesn't keep them from meeting.
      const auto can = this->Throw(this->AddBox({away, 0, 0}, {0.2f, 0.5f, 0.2f}), {});
      const auto ball = this->Throw(this->AddBall({0, 0, 0}, 0.1f), {speed, 0, 0});
      // A second pair far above the first, where both move. They approach at twice the speed, up
      // to 2.4 in one step.
      const auto left = this->Throw(this->AddBall({0, 50, 0}, 0.1f), {speed, 0, 0});
      const auto right = this->Throw(this->AddBall({away, 50, 0}, 0.1f), {-speed, 0, 0});
      for (int i = 0; i < 25; ++i) Frame::Step(0.02f);
      EXPECT_GT(can->GetTransform()->Position().x, away + 0.1f);
      EXPECT_LT(ball->GetTransform()->Position().x, can->GetTransform()->Position().x);
      // Their order tells whether they met: had they passed through each other, the left one would
      // now be on the right.
      EXPECT_LT(left->GetTransform()->Position().x, right->GetTransform()->Position().x);
      this->Clear();
    }
  }
}

TYPED_TEST(InTheWay, ThrownBodiesTriggerWhatTheyPass) {
  for (const float speed : {12.f, 30.f, 90.f}) {
    for (float away = 3; away < 4.8f; away += 0.2f) {
      const Ref<SceneObject> box = this->AddBox({away, 0, 0}, {0.1f, 2, 2});
      // The word template is needed because the type of the object depends on TypeParam.
      box->template GetComponent<typename TypeParam::Box>()->SetIsTrigger(true);
      const Ref<Goal> goal = box->template AddComponent<Goal>();
      this->Throw(this->AddBall({0, 0, 0}, 0.1f), {speed, 0, 0});
      // 0.6 seconds take even the slowest ball 7.2 far, past the furthest box.
      for (int i = 0; i < 30; ++i) Frame::Step(0.02f);
      // Exactly one: the fastest ball covers 1.8 in a step and must not be missed, and no ball may
      // count twice.
      EXPECT_EQ(goal->balls, 1) << "the speed " << speed << ", " << away << " away";
      this->Clear();
    }
  }
}

TYPED_TEST(InTheWay, WhatFallsStopsAtTheFloor) {
  for (const float height : {2.f, 5.f, 20.f}) {
    this->AddBox({0, -0.5f, 0}, {20, 1, 20});
    const auto ball = this->Throw(this->AddBall({-2, height, 0}, 0.25f), {});
    const auto box = this->Throw(this->AddBox({2, height, 0}, {0.5f, 0.5f, 0.5f}), {});
    for (int i = 0; i < 150; ++i) {
      Frame::Step(0.02f);
      // Both rest with their centre at 0.25. Checking each step also catches a body that sinks in
      // deeply at the impact and is pushed out again.
      for (const auto& body : {ball, box}) ASSERT_GT(body->GetTransform()->Position().y, 0.21f) << height;
    }
    this->Clear();
  }
}

/// The frames in a second, which physics with its fifty steps has to get along with.
constexpr float kFrameRates[] = {60, 50, 30};

/// Moves its object to the right and upwards, in each step of the physics or in each frame, as a tween does.
class Lift : public Component {
 public:
  float speed = 0;
  // Chooses who moves the object: the steps of the physics if true, the frames if false.
  bool isSteady = false;

 protected:
  void OnFixedUpdate() override {
    if (isSteady) Move();
  }
  void OnUpdate() override {
    if (!isSteady) Move();
  }

 private:
  void Move() { GetTransform()->Move({speed * Time::Delta(), speed * Time::Delta(), 0}); }
};

TYPED_TEST(InTheWay, ATrayCarriesWhatLiesOnIt) {
  struct Case {
    float framesPerSecond;
    float unevenness = 0;  // of the frames
    bool isSteady = false;
  };
  for (const auto& [framesPerSecond, unevenness, isSteady] : std::initializer_list<Case>{
           {60}, {50}, {30}, {60, 0.2f}, {50, 0.2f}, {30, 0.2f}, {60, 0, true}, {30, 0.2f, true}}) {
    SCOPED_TRACE(fmt::format("{} frames a second, {}, {}", framesPerSecond, unevenness, isSteady));
    const Ref<SceneObject> tray = this->Hold({this->AddBox({0, -0.05f, 0}, {2, 0.1f, 2})});
    const Ref<Lift> lift = tray->template AddComponent<Lift>();
    lift->isSteady = isSteady;
    const auto cup = this->Throw(this->AddBox({0, 0.2f, 0}, {0.2f, 0.4f, 0.2f}), {});
    Frame::Step(0.02f);
    // Changes its sign with each frame, so long and short ones take turns: at 60 and 0.2 they last
    // 1.2 / 60 and 0.8 / 60, and the average stays the same.
    float longer = unevenness;
    for (float time = 0; time < 4; time += 1 / framesPerSecond, longer = -longer) {
      // Speeds up to 2 within the first second and slows down within the last, so friction has
      // time to take the cup along. At 0.5 and at 3.5 seconds the speed is 1.
      lift->speed = 2 * std::clamp(std::min(time, 4 - time), 0.f, 1.f);
      Frame::Step((1 + longer) / framesPerSecond);
    }
    lift->speed = 0;
    for (int i = 0; i < 10; ++i) Frame::Step(0.02f);
    // The tray's object lies at the height of its upper side, so a cup that is 0.4 high belongs
    // 0.2 above it.
    const Vector3 beside = cup->GetTransform()->Position() - tray->GetTransform()->Position();
    EXPECT_NEAR(beside.x, 0, 0.1f);
    EXPECT_NEAR(beside.y, 0.2f, 0.03f);
    this->Clear();
  }
}

TYPED_TEST(InTheWay, WhatStandsOnALiftNeverLeavesIt) {
  for (const float framesPerSecond : kFrameRates) {
    const Ref<SceneObject> lift = this->Hold({this->AddBox({0, -0.05f, 0}, {2, 0.1f, 2})});
    const auto cup = this->AddBox({0, 0.25f, 0}, {0.5f, 0.5f, 0.5f});
    // Added before the first step, so that it counts the landing too.
    const Ref<Thuds> thuds = cup->template AddComponent<Thuds>();
    this->Throw(cup, {});
    for (int i = 0; i < 10; ++i) Frame::Step(0.02f);
    for (float time = 0; time < 4; time += 1 / framesPerSecond) {
      Frame::Step(1 / framesPerSecond);
      // Goes down by 2 and up again in four seconds. Its greatest acceleration is (pi / 2)² = 2.5,
      // far less than that of a free fall, so the cup can follow it down.
      lift->GetTransform()->SetPosition({0, std::cos(time * std::numbers::pi_v<float> / 2) - 1, 0});
    }
    // Only the first landing. Any further one would mean that the cup had lost touch on the way.
    EXPECT_EQ(thuds->count, 1) << framesPerSecond;
    this->Clear();
  }
}

TYPED_TEST(InTheWay, AMalletHitsEveryPuck) {
  for (const float framesPerSecond : kFrameRates) {
    for (int i = 0; i < 100; ++i) Frame::Step(0.05f);  // without bodies, as on the shelf
    std::vector<std::pair<Ref<SceneObject>, Ref<SceneObject>>> games;
    for (int i = 0; i < 20; ++i) {
      // The games are 10 apart in height, so they don't disturb each other. The pucks start from 4
      // to 4.95, which puts them at different points of the mallet's jumps.
      const float lane = 10 * static_cast<float>(i);
      const auto mallet = this->Hold({this->AddBall({0, lane, 0}, 0.6f)});
      const auto puck = this->AddBall({4 + lane / 200, lane, 0}, 0.4f);
      TypeParam::Float(*this->Throw(puck, {}));
      games.emplace_back(mallet, puck);
    }
    for (float time = 0; time < 0.5f; time += 1 / framesPerSecond) {
      Frame::Step(1 / framesPerSecond);
      // At 30 frames a second this is 1.5 at once, more than the sum of both radii, so the mallet
      // may stand behind the puck in the next frame without ever having touched it.
      for (const auto& [mallet, puck] : games) mallet->GetTransform()->Move({45 / framesPerSecond, 0, 0});
    }
    for (int i = 0; i < 5; ++i) Frame::Step(0.02f);
    for (const auto& [mallet, puck] : games) {
      // Touching centres are 1 apart. The 0.9 allows for some overlap, but the puck has to be in
      // front.
      EXPECT_GT(puck->GetTransform()->Position().x, mallet->GetTransform()->Position().x + 0.9f) << framesPerSecond;
    }
    this->Clear();
  }
}

TYPED_TEST(InTheWay, ABladeNoticesAllThatItCuts) {
  for (const float framesPerSecond : kFrameRates) {
    const auto edge = this->AddBall({0, 0, 0}, 0.2f);
    edge->template GetComponent<typename TypeParam::Ball>()->SetIsTrigger(true);
    const Ref<SceneObject> blade = this->Hold({edge});
    // Sits on the object with the body, not on the one with the shape, and hears of the trigger
    // all the same.
    const Ref<Goal> cuts = blade->template AddComponent<Goal>();
    for (int i = 0; i < 10; ++i) {
      // The balls lie 0.3 beside the path, so the blade touches each for only 0.4 before and after
      // its centre, while it moves by up to 1.5 in a frame.
      TypeParam::Float(*this->Throw(this->AddBall({2.3f + 1.7f * static_cast<float>(i), 0.3f, 0}, 0.3f), {}));
    }
    for (float time = 0; time < 0.5f; time += 1 / framesPerSecond) {
      Frame::Step(1 / framesPerSecond);
      blade->GetTransform()->Move({45 / framesPerSecond, 0, 0});
    }
    for (int i = 0; i < 5; ++i) Frame::Step(0.02f);
    // Ten balls, each noticed once. The last is at 17.6, and the blade has moved about 22 by then.
    EXPECT_EQ(cuts->balls, 10) << framesPerSecond;
    this->Clear();
  }
}

TYPED_TEST(InTheWay, AHeroGathersAllCoins) {
  for (const float framesPerSecond : kFrameRates) {
    const Ref<SceneObject> hero = this->Hold({this->AddBall({0, 0, 0}, 0.4f)});
    std::vector<Ref<Goal>> coins;
    for (int i = 0; i < 20; ++i) {
      // The coins are 0.9 apart, so one frame can pass several of them. Every second one lies off
      // the middle, where the hero only brushes it.
      const auto coin = this->AddBall({1.3f + 0.9f * static_cast<float>(i), i % 2 ? 0.3f : 0, 0}, 0.1f);
      coin->template GetComponent<typename TypeParam::Ball>()->SetIsTrigger(true);
      coins.push_back(coin->template AddComponent<Goal>());
    }
    for (float time = 0; time < 0.5f; time += 1 / framesPerSecond) {
      Frame::Step(1 / framesPerSecond);
      hero->GetTransform()->Move({45 / framesPerSecond, 0, 0});
    }
    for (int i = 0; i < 5; ++i) Frame::Step(0.02f);
    // Counts the coins that were entered exactly once, so one that is missed and one that is
    // gathered twice both fail.
    EXPECT_EQ(std::ranges::count(coins, 1, [](const Ref<Goal>& coin) { return coin->balls; }), 20) << framesPerSecond;
    this->Clear();
  }
}

TYPED_TEST(InTheWay, WhatCodePutsElsewhereMeetsNothingOnTheWay) {
  const Ref<SceneObject> platform = this->Hold({this->AddBox({0, 0, 0}, {1, 1, 1})});
  const Ref<Goal> passed = platform->template AddComponent<Goal>();
  this->AddBall({2, 0, 0}, 0.4f)->template GetComponent<typename TypeParam::Ball>()->SetIsTrigger(true);
  const auto ball = this->Throw(this->AddBall({3, 0, 0}, 0.4f), {});
  TypeParam::Float(*ball);
  Frame::Step(0.02f);
  // A jump of 6 in one frame is a change of place and not a quick movement, unlike the 1.5 of the
  // hero or the mallet. The trigger at 2 and the ball at 3 must not notice it.
  platform->GetTransform()->SetPosition({6, 0, 0});
  for (int i = 0; i < 10; ++i) Frame::Step(0.02f);
  EXPECT_NEAR(ball->GetTransform()->Position().x, 3, 1e-3f);
  EXPECT_EQ(passed->balls, 0);
}

TYPED_TEST(InTheWay, AShakenJarKeepsItsBalls) {
  for (const float framesPerSecond : kFrameRates) {
    std::vector<Ref<SceneObject>> walls;
    for (const float side : {-1.f, 1.f}) {
      walls.push_back(this->AddBox({1.6f * side, 0, 0}, {0.2f, 4, 3.4f}));
      walls.push_back(this->AddBox({0, 2.1f * side, 0}, {3.4f, 0.2f, 3.4f}));
      // Flat physics has no depth, so four walls close the jar there. Solid balls need a front and
      // a back as well.
      if constexpr (std::is_same_v<TypeParam, In3D>)
        walls.push_back(this->AddBox({0, 0, 1.6f * side}, {3.4f, 4, 0.2f}));
    }
    const Ref<SceneObject> jar = this->Hold(walls);
    std::vector<Ref<SceneObject>> balls;
    for (int i = 0; i < 12; ++i) {
      balls.push_back(
          this->AddBall({0.6f * static_cast<float>(i % 4) - 0.9f, 0.6f * static_cast<float>(i / 4) - 1, 0}, 0.25f));
      this->Throw(balls.back(), {});
    }
    for (float time = 0; time < 4; time += 1 / framesPerSecond) {
      Frame::Step(1 / framesPerSecond);
      // The jar reaches a speed of 28 sideways, which is almost 1 in a frame at 30 a second, while
      // its walls are just 0.2 thick.
      jar->GetTransform()->SetPosition({1.5f * std::sin(19 * time), std::sin(25 * time), 0});
    }
    for (int i = 0; i < 50; ++i) Frame::Step(0.02f);
    for (const Ref<SceneObject>& ball : balls) {
      // Seen from the jar, the inner sides of the walls are at 1.5, 2 and 1.5, so a centre beyond
      // them has got out.
      const Vector3 place = jar->GetTransform()->PointToLocal(ball->GetTransform()->Position());
      EXPECT_TRUE(std::fabs(place.x) < 1.5f && std::fabs(place.y) < 2 && std::fabs(place.z) < 1.5f)
          << place.x << " " << place.y << " " << place.z << " at " << framesPerSecond;
    }
    this->Clear();
  }
}

TYPED_TEST(InTheWay, AFlipperThrowsWhatLiesOnIt) {
  for (const float framesPerSecond : kFrameRates) {
    // The box reaches from 0 to 4, while the object that holds it is at 0, so the flipper turns
    // about its left end.
    const Ref<SceneObject> flipper = this->Hold({this->AddBox({2, 0, 0}, {4, 0.3f, 1})});
    std::vector<Ref<SceneObject>> balls;
    for (int i = 0; i < 8; ++i) {
      // Half the flipper and the radius make 0.35, so the balls start 0.01 above it.
      balls.push_back(this->AddBall({0.5f + 0.45f * static_cast<float>(i), 0.36f, 0}, 0.2f));
      this->Throw(balls.back(), {});
    }
    for (int i = 0; i < 10; ++i) Frame::Step(1 / framesPerSecond);
    for (float time = 0; time < 0.3f; time += 1 / framesPerSecond) {
      // Reaches 60 degrees after 0.1 seconds, in steps of 20 at the lowest frame rate. The rest of
      // the time shows whether the balls stay above it.
      flipper->GetTransform()->SetEulerAngles({0, 0, std::min(600 * time, 60.f)});
      Frame::Step(1 / framesPerSecond);
    }
    for (const Ref<SceneObject>& ball : balls) {
      // Measured across the turned flipper: a ball that lies on it is at 0.35, and one that it
      // swept through would be lower.
      EXPECT_GT(flipper->GetTransform()->PointToLocal(ball->GetTransform()->Position()).y, 0.3f) << framesPerSecond;
    }
    this->Clear();
  }
}

TYPED_TEST(InTheWay, WhatComesBackStandsStill) {
  const auto ball = this->Throw(this->AddBall({0, 5, 0}, 0.25f), {3, -8, 0});
  Frame::Step(0.02f);
  // Becoming inactive must end the old movement. With its speed of 8 downwards the ball would sink
  // by 0.16 in the next step, while gravity alone moves it by less than 0.01.
  ball->Owner()->SetActive(false);
  ball->GetTransform()->SetPosition({0, 5, 0});
  ball->Owner()->SetActive(true);
  Frame::Step(0.02f);
  EXPECT_NEAR(ball->GetTransform()->Position().y, 5, 0.01f);
}

}  // namespace
}  // namespace Engine
