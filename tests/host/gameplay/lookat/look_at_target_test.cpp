/*
 * Lets a head turn towards a target and compares the angle it shows after a number of frames. A
 * turn calculated in one frame is applied in the next, so the tests step at least twice before
 * they expect a result. Most tests run on the main thread with the speed ignored, which makes the
 * outcome exact; speed, delay and jobs on workers are then tried one by one. The component keeps
 * its state between steps, so the order of cases within a test matters.
 */
#include "host/gameplay/lookat/look_at_target.h"

#include <latch>

#include "engine/content/stored_document.h"
#include "engine/input/touch_input.h"
#include "engine/scene/world.h"
#include "support/near.h"

namespace Lumora::GamePlay {
namespace {

using namespace Engine;

class Looking : public World {
 protected:
  Looking() {
    // The component sleeps until `Frames` wakes it, so that it begins with the settings of the
    // test.
    look->Owner()->SetActive(false);
    look->Pivot = head;
    look->Target = fly;
    look->Look = true;
    look->IgnoreSpeed = true;
    look->Sync = RunMode::MainThread;
  }
  /// Puts the target aside by this angle, and the head to where it then looks.
  void LookTo(float degrees, float distance = 5) {
    fly->SetPosition(Quaternion::Euler(0, degrees, 0) * Vector3{0, 0, distance});
    Frames(2);  // what a turn calculates is shown by the next one
  }
  void Frames(int count, float seconds = 0.1f) {
    look->Owner()->SetActive(true);
    while (count-- > 0) Frame::Step(seconds);
  }
  float Turned() const {
    const float angle = head->LocalEulerAngles().y;
    // Euler angles run from 0 to 360; a head turned to the left by 45 degrees reads 315 and is
    // given back as -45.
    return angle > 180 ? angle - 360 : angle;
  }

  Ref<Transform> head = SceneObject::Create("head")->GetTransform(), fly = SceneObject::Create("fly")->GetTransform();
  Ref<LookAtTarget> look = SceneObject::Create("look")->AddComponent<LookAtTarget>();
};

TEST_F(Looking, EndsWhereTheNeckEnds) {
  struct Case {
    float target, distance;
    bool back;
    float turned;
  };
  // The neck ends at 60 degrees to either side. Beyond that the head stops at the limit or, with
  // `back`, returns to the front. The distance of 11 is too far just with `back`. The case before
  // the last leaves the head at 0, so the final 30 is a real turn and nothing left over.
  for (const auto& [target, distance, back, turned] : std::initializer_list<Case>{
           {0, 5, false, 0},
           {30, 5, false, 30},
           {-45, 5, true, -45},
           {70, 5, false, 60},
           {-170, 5, false, -60},
           {70, 5, true, 0},
           {30, 11, true, 0},
           {30, 11, false, 30}}) {
    SCOPED_TRACE(target);
    look->AutoRotateBack = back;
    LookTo(target, distance);
    EXPECT_NEAR(Turned(), turned, 0.05f);
  }
  // `AutoRotateBack` is still off from the last case, so the head keeps its 30 degrees and doesn't
  // go to the front.
  look->Look = false;
  LookTo(20);
  EXPECT_NEAR(Turned(), 30, 0.05f) << "it stays";
  look->AutoRotateBack = true;
  LookTo(20);
  EXPECT_NEAR(Turned(), 0, 0.05f);
}

TEST_F(Looking, TurnsTheFaceWhereverThatIs) {
  const Ref<Transform> body = SceneObject::Create("body")->GetTransform();
  body->SetRotation(Quaternion::Euler(0, 30, 0));
  head->SetParent(body, false);
  head->SetLocalRotation(Quaternion::Euler(0, -40, 0));
  // The body adds 30 degrees, so the head has to go from -40 to -20 of its own to face 10 in the
  // world.
  LookTo(10);
  ExpectNear(head->Forward(), Quaternion::Euler(0, 10, 0) * Vector3::Forward(), 0.01f);
}

/// `VirtualForward` and `VirtualUp` are the pivot's z and y axes as its face sees them.
TEST_F(Looking, TurnsFacesOnAnyAxis) {
  for (const auto& [face, forward, up] : std::initializer_list<std::array<Vector3, 3>>{
           {Vector3{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}},
           {Vector3{-1, 0, 0}, {1, 0, 0}, {0, 1, 0}},
           {Vector3{0, 1, 0}, {0, -1, 0}, {0, 0, 1}}}) {
    look->VirtualForward = forward;
    look->VirtualUp = up;
    head->SetLocalRotation(Quaternion::Identity());
    // The axes have changed while the component is running; this makes it take them over, measured
    // from the head at rest.
    look->OnDataModify();
    // For the first face this is (6, 1, 1), about 13 degrees aside and so well within the limits
    // of the neck.
    const Vector3 direction = (face * 5 + Vector3{1, 1, 1}).Normalized();
    fly->SetPosition(direction * 5);
    Frames(3);
    ExpectNear(head->Rotation() * face, direction, 0.01f);
  }
}

TEST_F(Looking, TurnsAtItsSpeed) {
  look->IgnoreSpeed = false;
  look->Slerp = false;
  look->SetRotateSpeed(90);
  fly->SetPosition(Quaternion::Euler(0, 60, 0) * Vector3{0, 0, 5});
  Frames(1, 0.5f);
  EXPECT_NEAR(Turned(), 0, 0.01f) << "a turn is shown by the next one";
  Frames(1, 0.5f);
  // 90 degrees a second for half a second are 45; the next turn has just 15 left and must not
  // overshoot 60.
  EXPECT_NEAR(Turned(), 45, 0.01f);
  Frames(1, 0.5f);
  EXPECT_NEAR(Turned(), 60, 0.01f);

  look->Slerp = true;
  // With `Slerp` the speed is a share of the remaining way: 5 times 0.1 seconds is one half, from
  // 60 to 30.
  look->SetRotateSpeed(5);
  fly->SetPosition({0, 0, 5});
  Frames(2);
  EXPECT_NEAR(Turned(), 30, 0.05f) << "half of the way in a tenth of a second";
}

TEST_F(Looking, SeesTheTargetLater) {
  look->SetDelayFrame(3);
  look->MaxHorizontalAngle();
  for (int i = 1; i <= 6; ++i) {
    fly->SetPosition(Quaternion::Euler(0, static_cast<float>(i), 0) * Vector3{0, 0, 5});
    Frames(1);
    // Three frames of delay and one until a turn is shown make four: in frame 6 the head is at 2
    // degrees.
    EXPECT_NEAR(Turned(), std::max(0, i - 4), 0.01f);
  }
}

TEST_F(Looking, KeepsItsSettingsInBounds) {
  const float none = std::numeric_limits<float>::quiet_NaN();
  // The angles end at 180 and 90, while distance and speed have no upper limit here. Negative
  // values become 0. NaN opens the angles fully but sets distance and speed to 0.
  for (const auto& [value, horizontal, vertical, others] : std::initializer_list<std::array<float, 4>>{
           {120, 120, 90, 120}, {-5, 0, 0, 0}, {200, 180, 90, 200}, {none, 180, 90, 0}}) {
    look->SetMaxHorizontalAngle(value);
    look->SetMaxVerticalAngle(value);
    look->SetMaxDistance(value);
    look->SetRotateSpeed(value);
    EXPECT_EQ(look->MaxHorizontalAngle(), horizontal);
    EXPECT_EQ(look->MaxVerticalAngle(), vertical);
    EXPECT_EQ(look->MaxDistance(), others);
    EXPECT_EQ(look->RotateSpeed(), others);
  }
}

TEST_F(Looking, IsKnownToScenesByFieldsAndProperties) {
  for (const char* name : {"_maxHorizontalAngle", "MaxHorizontalAngle"}) {
    const std::string json = fmt::format(
        R"({{"objects": [{{"components": [{{"type": "Lumora.GamePlay.LookAtTarget", "{}": 20}}]}}]}})", name);
    for (const auto& mistake : StoredDocument(json, "owl.scene").Check()) ADD_FAILURE() << mistake.message.View();
  }
}

TEST_F(Looking, FollowsAFinger) {
  Screen::SetSize(400, 400);
  look->LookMode = LookAtTarget::LookType::Screen;
  look->MouseCamera = SceneObject::Create("camera")->AddComponent<Camera>();
  Hands::MoveMouse({300, 200});
  Frames(2);
  // The view is 60 degrees wide, and the finger halfway to its right edge.
  EXPECT_NEAR(Turned(), std::atan(std::tan(30 * 0.01745329f) / 2) * 57.29578f, 0.1f);
}

TEST_F(Looking, SaysWhatIsWrong) {
  look->Pivot = nullptr;
  Frames(2);
  // Two frames have passed, yet the warning comes once.
  EXPECT_THAT(console.Take(), ElementsAre("Warning: look:未正确配置信息!"));
  // A scale with a zero in it can't be undone, so no rotation can be worked out in the space of
  // this pivot.
  head->SetLocalScale({0, 1, 1});
  look->Pivot = head;
  EXPECT_THROW(look->OnDataModify(), InvalidOperationException);
  look->IndirectlyVirtualSpace = true;
  EXPECT_THROW(look->Rotate(0), NullReferenceException);
}

/// A head may pop up out of nothing.
TEST_F(Looking, WaitsUntilThePivotHasASize) {
  head->SetLocalScale({0, 0, 0});
  LookTo(30);
  EXPECT_EQ(console.Take().size(), 1) << "one error, at the start";
  // Nobody calls `OnDataModify` here; the component has to notice by itself that the pivot has
  // become usable.
  head->SetLocalScale({1, 1, 1});
  LookTo(30);
  EXPECT_NEAR(Turned(), 30, 0.05f);
}

/// While a job of its own runs, the head waits, and so does its view of the target.
TEST_F(Looking, WaitsForItsJob) {
  look->Sync = RunMode::ASync;
  fly->SetPosition(Quaternion::Euler(0, 30, 0) * Vector3{0, 0, 5});
  std::latch open(1);
  std::vector<JobHandle> others;  // enough to keep all workers busy
  // Each of these jobs blocks its worker until the latch opens, so the job of the head can't get
  // its turn.
  for (unsigned i = 0; i < 4 * std::thread::hardware_concurrency(); ++i)
    others.push_back(Jobs::Schedule([&open] { open.wait(); }));
  Frames(3);
  EXPECT_NEAR(Turned(), 0, 0.01f);
  open.count_down();
  // The jobs hold a reference to the latch on this stack, so they must have ended before the test
  // does.
  for (const JobHandle& other : others) other.Complete();
  // The job ends at a time unknown here. The steps take no time, and their number is bounded so
  // that a lost job fails the test and doesn't hang it.
  for (int i = 0; i < 1'000'000 && Turned() < 1; ++i) Frame::Step(0);
  EXPECT_NEAR(Turned(), 30, 0.05f);
  DestroyNow(look);  // a job may still be running
}

}  // namespace
}  // namespace Lumora::GamePlay
