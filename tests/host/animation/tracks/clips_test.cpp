/*
 * Runs timelines whose clips hide an object, call custom code or play an animation, and checks
 * what happens in which order. Each case writes a timeline, reaches its tracks through the
 * director's outputs or its clip assets by display name, and then steps through frames. A creator
 * action has to be set before Play, as it supplies the behaviour for the run that follows. The
 * last case covers only the lookup of clips and assets.
 */
#include "host/animation/tracks/behaviour_mediator.h"
#include "host/animation/tracks/deactivate_track.h"
#include "host/animation/tracks/director_extensions.h"
#include "host/animation/tracks/theatre.h"

namespace Lumora::Nimbra::Timeline {
namespace {

TEST_F(Theatre, ObjectsAreHiddenWhileAClipPlays) {
  using State = DeactivateTrack::PostPlaybackState;
  // The ball is inactive before playing and active in the last second. Revert therefore ends
  // inactive and LeaveAsIs active.
  for (const auto& [state, isActive] :
       {std::pair(State::Active, true), {State::Inactive, false}, {State::Revert, false}, {State::LeaveAsIs, true}}) {
    Write("DeactivateTrack", R"({"start": 2, "duration": 1.5},
                                {"start": 3, "duration": 1, "asset": {"type": "L.DeactiveClipAsset"}})",
          5);
    const auto track = std::dynamic_pointer_cast<DeactivateTrack>(director->Outputs()[0]);
    ball->SetActive(false);
    director->Play();
    // Set after Play, and it still decides what happens at the end.
    track->SetPostPlaybackState(state);
    std::string seen;
    for (int second = 0; second < 5; ++second) {
      seen += ball->ActiveSelf() ? '1' : '0';
      Frame::Step(1);
    }
    // One digit for each second from 0 to 4. The clips cover 2 to 3.5 and 3 to 4, so the ball is
    // hidden at 2 and 3 and is back at 4, since a clip's end no longer belongs to it.
    EXPECT_EQ(seen, "11001");
    EXPECT_FALSE(director->IsPlaying());
    EXPECT_EQ(ball->ActiveSelf(), isActive) << static_cast<int>(state);
  }
  EXPECT_EQ(director->Outputs()[0]->MakeClip()->displayName, "Deactive");
}

// Writes a word for each callback, so that the text shows both their order and how often they
// came. OnFrame adds the name of the bound object, which proves that the binding arrives.
struct Notes : TimelineBehaviour {
  void OnGraphStart(const TimelineNodePtr&) override { text += "start "; }
  void OnPlay(const TimelineNodePtr&, TimelineFrame) override { text += "play "; }
  void OnPause(const TimelineNodePtr&, TimelineFrame) override { text += "pause "; }
  void BeforeFrame(const TimelineNodePtr&, TimelineFrame) override { text += "before "; }
  void OnFrame(const TimelineNodePtr&, TimelineFrame, const Ref<Object>& bound) override {
    text += std::string(bound->Name()) + " ";
  }
  void OnGraphStop(const TimelineNodePtr&) override { text += "stop "; }
  void OnNodeDestroy(const TimelineNodePtr&) override { text += "never"; }
  std::string text;
};

TEST_F(Theatre, CodeTakesPartThroughCustomClips) {
  Write("DeactivateTrack",
        R"({"start": 1, "duration": 1, "displayName": "mine", "asset": {"type": "L.CustomClipAsset"}})");
  const auto notes = std::make_shared<Notes>();
  const auto asset = DirectorExtensions::GetClipAsset<CustomClipAsset>(director, "mine");
  ASSERT_TRUE(asset);
  director->Evaluate(1.5);  // without an action it does nothing
  asset->SetCreatorAction([&](const auto& mediator) { mediator->SetBehaviour(notes); });
  director->Play();
  Frame::Step(1);
  Frame::Step(1);
  director->Stop();
  // One frame falls inside the clip and gives play, before and the ball's name. Stopping the
  // timeline doesn't destroy the node, or the text would end with another word.
  EXPECT_EQ(notes->text, "start play before Ball pause stop ");
}

TEST_F(Theatre, NothingIsCalledAfterAClipHasStoppedTheTimeline) {
  Write(R"({"type": "TimelineTrack", "name": "s", "clips": [
      {"displayName": "stop", "duration": 4, "asset": {"type": "L.CustomClipAsset"}}]},
    {"type": "L.DeactivateTrack", "name": "t", "clips": [{"duration": 4, "asset": {"type": "L.DeactiveClipAsset"}}]})");
  // Stopping makes the ball active. If the hiding track still got its frame after that, the ball
  // would vanish again.
  std::dynamic_pointer_cast<DeactivateTrack>(director->Outputs()[1])
      ->SetPostPlaybackState(DeactivateTrack::PostPlaybackState::Active);
  DirectorExtensions::GetClipAsset<CustomClipAsset>(director, "stop")->SetCreatorAction([&](const auto& mediator) {
    // The five empty places are graph start, graph stop, play, pause and prepare. Only the frame
    // callback is given.
    mediator->SetBehaviour(nullptr, nullptr, nullptr, nullptr, nullptr,
                           [&](const TimelineNodePtr& node, TimelineFrame, const Ref<Object>&) {
                             // Play itself evaluates a frame at time 0. Letting that one pass
                             // gives the other track the chance to hide the ball first.
                             if (node->Time() > 0) director->Stop();
                           });
  });
  director->Play();
  EXPECT_FALSE(ball->ActiveSelf());
  Frame::Step(1);
  EXPECT_TRUE(ball->ActiveSelf());
}

TEST_F(Theatre, OverriddenAnimationsPlayThroughTheirOwnOutput) {
  // The curve moves x from 0 to 2 in 2 seconds, so x equals the time within the clip.
  assets["walk"] = StoredDocument(R"({"type": "AnimationClip", "length": 2, "curves": [
    {"component": "Transform", "property": "localPosition.x", "curve": {"keys": [[0, 0, 1, 1], [2, 2, 1, 1]]}}]})",
                                  "walk")
                       .MakeObject(TypeOf<AnimationClip>(), *this);
  const auto animator = ball->AddComponent<Animator>();
  const auto x = [&] { return ball->GetTransform()->LocalPosition().x; };
  Write(R"({"type": "AnimationTrack", "name": "t", "clips": [{"start": 1, "duration": 2, "displayName": "walk",
    "asset": {"type": "L.AnimationOverrideClipAsset", "clip": "walk"}}]})");
  const auto asset = DirectorExtensions::GetClipAsset<AnimationOverrideClipAsset>(director, "walk");
  ASSERT_TRUE(asset);
  // The record is empty until the timeline has been evaluated for the first time.
  EXPECT_FALSE(asset->ClipRecord());
  // The clip starts at 1, so second 2 is one second into it and x is 1.
  director->Evaluate(2);
  EXPECT_NEAR(x(), 1, 1e-4f);
  EXPECT_EQ(asset->ClipRecord()->displayName, "walk");

  bool isOverridden = false;
  // An action that sets no behaviour leaves the clip without any effect. It runs again for the
  // second Play and reads the flag then.
  asset->SetCreatorAction([&](const auto& mediator) {
    if (!isOverridden) return;
    using B = AnimationOverrideBehaviour;
    const auto behaviour = std::make_shared<B>(asset);
    // All six callbacks share one behaviour, which keeps its state from start to stop.
    mediator->SetBehaviour({behaviour, &B::OnGraphStart}, {behaviour, &B::OnGraphStop}, {behaviour, &B::OnPlay},
                           {behaviour, &B::OnPause}, {behaviour, &B::PrepareFrame}, {behaviour, &B::ProcessFrame});
  });
  // The first round leaves x at 7, as the action does nothing. In the second the behaviour plays
  // the clip, and 2.5 - 1 gives 1.5.
  for (const float expected : {7.f, 1.5f}) {
    ball->GetTransform()->SetLocalPosition({7, 0, 0});
    director->Play();
    Frame::Step(2.5f);
    EXPECT_NEAR(x(), expected, 1e-4f);
    isOverridden = true;
  }
  ball->GetTransform()->SetLocalPosition({7, 0, 0});
  // This goes past the clip's end at 3, after which the animation no longer writes x.
  Frame::Step(1);
  EXPECT_EQ(x(), 7);
}

TEST_F(Theatre, ClipsAreFoundByTheirExactClass) {
  // Two clips of different classes share the name "a", so the name alone can't tell them apart.
  Write("DeactivateTrack", R"({"displayName": "a", "asset": {"type": "L.DeactiveClipAsset"}},
    {"displayName": "a", "asset": {"type": "L.CustomClipAsset"}}, {"displayName": "b", "asset": {"type": "L.CustomClipAsset"}})");
  using E = DirectorExtensions;
  EXPECT_EQ(E::GetTimeLineClips<CustomClipAsset>(director).size(), 2u);
  // Asking for TimelineClipAsset finds none of the three clips, because only the exact class
  // counts.
  EXPECT_EQ(E::GetTimeLineClips<TimelineClipAsset>(director).size(), 0u);
  const auto asset = E::GetClipAsset<CustomClipAsset>(director, "a");
  ASSERT_TRUE(asset);
  EXPECT_EQ(E::GetTimelineClip(director, asset)->displayName, "a");
  EXPECT_FALSE(E::GetClipAsset<DeactiveClipAsset>(director, "b"));
  EXPECT_FALSE(E::GetTimelineClip(director, nullptr));
}

}  // namespace
}  // namespace Lumora::Nimbra::Timeline
