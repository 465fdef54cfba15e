/*
 * Lets a head follow a fly through three different look components. The fixture keeps the
 * component's object inactive while a test sets it up, and Frames switches it on before stepping.
 * Put places the fly at an angle around the head, and Turned reads how far the head has followed.
 * The expected angles come from the speed, the frame time and the limits of the neck.
 */
#include "engine/scene/world.h"
#include "host/components/lookat/last_look_at_target.h"
#include "host/components/lookat/look_at_target.h"
#include "host/components/lookat/look_to_target.h"
#include "support/near.h"

namespace App::Main {
namespace {

using namespace Engine;
using GameComponent::LastLookAtTarget;
using GameComponent::LookAtTarget;

template <class T>
class Looks : public World {
 protected:
  Looks() { look->Owner()->SetActive(false); }
  void Put(float degrees, float distance = 5) {
    // Turns the forward direction about the y axis, so 0 is straight ahead and positive angles lie
    // towards positive x.
    fly->SetPosition(Quaternion::Euler(0, degrees, 0) * Vector3{0, 0, distance});
  }
  void Frames(int count, float seconds = 0.1f) {
    look->Owner()->SetActive(true);
    while (count-- > 0) Frame::Step(seconds);
  }
  float Turned() const {
    const float angle = head->LocalEulerAngles().y;
    // Euler angles are read from 0 to 360; this makes 300 into -60, so that turns to the left are
    // negative.
    return angle > 180 ? angle - 360 : angle;
  }

  Ref<Transform> head = SceneObject::Create("head")->GetTransform(), fly = SceneObject::Create("fly")->GetTransform();
  Ref<T> look = SceneObject::Create("look")->template AddComponent<T>();
};

class Eased : public Looks<LookAtTarget> {
 protected:
  Eased() {
    look->Pivot = head;
    look->Target = fly;
    look->Look = true;
    look->RotateSpeed = 5;
  }
};

TEST_F(Eased, TurnsPartOfTheWay) {
  Put(40);
  Frames(1);
  EXPECT_TRUE(look->InView());
  // A speed of 5 over 0.1 seconds covers half of what is left: 20 of 40 degrees.
  EXPECT_NEAR(Turned(), 20, 0.05f);
  look->Weight = 0.5f;
  Frames(1);
  // 20 degrees are left. Half of them at half weight makes 5 more.
  EXPECT_NEAR(Turned(), 25, 0.05f);

  Put(-70);
  Frames(1);
  EXPECT_FALSE(look->InView());
  EXPECT_NEAR(Turned(), 25, 0.05f) << "out of view";
  look->AutoRotateBack = true;
  // Each frame covers only a share of the rest, so coming close to 0 takes many.
  Frames(100);
  EXPECT_NEAR(Turned(), 0, 0.05f);
}

TEST_F(Eased, SeesAtLeastALittle) {
  look->MaxHorizontalAngle = look->MaxVerticalAngle = 5;
  // The limits are set to 5 degrees, yet 14 is still seen and 16 isn't: smaller limits are raised
  // to a minimum between the two.
  for (const auto& [degrees, isSeen] : {std::pair(14.f, true), {16.f, false}}) {
    Put(degrees);
    Frames(1);
    EXPECT_EQ(look->InView(), isSeen);
  }
}

TEST_F(Eased, StartsLate) {
  look->SetDelayFrame(3);
  look->RotateSpeed = 10;  // all of the way in a frame
  for (int i = 1; i <= 5; ++i) {
    Put(static_cast<float>(10 * i));
    Frames(1);
    // The head aims at where the fly was three frames ago. In frame 5 the fly is at 50 and the
    // head at 20.
    EXPECT_NEAR(Turned(), std::max(0, i - 3) * 10, 0.05f);
  }
}

class Even : public Looks<LastLookAtTarget> {
 protected:
  Even() {
    look->Pivot = head;
    look->Target = fly;
    look->Look = true;
  }
};

TEST_F(Even, TurnsAtItsSpeedUntilTheNeckEnds) {
  Put(100);
  for (int i = 1; i <= 30; ++i) {
    Frames(1);
    // Three degrees a frame, whatever the distance, until the neck's limit of 60 is reached after
    // 20 frames. The fly at 100 stays out of reach.
    EXPECT_NEAR(Turned(), std::min(60, 3 * i), 0.05f);
  }
  EXPECT_FALSE(look->InView());
  Put(100, 20);
  Frames(1);
  EXPECT_NEAR(Turned(), 57, 0.05f) << "back to rest, for it is too far away";
  Put(30);
  // From 57 to 30 takes nine frames at 3 degrees, and the others show that it doesn't overshoot.
  Frames(20);
  EXPECT_NEAR(Turned(), 30, 0.05f);
  EXPECT_TRUE(look->InView());
}

TEST_F(Even, LeavesOutTurnsOfTheBody) {
  const Ref<Transform> body = SceneObject::Create("body")->GetTransform();
  look->Anchor = body;
  head->SetParent(body);
  Put(0);
  Frames(1);
  body->SetRotation(Quaternion::Euler(0, 20, 0));
  Frames(20);
  // The body carries the head 20 degrees aside, and the head has to turn back by as much to face
  // the fly again.
  ExpectNear(head->Forward(), Vector3::Forward(), 0.02f);
}

TEST_F(Even, AddsAngles) {
  ExpectNear(LastLookAtTarget::EulerAdd({350, 0, 0}, {20, 0, 0}), {10, 0, 0}, 1e-3f);
  // Sums are brought into the range from 0 up to 360: 340 stays, -180 becomes 180 and -720 becomes
  // 0.
  ExpectNear(LastLookAtTarget::EulerAdd({170, -190, 0}, {170, 10, -720}), {340, 180, 0}, 1e-3f);
}

/// Both components are told of a face on x by the pivot's z axis as that face sees it.
template <class T>
class Faces : public Looks<T> {};
using Kinds = testing::Types<LookAtTarget, LastLookAtTarget>;
TYPED_TEST_SUITE(Faces, Kinds);

TYPED_TEST(Faces, MayBeOnX) {
  this->look->Pivot = this->head;
  this->look->Target = this->fly;
  this->look->Look = true;
  this->look->VirtualForward = {-1, 0, 0};
  const Vector3 direction = Vector3{5, 1, 1}.Normalized();
  this->fly->SetPosition(direction * 5);
  // Enough frames for the eased component as well as the even one to arrive.
  this->Frames(50);
  EXPECT_TRUE(this->look->InView());
  ExpectNear(this->head->Right(), direction, 0.01f);
}

class TwoAxes : public Looks<LookToTarget> {
 protected:
  TwoAxes() {
    look->pivot = head;
    look->target = fly;
    look->forward = {0, 0, 1};
    look->horizontalAxis = {0, 1, 0};
    look->verticalAxis = {1, 0, 0};
    look->rotateSpeed = 1;
  }
};

TEST_F(TwoAxes, LookToTheSideAndUp) {
  const Vector3 place = {1, 1, 2};
  fly->SetPosition(place);
  Frames(1);
  ExpectNear(head->Forward(), place.Normalized(), 0.01f);
  Put(-100);
  Frames(1);
  // The fly is at -100, but the neck ends at -60, which is reached in a single frame.
  EXPECT_NEAR(Turned(), -60, 0.1f);
  look->lookTo = false;
  Frames(1);
  EXPECT_NEAR(Turned(), 0, 0.1f);
}

TEST_F(TwoAxes, FindTheirAxes) {
  // The model's face looks along x. A quarter turn to the left brings it to the front.
  look->forward = look->horizontalAxis = look->verticalAxis = {};
  // The axes above are zero, so the component must work them out from this rest rotation.
  look->useCustomOriginRotation = true;
  look->customOriginRotation = {0, -90, 0};
  head->SetLocalEulerAngles({0, -90, 0});
  Put(25);
  Frames(1);
  // The face is on x, so it is the head's right side that has to point at the fly.
  ExpectNear(head->Right(), Quaternion::Euler(0, 25, 0) * Vector3::Forward(), 0.01f);
}

TEST_F(TwoAxes, DoNothingWithoutAPivotOrATarget) {
  look->target = nullptr;
  Put(25);
  Frames(1);
  // The target is missing first, then the pivot too; neither may turn the head or write to the
  // console.
  look->pivot = nullptr;
  Frames(1);
  EXPECT_NEAR(Turned(), 0, 0.01f);
  EXPECT_THAT(console.Take(), ElementsAre());
}

}  // namespace
}  // namespace App::Main
