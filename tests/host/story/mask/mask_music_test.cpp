/*
 * Checks which tune is heard at which moment when the music manager is told directly that a
 * segment begins or ends. AddCue ties each cue to a segment by its place in the list, VideoStart
 * and VideoStop take that index, and After lets time pass before it reads the names from the
 * shared music channel.
 */
#include "host/story/common/story_audio.h"
#include "host/story/mask/mask_story.h"
#include "support/heard.h"

namespace Lumora::Nimbra::StoryPlus {
namespace {

using Option = MaskStoryBgmManager::MaskBgmOption;
using Overlay = Option::BgmOverlayOption;

/// The music alone: the test says when segments begin and end.
struct MaskMusicTest : MaskStoryTest {
  MaskMusicTest() {
    DestroyNow(story->Owner());
    Frame::Step(0);
  }
  template <class Sound>
  static std::shared_ptr<Sound> Make(const char* name, float playTime, double length = 20) {
    const auto sound = std::make_shared<Sound>();
    sound->Bgm = Tone(length);
    sound->Bgm->SetName(name);
    sound->PlayTime = playTime;
    return sound;
  }
  std::shared_ptr<Option> AddCue(const char* name, StartType start, float playTime = 0, double length = 20) {
    const auto cue = Make<Option>(name, playTime, length);
    cue->StartType = start;
    // The first cue belongs to segment 0, the second to segment 1.
    cue->VideoIndex = static_cast<int32_t>(music->BgmOptions.size());
    music->BgmOptions.push_back(cue);
    return cue;
  }
  /// What is heard after so many seconds.
  std::string After(double seconds) {
    Play(seconds);
    std::string names;
    for (const auto& sound : Story::StoryAudio::Bgm()->AudioList()) {
      // A blank follows every name, so two tunes at once would read "rain wind " and fail a check
      // for one of them.
      if (sound->IsPlaying()) names += sound->Key().String() + " ";
    }
    return names;
  }
};

TEST_F(MaskMusicTest, OverlaysTakeEachOthersPlace) {
  const auto rain = AddCue("rain", StartType::立即, 0.5f);
  // Rain gives way after 0.5 s and wind 0.3 s later, so the checks at 0.4, 0.7 and 1.1 s hear
  // rain, wind and thunder. The last overlay stays beyond its own 0.2 s.
  rain->BgmOverlayOptionslist = {Make<Overlay>("wind", 0.3f), Make<Overlay>("thunder", 0.2f)};
  music->VideoStart(0);
  EXPECT_EQ(After(0.4), "rain ");
  EXPECT_EQ(After(0.3), "wind ");
  EXPECT_EQ(After(0.4), "thunder ");
  EXPECT_EQ(After(1), "thunder ");
  music->VideoStop(0);
  EXPECT_EQ(After(0.1), "");
  music->VideoStart(0);
  EXPECT_EQ(After(0.7), "wind ") << "they can be heard again in the next round";
}

TEST_F(MaskMusicTest, AnOverlayCanWaitForTheEnd) {
  for (const bool isInterrupted : {false, true}) {
    music->BgmOptions.clear();
    // The tone lasts 0.5 s: it is heard at 0.3 s and over at 0.8 s, when the overlay follows
    // unless the music was interrupted.
    const auto rain = AddCue("rain", StartType::立即, 0, 0.5);
    rain->PlayComponent = true;
    rain->BgmOverlayOptionslist = {Make<Overlay>("wind", 0)};
    music->VideoStart(0);
    EXPECT_EQ(After(0.3), "rain ");
    if (isInterrupted) music->Interrupt();
    EXPECT_EQ(After(0.5), isInterrupted ? "" : "wind ");
    music->VideoStop(0);
    Play(0.1);
  }
}

TEST_F(MaskMusicTest, PausedMusicGoesOnUntilTheDelayedCue) {
  AddCue("rain", StartType::立即)->StopType = StopType::暂停;
  AddCue("sea", StartType::延时)->StartDelayTime = 0.5f;
  music->VideoStart(0);
  EXPECT_EQ(After(0.3), "rain ");
  music->VideoStop(0);
  EXPECT_EQ(After(1), "");
  // Segment 1 starts with the paused rain, which goes on until the delay of 0.5 s is over: rain at
  // 0.3 s, sea at 0.7 s.
  music->VideoStart(1);
  EXPECT_EQ(After(0.3), "rain ");
  EXPECT_EQ(After(0.4), "sea ");
}

TEST_F(MaskMusicTest, ASmallInteractionKeepsItsMusic) {
  const auto rain = AddCue("rain", StartType::立即);
  rain->InteractiveType = Kind::小互动;
  music->VideoStart(0);
  Play(0.1);
  music->VideoStop(0);
  EXPECT_EQ(After(0.1), "rain ");
  // The test never sets StopType; the kind of the segment brings it about.
  EXPECT_EQ(rain->StopType, StopType::连续);
}

}  // namespace
}  // namespace Lumora::Nimbra::StoryPlus
