/*
 * Tries the small games one by one, with touches on boxes in front of a camera and no story
 * loaded. The fixture sets up the event system, camera and raycaster, and notes "complete" when a
 * game reports its end. A test builds the objects, gives them to the game's component, lets a few
 * frames pass and then moves a finger through Move() or Hands. Screen places come from ScreenOf(),
 * so the touches fit the camera.
 */
#include "engine/drawing/renderer.h"
#include "engine/physics/collider.h"
#include "engine/ui/event_system.h"
#include "engine/ui/world_raycaster.h"
#include "host/story/common/story_audio.h"
#include "host/story/video/little_interactives.h"
#include "host/story/video/video_story.h"

namespace Lumora::Nimbra::Story {
namespace {

/// One of the small games, without a story around it.
struct SmallGames : VideoStoryTest {
  SmallGames() {
    SceneObject::Create("Events")->AddComponent<EventSystem>();
    camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->orthographic = true;
    camera->Owner()->GetTransform()->SetPosition({0, 0, -10});
    camera->Owner()->AddComponent<WorldRaycaster>();
    StoryEvent::StoryCaster()->Add(StoryEvent::LITTLE_INTERACTIVE_COMPLETE, [this] { log.push_back("complete"); });
  }
  Ref<SceneObject> Box(const char* name, Vector3 place) const {
    const auto box = SceneObject::Create(name);
    box->AddComponent<BoxCollider>();
    box->AddComponent<MeshRenderer>();
    box->GetTransform()->SetPosition(place);
    return box;
  }
  Vector2 ScreenOf(Vector3 place) const { return camera->WorldToScreen(place).XY(); }
  // The path needs at least one point. The finger goes down on the first, gets a frame for each
  // point and one more after it is lifted.
  void Move(const std::vector<Vector2>& path) {
    Hands::Touch(0, path.front());
    Step();
    for (const Vector2& each : path) {
      Hands::Move(0, each);
      Step();
    }
    Hands::Lift(0);
    Step();
  }
  Ref<Camera> camera;
};

TEST_F(SmallGames, AThingIsDraggedToItsPlace) {
  // "Place" lies deeper than where the prop is dropped, but without perspective both have the same
  // place on the screen.
  const auto prop = Box("Prop", {-3, 0, 0}), place = Box("Place", {3, 0, 2});
  // The prop begins at size 0 and needs 0.5 seconds to grow, so the game starts in the middle of
  // that.
  prop->GetTransform()->SetLocalScale({});
  Tweens::Scale(prop->GetTransform(), 1, 0.5f);
  const auto game = SceneObject::Create("Game")->AddComponent<DragInteractive>();
  game->Camera = camera;
  game->Prop = prop;
  game->Hit = place;
  Play(0.2);
  EXPECT_FALSE(place->GetComponent<MeshRenderer>()->IsActiveAndEnabled());

  // Let go far from its place, the prop travels home, which the next lines try to disturb.
  Move({ScreenOf({-3, 0, 0}), ScreenOf({0, 2, 0})});
  Play(0.1);
  // If the prop is home already, the finger starts in the corner instead; otherwise it would
  // rightly catch it there.
  Move({prop->GetTransform()->Position().x < -2.9f ? Vector2() : ScreenOf(prop->GetTransform()->Position()),
        ScreenOf({3, 0, 0})});  // on its way back it can't be caught
  Play(0.5);
  EXPECT_LT((prop->GetTransform()->Position() - Vector3{-3, 0, 0}).Length(), 0.01f);
  EXPECT_EQ(prop->GetTransform()->LocalScale().x, 1) << "it was still growing when the game began";
  EXPECT_THAT(log, IsEmpty());

  Move({ScreenOf({-3, 0, 0}), ScreenOf({0, 0, 0}), ScreenOf({3, 0, 0})});
  EXPECT_THAT(log, ElementsAre("complete"));
}

TEST_F(SmallGames, RubbingCountsOverItsAreaAndEndsWithTheFinger) {
  const Vector2 middle = ScreenOf({}), far = middle + Vector2{60, 0}, near = middle + Vector2{3, 0};
  Hands::Touch(0, middle);  // it lies there before the game begins
  Step();
  const auto finger = SceneObject::Create("Finger");
  const auto game = SceneObject::Create("Game")->AddComponent<TouchInteractive>();
  game->Camera = camera;
  game->FingerTip = finger;
  game->Area = Box("Area", {});
  game->IsAreaLimit = true;
  game->Disctance = 30;
  Play(0.2);
  Hands::Lift(0);
  Step();
  // This rubbing of 10 pixels each way is outside the area, so with IsAreaLimit nothing is
  // counted.
  Move({far, far + Vector2{10, 0}, far});
  EXPECT_EQ(game->Disctance, 30);
  // The first point is where the finger went down, which leaves three ways of 3 pixels: 30 - 9 =
  // 21.
  Move({middle, near, middle, near});
  EXPECT_NEAR(game->Disctance, 21, 0.1f);
  EXPECT_TRUE(finger->ActiveSelf());
  EXPECT_THAT(log, IsEmpty());

  Hands::Touch(0, middle);
  // The last move has no frame before the check, so eleven count: 33 pixels against the 21 that
  // were left.
  for (int i = 0; i < 12; ++i) {
    Step();
    Hands::Move(0, i % 2 ? middle : near);
  }
  EXPECT_LT(game->Disctance, 0);
  EXPECT_THAT(log, IsEmpty()) << "not before the finger is lifted";
  Hands::Lift(0);
  Step();
  EXPECT_THAT(log, ElementsAre("complete"));
}

TEST_F(SmallGames, AVoiceRepeatsWhatIsToBeDone) {
  struct Voices : Pivra::Aud::IAudioLoader {
    // The tone lasts two seconds whatever the key, which the times below rest on.
    std::shared_ptr<AudioClip> Load(const Text&, const Text&, bool) override { return Tone(2); }
    Task<std::shared_ptr<AudioClip>> LoadAsync(Text, Text, bool) override { co_return Tone(2); }
    void HandleReleasePolicy(const Text&, Pivra::Aud::ReleasePolicy) override {}
  };
  Pivra::Aud::SetInstance(Pivra::Aud::IAudioLoaderPtr(std::make_shared<Voices>()));
  std::vector<int> starts;  // in tenths of seconds
  const double begin = Time::Now();
  Pivra::Aud::GlobalEvents::AudioPlays() += [&](const Pivra::Aud::IAudioPlaybackInfoPtr&) {
    starts.push_back(static_cast<int>(std::lround((Time::Now() - begin) * 10)));
  };
  const auto game = SceneObject::Create("Game")->AddComponent<ClickInteractive>();
  game->TipVoiceKey = "tap";
  // The voice starts at about 3.5, 9 and 14.5 seconds; a fourth start would be due at 20. The gap
  // of 5.5 is the first wait plus the two seconds of the tone.
  Play(15);
  ASSERT_EQ(starts.size(), 3u);
  EXPECT_NEAR(starts[0], 35, 1);
  EXPECT_NEAR(starts[1] - starts[0], 55, 1);
  // The third start is half a second old, so the tone still sounds when the game is completed.
  EXPECT_TRUE(StoryAudio::IsPlaying("tap"));
  game->Complete();
  EXPECT_FALSE(StoryAudio::HasAudio("tap"));
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
