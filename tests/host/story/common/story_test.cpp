/*
 * Covers state that stories share through static access: the singleton lookup of a component, the
 * messages and the scene-to-class mapping that depend on the current sub app, and sounds sorted
 * into three channels. The steps within a test build on each other, so their order matters. What
 * is set globally, above all the current sub app, has to be put back by the fixture.
 */
#include "engine/scene/world.h"
#include "host/audio/sounds.h"
#include "host/lifecycle/message_names.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/cast/bootstrapper.h"
#include "host/story/common/story_audio.h"
#include "host/story/common/story_event.h"
#include "host/story/common/story_model.h"
#include "teller.h"

namespace Lumora::Nimbra::Story {
namespace {

using namespace Engine;
using testing::ElementsAre;

struct StorySingleton : World {};

TEST_F(StorySingleton, IsTheNewestOneAndMadeWhenThereIsNone) {
  EXPECT_FALSE(Teller::HasIns());
  // Ins() makes the object, names it after the class and wakes it once; the call after it finds
  // the same one.
  const Ref<Teller> made = Teller::Ins();
  EXPECT_EQ(made->Name(), "Teller");
  EXPECT_THAT(made->log, ElementsAre("awake"));
  EXPECT_EQ(Teller::Ins(), made);

  // A newly added component takes the place even while the older one still lives.
  const Ref<Teller> newer = SceneObject::Create("newer")->AddComponent<Teller>();
  EXPECT_EQ(Teller::Ins(), newer);
  // The older one clears the place as it goes, although the newer one holds it by then. Has()
  // therefore says no until Ins() searches the scene again.
  DestroyNow(made);
  EXPECT_FALSE(newer->Has()) << "the place is cleared, and found again";
  EXPECT_EQ(Teller::Ins(), newer);
  DestroyNow(newer);

  const Ref<SceneObject> room = SceneObject::Create("room"), hidden = SceneObject::Create("hidden");
  room->SetActive(false);
  hidden->SetActive(false);
  hidden->AddComponent<Teller>();
  const Ref<SceneObject> asleep = SceneObject::Create("asleep");
  asleep->SetParent(room);
  asleep->AddComponent<Teller>();
  // The search reaches inactive objects: it finds asleep, which is active itself under an inactive
  // parent, and not hidden, which is switched off itself.
  EXPECT_EQ(Teller::Ins()->Owner(), asleep);
}

struct StoryMessages : World {
  StoryMessages() {
    using namespace App::Main;
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
    RegisterModule("Log");
    const auto game =
        std::make_shared<SubApp>("s1", SubAppLaunchMode::Single, std::make_shared<SubAppLaunchArgs>(), nullptr);
    SubAppSystem::SetCurrentSubApp(game);
    for (const char* message : {StoryEvent::BIG_INTERACTIVE_BACK, StoryEvent::LITTLE_INTERACTIVE_COMPLETE}) {
      StoryEvent::StoryCaster()->Add(message, [this, message] { log.push_back(message); });
    }
    // Noted under a name of its own, so that the log tells the sub app's message from the story's.
    game->Caster()->Add(Enum(MessageNames::Back), [this] { log.push_back("back"); });
  }
  // The current sub app is global and its listeners hold a pointer to this fixture, so it mustn't
  // stay set once the fixture is gone.
  ~StoryMessages() override { App::Main::SubAppSystem::SetCurrentSubApp(nullptr); }
};

TEST_F(StoryMessages, LeadBackToWhatLiesBehindTheScene) {
  const Ref<Scene> game = Scene::Create("game");
  StoryEvent::LittleInteractiveComplete();
  StoryEvent::BigInteractiveBack();
  Scene::Unload(game);
  // The same call as before the unloading. With the game's scene gone there is no story to go back
  // to, and the message goes to the sub app instead, which is why the log ends with "back".
  StoryEvent::BigInteractiveBack();
  EXPECT_THAT(log, ElementsAre("story_little_interactive_complete", "story_big_interactive_back", "back"));
  EXPECT_EQ(StoryModel::GetSubAppID(), "s1");
}

TEST_F(StoryMessages, KeepTheFirstClassOfAGamesScene) {
  StoryModel::AddTypeMapping("pond", "First");
  // Has no effect: within one game the first class given for a scene stays.
  StoryModel::AddTypeMapping("pond", "Second");
  EXPECT_EQ(*StoryModel::TypeMapping()->Find("pond"), "First");

  using namespace App::Main;
  const auto next =
      std::make_shared<SubApp>("s2", SubAppLaunchMode::Single, std::make_shared<SubAppLaunchArgs>(), nullptr);
  // The mapping belongs to a game. Once s1 has been unloaded and s2 is current, "pond" can be
  // given a class again.
  SubAppSystem::UnloadAsync(SubAppSystem::CurrentSubApp()).Wait();
  SubAppSystem::SetCurrentSubApp(next);
  StoryModel::AddTypeMapping("pond", "Next");
  StoryModel::AddTypeMapping("sea", "Other");
  EXPECT_EQ(*StoryModel::TypeMapping()->Find("pond"), "Next") << "another game's scene";
  StoryModel::ClearTypeMapping();
  EXPECT_TRUE(StoryModel::TypeMapping()->IsEmpty());
}

struct StorySounds : Pivra::SoundTest {};

TEST_F(StorySounds, PlayOnThreeChannels) {
  const auto music = StoryAudio::PlayBgm("9 music"), voice = StoryAudio::PlayVoice("1 voice");
  const auto tone = Tone(1);
  // A sound made in code is looked up by its name, so it needs one before it is played.
  tone->SetName("click");
  const auto click = StoryAudio::PlaySound(tone);
  EXPECT_TRUE(music->Loop());
  EXPECT_EQ(music->Channel()->Name(), "Lumora.Story.Bgm");
  EXPECT_EQ(voice->Channel()->Name(), "Lumora.Story.Voice");
  EXPECT_EQ(click->Channel()->Name(), "Lumora.Story.Sound");
  EXPECT_EQ(StoryAudio::GetAudio("click"), click);
  EXPECT_FALSE(StoryAudio::PlayBgm("2 other")->IsLoaded());

  StoryAudio::SetAudioChannelMute();
  // Listens to 0.2 seconds of output while the sounds are playing; a loudness of 0 means that the
  // muting reached all of them.
  EXPECT_EQ(heard.Run(0.2).Loudness(0.1), 0);
  StoryAudio::SetAudioChannelMute(AudioType::Null, false);
  StoryAudio::PauseAllAudio(AudioType::Voice);
  EXPECT_FALSE(StoryAudio::IsPlaying("1 voice"));
  // Destroying by type and by name must leave the others alone: "click" is still playing at the
  // end.
  StoryAudio::DestroyAllAudio(AudioType::Voice);
  EXPECT_FALSE(StoryAudio::HasAudio("1 voice"));
  StoryAudio::DestroyAudio("9 music");
  EXPECT_TRUE(music->Disposed());
  EXPECT_TRUE(StoryAudio::IsPlaying("click"));

  Pivra::Aud::RemoveChannel("Lumora.Story.Voice");  // as a story does at its end
  // The channel has to be made anew under its old name, as a sound on a removed one wouldn't be
  // heard.
  EXPECT_TRUE(StoryAudio::PlayVoice("1 voice")->IsPlaying());
  EXPECT_TRUE(Pivra::Aud::HasChannel("Lumora.Story.Voice")) << "the end of a later game reaches it";
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
