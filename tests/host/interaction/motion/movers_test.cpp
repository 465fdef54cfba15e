/*
 * Steps a small simulated world by hand and checks what moves or touches in it. The first tests
 * start moves on a ball, advance time in chosen frames and compare its local position. One test
 * checks easing as plain arithmetic, without a world. The last two let a ball fall and read from
 * the shared log which contact callbacks ran, and in which order.
 */
#include "engine/physics/collider.h"
#include "engine/physics/collider_2d.h"
#include "engine/scene/world.h"
#include "host/interaction/motion/contact_forwarders.h"
#include "host/interaction/motion/curve_mover.h"
#include "host/interaction/motion/eased.h"

namespace Lumora::Nimbra::Interaction {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;

class CurveMoverTest : public World {
 protected:
  Vector3 PlaceAfter(float seconds) {
    Frame::Step(seconds);
    return ball->GetTransform()->LocalPosition();
  }
  Action<> Note(std::string name) {
    return [this, name] { log.push_back(name); };
  }
  Ref<SceneObject> ball = SceneObject::Create("Ball");
};

TEST_F(CurveMoverTest, MovesAlongAnArcAndRemovesItself) {
  const Ref<CurveMover> mover = CurveMover::Move(ball, {10, 0, 0}, 1, Note("there"));
  EXPECT_EQ(CurveMover::Move(ball, {0, 9, 0}), mover) << "the first move goes on";
  EXPECT_TRUE(Vector3::IsSame(PlaceAfter(0.5f), {5, 2.5f, 0}));
  // 0.5 + 0.6 seconds overshoot the move of 1 second, yet the ball lands exactly on its goal.
  EXPECT_EQ(PlaceAfter(0.6f), (Vector3{10, 0, 0}));
  EXPECT_FALSE(mover);
  EXPECT_TRUE(ball);
  EXPECT_THAT(log, ElementsAre("there"));
}

TEST_F(CurveMoverTest, TakesAnyDirectionAndEase) {
  CurveMover::Move(ball, {10, 0, 0}, {5, 0, 0}, 1);
  EXPECT_TRUE(Vector3::IsSame(PlaceAfter(0.5f), {5, 0, 0})) << "a straight line";
  // The last flag replaces the move that is still running. InQuad turns half of the time into a
  // quarter of the way: y is 8 * 0.25 = 2, and z fits an arc of height 2, as 4 * 2 * 0.25 * 0.75 =
  // 1.5.
  CurveMover::Move(ball, {5, 8, 0}, Vector3{0, 0, 1}, 1, nullptr, 0.5f, EaseKind::InQuad, true);
  EXPECT_TRUE(Vector3::IsSame(PlaceAfter(0.5f), {5, 2, 1.5f})) << "from where it was";
  CurveMover::Move(ball, {0, 0, 0}, 1, nullptr, 0, "slowly", true);
  EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("AnimationCurve")));
}

TEST_F(CurveMoverTest, FollowsItsParent) {
  const Ref<SceneObject> ship = SceneObject::Create("Ship");
  ball->SetParent(ship);
  CurveMover::Move(ball, {4, 0, 0}, 1, nullptr, 0, nullptr, false, true);
  // The goal is in the ship's space; a goal in world space would leave a local x of 4 - 100 = -96.
  ship->GetTransform()->SetPosition({100, 0, 0});
  EXPECT_EQ(PlaceAfter(1), (Vector3{4, 0, 0}));
}

TEST_F(CurveMoverTest, ANewMoveMayFollowAtOnce) {
  // The callback runs as the first move ends. That move must no longer count as running by then,
  // or the second would be ignored as in the first test.
  CurveMover::Move(ball, {10, 0, 0}, 0, [&] { CurveMover::Move(ball, {0, 0, 0}, 0, Note("back")); });
  EXPECT_EQ(PlaceAfter(0.1f), (Vector3{10, 0, 0})) << "a move of no seconds";
  EXPECT_EQ(PlaceAfter(0.1f), (Vector3{0, 0, 0}));
  EXPECT_THAT(log, ElementsAre("back"));
}

TEST(Eased, TakesEveryKindOfEase) {
  const AnimationCurve late({{0.8f, 0, 0, 0}, {1, 1, 0, 0}});
  // The first pair fixes the type of the list, and the others convert to it. An unknown name and
  // null both fall back to a linear 5.
  for (const auto& [ease, expected] :
       {std::pair(Value(EaseKind::InQuad), 2.5f),
        {Corla::Ease::InQuad, 2.5f},
        {late, 0.f},
        {"slowly", 5.f},
        {nullptr, 5.f}})
    EXPECT_FLOAT_EQ(Eased(ease, 0, 10, 0.5f), expected);
}

class Contacts : public World {
 protected:
  void Fall(float seconds) {
    for (; seconds > 0; seconds -= 0.02f) Frame::Step(0.02f);
  }
};

TEST_F(Contacts, ReachTheirCallbacks) {
  const Ref<SceneObject> floor = SceneObject::Create("Floor"), ball = SceneObject::Create("Ball");
  floor->AddComponent<BoxCollider>();
  ball->AddComponent<SphereCollider>();
  ball->AddComponent<Rigidbody>();
  ball->GetTransform()->SetPosition({0, 2, 0});
  int stays = 0;
  const auto forwarder = ColliderExtension::OnCollision(
      floor, [&](const CollisionPtr& hit) { log.push_back(std::string(hit->sceneObject->Name())); },
      [&](const CollisionPtr&) { ++stays; }, [&](const CollisionPtr&) { log.push_back("gone"); });
  Fall(1.5f);
  EXPECT_THAT(log, ElementsAre("Ball"));
  EXPECT_GT(stays, 0);
  ball->GetTransform()->SetPosition({0, 50, 0});
  Fall(0.1f);
  EXPECT_THAT(log, ElementsAre("Ball", "gone"));

  // A second call finds the forwarder that is already on the floor and replaces its callbacks,
  // also the two that aren't passed.
  EXPECT_EQ(ColliderExtension::OnCollision(floor->GetTransform(), nullptr), forwarder);
  ball->GetTransform()->SetPosition({0, 1.2f, 0});
  Fall(0.5f);
  EXPECT_EQ(log.size(), 2u) << "all callbacks were replaced";
}

TEST_F(Contacts, ReachTheirCallbacksIn2D) {
  const Ref<SceneObject> gate = SceneObject::Create("Gate"), ball = SceneObject::Create("Ball");
  // As a trigger the gate doesn't stop the ball, so one fall gives both the entry and the exit.
  gate->AddComponent<BoxCollider2D>()->SetIsTrigger(true);
  ball->AddComponent<CircleCollider2D>();
  ball->AddComponent<Rigidbody2D>();
  ball->GetTransform()->SetPosition({0, 2, 0});
  ColliderExtension::OnTrigger2D(
      gate, [&](const Ref<Collider2D>& other) { log.push_back("in " + std::string(other->Name())); }, nullptr,
      [&](const Ref<Collider2D>&) { log.push_back("out"); });
  Fall(2);
  EXPECT_THAT(log, ElementsAre("in Ball", "out"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
