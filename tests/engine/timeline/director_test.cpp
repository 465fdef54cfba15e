/*
 * Plays timelines written as JSON on a small scene and checks what their nodes, clips and markers
 * do as time goes on. Stage puts a timeline on the shelf, loads a scene whose director names it
 * and returns that director; the tests then move time with Frame::Step or Evaluate. Reporters and
 * listeners append to one shared string, which Take empties, so an expectation covers what was
 * heard since the last Take.
 */
#include "engine/timeline/director.h"

#include "engine/content/stored_document.h"
#include "engine/scene/world.h"
#include "engine/timeline/stage_crew.h"

namespace Engine {
namespace {

using namespace Crew;

/// Assets by their keys.
struct Shelf : IAssetSource {
  Value Load(std::string_view key, const TypeInfo&, std::string_view) const override {
    return assets.at(std::string(key));
  }
  // An asset that is already under the key is replaced. The shelf passes itself on as the source,
  // so a document can name assets that were added before it; map::at throws for a key that isn't
  // there.
  void Add(const std::string& key, std::string_view document, const TypeInfo& type) {
    assets[key] = StoredDocument(document, key).MakeObject(type, *this);
  }
  std::map<std::string, Value> assets;
};

class Theatre : public World {
 protected:
  /// Makes a scene with a director of this timeline, which is bound to "Ball" by the track "t".
  Ref<Director> Stage(std::string_view timeline, bool playOnCreate = false) {
    // The timeline has to be on the shelf before the scene is loaded, because the director's asset
    // is looked up by the key "play".
    shelf.Add("play", timeline, TypeOf<TimelineAsset>());
    StoredDocument(fmt::format(R"({{"objects": [
      {{"name": "Ball", "components": [{{"type": "Crew.Listener"}}, {{"type": "Animator"}}]}},
      {{"name": "Stage", "components": [{{"type": "Crew.Listener"}},
        {{"type": "Director", "asset": "play", "playOnCreate": {}, "bindings": {{"t": "#Ball"}}}}]}}]}})",
                               playOnCreate),
                   "test.scene")
        .AddTo(scene, shelf);
    ball = SceneObject::Find("Ball");
    return SceneObject::Find("Stage")->GetComponent<Director>();
  }
  static std::string Take() { return std::exchange(Heard(), {}); }

  Shelf shelf;
  Ref<SceneObject> ball;
};

TEST_F(Theatre, NodesLiveAsTheirClipsDo) {
  const auto director =
      Stage(R"({"type": "TimelineAsset", "tracks": [{"type": "Crew.ReportTrack", "name": "t", "clips": [
      {"start": 1, "duration": 1, "asset": {"type": "Crew.ReportClip", "name": "a"}}]}]})",
            true);
  Frame::Step(0);
  EXPECT_EQ(Take(), "t:made a:made t:start a:start t:before t@0*1(Ball) t:before t@0*1(Ball) ");
  Frame::Step(1.25f);
  // The clip starts at 1, so at 1.25 its own time is 0.25 while the track's node stands at 1.25.
  EXPECT_EQ(Take(), "a:play t:before a:before a@0.25*1(Ball) t@1.25*1(Ball) ");
  const TimelineGraphPtr graph = director->Graph();
  // The path goes from the root to the track's mixer and on to the clip. The pointer is held so
  // that the clip's time can still be read after the graph has stopped.
  const TimelineNodePtr clip = graph->GetRoot(0)->GetInput(0)->GetInput(0);
  // This step would lead to 6.25, but without a length the timeline ends with its last clip, at 1
  // + 1 = 2, and the last frame is shown there.
  Frame::Step(5);
  EXPECT_EQ(Take(), "a:pause t:before t@2*1(Ball) t:stop a:stop t:gone a:gone ");
  EXPECT_EQ(clip->Time(), 1) << "exactly its end";
  EXPECT_FALSE(director->IsPlaying());
  Frame::Step(1);
  EXPECT_EQ(Take(), "");
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Theatre, ClipsWeighWhatTheirBlendsSay) {
  const auto director = Stage(R"({"type": "TimelineAsset", "length": 20, "tracks": [
    {"type": "Crew.ReportTrack", "name": "t", "clips": [
      {"start": 2, "duration": 4, "asset": {"type": "Crew.ReportClip", "name": "b"}},
      {"start": 0, "duration": 4, "easeInDuration": 1, "asset": {"type": "Crew.ReportClip", "name": "a"}},
      {"start": 8, "duration": 4, "asset": {"type": "Crew.ReportClip", "name": "c", "blends": false}},
      {"start": 10, "duration": 4, "asset": {"type": "Crew.ReportClip", "name": "d", "blends": false}}]}]})");
  // The mixer's inputs are ordered by the starts of the clips and not as the document lists them:
  // a, b, c, d, although b is written first.
  const auto weights = [&] {
    const TimelineNodePtr mixer = director->Graph()->GetRoot(0)->GetInput(0);
    std::vector<float> all;
    for (int32_t i = 0; i < 4; ++i) all.push_back(mixer->GetInputWeight(i));
    return all;
  };
  for (const auto& [time, expected] :
       {std::pair(0.25, std::vector{0.25f, 0.f, 0.f, 0.f}),
        {1, {1, 0, 0, 0}},
        {2.5, {0.75f, 0.25f, 0, 0}},
        {4, {0, 1, 0, 0}},
        {7, {0, 0, 0, 0}},
        {11, {0, 0, 1, 1}}}) {
    director->Evaluate(time);
    EXPECT_EQ(weights(), expected) << time;
  }
}

TEST_F(Theatre, TracksBelowMoveWhatTheirParentMoves) {
  // The text goes through fmt::format to fill in mixesLayers, so the braces of the JSON are
  // doubled.
  constexpr const char* timeline = R"({{"type": "TimelineAsset", "tracks": [
    {{"type": "Crew.ReportTrack", "name": "t", "mixesLayers": {}, "children": [
      {{"type": "Crew.ReportTrack", "name": "u", "clips": [{{"asset": {{"type": "Crew.ReportClip", "name": "a"}}}}]}}]}}]}})";
  Stage(fmt::format(fmt::runtime(timeline), true))->Evaluate(0.5);
  // The calls before a frame run from the top down. The frames themselves follow another order:
  // the parent track t comes before the clip and mixer below it, so that u has the last word, and
  // the layer mixer closes.
  EXPECT_EQ(
      Take(),
      "t-layers:made t:made u:made a:made t-layers:start t:start u:start a:start a:play "
      "t-layers:before t:before u:before a:before t@0.5*1(Ball) a@0.5*1(Ball) u@0.5*1(Ball) t-layers@0.5*1(Ball) ");
  // A new scene is needed because Stage finds its objects by name and would otherwise meet the
  // first Ball. The step and the Take drop what the old graph still reports.
  Scene::Unload(scene);
  scene = Scene::Create("second");
  Scene::SetActive(scene);
  Frame::Step(0);
  Take();
  Stage(fmt::format(fmt::runtime(timeline), false))->Evaluate(0.5);
  EXPECT_THAT(Take(), testing::EndsWith("t:before u:before a:before t@0.5*1(Ball) a@0.5*1(Ball) u@0.5*1(Ball) "));
}

TEST_F(Theatre, AShortClipIsntLostBetweenTwoFrames) {
  const auto director =
      Stage(R"({"type": "TimelineAsset", "length": 9, "tracks": [{"type": "Crew.ReportTrack", "name": "t",
    "clips": [{"start": 1, "duration": 0.125, "asset": {"type": "Crew.ReportClip", "name": "a"}},
              {"start": 2, "duration": 0, "asset": {"type": "Crew.ReportClip", "name": "b"}}]}]})");
  director->Play();
  Take();
  // The step from 0 to 1.5 jumps over the whole clip, which lasts from 1 to 1.125. It is still
  // shown once, at its last moment, and is paused a frame later. Clip b has no duration at all and
  // gets one frame at its time 0.
  Frame::Step(1.5f);
  EXPECT_THAT(Take(), testing::HasSubstr("a@0.125*1(Ball)"));
  Frame::Step(0.5f);
  EXPECT_THAT(Take(), testing::AllOf(testing::HasSubstr("a:pause"), testing::HasSubstr("b@0*1(Ball)")));
  Frame::Step(0.5f);
  EXPECT_THAT(Take(), testing::HasSubstr("b:pause"));
}

// The markers are deliberately out of order, so the tests also show that they are heard by time.
// One lies on the timeline itself, the others on a track.
constexpr std::string_view kBells = R"({"type": "TimelineAsset", "length": 9,
  "markers": [{"type": "Crew.Bell", "name": "own", "time": 2}],
  "tracks": [{"type": "MarkerTrack", "name": "t", "markers": [
    {"type": "Crew.Bell", "name": "late", "time": 3},
    {"type": "Crew.Bell", "name": "begin", "time": 0},
    {"type": "Crew.Bell", "name": "once", "time": 1, "options": "Once"},
    {"type": "Crew.Bell", "name": "retro", "time": 1, "options": "Retroactive"}]}]})";

TEST_F(Theatre, MarkersAreHeardWhenTheyArePassed) {
  const auto director = Stage(kBells);
  director->Play();
  EXPECT_EQ(Take(), "begin! ");
  Frame::Step(0.5f);
  EXPECT_EQ(Take(), "");
  Frame::Step(2.5f);
  EXPECT_EQ(Take(), "once! retro! own! late! ");

  // The marker "once" rang in the first pass and stays silent in the second, while "retro" rings
  // again.
  director->Graph()->GetRoot(0)->SetTime(0);
  Frame::Step(1);
  EXPECT_EQ(Take(), "begin! retro! ") << "after a jump they are passed again";
  director->Stop();
  // Evaluation begins at 2.5, after four of the markers, and of those just the retroactive one is
  // made up for.
  director->Evaluate(2.5);
  EXPECT_EQ(Take(), "retro! ") << "for a begin after it";
}

TEST_F(Theatre, ListenersMaySetTimeAndSpeedAndEndIt) {
  const auto director = Stage(kBells);
  const auto listener = ball->GetComponent<Listener>();
  listener->then = [](const TimelineNodePtr& origin) {
    const TimelineNodePtr root = origin->Graph()->GetRoot(0);
    // Earlier bells are let through; from 3 on, the listener moves the clock while its director is
    // still telling of markers. At speed 2 the next half second then leads from 5 to 6.
    if (root->Time() < 3) return;
    root->SetTime(5);
    root->SetSpeed(2);
  };
  director->Play();
  Frame::Step(3);
  EXPECT_EQ(director->Time(), 5);
  Frame::Step(0.5f);
  EXPECT_EQ(director->Time(), 6);
  director->Graph()->GetRoot(0)->SetSpeed(0);
  Frame::Step(9);
  EXPECT_EQ(director->Time(), 6);

  // Stopping comes first, because the second round destroys the director, and its reference is
  // false from then on.
  for (const bool destroys : {false, true}) {
    listener->then = [&](const TimelineNodePtr&) { destroys ? DestroyNow(director->Owner()) : director->Stop(); };
    director->Play();
    EXPECT_TRUE(!director || !director->IsPlaying());
  }
  Frame::Step(1);
  EXPECT_THAT(console.Take(), testing::IsEmpty());
}

TEST_F(Theatre, AnimationClipsAreBlendedAndComeToTheirEnd) {
  // Clip "low" holds x at 0 and "high" holds it at 8, so x shows the weights. In both, y equals
  // the clip's own time.
  for (const auto& [key, x] : {std::pair("low", 0), {"high", 8}}) {
    shelf.Add(key,
              fmt::format(R"({{"type": "AnimationClip", "length": 2, "curves": [
      {{"component": "Transform", "property": "localPosition.x", "curve": {{"keys": [[0, {0}, 0, 0], [2, {0}, 0, 0]]}}}},
      {{"component": "Transform", "property": "localPosition.y", "curve": {{"keys": [[0, 0, 1, 1], [2, 2, 1, 1]]}}}}]}})",
                          x),
              TypeOf<AnimationClip>());
  }
  const auto director =
      Stage(R"({"type": "TimelineAsset", "length": 9, "tracks": [{"type": "AnimationTrack", "name": "t",
    "clips": [{"start": 0, "duration": 2, "asset": {"type": "AnimationClipAsset", "clip": "low"}},
              {"start": 1, "duration": 2, "asset": {"type": "AnimationClipAsset", "clip": "high"}}]}]})");
  director->Play();
  const auto at = [&] { return ball->GetTransform()->LocalPosition(); };
  // At 1.25 "high" is a quarter into the overlap from 1 to 2: x is 0.25 * 8 = 2, and y is 0.75 *
  // 1.25 + 0.25 * 0.25 = 1.
  Frame::Step(1.25f);
  EXPECT_TRUE(Vector3::IsSame(at(), {2, 1, 0})) << at().x << " " << at().y;
  // At 2.75 "high" is alone, at its own time 1.75.
  Frame::Step(1.5f);
  EXPECT_TRUE(Vector3::IsSame(at(), {8, 1.75f, 0})) << at().x << " " << at().y;
  // The last clip ended at 3, and the step to 3.75 leaves its final values, 8 and 2.
  Frame::Step(1);
  EXPECT_TRUE(Vector3::IsSame(at(), {8, 2, 0})) << at().x << " " << at().y;
  Frame::Step(1);
  EXPECT_TRUE(Vector3::IsSame(at(), {8, 2, 0})) << "it stays there";
  ball->GetTransform()->SetLocalPosition({5, 5, 5});
  Frame::Step(1);
  EXPECT_EQ(at(), (Vector3{5, 5, 5})) << "and belongs to others again";
}

TEST_F(Theatre, ATrackWithoutWhatItMovesIsTold) {
  const auto director = Stage(R"({"type": "TimelineAsset", "tracks": [{"type": "AnimationTrack", "name": "t"}]})");
  director->Play();
  EXPECT_THAT(console.Take(), testing::IsEmpty());
  Destroy(ball->GetComponent<Animator>());
  director->Play();
  EXPECT_THAT(console.Take(),
              testing::ElementsAre("Warning: The track t of Stage does nothing, because Ball has no Engine.Animator."));
}

TEST_F(Theatre, NodesAreConnectedWithinOneTimelineOnly) {
  const auto first = Stage(kBells), second = ball->AddComponent<Director>();
  second->asset = first->asset;
  first->Evaluate(0);
  second->Evaluate(0);
  const TimelineNodePtr upper = first->Graph()->MakeNode(nullptr, 1), lower = first->Graph()->MakeNode(nullptr, 1);
  upper->Connect(0, lower, 0.5f);
  EXPECT_EQ(upper->GetInput(0), lower);
  // Since lower already feeds upper, this would close a circle. The next three calls try a node as
  // its own input, a node of another graph, and input 1 of a node that has just input 0.
  EXPECT_THROW(lower->Connect(0, upper), ArgumentException);
  EXPECT_THROW(lower->Connect(0, lower), ArgumentException);
  EXPECT_THROW(lower->Connect(0, second->Graph()->GetRoot(0)), ArgumentException);
  EXPECT_THROW(lower->Connect(1, upper), ArgumentOutOfRangeException);
  // Stopping takes the graph's nodes out of use even though the test still holds them: their
  // inputs are gone, and connecting them throws.
  first->Stop();
  EXPECT_FALSE(upper->GetInput(0));
  EXPECT_THROW(lower->Connect(0, nullptr), InvalidOperationException);
}

}  // namespace
}  // namespace Engine
