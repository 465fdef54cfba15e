/*
 * Follows the volume of sounds that start, end, pause, stop or are replaced with a fade. The
 * fixture adds an ease of its own and starts sounds with given fades and a delay. A test then runs
 * time in steps and compares the volume that a sound reports with the samples heard. Several tests
 * run a little longer than the fade, such as 1.1 s for 1 s, so that the frame that ends it is
 * included.
 */
#include "sounds.h"

namespace Pivra {
namespace {

struct FadesTest : SoundTest {
  FadesTest() {
    struct Square : IEaseEvaluator {
      // Only "square" is claimed here. Its curve differs from a straight line, which shows that
      // the named ease was really used.
      bool CanEvaluate(const Value& ease) override { return ease == Value("square"); }
      float Evaluate(const Value&, float from, float to, float t) override { return from + (to - from) * t * t; }
    };
    EaseEvaluatorManager::Add(std::make_shared<Square>());
  }
  Sound Play(const Text& key, Aud::FadeOptions fades, float delay = 0) {
    const auto options = Options();
    options->FadeOptions = std::make_shared<Aud::FadeOptions>(std::move(fades));
    options->Delay = delay;
    return channel->Play(key, options);
  }
};

TEST_F(FadesTest, TheVolumeRisesAlongItsEase) {
  const Sound sound = Play("9 rain", Aud::FadeOptions(1, "square", 0.8f));
  for (const double t : {0.25, 0.5, 0.75, 1.0}) {
    heard.Run(0.25, 0.01f);
    EXPECT_NEAR(sound->Volume(), 0.8 * t * t, 0.02) << t;
    // The volume still rises during the run, so only its last 0.01 s is measured. At t = 0.5 the
    // volume is 0.8 * 0.25 = 0.2, and 0.2 * 0.3535 gives a loudness of about 0.071.
    EXPECT_NEAR(heard.Loudness(0.24), 0.8 * t * t * 0.3535, 0.015) << t;
  }
  EXPECT_LT(heard.Run(1).GreatestStep(), 0.035f);
}

TEST_F(FadesTest, WithoutFadeInTimeTheVolumeIsThereAtOnce) {
  EXPECT_EQ(Play("9 rain", Aud::FadeOptions(0, 0, 0.5f))->Volume(), 0.5f);
}

TEST_F(FadesTest, AFadeInRunsDuringTheDelay) {
  const Sound sound = Play("9 rain", Aud::FadeOptions(1), 0.5f);
  EXPECT_EQ(heard.Run(0.48).Loudness(), 0);
  EXPECT_NEAR(sound->Volume(), 0.5f, 0.03f);
  EXPECT_GT(heard.Run(0.1).Loudness(0.05), 0.15f);
}

TEST_F(FadesTest, ASoundFadesOutBeforeItsEnd) {
  const Sound sound = Play("4 rain", Aud::FadeOptions(0, 2));
  heard.Run(1.9);
  EXPECT_EQ(sound->Volume(), 1);
  // The fade-out starts 2 s before the end of the 4 s sound, so 3 s in it is half done.
  heard.Run(1.1);
  EXPECT_NEAR(sound->Volume(), 0.5f, 0.03f);
  heard.Run(1);
  EXPECT_TRUE(sound->Disposed());

  const auto options = Options();
  options->Loop = true;
  options->FadeOptions = std::make_shared<Aud::FadeOptions>(0.f, 2.f);
  const Sound loop = channel->Play("4 wind", options);
  // A loop has no end to fade towards: after two passes and 1 s the volume is still full.
  heard.Run(9);
  EXPECT_EQ(loop->Volume(), 1);
}

TEST_F(FadesTest, PauseAndStopFadeFirst) {
  const Sound sound = Play("9 rain", Aud::FadeOptions(0, 1));
  const auto ends = CountEnds(sound);
  heard.Run(0.5);
  sound->Pause();
  heard.Run(0.5);
  EXPECT_TRUE(sound->IsPlaying());
  EXPECT_NEAR(sound->Volume(), 0.5f, 0.03f);
  heard.Run(0.6);
  EXPECT_FALSE(sound->IsPlaying());
  sound->UnPause();
  EXPECT_EQ(sound->Volume(), 1);

  Time::SetScale(0);  // as a pause menu does
  sound->Pause();
  heard.Run(1.1);
  EXPECT_FALSE(sound->IsPlaying());
  Time::SetScale(1);
  sound->UnPause();

  // What goes on in the middle of a fade stays.
  sound->Pause();
  heard.Run(0.5);
  sound->UnPause();
  heard.Run(2);
  EXPECT_TRUE(sound->IsPlaying());
  EXPECT_EQ(sound->Volume(), 1);

  // But what was stopped is over, whatever its channel does meanwhile.
  sound->Stop(false, false);
  heard.Run(0.5);
  // The fade of a stop neither waits for the channel's pause nor is cancelled by its UnPause:
  // after 0.9 s the sound still plays, and after 1.1 s it is disposed.
  channel->Pause();
  channel->UnPause();
  heard.Run(0.4);
  EXPECT_TRUE(sound->IsPlaying());
  heard.Run(0.2);
  EXPECT_TRUE(sound->Disposed());
  EXPECT_EQ(*ends, 0);
}

TEST_F(FadesTest, ASoundThatIsReplacedFadesOut) {
  const auto options = Options(Policy::Interrupt);
  options->FadeOptions = std::make_shared<Aud::FadeOptions>(0.f, 1.f);
  const Sound rain = channel->Play("9 rain", options);
  const auto ends = CountEnds(rain);
  heard.Run(0.5);
  const Sound sun = channel->Play("9 sun", options), never = channel->Play("9 never", options);
  // The rain has left the list but fades on, even while the channel is paused, and unpausing must
  // not bring it back.
  EXPECT_EQ(Keys(), "9 never*");
  EXPECT_TRUE(sun->Disposed()) << "nobody has heard the second one";
  channel->Pause();
  heard.Run(0.5);
  EXPECT_NEAR(rain->Volume(), 0.5f, 0.03f);
  channel->UnPause();
  heard.Run(0.6);
  EXPECT_TRUE(rain->Disposed()) << "what goes on is the channel's new sound";
  EXPECT_EQ(*ends, 0);
}

TEST_F(FadesTest, ASoundThatIsReplacedIsSilentWithItsChannel) {
  const std::pair<const char*, void (*)(Aud::IAudioChannel&)> silences[] = {
      {"mute", [](Aud::IAudioChannel& channel) { channel.SetMute(true); }},
      {"pause", [](Aud::IAudioChannel& channel) { channel.Pause(true); }},
      {"stop", [](Aud::IAudioChannel& channel) { channel.StopAll(true); }},
      {"purge", [](Aud::IAudioChannel& channel) { channel.Purge(); }}};
  const auto options = Options(Policy::Interrupt);
  options->FadeOptions = std::make_shared<Aud::FadeOptions>(0.f, 1.f);
  for (const auto& [name, silence] : silences) {
    channel->SetMute(false);
    channel->Play("9 rain", options);
    heard.Run(0.3);
    channel->Play("9 sun", options);
    EXPECT_GT(heard.Run(0.3).Loudness(0.2), 0.1f) << name;
    silence(*channel);
    // Left alone, the rain would be 0.4 s into its 1 s fade after this run and clearly heard, so a
    // loudness of exactly 0 shows that the channel reaches it, too.
    heard.Run(0.1);
    EXPECT_EQ(heard.Run(0.2).Loudness(), 0) << name;
  }
}

TEST_F(FadesTest, AFadeIsOverWhenTheSoundIs) {
  for (const float fade : {0.05f, 0.3f}) {
    // 1.0005 s at 480 Hz make 480.24 waves, nearly a quarter past a zero, so simply cutting the
    // sound off would be a large jump between samples.
    Play("1.0005 rain", Aud::FadeOptions(0, fade));  // it ends at the peak of a wave
    EXPECT_LT(heard.Run(1.2).GreatestStep(), 0.05f) << fade;
  }
}

TEST_F(FadesTest, AShortSoundWaitsForItsDelay) {
  // The fade-out of 0.5 s is longer than the delay and the sound together, yet it must not end the
  // sound before it was heard.
  const Sound tick = Play("0.04 tick", Aud::FadeOptions(0, 0.5f), 0.3f);
  const auto ends = CountEnds(tick);
  EXPECT_EQ(heard.Run(0.28).Loudness(), 0);
  EXPECT_EQ(*ends, 0);
  heard.Run(0.2);
  EXPECT_EQ(*ends, 1);
  EXPECT_NEAR(
      std::ranges::count_if(heard.left, [](float sample) { return sample != 0; }), 0.04 * Heard::kFrequency, 50);
}

TEST_F(FadesTest, ASoundThatStaysCompletesAgainAndAgain) {
  const Sound sound = channel->Play("0.1 rain");
  sound->SetAutoDispose(false);
  const auto ends = CountEnds(sound);
  heard.Run(0.5);
  EXPECT_GT(*ends, 10);
  EXPECT_EQ(Keys(), "0.1 rain");
  sound->Play();
  const int before = *ends;
  heard.Run(0.04);
  // 0.04 s into the restarted 0.1 s sound it is not over yet, so the count stands still.
  EXPECT_EQ(*ends, before);
}

}  // namespace
}  // namespace Pivra
