/*
 * Plays fingers and mouse buttons through `Hands` and checks what `Input` reports frame by frame.
 * Events wait until `Frame::Step`, and those of one finger or button that come too close together
 * are spread over several frames, so that a program sees each phase. The first finger also acts as
 * the mouse with button 0. The tests run on the `World` fixture and step with a time of 0, so
 * nothing here depends on the clock.
 */
#include "engine/input/touch_input.h"

#include "engine/scene/world.h"

namespace Engine {
namespace {

TEST_F(World, TheFirstFingerIsTheMouse) {
  Hands::Touch(3, {10, 20});
  Hands::Touch(4, {50, 50});
  EXPECT_EQ(Input::TouchCount(), 0) << "it counts from the next frame on";
  Frame::Step(0);
  ASSERT_EQ(Input::TouchCount(), 2);
  // Touches are asked for by their place in the list, not by the finger's number: finger 3 is at 0
  // and finger 4 at 1.
  EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Began);
  EXPECT_TRUE(Input::IsMouseDown(0));
  EXPECT_EQ(Input::MousePosition(), (Vector3{10, 20, 0}));
  Hands::Move(3, {15, 20});
  Frame::Step(0);
  EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Moved);
  EXPECT_EQ(Input::GetTouch(1).phase, TouchPhase::Stationary);
  // 15 - 10 = 5 across. Finger 4 lies still and adds nothing.
  EXPECT_EQ(Input::MouseDelta(), (Vector2{5, 0}));
  EXPECT_FALSE(Input::IsMouseDown(0));
  EXPECT_TRUE(Input::IsMousePressed(0));
  Hands::Lift(3);
  Hands::Cancel(4);
  Frame::Step(0);
  EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Ended);
  EXPECT_EQ(Input::GetTouch(1).phase, TouchPhase::Cancelled);
  EXPECT_TRUE(Input::IsMouseUp(0));
  // An ended or cancelled touch is listed for one frame, so that its last phase can be seen, and
  // is gone in the next.
  Frame::Step(0);
  EXPECT_EQ(Input::TouchCount(), 0);
  EXPECT_FALSE(Input::IsMouseUp(0));
}

// Down and up arrive before the same frame, yet are reported in two, for the finger and the button
// alike. Otherwise a program that looks once per frame would miss the tap.
TEST_F(World, AQuickTapIsSeenToComeAndToGo) {
  Hands::Touch(0, {1, 1});
  Hands::Lift(0);
  Hands::PressMouse(1);
  Hands::ReleaseMouse(1);
  Frame::Step(0);
  EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Began);
  EXPECT_TRUE(Input::IsMouseDown(1));
  Frame::Step(0);
  EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Ended);
  EXPECT_TRUE(Input::IsMouseUp(1));
  Frame::Step(0);
}

TEST_F(World, TwoQuickTapsInOneFrameAreTwo) {
  int taps = 0, clicks = 0;
  for (int tap = 0; tap < 2; ++tap) {
    Hands::Touch(0, {1, 1});
    Hands::Lift(0);
    Hands::PressMouse(1);
    Hands::ReleaseMouse(1);
  }
  // Two taps need four frames, down and up twice, and six leave some to spare. Both taps use
  // finger 0, so the second can't begin before the first has ended.
  for (int i = 0; i < 6; ++i) {
    Frame::Step(0);
    // The count is asked first, since there is a touch at 0 only while a finger is listed. The
    // comparison adds 1 or 0.
    taps += Input::TouchCount() == 1 && Input::GetTouch(0).phase == TouchPhase::Ended;
    clicks += Input::IsMouseUp(1);
  }
  EXPECT_EQ(taps, 2);
  EXPECT_EQ(clicks, 2);
  EXPECT_EQ(Input::TouchCount(), 0);
}

// The move is held back for a frame, so the stroke starts at 1 and not at 50. The second frame
// then shows the whole way: 50 - 1 = 49.
TEST_F(World, AStrokeBeginsWhereTheFingerCameDown) {
  Hands::Touch(0, {1, 1});
  Hands::Move(0, {50, 1});
  Hands::Lift(0);
  Frame::Step(0);
  EXPECT_EQ(Input::GetTouch(0).position, (Vector2{1, 1}));
  Frame::Step(0);
  EXPECT_EQ(Input::GetTouch(0).position, (Vector2{50, 1}));
  EXPECT_EQ(Input::GetTouch(0).delta, (Vector2{49, 0}));
}

TEST_F(World, TheMouseFollowsTheFingerThatPressedItsButton) {
  Hands::Touch(0, {10, 10});
  Hands::Touch(1, {200, 100});
  Frame::Step(0);
  Hands::Lift(0);
  Hands::Touch(2, {50, 50});  // in the same frame, as two thumbs do that tap in turn
  Frame::Step(0);
  // The button has to come up before it can go down again, so finger 2 gets the mouse one frame
  // later, and until then the pointer stays where finger 0 was.
  EXPECT_TRUE(Input::IsMouseUp(0));
  EXPECT_EQ(Input::MousePosition(), (Vector3{10, 10, 0}));
  Hands::Move(1, {210, 100});
  Frame::Step(0);
  EXPECT_TRUE(Input::IsMouseDown(0));
  EXPECT_EQ(Input::MousePosition(), (Vector3{50, 50, 0}));
  // The pointer has jumped from 10 to 50, but to another finger, so it doesn't count as movement.
  // The move of finger 1 doesn't count either, as that finger never had the mouse.
  EXPECT_EQ(Input::MouseDelta(), Vector2());
  Hands::Lift(2);
  Frame::Step(0);
  EXPECT_TRUE(Input::IsMouseUp(0));
  Hands::Move(1, {220, 100});
  Frame::Step(0);
  EXPECT_EQ(Input::MouseDelta(), Vector2());
  EXPECT_EQ(Input::MousePointer(), std::nullopt);
}

TEST_F(World, WhatTheAppHoldsIsLetGoWhenSomethingStandsInFront) {
  Hands::Touch(0, {1, 1});
  Hands::PressMouse(1);
  Frame::Step(0);
  const Ref<SceneObject> question = SceneObject::Create("Question");
  // From here on the input belongs to the new object, so the next frame cancels the touch and lets
  // go of both buttons, although the hands still hold them.
  Input::SetFront(question, [](Vector2) {}, [](Key) {});
  Hands::Move(0, {50, 1});
  Frame::Step(0);
  ASSERT_EQ(Input::TouchCount(), 1);
  EXPECT_EQ(Input::GetTouch(0).phase, TouchPhase::Cancelled);
  EXPECT_TRUE(Input::IsMouseUp(0));
  EXPECT_TRUE(Input::IsMouseUp(1));
  DestroyNow(question);
  // Finger 0 has been down all along. Its move must not start a touch that the program never saw
  // begin.
  Hands::Move(0, {90, 1});
  Frame::Step(0);
  EXPECT_EQ(Input::TouchCount(), 0) << "the finger counts again once it has been up";
  EXPECT_FALSE(Input::IsMousePressed(1));
}

TEST_F(World, FurtherFingersCanBeIgnored) {
  Input::SetMultiTouchEnabled(false);
  Hands::Touch(0, {1, 1});
  Hands::Touch(1, {2, 2});
  Frame::Step(0);
  EXPECT_EQ(Input::TouchCount(), 1);
  // The ignored finger goes first, and its lifting must leave no touch behind.
  Hands::Lift(1);
  Hands::Lift(0);
  Frame::Step(0);
  Frame::Step(0);
  EXPECT_EQ(Input::TouchCount(), 0);
  // The setting isn't tied to this test's objects, so it is put back for the tests that follow.
  Input::SetMultiTouchEnabled(true);
}

}  // namespace
}  // namespace Engine
