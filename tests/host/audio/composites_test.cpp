/*
 * Plays sounds that are composed of others, or that count beats, and compares their state with
 * what is heard. The multi-track and sequence fixtures start their sound on the channel of
 * SoundTest, whose list then holds the parts, so volumes and keys are read there. Tests move time
 * on with heard.Run, and the 0.02 s that those two Play helpers run count towards the times
 * expected later.
 */
#include <gmock/gmock.h>

#include "sounds.h"

namespace Pivra {
namespace {

using testing::ElementsAre;
using KeySounds = std::vector<Aud::KeySound>;

struct MultiTrackTest : SoundTest {
  Aud::IAudioMultiTrackPtr Play(float fadeDuration = 1) {
    options->fadeDuration = fadeDuration;
    auto tracks = channel->PlayMultiTrack(KeySounds{{"20 calm 300", nullptr}, {"20 wild 900", nullptr}}, options);
    heard.Run(0.02);
    return tracks;
  }
  float VolumeOf(size_t track) const { return channel->AudioList()[track]->Volume(); }
  const Aud::MultiTrackOptionsPtr options = std::make_shared<Aud::MultiTrackOptions>();
};

TEST_F(MultiTrackTest, FadesFromOneTrackToTheNext) {
  const auto music = Play();
  heard.Run(0.5);
  // The fade takes 1 s and Play has already run 0.02 s of it, so another 0.5 s gives 0.52.
  EXPECT_NEAR(music->Volume(), 0.52f, 0.03f);
  EXPECT_NEAR(heard.Run(1).Pitch(), 300, 5);
  EXPECT_EQ(VolumeOf(0), 1);
  EXPECT_EQ(VolumeOf(1), 0);

  music->SwitchTrack(1);
  heard.Run(0.5);
  EXPECT_NEAR(VolumeOf(0), 0.5f, 0.03f);
  EXPECT_NEAR(VolumeOf(1), 0.5f, 0.03f);
  heard.Run(0.6);
  EXPECT_NEAR(heard.Run(1).Pitch(), 900, 5);
  EXPECT_THROW(music->SwitchTrack(2), ArgumentOutOfRangeException);
  EXPECT_THROW(music->SwitchTrack(-1), ArgumentOutOfRangeException);

  music->SetVolume(0.3f);
  EXPECT_EQ(VolumeOf(1), 0.3f);
  // The music holds on to the caller's options object and writes the new volume back to it.
  EXPECT_EQ(options->targetVolume, 0.3f);
  EXPECT_THROW(music->IsPlaying(), NotImplementedException);
}

TEST_F(MultiTrackTest, PausesStopsAndPlaysAgain) {
  // With a scale of 0 scaled time stands still, so the fades below end only if they run on
  // unscaled time.
  Time::SetScale(0);  // as a pause menu does
  const auto music = Play();
  heard.Run(1.1);
  const auto ends = CountEnds(channel->AudioList()[0]);
  music->Pause();
  EXPECT_GT(heard.Run(0.5).Loudness(0.4), 0.1f);
  heard.Run(0.6);
  EXPECT_FALSE(channel->AudioList()[0]->IsPlaying());
  music->UnPause();
  heard.Run(1.1);
  EXPECT_EQ(VolumeOf(0), 1);

  music->Stop();
  // Pausing and unpausing during the fade must not undo the stop. The tracks stay in the list
  // afterwards, so that Play can start them again.
  music->Pause();
  music->UnPause();
  heard.Run(1.1);
  EXPECT_GT(*ends, 0);
  EXPECT_FALSE(channel->AudioList()[1]->IsPlaying());
  music->Play();
  heard.Run(1.1);
  EXPECT_GT(heard.Loudness(1), 0.3f);

  music->Dispose();
  heard.Run(0.04);
  EXPECT_EQ(Keys(), "");
  EXPECT_FALSE(SceneObject::Find("MultiTrackAudio"));
}

TEST_F(MultiTrackTest, WithoutAFadeTimeItActsAtOnce) {
  const auto music = Play(0);
  EXPECT_EQ(music->Volume(), 0);
  music->SetVolume(1);
  EXPECT_GT(heard.Run(0.1).Loudness(0.05), 0.3f);
  music->Pause();
  EXPECT_FALSE(channel->AudioList()[0]->IsPlaying());
  music->UnPause();
  EXPECT_TRUE(channel->AudioList()[0]->IsPlaying());
  music->Stop();
  EXPECT_FALSE(channel->AudioList()[0]->IsPlaying());
}

TEST_F(MultiTrackTest, BringsItsTracksTogether) {
  const auto music = Play();
  channel->AudioList()[1]->Source()->SetTime(5);
  music->SyncTracks();
  EXPECT_NEAR(channel->AudioList()[1]->Source()->Time(), channel->AudioList()[0]->Source()->Time(), 1e-3f);
}

struct SequenceTest : SoundTest {
  Aud::ISequencePlaybackInfoPtr Play(std::vector<Text> keys) {
    KeySounds sounds;
    for (const Text& key : keys) sounds.push_back({key, nullptr});
    auto sequence = channel->PlaySequence(sounds);
    heard.Run(0.02);
    return sequence;
  }
};

TEST_F(SequenceTest, PlaysOneSoundAfterAnother) {
  const auto sequence = Play({"1 a 300", "1 b 600", "1 c 900"});
  for (const int pitch : {300, 600, 900}) {
    // With the 0.02 s from Play, the measured windows are 0.02 to 0.92, 1.00 to 1.90 and 1.98 to
    // 2.88 s. Each lies within one sound, but for the first 0.02 s of the last, which the
    // tolerance of 20 Hz has to cover.
    EXPECT_NEAR(heard.Run(0.9).Pitch(), pitch, 20);
    EXPECT_TRUE(sequence->IsPlaying());
    heard.Run(0.08);
  }
  heard.Run(0.1);
  EXPECT_TRUE(sequence->Disposed());
  EXPECT_FALSE(SceneObject::Find("SequenceAudio"));
  EXPECT_THROW(sequence->SetVolume(1), NotSupportedException);
}

TEST_F(SequenceTest, PassesOverWhatIsTooShortAndEndsWithWhatIsRefused) {
  // These clicks would last 200 s, and even at one per frame they could not be passed over in the
  // 0.02 s that Play runs.
  std::vector<Text> many(20000, "0.01 click");
  many.push_back("1 song");
  const auto sequence = Play(many);
  EXPECT_EQ(sequence->CurrentPlaybackInfo()->Key(), "1 song");

  const auto broken = Play({"nothing", "1 song"});  // it has nothing to play, and is over at once
  EXPECT_EQ(broken->CurrentPlaybackInfo()->Key(), "1 song");
}

TEST_F(SequenceTest, StopsInThreeWays) {
  struct {
    Aud::SequenceStopStrategy strategy;
    const char* next;
  } cases[] = {{Aud::SequenceStopStrategy::Normal, ""},
               {Aud::SequenceStopStrategy::StopImmeditate, ""},
               {Aud::SequenceStopStrategy::PlayLastSound, "9 c"}};
  for (const auto& [strategy, next] : cases) {
    const auto sequence = Play({"9 a", "9 b", "9 c"});
    sequence->Stop();
    heard.Run(0.04);
    EXPECT_EQ(Keys(), "9 b");  // a stop alone goes on with the next
    sequence->RestartSequence();
    EXPECT_EQ(Keys(), "9 a");
    sequence->StopSequence(strategy);
    heard.Run(0.04);
    EXPECT_EQ(Keys(), next);
    // Only PlayLastSound leaves the sequence alive, as it still has "9 c" to play.
    EXPECT_EQ(sequence->Disposed(), std::string_view(next).empty());
    // Keys lists the whole channel, so what is left must go before the next case.
    sequence->Dispose();
  }
}

TEST_F(SequenceTest, WhatGoesWithItsSceneIsDisposed) {
  const KeySounds sounds{{"9 song", nullptr}};
  const std::vector<std::pair<const char*, std::shared_ptr<Aud::IAudioLoadInfo>>> all{
      {"SequenceAudio", channel->PlaySequence(sounds)},
      {"TempoAudio", channel->PlayWithTempo("9 song", nullptr, 60)},
      {"MultiTrackAudio", channel->PlayMultiTrack(sounds, nullptr)}};
  heard.Run(0.04);
  for (const auto& [name, sound] : all) {
    EXPECT_FALSE(sound->Disposed()) << name;
    // No frame runs before the check, so destroying the object has to dispose the sound directly.
    // The Dispose that follows shows that a second call is allowed.
    DestroyNow(SceneObject::Find(name));
    EXPECT_TRUE(sound->Disposed()) << name;
    sound->Dispose();
  }
}

struct TempoTest : SoundTest {
  Aud::ITempoAudioPlaybackInfoPtr Play(float bpm, Aud::TempoType type = Aud::TempoType::EveryBeat) {
    auto tempo = channel->PlayWithTempo("20 song", nullptr, bpm, 4, type);
    tempo->OnTempo() += [this](int32_t number) { beats.push_back(number); };
    return tempo;
  }
  std::vector<int32_t> beats;
};

TEST_F(TempoTest, CountsBeatsByTheSoundsPlace) {
  for (const float frame : {0.01f, 0.05f}) {
    const auto tempo = Play(120);
    // At 120 beats per minute beat 1 lies at 0.5 s of the sound. It has to arrive between 0.55 and
    // 0.65 s of running, and the pause of 3 s, six beats long, must add none.
    heard.Run(0.55, frame);
    EXPECT_THAT(beats, ElementsAre());
    heard.Run(0.1, frame);
    EXPECT_THAT(beats, ElementsAre(1));
    tempo->Pause(true);
    heard.Run(3, frame);
    tempo->UnPause();
    heard.Run(1, frame);
    EXPECT_THAT(beats, ElementsAre(1, 2, 3));
    tempo->Dispose();
    beats.clear();
  }
  Play(120, Aud::TempoType::EveryBar);
  heard.Run(4.2);
  EXPECT_THAT(beats, ElementsAre(1, 2));
}

TEST_F(TempoTest, GoesToABeatAndReportsIt) {
  const auto tempo = Play(120);
  tempo->Goto(3, Aud::TempoType::EveryBar);
  // Bar 3 is beat 12, at 12 * 0.5 = 6 s. The sound is put 0.01 s before it, so that the beat is
  // still passed and reported. For beat 0 the place is held at 0 instead of going below it.
  EXPECT_NEAR(tempo->Source()->Time(), 5.99f, 1e-3f);
  heard.Run(0.2);
  EXPECT_THAT(beats, ElementsAre(12));
  tempo->Goto(0, Aud::TempoType::EveryBeat);
  EXPECT_EQ(tempo->Source()->Time(), 0);

  beats.clear();
  heard.Run(1.2);
  // Beat 2, at 1 s, was the last one reported, and syncing reports it once more.
  tempo->SyncTempo();
  heard.Run(0.04);
  EXPECT_THAT(beats, ElementsAre(0, 1, 2, 2));
}

TEST_F(TempoTest, WithoutATempoThereAreNoBeats) {
  // 60 / bpm would be infinite, -1, NaN or 0 s here, none of which is a length to count beats by.
  for (const float bpm : {0.0f, -60.0f, NAN, INFINITY}) {
    const auto tempo = Play(bpm);
    tempo->Goto(1, Aud::TempoType::EveryBeat);
    tempo->SyncTempo();
    heard.Run(1);
    EXPECT_THAT(beats, ElementsAre()) << bpm;
    EXPECT_TRUE(tempo->IsPlaying());
  }
  const auto silent = channel->PlayWithTempo("nothing", nullptr, 60);
  heard.Run(0.04);
  EXPECT_TRUE(silent->Disposed());
  EXPECT_EQ(silent->Length(), 0);
}

}  // namespace
}  // namespace Pivra
