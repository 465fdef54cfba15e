/*
 * Plays small keyframe records on scene objects and checks the events, values and curves they give
 * at chosen times. The fixture loads a record named "hop" into the database; a test lets a
 * SimpleAnimation play it, moves time on with Frame::Step, and compares the object's transform and
 * the string "seen", in which event names, ends and callbacks line up in their order. Seen()
 * empties that string, so each comparison covers what came since the last. Curves are cached per
 * record or made from a queue, and messages gather in the console until Take.
 */
#include "host/animation/keyframes/simple_animation.h"

#include "engine/content/asset_archive.h"
#include "engine/content/stored_document.h"
#include "engine/drawing/renderer.h"
#include "engine/files/files.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/world.h"
#include "engine/ui/controls.h"
#include "engine/ui/graphic.h"
#include "host/animation/keyframes/simple_animation_database.h"
#include "support/console_log.h"
#include "support/make_archive.h"

namespace Lumora::Nimbra::SimpleAnim {
namespace {

using namespace Engine;
using testing::HasSubstr;
using testing::IsEmpty;
using Database = SimpleAnimationDatabase;
using CurveGen = SimpleAnimationCurveGen;

// Enough for stored documents that refer to no assets.
struct NoAssets : IAssetSource {
  Value Load(std::string_view, const TypeInfo&, std::string_view) const override { return nullptr; }
};

/// Four frames a second; "hop" goes up by "h", and every frame has an event.
constexpr std::string_view kHop = R"([{"guid": "1", "name": "hop", "length": 1, "frameRate": 4,
  "varList": [{"key": "h", "value": 6}, {"key": "@0", "value": 0}, {"key": "@1", "value": 1}, {"key": "@2", "value": 2.9},
              {"key": "@3", "value": 3}, {"key": "@3", "value": 1}],
  "frames": [{"propName": "Position", "Items": [
    {"frameIndex": 0, "rawValue": "1|0|0", "curveHandleRight": {"x": 0.25, "y": 0.25}},
    {"frameIndex": 3, "rawValue": "1|h*2|-h", "curveHandleLeft": {"x": -0.25, "y": -0.25}}]}]}])";

// With h = 6, "hop" goes from (1, 0, 0) in frame 0 to (1, 12, -6) in frame 3, and 4 frames a
// second make each last 0.25 s. Variables that begin with "@" are events, and their value is the
// frame: 2.9 means frame 2, and of the two "@3" the first one, in frame 3, counts.
class KeyframeStage : public World {
 protected:
  KeyframeStage() {
    ConsoleLog::Register();
    // The library is the real one, put into an archive under the path at which the database looks
    // for it. The path is relative, so the tests must start in the folder that holds "content".
    const Bytes library = Files::ReadAll("content/builtin/SimpleAnimation/include.json");
    MakeArchive(folder / "base.apk", {{"assets/builtin/SimpleAnimation/include.json", ViewOf(library)}});
    AssetArchives::SetPackage(folder / "base.apk");
    Database::Load(kHop, "game");
    hop = Database::Find("hop");
    ball = SceneObject::Create("Ball");
  }

  // Each call adds another component to the same ball, and they all write into "seen": an event
  // its name, an end a ".".
  Ref<SimpleAnimation> AddAnimator() {
    const auto animator = ball->AddComponent<SimpleAnimation>();
    animator->FrameEvent += [this](SimpleAnimationRef, const Text& name, int32_t) { seen += name; };
    animator->Complete += [this](SimpleAnimationRef) { seen += "."; };
    return animator;
  }
  std::string Seen() { return std::exchange(seen, {}); }
  Vector3 At() const { return ball->GetTransform()->LocalPosition(); }

  TemporaryFolder folder;
  SimpleAnimationDataPtr hop;
  Ref<SceneObject> ball;
  std::string seen;
};

// Length times rate is rounded to the nearest whole number, and a half to the even one: 2.5 gives
// 2, 3.5 gives 4. 0.1f * 25 is exactly 2.5 as a float, but a little more as a double, which would
// give 3. 1e30 is held at the largest int.
TEST(SimpleAnimationData, CountsFramesInFloats) {
  for (const auto& [length, rate, frames] :
       {std::tuple(1.f, 24, 24), {1.25f, 2, 2}, {1.75f, 2, 4}, {0.1f, 25, 2}, {1e30f, 24, INT32_MAX}}) {
    SimpleAnimationData data;
    data.length = length;
    data.frameRate = rate;
    EXPECT_EQ(data.FramesTotal(), frames) << length;
  }
}

TEST_F(KeyframeStage, GroupsKeepOneRecordOfEachGuid) {
  using Strategy = Database::LoadStrategy;
  const auto names = [](std::string_view group) {
    std::string found;
    // Asks in a fixed order, so the result doesn't depend on how the group stores its records.
    for (const char* name : {"old", "new", "newer", "other"}) {
      if (Database::Find(name, group)) found += std::string(name) + " ";
    }
    return found;
  };
  constexpr std::string_view next =
      R"([{"guid": "a", "name": "new"}, {"guid": "a", "name": "newer"}, {"name": "other"}])";
  // The group begins with "old" under guid "a". DontOverride rejects both newcomers of that guid;
  // Override lets each replace the one before, which leaves "newer"; after clearing, the first of
  // the two wins. "other" has no guid and can't collide.
  for (const auto& [strategy, left] : {std::pair(Strategy::DontOverride, "old other "),
                                       {Strategy::Override, "newer other "},
                                       {Strategy::ClearBeforeLoad, "new other "}}) {
    Database::Load(R"([{"guid": "a", "name": "old"}])", "group", Strategy::ClearBeforeLoad);
    Database::Load(next, "group", strategy);
    EXPECT_EQ(names("group"), left);
  }
  // Text that can't be parsed, and an object in place of a list. Both leave the group as the last
  // good load made it, although the strategy would clear it first.
  for (const char* broken : {"[{", R"({"guid": "a"})"}) {
    Database::Load(broken, "group", Strategy::ClearBeforeLoad);
    EXPECT_EQ(names("group"), "new other ") << broken;
    EXPECT_THAT(console.Take(), testing::Contains("Error: 无法加载SimpleAnimationData数据列表!"));
  }
  EXPECT_THROW(Database::Load("[]", ""), ArgumentNullException);

  // A record in another group may have a built-in name. Find without a group still gives the
  // built-in one, 0.5 long, and the one of length 9 needs its group named.
  Database::Load(R"([{"name": "builtin-appear", "length": 9}])", "group", Strategy::ClearBeforeLoad);
  EXPECT_EQ(Database::Find("builtin-appear")->length, 0.5f) << "the app's own comes first";
  EXPECT_EQ(Database::Find("builtin-appear", "group")->length, 9);
  EXPECT_EQ(Database::Find("builtin-appear", "nowhere"), nullptr);
  Database::Clear("group");
  EXPECT_EQ(Database::Find("builtin-appear", "group"), nullptr);
  // Clearing an empty group is allowed.
  Database::Clear("group");

  const auto copy = hop->DeepClone();
  // The items are copied, too, not shared, so a change to the copy leaves the original alone.
  EXPECT_NE(copy->frames[0]->Items[1], hop->frames[0]->Items[1]);
  EXPECT_EQ(copy->frames[0]->Items[1]->rawValue, "1|h*2|-h");
  EXPECT_EQ(copy->frames[0]->Items[1]->curveHandleLeft, (Vector2{-0.25f, -0.25f}));
}

TEST_F(KeyframeStage, EveryFrameIsShownHoweverLongAGameFrameTakes) {
  struct Case {
    const char* what;
    bool reverse, loop;
    float speed;
    std::vector<float> steps;
    // Play shows the first frame at once, so its event comes before any step.
    const char* seen;
  };
  // 5 s in one step must give the same events as small steps. In a loop 0.75 s lead from frame 0
  // to 3, and the next 0.75 s give 1, 2, 3 again without 0. At speed 2 a step of 0.25 s covers two
  // frames.
  for (const Case& c :
       {Case{"forwards", false, false, 1, {0.25f, 0.25f, 0.25f, 0.25f}, "0123."},
        {"a long frame", false, false, 1, {5}, "0123."},
        {"backwards", true, false, 1, {5}, "3210."},
        {"in a loop, without the first frame", false, true, 1, {0.75f, 0.75f}, "0123123"},
        {"fast", false, false, 2, {0.25f}, "012"},
        {"not at all", false, false, 0, {5}, "0"}}) {
    const auto animator = AddAnimator();
    animator->loop = c.loop;
    animator->speedOverride = c.speed;
    animator->Play(hop, nullptr, c.reverse);
    for (const float step : c.steps) Frame::Step(step);
    EXPECT_EQ(Seen(), c.seen) << c.what;
    // Otherwise the animator of this case would go on writing into the next one's events.
    DestroyNow(animator);
  }
}

TEST_F(KeyframeStage, ValuesAreCalculatedAndEased) {
  const auto animator = AddAnimator(), other = SceneObject::Create("Other")->AddComponent<SimpleAnimation>();
  // A variable of the component goes before the record's own: with h = 30 "h*2" gives 60 for the
  // other object, while the ball reaches 12.
  const auto height = std::make_shared<SimpleAnimationDataPair>();
  height->key = "h";
  height->value = 30;
  other->customVars.push_back(height);
  for (const auto& one : {animator, other}) one->Play(hop);
  // The first frame's values are in place before any time has passed.
  EXPECT_EQ(At(), (Vector3{1, 0, 0}));
  Frame::Step(0.25f);
  // The handles make a straight curve here; of its six samples the second is nearest to one third.
  const auto samples = CurveGen::GeneratePartial(hop->frames[0]->Items[0], hop->frames[0]->Items[1]);
  // Two samples for each of the 3 frames between the items.
  ASSERT_EQ(samples.Length(), 6u);
  EXPECT_NEAR(At().y, 12 * samples[1].y, 1e-4f);
  EXPECT_NEAR(other->GetTransform()->LocalPosition().y, 60 * samples[1].y, 1e-4f);
  Frame::Step(0.5f);
  EXPECT_EQ(At(), (Vector3{1, 12, -6}));
  EXPECT_EQ(animator->GetVariable("h", false)->value, 6);
  EXPECT_EQ(other->GetVariable("h", false)->value, 30);
  // With true the component's variables are passed over, so the record's 6 comes back in place of
  // 30.
  EXPECT_EQ(other->GetVariable("h", true)->value, 6);
  // Applied directly with no variables of the component, frame 3 gives 6 * 2 = 12.
  other->ApplyAnimation(3, hop, {}, nullptr, {});
  EXPECT_EQ(other->GetTransform()->LocalPosition().y, 12) << "with the animation's own variables";
  EXPECT_EQ(animator->GetEventFrameIndex("2"), 2);
  EXPECT_EQ(animator->GetEventFrameIndex("3"), 3) << "the first of two";
  EXPECT_EQ(animator->GetEventFrameIndex("4"), -1);
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(KeyframeStage, CurvesFollowTheirHandles) {
  // Frames as they come by default, at index 0, with their default handles.
  const auto a = std::make_shared<SimpleAnimationFrame>(), b = std::make_shared<SimpleAnimationFrame>();
  b->frameIndex = 12;
  const auto samples = CurveGen::GeneratePartial(a, b);
  ASSERT_EQ(samples.Length(), 24u);
  // The samples leave out the start: number i lies at t = (i + 1) / 24, so 11 is the middle and 23
  // the end.
  EXPECT_TRUE(Vector2::IsSame(samples[11], {0.5f, 0.5f}));
  EXPECT_TRUE(Vector2::IsSame(samples[23], {1, 1}));
  // Here t = 5 / 24. On a cubic Bézier curve from (0, 0) to (1, 1) with the control points (0.5,
  // 0) and (0.5, 1) that gives x = 0.2564 and y = 3t² - 2t³ = 0.1121.
  EXPECT_NEAR(samples[4].x, 0.2564f, 1e-4f);
  EXPECT_NEAR(samples[4].y, 0.1121f, 1e-4f);
  // There is no curve back in time, nor, as the last check shows, between frames of the same
  // index.
  EXPECT_FALSE(CurveGen::GeneratePartial(b, a));

  const auto curves = CurveGen::QuickGen(hop);
  EXPECT_EQ(CurveGen::QuickGen(hop), curves) << "all who play a record share them";
  // A changed handle must not be answered from the cache, even though the record is the same
  // object.
  hop->frames[0]->Items[0]->curveHandleRight = {0, 1};
  EXPECT_NE(CurveGen::QuickGen(hop), curves);
  EXPECT_FALSE(CurveGen::GeneratePartial(a, a));
}

TEST_F(KeyframeStage, QueuedCurvesAreMadeOverSeveralFrames) {
  // At most two records of the queue are worked off in each game frame.
  CurveGen::MaxConcurrentGens = 2;
  std::vector<SimpleAnimationDataPtr> records;
  std::string made;
  for (char name = 'a'; name < 'f'; ++name) {
    records.push_back(hop->DeepClone());
    CurveGen::Generate(records.back(), [&made, name](const auto&) { made += name; });
  }
  // Making the curves of "b" at once takes it out of the queue, and its callback is never called.
  // So the first step makes "a" and "c", the second "d" and "e".
  EXPECT_TRUE(CurveGen::QuickGen(records[1]));
  for (const char* expected : {"ac", "acde"}) {
    // No time passes, but it is a game frame, which is all the queue needs.
    Frame::Step(0);
    EXPECT_EQ(made, expected);
  }
  // The helper that works off the queue goes away when nothing is left.
  EXPECT_FALSE(SimpleAnimationCurveGenScript::HasInstance());

  // Somebody else takes the request of an animator that plays, so it makes its curves itself.
  const auto animator = AddAnimator();
  animator->Play(hop);
  animator->SetData(hop, false);
  CurveGen::QuickGen(hop);
  Frame::Step(5);
  EXPECT_EQ(Seen(), "0123.");
}

TEST_F(KeyframeStage, KeptValuesAreWhereItCountsFrom) {
  // The properties are given by number here: 0 is the position, 1 the rotation and 2 the scale.
  Database::Load(R"([{"guid": "2", "name": "turn", "frameRate": 2, "frames": [
    {"propName": 0, "Items": [{"rawValue": "1|0|0"}]}, {"propName": 1, "Items": [{"rawValue": "0|0|90"}]},
    {"propName": 2, "Items": [{"rawValue": "1|1|1"}]}]}])",
                 "game");
  const auto transform = ball->GetTransform();
  const auto animator = AddAnimator();
  transform->SetLocalPosition({0, 5, 0});
  transform->SetEulerAngles({0, 90, 0});
  // Both flags at once, position and rotation.
  animator->keepTransformValue = static_cast<KeptTransformValue::KeepType>(3);
  animator->KeepTransformValue();
  // The place was noted once, before the loop. A second play must give x = 1 again and not 2, so
  // it counts from that place and not from where the first play ended.
  for (int round = 0; round < 2; ++round) {
    animator->Play("turn");
    EXPECT_TRUE(Vector3::IsSame(At(), {1, 5, 0}));
    // The animation's turn is applied within the kept rotation; the other order would give another
    // result.
    EXPECT_TRUE(Quaternion::IsSame(transform->Rotation(), Quaternion::Euler(0, 90, 0) * Quaternion::Euler(0, 0, 90)));
    EXPECT_EQ(transform->LocalScale(), (Vector3{1, 1, 1})) << "the scale isn't kept";
  }
}

TEST_F(KeyframeStage, OptionsChangeTheComponent) {
  const auto options = std::make_shared<SimpleAnimation::PlayOptions>();
  options->keepTransformValue = KeptTransformValue::KeepType::Position;
  options->ignoreTimeScale = true;
  // Time stands still for the game, so the steps below move the animation only because the options
  // ignore the scale.
  Time::SetScale(0);
  const auto animator = AddAnimator();
  for (const float x : {5.f, 7.f}) {
    ball->GetTransform()->SetLocalPosition({x, 0, 0});
    animator->Play(hop, options);
    Frame::Step(0.25f);
    // Played again in the middle of the movement: with x = 5 it stays at 6. Taking the present
    // place as the new start would give 7.
    animator->Play(hop, options);
    EXPECT_EQ(At().x, x + 1) << "it counts from where the movement began";
    Frame::Step(5);
    // At its end the movement lets go of its start, so the next round counts from 7.
    EXPECT_EQ(At(), (Vector3{x + 1, 12, -6}));
  }
}

TEST_F(KeyframeStage, AnObjectHopsWhereverItStands) {
  const auto options = std::make_shared<SimpleAnimation::PlayOptions>();
  options->keepTransformValue = KeptTransformValue::KeepType::Position;
  for (const float x : {0.f, 5.f, 7.f}) {
    ball->GetTransform()->SetLocalPosition({x, 0, 0});
    // The ball has no animator at first, and the later rounds play on it again. From x = 5 it must
    // land at 6 and from 7 at 8, without anything left of an earlier start.
    SimpleAnimation::Play(ball, "hop", options);
    Frame::Step(5);
    EXPECT_EQ(At(), (Vector3{x + 1, 12, -6}));
  }
}

TEST_F(KeyframeStage, WhatAPlayKeepsEndsWithIt) {
  const auto options = std::make_shared<SimpleAnimation::PlayOptions>();
  options->keepTransformValue = KeptTransformValue::KeepType::Position;
  ball->GetTransform()->SetLocalPosition({100, 0, 0});
  SimpleAnimation::Play(ball, "hop", options);
  Frame::Step(5);
  ASSERT_EQ(At().x, 101);
  // Without options the record's values hold as they are. If the start of the first play were
  // still kept, x would be 101 again.
  SimpleAnimation::Play(ball, "hop");
  Frame::Step(5);
  EXPECT_EQ(At(), (Vector3{1, 12, -6})) << "beside the parent, as without that play";
}

// An object can show its opacity in a way of its own; this one just remembers the value.
class Ghost : public Component, public ISimpleAnimiationAlphaAdaptor {
 public:
  float GetAlpha() override { return alpha; }
  void SetAlpha(float value) override { alpha = value; }
  float alpha = 1;
};

TEST_F(KeyframeStage, OpacityGoesToWhateverShowsTheObject) {
  const auto property = SimpleAnimationPropertyMapping::Mappings()->Get(SimpleAnimationProps::Alpha);
  // Writes and reads back through the same property, so both have to pick the same component.
  const auto fade = [&] {
    property->ApplyTo(ball, 0.5f);
    return property->ReadFrom(ball)[0];
  };
  EXPECT_EQ(fade(), Value(0));
  // With nothing to show it, writing gives the warning and reading the error, and the value read
  // is 0.
  EXPECT_THAT(console.Take(), ElementsAre("Warning: 找不到可设置Alpha的组件！", "Error: 找不到可读取Alpha的组件！"));

  const auto sprite = ball->AddComponent<SpriteRenderer>();
  const auto material = std::make_shared<Material>();
  material->SetFloat("_Alpha", 1);
  sprite->SetSharedMaterial(material);
  // The sprite takes a material of its own before it changes "_Alpha", so the shared one keeps its
  // 1.
  EXPECT_EQ(fade(), Value(0.5f));
  EXPECT_EQ(material->GetFloat("_Alpha"), 1) << "others use this material, too";
  // Where a material has both, the alpha of "_Color" is the one that changes, and "_Alpha" stays
  // 1.
  material->SetColor("_Color", {1, 0, 0, 1});
  // Set again so that the sprite begins from the shared material and not from the copy that the
  // first fade left.
  sprite->SetSharedMaterial(material);
  EXPECT_EQ(fade(), Value(0.5f));
  EXPECT_EQ(sprite->GetMaterial()->GetFloat("_Alpha"), 1);
  EXPECT_EQ(sprite->GetMaterial()->GetColor("_Color"), (Color{1, 0, 0, 0.5f}));

  // An Image goes before the sprite, and below an adaptor such as Ghost goes before both: the
  // image's alpha then stays 1.
  const auto image = ball->AddComponent<Image>();
  image->SetColor({0, 1, 0, 1});
  EXPECT_EQ(fade(), Value(0.5f));
  EXPECT_EQ(image->GetColor(), (Color{0, 1, 0, 0.5f}));
  const auto ghost = ball->AddComponent<Ghost>();
  image->SetColor({0, 1, 0, 1});
  EXPECT_EQ(fade(), Value(0.5f));
  EXPECT_EQ(ghost->alpha, 0.5f);
  EXPECT_EQ(image->GetColor().a, 1);
}

TEST_F(KeyframeStage, TheCallbackRunsOnceAndMayPlayAgain) {
  const auto animator = AddAnimator();
  // The callback comes after the "." of the end and begins a new play, which shows frame 0 at
  // once. What is left of the 5 s isn't passed on to it.
  animator->Play(hop, [&] {
    seen += "!";
    animator->Play([&] { seen += "?"; });
  });
  Frame::Step(5);
  EXPECT_EQ(Seen(), "0123.!0");
  Frame::Step(5);
  // Just "?" and no second "!", since a callback belongs to one play.
  EXPECT_EQ(Seen(), "123.?");
  EXPECT_FALSE(animator->IsPlaying());

  // With a name that isn't found nothing plays, but the callback still comes, at once, so whoever
  // waits for it goes on.
  animator->Play("missing", "", [&] { seen += "none"; });
  EXPECT_EQ(Seen(), "none");
  EXPECT_THROW(animator->Play("hop", SimpleAnimation::PlayOptionsPtr()), ArgumentNullException);

  animator->Play([&] { seen += "!"; });
  Frame::Step(0.25f);
  animator->Pause();
  Frame::Step(5);
  // Going on shows the frame of the pause again, hence the second "1". The new callback replaces
  // the old one, so "!" never comes, and Stop counts as an end and calls "?".
  animator->Play([&] { seen += "?"; });
  Frame::Step(0.25f);
  animator->Stop();
  EXPECT_EQ(Seen(), "0112.?") << "it goes on where it was paused";

  animator->Play(hop);
  Frame::Step(0.5f);
  // The copy has the same content but is another record, which is enough to begin anew.
  animator->Play(hop->DeepClone());
  EXPECT_EQ(Seen(), "0120") << "another animation begins at its beginning";
}

TEST_F(KeyframeStage, PlaysCanBeAwaited) {
  // Makes callbacks that write their name, so that "seen" tells which of the plays below called
  // back.
  const auto ending = [this](const char* name) { return Action<>([this, name] { seen += name; }); };
  const Task<SimpleAnimationRef> first = SimpleAnimation::PlayAsync(ball, "hop", nullptr, false, ending("a"));
  Frame::Step(0.5f);
  EXPECT_FALSE(first.IsCompleted());
  // After 0.75 s frame 3 is reached, and the play is over then, not after the full second. The
  // component was made by Play and has no listeners, so only the "a" shows.
  Frame::Step(0.25f);
  ASSERT_TRUE(first.IsCompleted());
  EXPECT_EQ(Seen(), "a");
  const auto animator = first.Result();
  EXPECT_EQ(animator->Owner(), ball);

  // The static form gives a finished task with no animator and leaves the callback out, whereas
  // the component's own form, below, calls it.
  EXPECT_FALSE(SimpleAnimation::PlayAsync(ball, "missing", nullptr, false, ending("b")).Result());
  EXPECT_EQ(Seen(), "");
  animator->PlayAsync("missing", nullptr, ending("c")).Wait();
  EXPECT_EQ(Seen(), "c");

  // Those that never come to their end don't keep anybody waiting.
  const Task<> replaced = animator->PlayAsync(hop, ending("d")), stopped = animator->PlayAsync(ending("e"));
  EXPECT_TRUE(replaced.IsCompleted());
  EXPECT_FALSE(stopped.IsCompleted());
  // With false the play ends without its callback, but the task is completed, as it is for a play
  // that another one replaces.
  animator->Stop(false);
  EXPECT_TRUE(stopped.IsCompleted());
  const Task<SimpleAnimationRef> destroyed = SimpleAnimation::PlayAsync(ball, "hop", nullptr, false, ending("f"));
  DestroyNow(ball);
  EXPECT_FALSE(destroyed.IsCompleted()) << "what follows would count it as played";
  EXPECT_EQ(Seen(), "");
  EXPECT_TRUE(animator == nullptr);
  // The exception is found in the task and isn't thrown by the call.
  EXPECT_TRUE(SimpleAnimation::PlayAsync(SceneObject::Create("x"), "hop", SimpleAnimation::PlayOptionsPtr()).Error());
}

TEST_F(KeyframeStage, AnObjectPlaysWithTheComponentThatHasTheAnimation) {
  const auto locked = AddAnimator(), free = AddAnimator(), hopping = AddAnimator();
  // A locked component keeps its animation, so others aren't played with it.
  locked->lockData = true;
  hopping->SetData(hop, true);
  hopping->speedOverride = 2;
  free->Play("builtin-appear");
  // It has "hop" already and is chosen for that, although "free" was added before it.
  EXPECT_EQ(SimpleAnimation::Play(ball, "hop"), hopping);
  EXPECT_FALSE(free->IsPlaying()) << "the others end";
  Frame::Step(0.25f);
  // The "0" of the new play comes before the "." with which the other component ends. Then 0.25 s
  // at speed 2 give frames 1 and 2.
  EXPECT_EQ(Seen(), "0.12");
  // None of the three has this record, so it goes to the first that isn't locked.
  EXPECT_EQ(SimpleAnimation::Play(ball, "builtin-vanish"), free);
  EXPECT_FALSE(SimpleAnimation::Play(ball, "missing"));
  // A name that isn't found leaves the present play running.
  EXPECT_TRUE(free->IsPlaying());
}

TEST_F(KeyframeStage, NoNumberInALibraryHoldsUpTheApp) {
  // Rates or lengths that give no frames, or far too many to go through one by one.
  for (const char* numbers :
       {R"("frameRate": -5)", R"("frameRate": 0)", R"("frameRate": 2000000000)", R"("length": -1)"}) {
    Database::Load(fmt::format(R"([{{"name": "bad", {}}}])", numbers), "bad", Database::LoadStrategy::ClearBeforeLoad);
    const auto animator = AddAnimator();
    // A loop would never end with such numbers, yet the play must be over after one step, with its
    // end, its callback and one message.
    animator->loop = true;
    animator->Play("bad", "bad", [this] { seen += "!"; });
    Frame::Step(0.1f);
    EXPECT_EQ(Seen(), ".!") << numbers;
    EXPECT_FALSE(animator->IsPlaying());
    EXPECT_THAT(console.Take(), ElementsAre(HasSubstr("\"bad\" can't be played")));
    DestroyNow(animator);
  }
  // From -2147483648 to 0 are 2147483648 frames, one more than an int holds, so the distances
  // between these items need a wider type.
  Database::Load(R"([{"name": "far", "length": 1e30, "frames": [{"propName": 9, "Items": [{"rawValue": "1"}]},
    {"propName": 0, "Items": [{"rawValue": "1|0|0", "frameIndex": -2147483648}, {"rawValue": "3|0|0", "frameIndex": 0},
                              {"rawValue": "5|0|0", "frameIndex": 2147483647}]}]}])",
                 "far");
  const auto animator = AddAnimator();
  animator->loop = true;
  animator->speedOverride = 1e30f;
  animator->Play("far", "far");
  Frame::Step(1);
  // The value of the item at frame 0 is 3, and 5 belongs to frame 2147483647. The step has to
  // return although speed and length ask for an immense number of frames.
  EXPECT_NEAR(At().x, 3, 0.01f);
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST_F(KeyframeStage, WhatFailsInAFrameStopsNothingElse) {
  // The position has two parts where three are needed, and "wat" is no variable.
  Database::Load(R"([{"name": "flawed", "frameRate": 2, "varList": [{"key": "@a", "value": 1}], "frames": [
    {"propName": 0, "Items": [{"rawValue": "1|2"}]}, {"propName": 2, "Items": [{"rawValue": "2|wat|2"}]}]}])",
                 "flawed");
  const auto animator = AddAnimator();
  // The assignment drops the listener from AddAnimator. The one that throws then comes first, so
  // the next line shows whether the others are still called.
  animator->FrameEvent = [](SimpleAnimationRef, const Text&, int32_t) { throw FormatException("bad listener"); };
  animator->FrameEvent += [this](SimpleAnimationRef, const Text& name, int32_t) { seen += name; };
  const Task<> played = animator->PlayAsync("flawed", "");
  // What can't be calculated counts as 0, and the parts beside it are applied.
  EXPECT_EQ(ball->GetTransform()->LocalScale(), (Vector3{2, 0, 2}));
  EXPECT_EQ(console.Take().size(), 2u);
  Frame::Step(1);
  EXPECT_TRUE(played.IsCompleted());
  // Both the second listener and the end got through, even though the first listener threw.
  EXPECT_EQ(Seen(), "a.");
  EXPECT_THAT(console.Take(), testing::Contains("Exception: bad listener"));
}

TEST_F(KeyframeStage, StoredAnimationsStartByThemselves) {
  // "Awake" starts the animation when the object enters the scene, without a call to Play.
  StoredDocument(R"({"objects": [
    {"name": "Awake", "components": [{"type": "Lumora.Nimbra.SimpleAnim.SimpleAnimation", "triggerType": "Awake",
      "keepTransformValue": "Position", "data": {"name": "up", "frameRate": 2, "frames": [{"propName": "Position",
        "Items": [{"rawValue": "0|1|0"}, {"frameIndex": 1, "rawValue": "0|h|0"}]}]},
      "customVars": [{"key": "h", "value": 7}]}]}]})",
                 "test.scene")
      .AddTo(scene, NoAssets());
  const auto transform = SceneObject::Find("Awake")->GetTransform();
  EXPECT_EQ(transform->LocalPosition(), (Vector3{0, 1, 0}));
  // At 2 frames a second this is frame 1. The component's h = 7 is added to the y = 1 kept from
  // the first frame, which makes 8.
  Frame::Step(0.5f);
  EXPECT_EQ(transform->LocalPosition(), (Vector3{0, 8, 0})) << "it counts from where the first frame has put it";
  EXPECT_THAT(console.Take(), IsEmpty());

  struct Case {
    // Which trigger the component waits for, and what sets it off.
    TriggerType trigger;
    std::function<void(SimpleAnimation&)> pull;
  };
  const auto button = ball->AddComponent<Button>();
  for (const auto& [trigger, pull] :
       {Case{TriggerType::PointerDown, [](auto& one) { one.OnPointerDown(nullptr); }},
        {TriggerType::PointerClick, [](auto& one) { one.OnPointerClick(nullptr); }},
        {TriggerType::ButtonClick, [&](auto&) { button->onClick->Invoke(); }},
        {TriggerType::OnEnable, [](auto& one) { one.SetEnabled(false), one.SetEnabled(true); }}}) {
    // The object sleeps while the animator is set up, so that the component awakes with its
    // trigger and data in place.
    ball->SetActive(false);
    const auto animator = AddAnimator();
    animator->triggerType = trigger;
    animator->SetData(hop, true);
    ball->SetActive(true);
    // Waking the object sets off OnEnable by itself. That play is ended and its events are thrown
    // away, so what follows comes from the pull alone.
    animator->Stop(false);
    Seen();
    pull(*animator);
    EXPECT_TRUE(animator->IsPlaying()) << static_cast<int>(trigger);
    EXPECT_EQ(Seen(), "0");
    animator->Stop(false);
    // Backwards, the first frame shown is the last one, 3.
    animator->reversePlayWhenTriggered = true;
    pull(*animator);
    EXPECT_EQ(Seen(), "3");
    // The button stays for the next trigger, and an animator that still listened to it would add
    // its own events.
    DestroyNow(animator);
  }
}

}  // namespace
}  // namespace Lumora::Nimbra::SimpleAnim
