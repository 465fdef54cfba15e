/*
 * Checks how timeline tracks carry an object between its saved states. Most tests write a track as
 * JSON through `Theatre`, then either sample one moment with `Evaluate` or let time run with
 * `Play` and `Frame::Step`, and compare the ball's transform with values worked out by hand. The
 * last test feeds the mixers directly, without a timeline.
 */
#include "host/animation/tracks/tween_track.h"

#include "host/animation/snapshots/snapshots.h"
#include "host/animation/tracks/snapshot_tracks.h"
#include "host/animation/tracks/theatre.h"

namespace Lumora::Nimbra::Timeline {
namespace {

/// A clip that goes evenly from x = 0 to x = 4.
std::string Clip(std::string_view times, std::string_view behaviour = "") {
  // `times` is a list of JSON members without braces, while `behaviour` goes into the template
  // beside the curve, with a comma added only if there is something to add. Doubled braces are
  // literal ones for `fmt`.
  return fmt::format(R"({{{}, "asset": {{"type": "L.PositionInfoClip", "StartKey": "a", "EndKey": "b",
    "template": {{"curve": {{"curveType": 1}}{}{}}}}}}})",
                     times, behaviour.empty() ? "" : ", ", behaviour);
}

TEST_F(Theatre, LoopsGoOnAsTheirTypeSays) {
  constexpr const char* clip = R"("start": 0, "duration": 6)";
  // Each loop lasts 2 seconds. With Repeat, 0.5 gives a quarter of the way, 1, and time 5 is half
  // way through the third loop, 2. Time 2 still shows the end of the first loop, 4, and not the
  // start of the next. Reverse gives 4 minus these values. PingPong is going forwards again in its
  // third loop, so it also gives 2 at time 5.
  for (const auto& [type, expected] :
       {std::pair("Repeat", std::vector{0.f, 1.f, 4.f, 2.f}), {"Reverse", {4, 3, 0, 2}}, {"PingPong", {0, 1, 4, 2}}}) {
    Write("PositionInfoTrack", Clip(clip, fmt::format(R"("loopDuration": 2, "loopType": "{}")", type)));
    std::vector<float> seen;
    for (const double time : {0., 0.5, 2., 5.}) {
      director->Evaluate(time);
      seen.push_back(At().x);
    }
    EXPECT_EQ(seen, expected) << type;
  }
}

TEST_F(Theatre, ClipsAreBlendedAndTheLastOneComesToItsEnd) {
  Write("PositionInfoTrack",
        Clip(R"("start": 0, "duration": 4)") + "," + Clip(R"("start": 2, "duration": 4)", R"("loopType": "Reverse")"));
  director->Play();
  EXPECT_EQ(At().x, 0);
  Frame::Step(1);
  EXPECT_EQ(At().x, 1);
  Frame::Step(1.5f);
  // At 2.5 the first clip is at 2.5. The second, half a second into its way back from 4, is at
  // 3.5. They overlap from 2 to 4, so the second has a quarter of the weight by now: 1.875 + 0.875
  // = 2.75.
  EXPECT_EQ(At().x, 2.5f * 0.75f + 3.5f * 0.25f);
  Frame::Step(1.5f);
  // At 4 the first clip is over and the second is half way back.
  EXPECT_EQ(At().x, 2);
  Frame::Step(3);
  EXPECT_EQ(At().x, 0) << "the frame after its end is far behind that";
  // The clip's end has been written once at time 7, so a position set from outside must now
  // survive the next frame.
  ball->GetTransform()->SetPosition({7, 0, 0});
  Frame::Step(1);
  EXPECT_EQ(At().x, 7) << "then it belongs to others";

  // What the weights leave is the object's own.
  Write("PositionInfoTrack", Clip(R"("start": 0, "duration": 4, "easeInDuration": 2)"));
  director->Evaluate(1);
  // One second into an ease of two, the clip has weight 0.5 and stands at 1. The ball's own 7
  // fills the rest, which gives 4.
  EXPECT_EQ(At().x, 0.5f * 7 + 0.5f * 1);
}

TEST_F(Theatre, AClipWithoutLengthShowsItsEnd) {
  Write("PositionInfoTrack", Clip(R"("start": 1, "duration": 0)"));
  director->Play();
  Frame::Step(1.5f);
  // A length of zero mustn't lead to a division by zero or skip the clip: half a second after its
  // start the ball is at state "b" and stays there.
  EXPECT_EQ(At(), (Vector3{4, 0, 0}));
  Frame::Step(1);
  EXPECT_EQ(At(), (Vector3{4, 0, 0}));
}

TEST_F(Theatre, SavingAStateChangesTheWayToIt) {
  Write("PositionInfoTrack", Clip(R"("start": 0, "duration": 4)"));
  director->Play();
  Frame::Step(2);
  EXPECT_EQ(At().x, 2);
  const auto transform = ball->GetTransform();
  transform->SetPosition({8, 0, 0});
  // Saving overwrites "b" with the place where the ball is now, x = 8. The clip that is already
  // playing has to notice: at time 3 it is three quarters of the way from 0 to 8, which is 6.
  ball->GetComponent<InformationSave::Position>()->Save("b");
  Frame::Step(1);
  EXPECT_EQ(At().x, 6);
}

TEST_F(Theatre, NamesThatNobodyHasLeaveTheStoredStates) {
  // The text goes through `fmt` with the keys as its only argument, so the braces of the JSON are
  // doubled.
  constexpr const char* clip =
      R"({{"start": 0, "duration": 2, "asset": {{"type": "L.PositionInfoClip", {}, "template": {{
    "curve": {{"curveType": 1}}, "startValue": {{"position": [10, 0, 0]}}, "endValue": {{"position": [20, 0, 0]}}}}}}}})";
  // Half way at time 1, the results show which ends came from where. An unknown start name leaves
  // both stored values, (10 + 20) / 2 = 15, even though "b" exists. Without a start name, the
  // stored 10 meets the 4 of "b", giving 7. An unknown end name keeps "a", so (0 + 20) / 2 = 10.
  for (const auto& [keys, x] : {std::pair(R"("StartKey": "missing", "EndKey": "b")", 15),
                                {R"("EndKey": "b")", 7},
                                {R"("StartKey": "a", "EndKey": "missing")", 10}}) {
    Write("PositionInfoTrack", fmt::format(fmt::runtime(clip), keys));
    director->Evaluate(1);
    EXPECT_EQ(At().x, x) << keys;
  }
  // Without any state there is no way to go.
  ball->GetTransform()->SetPosition({5, 0, 0});
  // Neither a known name nor stored values are given here, so the ball must stay at 5, and without
  // a message in the console.
  Write("PositionInfoTrack", R"({"duration": 2, "asset": {"type": "L.PositionInfoClip", "StartKey": "missing"}})");
  director->Evaluate(1);
  EXPECT_EQ(At().x, 5);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Theatre, AStartCanBeWhereTheObjectWasInTheFirstFrame) {
  Write("PositionInfoTrack", Clip(R"("start": 2, "duration": 2)", R"("useStartLocation": false)"));
  ball->GetTransform()->SetPosition({-4, 0, 0});
  director->Play();
  // This move comes after the first frame and must not count. From -4 to 4, half way is 0;
  // starting at 9 would give 6.5, and starting at state "a" would give 2.
  ball->GetTransform()->SetPosition({9, 0, 0});
  Frame::Step(3);
  EXPECT_EQ(At().x, 0);
  EXPECT_EQ(ball->GetComponent<InformationSave::Position>()->Find("a")->position.x, 0) << "the state stays";
}

TEST_F(Theatre, EachPartOfAStateIsChangedOnlyWhereItsFlagSaysSo) {
  const auto play = [&](const char* flags) {
    Write("LocalTransformInfoTrack", fmt::format(R"({{"duration": 2, "asset": {{"type": "L.LocalTransformInfoClip",
      "StartKey": "shut", "EndKey": "open", "template": {{"curve": {{"curveType": 1}}{}}}}}}})",
                                                 flags));
    // Scale and turn are set to values that neither state has, so a part that the clip leaves
    // alone can be recognised afterwards.
    ball->GetTransform()->SetLocalScale({7, 7, 7});
    ball->GetTransform()->SetLocalEulerAngles({0, 90, 0});
    director->Evaluate(0.5);
    return ball->GetTransform();
  };
  const auto turn = [&](float degrees) { return Quaternion::Euler(0, degrees, 0); };
  // A quarter of the way at 0.5 of 2 seconds. The shorter way from 350 to 10 is 20 degrees, so 5
  // of them lead to 355. Scale goes from 1 to 3 and reaches 1.5.
  EXPECT_TRUE(Quaternion::Angle(play("")->LocalRotation(), turn(355)) < 0.1f) << "the shorter way";
  EXPECT_EQ(ball->GetTransform()->LocalScale(), (Vector3{1.5f, 1.5f, 1.5f}));
  EXPECT_TRUE(Vector3::IsSame(At(), {101.5f, 0, 0}));
  // Taken as plain numbers, 350 to 10 is a fall of 340, and a quarter of that leaves 265.
  EXPECT_TRUE(Quaternion::Angle(play(R"(, "updateEulerAngle": true)")->LocalRotation(), turn(265)) < 0.1f)
      << "as numbers, and these are written last";
  const auto still = play(R"(, "updateRotation": false, "updateScale": false)");
  EXPECT_EQ(still->LocalScale(), (Vector3{7, 7, 7}));
  EXPECT_TRUE(Quaternion::IsSame(still->LocalRotation(), turn(90)));
}

TEST_F(Theatre, WidgetsMoveBetweenTheirAnchors) {
  const auto rectangle = ball->AddComponent<UiTransform>();
  rectangle->SetAnchoredPosition3D({1, 2, 50});
  const auto states = ball->AddComponent<InformationSave::RectTransformInfo>();
  // The first state takes the widget's present values and keeps its default name, "初始", which the
  // clip uses as its start. The position must therefore be set before this line.
  states->Add();
  states->Add();
  states->_list[1]->desc = "end";
  states->_list[1]->anchorPosition = {11, 22, 0};
  states->_list[1]->pivot = {1, 1};
  const auto play = [&](const char* flags) {
    Write("RectTransformInfoTrack", fmt::format(R"({{"duration": 2, "asset": {{"type": "L.RectTransformInfoClip",
      "StartKey": "初始", "EndKey": "end", "template": {{"curve": {{"curveType": 1}}{}}}}}}})",
                                                flags));
    director->Evaluate(1);
  };
  play(R"(, "updateAnchorPosition": false, "updatePivot": true)");
  EXPECT_EQ(rectangle->AnchoredPosition3D(), (Vector3{1, 2, 50}));
  // Half way from the widget's own pivot of 0.5 to 1.
  EXPECT_EQ(rectangle->Pivot(), (Vector2{0.75f, 0.75f}));
  play("");
  // Half way from (1, 2) to (11, 22). The depth is written too and becomes 0, although the widget
  // stood at 50.
  EXPECT_EQ(rectangle->AnchoredPosition3D(), (Vector3{6, 12, 0}));
}

TEST_F(Theatre, TracksBelowUseTheStatesOfTheirParent) {
  // Only the parent bears the name "t" that is bound to the ball. The child has no name and so can
  // move the ball only through its parent.
  Write(fmt::format(R"({{"type": "L.PositionInfoTrack", "name": "t", "children": [
    {{"type": "L.PositionInfoTrack", "clips": [{}]}}]}})",
                    Clip(R"("duration": 2)")));
  director->Evaluate(1);
  EXPECT_EQ(At().x, 2);

  Write("PositionInfoTrack", "{}");
  EXPECT_NO_THROW(director->Evaluate(0)) << "a clip without an asset does nothing";
  Write("PositionInfoTrack", R"({"asset": {"type": "L.ScaleInfoClip"}})");
  // The wrong kind of clip is accepted while the timeline is written and is refused when it is
  // evaluated.
  EXPECT_THROW(director->Evaluate(0), InvalidCastException);
}

TEST(TweenMath, MixersSumWhatTheyGet) {
  IntMixer whole;
  // The sum is rounded down and not towards zero: 1.5 becomes 1 and -0.5 becomes -1. The weight is
  // 1, so nothing of the 7 passed below remains.
  for (const auto& [end, expected] : {std::pair(3, 1), {-1, -1}}) {
    whole.SetupFrame();
    whole.Blend(0, end, 0.5f, 1);
    EXPECT_EQ(whole.ApplyFrame(7), expected);
  }
  whole.SetupFrame();
  // Without a blend the value must come back as it is, with no detour through a float.
  EXPECT_EQ(whole.ApplyFrame(16'777'217), 16'777'217) << "which no float can hold";

  QuaternionMixer rotation;
  rotation.SetupFrame();
  const Quaternion half = Quaternion::Euler(0, 90, 0), same = TweenMathProxy::Scale(half, -1);
  // The two quaternions have opposite signs, so adding them as they are, half each, would cancel
  // out to zero. The mixer has to bring them to the same sign first.
  rotation.Blend(half, half, 0, 0.5f);
  rotation.Blend(same, same, 0, 0.5f);
  EXPECT_TRUE(Quaternion::IsSame(rotation.ApplyFrame({}), half)) << "both are the same rotation";
  EXPECT_EQ(TweenMathProxy::NormalizeSafe({0, 0, 0, 0}), Quaternion::Identity());
  EXPECT_EQ(TweenMathProxy::EasingCurve().Length(), 32u);
  // The built-in curves are numbered 0 to 31, so 32 is the first number past the end.
  EXPECT_THROW(TweenMathProxy::GetCurve(std::make_shared<AnimationCurve>(), 32, 0, 0, 1), IndexOutOfRangeException);
}

}  // namespace
}  // namespace Lumora::Nimbra::Timeline
