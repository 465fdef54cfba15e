/*
 * Plays generated tones through AudioSource and examines the output that Heard records. Heard::Run
 * steps frames for a given time, and afterwards its left and right samples hold that run alone,
 * which Loudness, Pitch and GreatestStep then measure. Most checks skip the first moments of a
 * run, because what was heard before fades out there. The tests go from starting, pausing and
 * looping to places in space, the end of clips and objects, a reset of the output and a full
 * mixer.
 */
#include "engine/audio/audio_source.h"

#include <gtest/gtest.h>

#include "engine/audio/audio_listener.h"
#include "engine/scene/scene.h"
#include "support/console_lines.h"
#include "support/heard.h"

namespace Engine {
namespace {

// Loudness is the root mean square, which for a sine is its peak of 0.5 divided by the square root
// of two, about 0.354.
constexpr float kToneLoudness = 0.5f / std::numbers::sqrt2_v<float>;

struct AudioSourceTest : testing::Test {
  Ref<AudioSource> Play(std::shared_ptr<AudioClip> clip, bool loop = false) {
    auto source = SceneObject::Create("speaker")->AddComponent<AudioSource>();
    source->SetClip(std::move(clip));
    source->SetLoop(loop);
    source->Play();
    return source;
  }
  Heard heard;
};

TEST_F(AudioSourceTest, IsHeardFromTheNextFrameToTheClipsEnd) {
  const auto source = Play(Tone(0.5));
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_EQ(source->Time(), 0);

  heard.Run(0.4);
  EXPECT_NEAR(source->Time(), 0.4f, 1e-3f);
  // The first 0.02 s are as loud as the rest, so the beginning is neither late nor faded in.
  EXPECT_NEAR(heard.Loudness(0, 0.02), kToneLoudness, 0.02f);
  EXPECT_NEAR(heard.Loudness(), kToneLoudness, 0.01f);
  EXPECT_NEAR(Heard::Loudness(heard.right), kToneLoudness, 0.01f);
  EXPECT_NEAR(heard.Pitch(), 480, 5);

  heard.Run(0.2);
  EXPECT_FALSE(source->IsPlaying());
  EXPECT_EQ(source->Time(), 0);
  // 0.1 s of the tone were left, so there has to be silence from 0.11 s on.
  EXPECT_EQ(heard.Loudness(0.11), 0);
}

TEST_F(AudioSourceTest, KeepsItsTimeWhilePausedAndLosesItWhenStopped) {
  const auto source = Play(Tone(1));
  heard.Run(0.2);
  source->Pause();
  const float time = source->Time();
  EXPECT_NEAR(time, 0.2f, 1e-3f);
  // Longer than the whole clip, so a source that secretly went on would have ended.
  heard.Run(3);
  EXPECT_FALSE(source->IsPlaying());
  EXPECT_EQ(source->Time(), time);
  EXPECT_EQ(heard.Loudness(0.1), 0);

  source->UnPause();
  heard.Run(0.2);
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_NEAR(source->Time(), 0.4f, 1e-3f);
  source->Play();  // doesn't rewind
  EXPECT_NEAR(source->Time(), 0.4f, 1e-3f);

  source->Stop();
  EXPECT_FALSE(source->IsPlaying());
  EXPECT_EQ(source->Time(), 0);
  EXPECT_EQ(heard.Run(0.5).Loudness(0.02), 0);
  // Only a pause can be undone; after Stop there is nothing to go on with.
  source->UnPause();
  EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, BeginsAtTheTimeThatWasSet) {
  const auto source = Play(Tone(1));
  source->Stop();
  // A time set while stopped is kept for the next Play.
  source->SetTime(0.7f);
  EXPECT_NEAR(source->Time(), 0.7f, 1e-3f);
  source->Play();
  EXPECT_NEAR(source->Time(), 0.7f, 1e-3f);
  source->SetTime(0.25f);
  EXPECT_NEAR(source->Time(), 0.25f, 1e-3f);
  for (const float nonsense : {-1.0f, NAN}) {
    source->SetTime(nonsense);
    EXPECT_EQ(source->Time(), 0);
  }
  // Beyond the clip's end the source isn't wrapped or clamped to a place where it would go on; it
  // ends.
  source->SetTime(100);
  heard.Run(0.02);
  EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, WaitsForItsDelayAndCountsAsPlaying) {
  const auto source = SceneObject::Create("speaker")->AddComponent<AudioSource>();
  source->SetClip(Tone(1));
  source->Play(0.5f);
  heard.Run(0.48);
  EXPECT_TRUE(source->IsPlaying());
  EXPECT_EQ(source->Time(), 0);
  EXPECT_EQ(heard.Loudness(), 0);
  heard.Run(0.2);
  // 0.48 + 0.2 - 0.5 makes 0.18 s, which the tolerance allows for.
  EXPECT_NEAR(source->Time(), 0.2f, 0.03f);
  EXPECT_GT(heard.Loudness(), 0.2f);
}

TEST_F(AudioSourceTest, IgnoresTheTimeScaleAndFollowsItsPitch) {
  // With a scale of 0 the game's time stands still, but sounds go on.
  Time::SetScale(0);
  const auto source = Play(Tone(4));
  source->SetPitch(2);
  heard.Run(1);
  // At twice the pitch, one second uses up two seconds of the clip, and 480 Hz are heard as 960.
  EXPECT_NEAR(source->Time(), 2, 0.01f);
  EXPECT_NEAR(heard.Pitch(), 960, 5);
}

TEST_F(AudioSourceTest, LoopsWithoutAClickOrAGap) {
  // The second one is so long that the mixer gets it in pieces.
  for (const double length : {0.1, 12.0}) {
    SCOPED_TRACE(length);
    const auto source = Play(Tone(length), true);
    heard.Run(3.1 * length);
    EXPECT_TRUE(source->IsPlaying());
    // After 3.1 rounds the time is a tenth into the fourth, since it starts again with each round.
    EXPECT_NEAR(source->Time(), 0.1 * length, 0.01f);
    EXPECT_LT(heard.GreatestStep(), 0.035f);  // the tone's own steps are 0.031
    // Each window of 0.05 s holds 24 whole waves of 480 Hz, so its loudness is the tone's own
    // unless there is a gap.
    for (double from = 0.1; from < 3 * length; from += 0.05) {
      ASSERT_NEAR(heard.Loudness(from, from + 0.05), kToneLoudness, 0.01f) << from;
    }
    source->SetLoop(false);
    heard.Run(length);
    EXPECT_FALSE(source->IsPlaying());
    // Nine tenths of the last round were left when looping was turned off, so it has ended by 0.92
    // of the length.
    EXPECT_EQ(heard.Loudness(0.92 * length), 0);
  }
}

TEST_F(AudioSourceTest, NothingThatEndsOrMovesItClicks) {
  struct {
    const char* name;
    Action<Ref<AudioSource>> action;
  } const cases[] = {
      {"stop", [](Ref<AudioSource> source) { source->Stop(); }},
      {"pause", [](Ref<AudioSource> source) { source->Pause(); }},
      {"go on", [](Ref<AudioSource> source) { source->UnPause(); }},
      {"jump", [](Ref<AudioSource> source) { source->SetTime(source->Time() + 3.00052f); }},
      {"other clip", [](Ref<AudioSource> source) { source->SetClip(nullptr); }},
      {"hide", [](Ref<AudioSource> source) { source->Owner()->SetActive(false); }},
      {"destroy", [](Ref<AudioSource> source) { DestroyNow(source->Owner()); }},
  };
  for (const double length : {5.0, 20.0}) {  // the second one reaches the mixer in pieces
    for (const auto& [name, action] : cases) {
      SCOPED_TRACE(fmt::format("{}, {} s", name, length));
      const auto source = Play(Tone(length));
      // 0.10052 s are 48.25 waves of 480 Hz, so the output is at its peak, where breaking off is
      // the greatest step. The jump of 3.00052 s above adds another quarter wave and would go from
      // the peak to about zero.
      heard.Run(0.10052, 0.010052f);  // to the peak of a wave
      // This case needs a source that is already paused and silent; it then sets in again at the
      // peak.
      if (std::string_view(name) == "go on") {
        source->Pause();
        heard.Run(0.1);
      }
      const float last = heard.left.back();
      action(source);
      heard.Run(0.1);
      // Puts the last sample from before the action in front, or the step between the two
      // recordings would be missed.
      heard.left.insert(heard.left.begin(), last);
      EXPECT_LT(heard.GreatestStep(), 0.07f);  // the tone's own steps are 0.031, and two may overlap
      // The case "destroy" leaves no source behind. The others are stopped and fade out here, so
      // that the next case starts in silence.
      if (source) source->Stop();
      heard.Run(0.1);
    }
  }
}

TEST_F(AudioSourceTest, PlaysLongClipsFromAnywhere) {
  // Each second has a pitch of its own.
  std::vector<int16_t> samples;
  for (int second = 0; second < 30; ++second) {
    // The pitches are whole numbers of waves per second, so the tones join without a break: second
    // 3 has 260 Hz and second 29 has 780 Hz.
    const auto tone = Tone(1, 200 + 20 * second);
    samples.insert(samples.end(), tone->Samples().begin(), tone->Samples().end());
  }
  const auto source = Play(std::make_shared<AudioClip>(1, Heard::kFrequency, samples));
  for (const int second : {29, 3, 14}) {
    source->SetTime(static_cast<float>(second));
    heard.Run(0.02);  // the other pitch fades out
    // 0.02 s and 0.9 s together stay within the second that was chosen, so only one pitch is
    // heard.
    EXPECT_NEAR(heard.Run(0.9).Pitch(), 200 + 20 * second, 5);
    source->Pause();
    // A jump during a pause must hold its place exactly until UnPause.
    source->SetTime(static_cast<float>(second));
    heard.Run(0.1);
    EXPECT_EQ(source->Time(), static_cast<float>(second));
    source->UnPause();
    EXPECT_NEAR(heard.Run(0.9).Pitch(), 200 + 20 * second, 5);
  }
  // From 14.9 s there are 15.1 s left. Frames of 0.3 s show that the pieces also arrive in time
  // when frames are slow.
  heard.Run(16.2, 0.3f);
  EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, FollowsVolumeMuteAndGroup) {
  const auto source = Play(Tone(10));
  const auto group = std::make_shared<AudioGroup>();
  source->group = group;
  source->SetVolume(0.5f);
  EXPECT_NEAR(heard.Run(0.2).Loudness(0.1), kToneLoudness / 2, 0.01f);
  group->volume = 0.5f;
  // The source's volume and the group's multiply: 0.5 * 0.5 is a quarter.
  EXPECT_NEAR(heard.Run(0.2).Loudness(0.1), kToneLoudness / 4, 0.01f);
  source->SetMute(true);
  EXPECT_EQ(heard.Run(0.2).Loudness(0.1), 0);
  // A muted source goes on silently instead of stopping.
  EXPECT_TRUE(source->IsPlaying());
  // Volumes are limited to the range from 0 to 1, and NaN counts as 0.
  for (auto [set, expected] : {std::pair(1.5f, 1.0f), {-1.0f, 0.0f}, {NAN, 0.0f}}) {
    source->SetVolume(set);
    EXPECT_EQ(source->Volume(), expected);
  }
}

TEST_F(AudioSourceTest, IsHeardFromItsPlace) {
  const auto ears = SceneObject::Create("ears")->AddComponent<AudioListener>();
  ears->GetTransform()->SetPosition({100, 0, 0});
  // Looking along x puts positive z on the left, so the source is first heard on the left and at z
  // = -2 on the right.
  ears->GetTransform()->SetEulerAngles({0, 90, 0});  // looks along x
  const auto source = Play(Tone(10));
  // The source is about to be moved in leaps, which would otherwise bend its pitch.
  source->dopplerLevel = 0;
  const auto place = source->GetTransform();

  place->SetPosition({100, 0, 2});
  source->spatialBlend = 1;
  heard.Run(0.2);
  const float near = heard.Loudness(0.1);
  EXPECT_GT(near, 5 * Heard::Loudness(heard.right, 0.1));
  place->SetPosition({100, 0, -2});
  heard.Run(0.2);
  EXPECT_LT(heard.Loudness(0.1), Heard::Loudness(heard.right, 0.1) / 5);
  place->SetPosition({100, 0, 8});
  // Four times the distance, 8 instead of 2, leaves a quarter of the loudness.
  EXPECT_NEAR(heard.Run(0.2).Loudness(0.1), near / 4, 0.01f);

  source->rolloffMode = AudioRolloffMode::Linear;
  source->maxDistance = 5;
  // With the linear mode nothing is left beyond maxDistance, and 8 lies beyond 5.
  EXPECT_EQ(heard.Run(0.2).Loudness(0.1), 0);
  source->spatialBlend = 0;
  EXPECT_NEAR(heard.Run(0.2).Loudness(0.1), kToneLoudness, 0.01f);

  source->spatialBlend = source->dopplerLevel = 1;
  source->maxDistance = 10000;
  heard.Run(0);
  for (int i = 0; i < 50; ++i) {
    place->Move({0, 0, 0.686f});  // a tenth of the speed of sound, away
    Frame::Step(0.02f);
  }
  // 0.686 in 0.02 s is a speed of 34.3, and moving away at a tenth of the speed of sound lowers
  // 480 Hz to about 436.
  EXPECT_NEAR(heard.Pitch(), 480 / 1.1, 12);
}

TEST_F(AudioSourceTest, IsHeardByTheListenerThatIsLeft) {
  const auto left = SceneObject::Create("left")->AddComponent<AudioListener>();
  const auto leaving = SceneObject::Create("leaving")->AddComponent<AudioListener>();
  // The listener enabled last is the current one; once it is destroyed, the earlier one takes over
  // without a frame in between.
  EXPECT_EQ(AudioListener::Current(), leaving);
  Destroy(leaving);
  EXPECT_EQ(AudioListener::Current(), left);
}

TEST_F(AudioSourceTest, EndsWithItsClipAndItsObject) {
  const auto speaker = Play(Tone(1));
  speaker->SetClip(nullptr);
  EXPECT_FALSE(speaker->IsPlaying());
  speaker->Play();
  EXPECT_FALSE(speaker->IsPlaying());

  speaker->SetClip(Tone(1));
  speaker->Play();
  heard.Run(0.1);
  speaker->Owner()->SetActive(false);
  EXPECT_FALSE(speaker->IsPlaying());
  EXPECT_EQ(speaker->Time(), 0);
  EXPECT_EQ(heard.Run(0.1).Loudness(0.02), 0);
  ConsoleLines console;
  // Playing on an inactive object does nothing but write one line to the console.
  speaker->Play();
  EXPECT_EQ(console.Take().size(), 1u);
  EXPECT_FALSE(speaker->IsPlaying());

  speaker->Owner()->SetActive(true);
  // Nobody called Play again: playOnEnable is on unless it is turned off, as it is below.
  EXPECT_TRUE(speaker->IsPlaying());
  speaker->Owner()->SetActive(false);
  speaker->playOnEnable = false;
  speaker->Owner()->SetActive(true);
  EXPECT_FALSE(speaker->IsPlaying());

  const auto gone = Tone(1);
  speaker->SetClip(gone);
  speaker->Play(0.05f);
  // The clip is destroyed while its source still waits for the delay, so the source has to notice
  // before it begins.
  DestroyNow(gone.get());
  heard.Run(0.1);
  EXPECT_FALSE(speaker->IsPlaying());
  EXPECT_EQ(speaker->Time(), 0);

  speaker->SetClip(Tone(1));
  speaker->Play();
  heard.Run(0.1);
  Destroy(speaker->Owner());
  Frame::Step(0.02f);
  EXPECT_EQ(heard.Run(0.1).Loudness(0.02), 0);
}

TEST_F(AudioSourceTest, AResetOfTheOutputInterruptsIt) {
  const auto source = Play(Tone(1));
  heard.Run(0.5);
  bool deviceWasChanged = false;
  AudioOutput::WasReset() += [&](bool changed) {
    deviceWasChanged = changed;
    // The reset has already stopped the source and forgotten its time when the event comes, so
    // whoever wants the sound back must play it and set its time anew.
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(source->Time(), 0);
    source->Play();
    source->SetTime(0.5f);
  };
  AudioOutput::Reset(true);
  EXPECT_TRUE(deviceWasChanged);
  heard.Run(0.2);
  EXPECT_NEAR(source->Time(), 0.7f, 1e-3f);
  EXPECT_NEAR(heard.Loudness(0.02), kToneLoudness, 0.01f);
}

TEST_F(AudioSourceTest, TellsWhenTheMixerIsFull) {
  ConsoleLines console;
  const auto clip = Tone(1);
  int playing = 0;
  for (int i = 0; i < 1100; ++i) playing += Play(clip)->IsPlaying();
  EXPECT_GE(playing, 1024);
  EXPECT_LT(playing, 1100);
  // Each source that finds no room writes one line, so lines and playing sources add up to 1100.
  EXPECT_EQ(std::ssize(console.Take()), 1100 - playing);
  // The clips last one second, so all of them have ended and there is room again.
  heard.Run(1.1, 0.1f);
  EXPECT_TRUE(Play(clip)->IsPlaying());
}

TEST_F(AudioSourceTest, HearsEveryChannelOfAClip) {
  for (const int channels : {2, 3, 6}) {
    SCOPED_TRACE(channels);
    std::vector<float> samples(static_cast<size_t>(channels * Heard::kFrequency));
    // A constant has its own value as its loudness, so 0.6 can be compared directly.
    for (size_t i = 0; i < samples.size(); i += static_cast<size_t>(channels)) samples[i] = 0.6f;  // the first alone
    const auto source = Play(std::make_shared<AudioClip>(channels, Heard::kFrequency, samples));
    heard.Run(0.2);
    // Stereo keeps its sides apart, but other numbers of channels are mixed evenly into both: 0.6
    // on one of three gives 0.2, and on one of six 0.1.
    const float shared = 0.6f / static_cast<float>(channels);
    EXPECT_NEAR(heard.Loudness(0.1), channels == 2 ? 0.6f : shared, 0.01f);
    EXPECT_NEAR(Heard::Loudness(heard.right, 0.1), channels == 2 ? 0 : shared, 0.01f);
    source->Stop();
  }
}

}  // namespace
}  // namespace Engine
