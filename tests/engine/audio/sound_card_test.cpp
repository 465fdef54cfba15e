/*
 * Plays sounds on a card that mixes by itself, in real time, and records what comes out.
 * HeardOnCard steps frames as Heard does, while HoldUp blocks the game's thread so that no frame
 * runs and only the card goes on. Comparing the two shows which changes wait for a frame, when the
 * mixer rests, and whether sounds survive a long stall.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio_source.h"
#include "engine/scene/scene_object.h"
#include "support/heard_on_card.h"
#include "support/turns.h"

namespace Engine {
namespace {

/// A sound card's mixer goes on while the game's code runs, and while it is held up.
struct SoundCardTest : testing::Test {
  /// Its sound goes on however long a busy machine takes for the frames.
  static Ref<AudioSource> Make(std::shared_ptr<AudioClip> clip) {
    auto source = SceneObject::Create("speaker")->AddComponent<AudioSource>();
    source->SetClip(std::move(clip));
    source->SetLoop(true);
    return source;
  }
  static void HoldUp(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }
  // No frame runs between the two counts, so only a card that is still mixing can add to the
  // recording.
  bool IsMixing() {
    const auto before = heard.Run(0).Recorded();
    HoldUp(0.3);
    return heard.Run(0).Recorded() > before;
  }
  HeardOnCard heard;
};

TEST_F(SoundCardTest, HearsNothingOfASoundBeforeTheFrameHasSetItUp) {
  const auto source = Make(Tone(5));
  source->Play();
  // Time for a card that began with Play itself to be heard at full volume, before it is set to 0
  // within the same frame.
  HoldUp(0.1);
  source->SetVolume(0);
  EXPECT_EQ(heard.Run(0.3).Loudness(), 0);
  source->SetVolume(1);
  heard.Run(0.1);
  EXPECT_GT(heard.Run(0.3).Loudness(), 0.3f);
}

TEST_F(SoundCardTest, StartsTogetherWhatStartsInOneFrame) {
  // The same tone upside down: together they cancel out as long as they are exactly in step,
  // despite the pauses between the calls.
  const auto wave = Make(Tone(5)), opposite = Make(Tone(5, 480, -0.5f));
  for (const auto& source : {wave, opposite}) {
    source->Play();
    HoldUp(0.05);
  }
  EXPECT_LT(heard.Run(0.3).Loudness(), 1e-3f);
  for (const auto& source : {wave, opposite}) {
    source->SetTime(2);
    HoldUp(0.05);
  }
  heard.Run(0.1);
  EXPECT_LT(heard.Run(0.3).Loudness(), 1e-3f);
  // Without its opposite the wave is heard, so the silence before was no missing sound.
  opposite->Stop();
  heard.Run(0.2);
  EXPECT_GT(heard.Run(0.2).Loudness(), 0.3f);
}

TEST_F(SoundCardTest, HearsShortSoundsWhoseSourceIsNeededAgain) {
  const auto source = Make(nullptr);
  source->SetLoop(false);
  for (int i = 0; i < 5; ++i) {
    source->SetClip(Tone(0.04));
    source->Play();
    // Takes the clip away before a frame has run; the sound just started must still be heard in
    // full, as the count of samples below shows.
    source->SetClip(nullptr);
    heard.Run(0.2);
    const auto isHeard = [](float sample) { return sample != 0; };
    EXPECT_NEAR(std::ranges::count_if(heard.left, isHeard), 0.04 * Heard::kFrequency, 100);
  }
}

TEST_F(SoundCardTest, RestsInTheBackgroundAndWithoutSounds) {
  const auto source = Make(Tone(20));
  const auto isPlaying = [&] {  // the recording can't go on after a rest
    const float before = source->Time();
    heard.Run(0.3);
    return source->Time() != before;
  };
  source->Play();
  EXPECT_TRUE(isPlaying());
  EXPECT_TRUE(IsMixing());
  Frame::Pause(true);
  RunFor(0.5);
  EXPECT_FALSE(IsMixing());
  Frame::Pause(false);
  EXPECT_TRUE(isPlaying());
  source->Stop();
  // The mixer isn't expected to rest at once after the last sound, only by the end of these 5.5 s.
  heard.Run(5.5);
  EXPECT_FALSE(IsMixing());
  source->Play();
  EXPECT_TRUE(isPlaying());
}

TEST_F(SoundCardTest, DoesNotRestRightAfterASoundThatEndsWithinOneFrame) {
  const auto source = Make(Tone(0.04));
  source->SetLoop(false);
  // Each frame now takes longer than the tone of 0.04 s, which therefore begins and ends without a
  // frame seeing it play.
  Frame::At(Frame::BeforeSteps) += [] { HoldUp(0.2); };
  source->Play();
  heard.Run(0.05);
  EXPECT_TRUE(IsMixing());
}

TEST(SoundCard, IsUsedAsSoonAsSomebodyElseLetsGoOfIt) {
  // The card is taken until Release. This is no TEST_F because the fixture would open a recording
  // of its own.
  HeardOnCard heard(true);
  const auto source = SoundCardTest::Make(Tone(20));
  source->Play();
  heard.Run(0.5);
  source->Play();
  heard.Release();
  AudioOutput::WasReset() += [&](bool) { source->Play(); };
  // Waits up to ten seconds, in steps of half a second, until the card is free and the handler
  // above has started the sound again.
  for (int i = 0; i < 20 && heard.Run(0.5).Loudness() == 0;) ++i;
  EXPECT_GT(heard.Run(0.5).Loudness(), 0.3f);
}

TEST_F(SoundCardTest, PlaysOnWhileTheGameIsHeldUp) {
  const auto source = Make(Tone(20));
  source->Play();
  for (const double before : {0.035, 0.3}) {  // at first, little more than the beginning waits in the mixer
    heard.Run(before);
    HoldUp(3);
    heard.Run(0.1);
    // Three seconds were heard although no frame ran, so enough of the clip was waiting in the
    // mixer beforehand.
    EXPECT_GT(heard.left.size(), 3 * Heard::kFrequency);
    EXPECT_LT(heard.GreatestStep(), 0.035f);
    EXPECT_NEAR(heard.Pitch(), 480, 5);
  }
}

}  // namespace
}  // namespace Engine
