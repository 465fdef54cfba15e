/*
 * Plays test tones through a channel and checks what is heard, which sounds the channel holds, and
 * when they end, fail or are released. The leading number of a key is the length of its clip in
 * seconds, so "1 rain" ends after one second of playing. Time passes for the sounds when heard
 * runs, and many effects, such as the end of a stopped sound, show only after such a run. Keys
 * lists the sounds a channel holds, with a star at its current one, and CountEnds counts the end
 * events of a sound. A failed or refused sound carries its reason in Exception.
 */
#include <gmock/gmock.h>

#include "host/services/aud/preload_audio_info.h"
#include "sounds.h"
#include "support/as_game.h"

namespace Pivra {
namespace {

using testing::ElementsAre;

// The root mean square of a sine with a peak of 0.5, about 0.354.
constexpr float kToneLoudness = 0.5f / std::numbers::sqrt2_v<float>;

struct AudioChannelTest : SoundTest {};

TEST_F(AudioChannelTest, ASoundIsHeardUntilItsClipEnds) {
  std::vector<std::string> started;
  Aud::GlobalEvents::AudioPlays() += [&](const Sound& sound) { started.push_back(sound->Key().String()); };
  const Sound sound = channel->Play("1 rain");
  const auto ends = CountEnds(sound);
  EXPECT_THAT(started, ElementsAre("1 rain"));
  EXPECT_TRUE(sound->IsLoaded());
  EXPECT_TRUE(sound->IsPlaying());
  EXPECT_EQ(sound->Length(), 1);
  EXPECT_EQ(sound->Channel(), channel);
  EXPECT_EQ(sound->Source()->Clip()->Name(), "1 rain");

  EXPECT_NEAR(heard.Run(0.5).Loudness(), kToneLoudness, 0.01f);
  sound->Pause(true);
  // Three seconds are far more than the half second that is left, yet the paused sound stays.
  EXPECT_EQ(heard.Run(3).Loudness(0.1), 0);
  EXPECT_EQ(*ends, 0);  // its place counts, not the time
  sound->UnPause();
  // 0.5 + 0.4 = 0.9 of 1 second has been played, so the end comes with the next 0.1.
  heard.Run(0.4);
  EXPECT_EQ(*ends, 0);
  heard.Run(0.1);
  EXPECT_EQ(*ends, 1);
  EXPECT_TRUE(sound->Disposed());
  EXPECT_FALSE(sound->IsLoaded());
  EXPECT_FALSE(sound->Channel());
  EXPECT_EQ(Keys(), "");
  // The sound has given up its source, so neither call may start anything or fail.
  sound->Play();
  sound->Dispose();
  EXPECT_EQ(heard.Run(0.2).Loudness(0.05), 0);
}

TEST_F(AudioChannelTest, ThePolicyDecidesWhatANewSoundMeetsWith) {
  // The first sound plays with priority 5 as the channel's current one.
  struct {
    Policy policy;
    const char* key;
    int32_t priority;
    const char* expected;
  } cases[] = {
      {Policy::IgnoreFromAny, "2 new", 0, "1 old*"},
      {Policy::IgnoreFromSameKey, "1 old", 0, "1 old*"},
      {Policy::IgnoreFromSameKey, "2 new", 0, "2 new*"},
      {Policy::Interrupt, "1 old", 0, "1 old*"},
      {Policy::Priority, "2 new", 5, "1 old*"},
      {Policy::Priority, "2 new", 4, "2 new*"},
      {Policy::Multiple, "1 old", 0, "1 old*, 1 old"},
      {Policy::MultipleIgnoreSameKey, "1 old", 0, "1 old*"},
      {Policy::MultipleIgnoreSameKey, "2 new", 0, "1 old*, 2 new"},
      {Policy::MultipleInterruptFromSameKey, "2 new", 0, "2 new*"},
  };
  for (const auto& [policy, key, priority, expected] : cases) {
    SCOPED_TRACE(fmt::format("{} {}", static_cast<int>(policy), key));
    auto first = Options(Policy::Interrupt);
    first->Priority = 5;
    const Sound old = channel->Play("1 old", first);
    const auto ends = CountEnds(old);
    const auto options = Options(policy);
    options->Priority = priority;
    const Sound sound = channel->Play(key, options);
    EXPECT_EQ(Keys(), expected);
    // Under Interrupt the list reads "1 old*" as well, but there it is the new sound that has
    // taken the place of the old one.
    const bool wasRefused = std::string_view(expected) == "1 old*" && policy != Policy::Interrupt;
    EXPECT_EQ(sound->IsLoaded(), !wasRefused);
    EXPECT_EQ(sound->Disposed(), wasRefused);
    if (wasRefused) EXPECT_EQ(sound->Exception()->Message(), "根据传参的播放策略，无法播放当前音频。");
    // A sound that is replaced raises no end event.
    EXPECT_EQ(*ends, 0);
    channel->Purge();
    EXPECT_EQ(Keys(), "");
  }
}

TEST_F(AudioChannelTest, MultipleSoundsWithOneKeyHaveALimit) {
  const auto options = Options(Policy::Multiple);
  options->MaxNumAllowed = 2;
  // The limit of 2 counts sounds with the same key, so this one takes no place from "3 drop".
  channel->Play("3 other", options);
  const Sound oldest = channel->Play("3 drop", options);
  const Sound second = channel->Play("3 drop", options);
  options->MaxNumPlayStrategy = Aud::MaxNumPlayStrategy::PreventNewest;
  EXPECT_TRUE(channel->Play("3 drop", options)->Exception());
  // GetInfo gives the oldest sound with the key, which is second once oldest has been stopped.
  EXPECT_EQ(channel->GetInfo("3 drop"), oldest);
  options->MaxNumPlayStrategy = Aud::MaxNumPlayStrategy::StopOldest;
  EXPECT_TRUE(channel->Play("3 drop", options)->IsLoaded());
  EXPECT_TRUE(oldest->Disposed());
  EXPECT_EQ(channel->GetInfo("3 drop"), second);
  EXPECT_EQ(Keys(), "3 other, 3 drop, 3 drop");
}

TEST_F(AudioChannelTest, SameKeysAreStoppedWithTheirEvents) {
  const auto ends = CountEnds(channel->Play("3 drop"));
  const auto othersEnds = CountEnds(channel->Play("3 other", Options(Policy::Interrupt)));
  channel->Play("3 drop", Options(Policy::MultipleInterruptFromSameKey));
  heard.Run(0.04);
  // The sound with the same key ends with its event, while the current one with another key is
  // replaced without.
  EXPECT_EQ(*ends, 1);
  EXPECT_EQ(*othersEnds, 0);
  EXPECT_EQ(Keys(), "3 drop*");
}

TEST_F(AudioChannelTest, OptionsLearnTheChannelsPolicy) {
  channel->SetDefaultPlayPolicy(Policy::IgnoreFromSameKey);
  const auto options = Options();
  channel->Play("1 rain", options);
  // The options came without a policy, and Play wrote the channel's into them.
  EXPECT_EQ(options->PlayPolicy, Policy::IgnoreFromSameKey);
  // Default is no policy a channel can take, so the earlier one stays and refuses the same key.
  channel->SetDefaultPlayPolicy(Policy::Default);
  EXPECT_TRUE(channel->Play("1 rain")->Exception());
}

TEST_F(AudioChannelTest, MissingClipsGiveFailedSounds) {
  const Sound missing = channel->Play("nothing");
  EXPECT_EQ(missing->Exception()->Message(), "[nothing]");
  EXPECT_TRUE(missing->Disposed());
  // A null clip gives no sound at all, not a failed one.
  EXPECT_FALSE(channel->Play("key", std::shared_ptr<AudioClip>()));
  EXPECT_EQ(Keys(), "");
}

TEST_F(AudioChannelTest, VolumeAndMuteReachAllSounds) {
  channel->Play("9 rain");
  channel->SetVolume(0.5f);
  EXPECT_NEAR(heard.Run(0.2).Loudness(0.1), kToneLoudness / 2, 0.01f);
  channel->Purge();
  heard.Run(0.1);
  channel->Play("9 wind");
  // The volume belongs to the channel, so it holds for sounds started later.
  EXPECT_NEAR(heard.Run(0.2).Loudness(0.1), kToneLoudness / 2, 0.01f);
  channel->SetMute(true);
  EXPECT_EQ(heard.Run(0.2).Loudness(0.1), 0);
  // Values above 1 are cut to 1.
  channel->SetVolume(1.5f);
  EXPECT_EQ(channel->Volume(), 1);
}

TEST_F(AudioChannelTest, PausesAndStopsAllSounds) {
  const auto ends = CountEnds(channel->Play("9 rain", Options(Policy::Interrupt)));
  CountEnds(channel->Play("9 wind"));
  heard.Run(0.1);
  channel->Pause();
  EXPECT_TRUE(channel->IsPaused());
  EXPECT_EQ(heard.Run(0.2).Loudness(0.05), 0);
  channel->UnPause();
  EXPECT_FALSE(channel->IsPaused());
  EXPECT_GT(heard.Run(0.2).Loudness(0.05), 0.3f);
  channel->StopAll();
  // The sounds stay in the list until the next update and then end with their events. The missing
  // star shows that the channel has no current sound from the moment of StopAll.
  EXPECT_EQ(Keys(), "9 rain, 9 wind");
  heard.Run(0.04);
  EXPECT_EQ(Keys(), "");
  EXPECT_EQ(*ends, 1);
}

TEST_F(AudioChannelTest, TooShortASoundIsOverAtOnce) {
  const Sound sound = channel->Play("0.03 click", Policy::Interrupt);
  // Play returns a sound that has already ended, without an error, and it never becomes the
  // current one.
  EXPECT_TRUE(sound->Disposed());
  EXPECT_FALSE(sound->Exception());
  EXPECT_EQ(Keys(), "");
  EXPECT_FALSE(channel->CurrentAudio());
}

TEST_F(AudioChannelTest, TellsTheLoaderWhenASoundMayBeReleased) {
  channel->Play("0.1 one", Aud::ReleasePolicy::Auto);
  channel->Play("0.03 two", Aud::ReleasePolicy::Smart);
  channel->Play("0.1 three", Aud::ReleasePolicy::None);
  channel->Play("nothing", Aud::ReleasePolicy::Auto);
  heard.Run(0.2);
  // The order is that of the ends: the 0.03 clip is over at once, the 0.1 clip later. Neither the
  // sound with None nor the one that failed is told.
  EXPECT_THAT(tones->released, ElementsAre("0.03 two 2", "0.1 one 1"));
}

TEST_F(AudioChannelTest, PlaysWhenAClipHasBeenLoaded) {
  const auto sound = channel->PlayAsync("1 rain", true);
  const auto missing = channel->PlayAsync("nothing");
  EXPECT_FALSE(sound.IsCompleted());
  heard.Run(0.1);
  ASSERT_TRUE(sound.IsCompleted());
  EXPECT_TRUE(sound.Result()->Loop());
  EXPECT_GT(heard.Loudness(0.05), 0.3f);
  // A missing clip doesn't make the task fail; its result is a failed sound.
  EXPECT_EQ(missing.Result()->Exception()->Message(), "[nothing]");
}

TEST_F(AudioChannelTest, SoundsFollowTheirTargetAndItsLife) {
  const auto target = SceneObject::Create("bird");
  const auto options = Options();
  // The sound fades in a straight line between the distances 1 and 10, so it is silent at 100 and
  // can be heard at 1.
  options->SpacialSettings = {target->GetTransform(), 1, 0, 0, AudioRolloffMode::Linear, 1, 10};
  const Sound sound = channel->Play("9 song", options);
  target->GetTransform()->SetPosition({100, 0, 0});
  heard.Run(0.1);
  EXPECT_EQ(heard.Loudness(0.05), 0);
  target->GetTransform()->SetPosition({0, 0, 1});
  EXPECT_GT(heard.Run(0.1).Loudness(0.05), 0.1f);
  Destroy(target);
  EXPECT_EQ(heard.Run(0.1).Loudness(0.05), 0);
  EXPECT_TRUE(sound->Disposed());
  EXPECT_EQ(Keys(), "");
}

TEST_F(AudioChannelTest, OnlyCrossSceneSoundsOutliveTheScene) {
  const auto level = Scene::Create("level");
  Scene::SetActive(level);
  const auto options = Options();
  options->CrossScene = true;
  const Sound music = channel->Play("9 music", options), noise = channel->Play("9 noise");
  // The noise was started while this scene was active and goes with it.
  Scene::Unload(level);
  heard.Run(0.1);
  EXPECT_TRUE(music->IsPlaying());
  EXPECT_TRUE(noise->Disposed());
}

// A preloaded clip with a source of its own.
TEST_F(AudioChannelTest, APreloadedSourcePlaysOneSoundAtATimeAndIsNeverPooled) {
  const auto preloaded = Aud::PreloadAudio("1 rain", true);
  const Ref<AudioSource> source = preloaded->Source();
  const Sound first = channel->Play(preloaded);
  const auto ends = CountEnds(first);
  heard.Run(0.5);
  // The source can play one sound at a time, so it starts again from 0 and the first sound is
  // disposed without an end event.
  const Sound second = channel->Play(preloaded);
  EXPECT_TRUE(first->Disposed());
  EXPECT_EQ(*ends, 0);
  EXPECT_EQ(second->Source(), source);
  EXPECT_EQ(source->Time(), 0);
  heard.Run(1.1);
  EXPECT_TRUE(second->Disposed());

  // Ordinary sounds take their sources from a pool. Had the preloaded source been put there after
  // its sounds ended, one of these would get it.
  for (int i = 0; i < 3; ++i) EXPECT_NE(channel->Play("2 wind")->Source(), source);
  const Sound third = channel->Play(preloaded);
  // The preloaded clip owns its source: with it go the source and the sound still playing on it.
  preloaded->Dispose();
  heard.Run(0.1);
  EXPECT_FALSE(source);
  EXPECT_TRUE(third->Disposed());
  EXPECT_EQ(Keys(), "2 wind, 2 wind, 2 wind");
}

TEST_F(AudioChannelTest, AListenerMayStartTheNextSoundOnTheSameSource) {
  const auto preloaded = Aud::PreloadAudio("0.5 rain", true);
  Sound next;
  // The listener runs while the first sound is ending. Whatever the channel still does to finish
  // that sound must not stop the source, which now plays the next one.
  channel->Play(preloaded)->PlaybackComplete() += [&](const Sound&) { next = channel->Play(preloaded); };
  heard.Run(0.7);
  EXPECT_TRUE(next->IsPlaying());
  EXPECT_GT(heard.Loudness(0.6), 0.3f);
  heard.Run(0.5);
  EXPECT_TRUE(next->Disposed());
}

TEST_F(AudioChannelTest, AnErrorInAListenerEndsNoSoundLate) {
  const Sound sound = channel->Play("0.1 rain");
  // This listener comes before the counting one, which must still be called, and just once, so the
  // error may not stop the end from being dealt with.
  sound->PlaybackComplete() += [](const Sound&) { throw InvalidOperationException("no subtitle"); };
  const auto ends = CountEnds(sound);
  heard.Run(0.3);
  EXPECT_EQ(*ends, 1);
  EXPECT_THAT(console.Take(), testing::Contains("Exception: no subtitle").Times(1));
}

TEST_F(AudioChannelTest, SoundsGoOnAfterAResetOfTheOutput) {
  const Sound playing = channel->Play("9 rain"), paused = channel->Play("9 wind");
  heard.Run(1);
  paused->Pause(true);
  AudioOutput::Reset();
  EXPECT_FALSE(playing->IsPlaying());
  heard.Run(0.1);
  // The sound goes on near the place it had reached, 1 second plus most of the 0.1 since, instead
  // of starting over.
  EXPECT_NEAR(playing->Source()->Time(), 1.08f, 0.03f);
  EXPECT_TRUE(paused->IsPlaying());
  EXPECT_GT(heard.Loudness(0.05), 0.3f);
}

TEST_F(AudioChannelTest, TheMasterFindsChannelsByName) {
  // With false, GetChannel only looks for a channel and gives null if there is none.
  EXPECT_EQ(Aud::GetChannel("test", false), channel);
  EXPECT_EQ(Aud::GetChannel("other", false), nullptr);
  // A channel can't be created with the policy Default, and the failed attempt leaves no channel
  // behind.
  EXPECT_THROW(Aud::GetChannel("other", true, nullptr, Policy::Default), ArgumentException);
  EXPECT_THROW(Aud::GetChannel(nullptr), ArgumentNullException);
  EXPECT_FALSE(Aud::HasChannel("other"));
  EXPECT_EQ(Aud::Channels().Length(), 1u);

  const Sound sound = channel->Play("1 rain");
  Aud::RemoveChannel("test");
  EXPECT_TRUE(sound->Disposed());
  EXPECT_FALSE(Aud::HasChannel("test"));
  // Removing a channel ends its sounds and frees its name, but whoever still holds it can go on
  // playing.
  EXPECT_TRUE(channel->Play("1 rain")->IsPlaying());
  Aud::GetChannel("test");
  Aud::RemoveChannel(channel);
  EXPECT_FALSE(Aud::HasChannel("test")) << "another channel with its name goes, too";
}

TEST_F(AudioChannelTest, TheSoundsOfEachGameFadeOutAtItsEnd) {
  const AsGame game;
  const Sound garden = Aud::GetChannel("music", true, tones)->Play("9 garden", Options(Policy::Multiple));
  const AsGame story;
  // The second game plays on the channel that the first one made.
  const Sound song = Aud::GetChannel("music")->Play("9 song", Options(Policy::Multiple));
  heard.Run(0.3);
  story.guest->End();
  // The end of a game lets its sounds fade, so the song is still there at first and gone a second
  // later.
  EXPECT_TRUE(song->IsPlaying());
  heard.Run(1);
  EXPECT_TRUE(song->Disposed());
  EXPECT_TRUE(garden->IsPlaying()) << "the game goes on";
  // The channel belongs to the first game and stays until that one ends.
  EXPECT_TRUE(Aud::HasChannel("music"));
  game.guest->End();
  heard.Run(1);
  EXPECT_TRUE(garden->Disposed());
  EXPECT_FALSE(Aud::HasChannel("music"));
}

TEST_F(AudioChannelTest, WhatAGameHasComposedGoesWithIt) {
  for (const bool isSequence : {true, false}) {
    const auto options = Options();
    // Looping and crossing scenes rule out other ends, so the silence below can only come from the
    // end of the game.
    options->Loop = options->CrossScene = true;
    const std::vector<Aud::KeySound> sounds{{"9 moods", options}};
    std::optional<AsGame> game(std::in_place);
    const Aud::IAudioChannelPtr music = Aud::GetChannel("music", true, tones);
    if (isSequence) music->PlaySequence(sounds);
    else music->PlayMultiTrack(sounds, nullptr);
    // Sounds that follow are started while no game is calling. They must still count as those of
    // the game that composed them, or they would play on after it.
    AsGame::calling = nullptr;
    heard.Run(1);
    ASSERT_TRUE(music->GetInfo("9 moods")) << isSequence;
    game.reset();
    heard.Run(1);
    EXPECT_EQ(heard.Run(0.2).Loudness(), 0) << isSequence;
    EXPECT_FALSE(Aud::HasChannel("music")) << isSequence;
  }
}

TEST_F(AudioChannelTest, PreloadingTellsWhatIsWrong) {
  EXPECT_EQ(Aud::PreloadAudio("")->Exception()->Message(), "key不能为空");
  EXPECT_EQ(Aud::PreloadAudio("nothing")->Exception()->Message(), "[nothing]");
  EXPECT_FALSE(Aud::PreloadAudio("nothing")->IsLoaded());
  EXPECT_FALSE(Aud::PreloadAudio("1 rain")->Source());
  EXPECT_EQ(Aud::PreloadAudio("1 rain", true)->Source()->Owner()->Name(), "1 rain");
  // This comes last because the calls after it have no loader.
  Aud::SetInstance(Aud::IAudioLoaderPtr());
  EXPECT_EQ(Aud::PreloadAudio("1 rain")->Exception()->Message(), "无法获取IAudioLoader");
}

}  // namespace
}  // namespace Pivra
