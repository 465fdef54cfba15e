/*
 * Checks which music is heard as a story's clips go by. A test fills the cues, Begin() hands them
 * to the manager, and Clip() and Go() then stand in for the video player by raising its start and
 * progress events. Both return the names of the sounds left in the music channel, so "" means that
 * it is empty.
 */
#include "host/audio/sounds.h"
#include "host/story/common/mono_singleton.h"
#include "host/story/video/story_bgm_manager.h"
#include "host/story/video/story_video_player_event.h"

namespace Lumora::Nimbra::Story {
namespace {

using namespace Engine;

/// The music of a story whose clips the test starts itself.
struct StoryMusic : Pivra::SoundTest {
  BgmOptionPtr Add(const char* name, BgmOption cue) {
    // The tone lasts one second, so a piece without IsLoop ends by itself in the course of a test.
    cue.Bgm = Tone(1);
    cue.Bgm->SetName(name);
    cues.push_back(std::make_shared<BgmOption>(cue));
    return cues.back();
  }
  void Begin() {
    const auto object = SceneObject::Create("Music");
    // The object stays inactive until the manager has its cues, so it can't become active without
    // them.
    object->SetActive(false);
    music = object->AddComponent<StoryBgmManager>();
    music->BgmOptions = cues;
    object->SetActive(true);
    events = StoryVideoPlayerEvent::Ins();
  }
  /// What is heard after clip `index` has played for so long.
  std::string Clip(int32_t index, double seconds) {
    events->VideoStartPlayEvent(index);
    return Go(0, seconds);
  }
  std::string Go(double from, double to) {
    // Half a step of slack keeps rounding from losing or adding one: from 0 to 0.3 gives 0.1, 0.2
    // and 0.3.
    for (double time = from + 0.1; time < to + 0.05; time += 0.1) {
      heard.Run(0.1);
      events->VideoPlayProgressEvent(time);
    }
    std::string names;
    for (const auto& sound : Pivra::Aud::GetChannel("Lumora.Story.Video.Bgm")->AudioList())
      names += sound->Key().String();
    return names;
  }
  std::vector<BgmOptionPtr> cues;
  Ref<StoryBgmManager> music;
  Ref<StoryVideoPlayerEvent> events;
};

TEST_F(StoryMusic, PlaysFromItsMomentToItsEnd) {
  Add("a", {.VideoIndex = 0, .IsLoop = true, .DisappearVideoIndex = 2});
  Add("b", {.VideoIndex = 2, .Time = 0.5});
  Add("c", {.BgmIndex = 1, .IsLoop = true, .DisappearTime = 1.5f});
  Begin();
  EXPECT_EQ(Clip(0, 2), "a");
  EXPECT_EQ(Clip(1, 0.2), "a");
  EXPECT_EQ(Clip(2, 0.3), "");
  EXPECT_EQ(Go(0.3, 0.7), "b");
  EXPECT_EQ(Go(0.7, 1.4), "b");
  // "b" began at 0.5 of clip 2 and has a second to sound, so it ends early in clip 3, and the cue
  // with BgmIndex 1 takes over.
  EXPECT_EQ(Clip(3, 0.5), "c") << "it follows b";
  EXPECT_EQ(Go(0.5, 1.7), "");
}

TEST_F(StoryMusic, AnEndedPieceLeavesTheStopToTheOneAfterIt) {
  Add("intro", {.VideoIndex = 0, .DisappearVideoIndex = 1});
  Add("loop", {.BgmIndex = 0, .IsLoop = true, .DisappearVideoIndex = 1});
  Begin();
  EXPECT_EQ(Clip(0, 1.5), "loop");
  EXPECT_EQ(Clip(1, 0.2), "");
}

TEST_F(StoryMusic, ComesBackAfterAJump) {
  Add("a", {.VideoIndex = 1, .IsLoop = true, .DisappearVideoIndex = 5});
  Begin();
  EXPECT_EQ(Clip(1, 0.5), "a");
  music->ClearBgm();
  EXPECT_EQ(Go(0.5, 0.7), "");
  // Clip 4 lies between the cue's first clip, 1, and its last, 5, so its start brings the piece
  // back after ClearBgm.
  EXPECT_EQ(Clip(4, 0.2), "a");
  events->PauseEvent();
  // The first 0.2 seconds after the pause aren't judged, just those that follow.
  heard.Run(0.2);
  EXPECT_EQ(heard.Run(0.2).Loudness(), 0);
  events->PlayEvent();
  EXPECT_GT(heard.Run(0.2).Loudness(), 0.1f);
}

}  // namespace
}  // namespace Lumora::Nimbra::Story
