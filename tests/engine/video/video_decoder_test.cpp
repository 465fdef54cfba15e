/*
 * Drives a VideoDecoder directly, without a player, and checks that pictures and sounds come in
 * order with the right number and round. The first test seeks and drops at random while decoding
 * goes on; the second follows the sound to the end of three rounds.
 */
#include "engine/video/video_decoder.h"

#include <random>

#include <gmock/gmock.h>

#include "support/film.h"

namespace Engine {
namespace {

/// The main thread takes, drops and seeks while a worker decodes.
TEST(VideoDecoder, GivesTheWantedPicturesWhateverIsAskedMeanwhile) {
  // The fixed seed gives the same sequence of requests in each run.
  std::mt19937 random(7);
  const std::string film = Film("--pictures 60 --size 64x32 --pitches 480,600 --more '-g 20'");
  for (int i = 0; i < 10; ++i) {
    VideoDecoder decoder(film);
    if (i % 3 == 0) continue;  // closed while it is being opened
    ASSERT_TRUE(decoder.Info(true));
    ASSERT_EQ(decoder.Info(false)->tracks.size(), 2u);
    for (int j = 0; j < 10; ++j) {
      const auto from = static_cast<int64_t>(random() % 60);
      decoder.Seek(from);
      // The limit is drawn anew at each check, so runs differ in length and can pass the end of
      // the film: from 50, the sixteenth picture is 65, number 5 of round 1.
      for (int64_t taken = from; taken < from + static_cast<int64_t>(random() % 80); ++taken) {
        ASSERT_TRUE(decoder.Next(true));
        const VideoPicture picture = decoder.Take();
        ASSERT_EQ(picture.number, taken % 60);
        ASSERT_EQ(picture.round, taken / 60);
        for (size_t track = 0; track < 2; ++track) {
          const VideoSound* const sound = decoder.NextSound(track, random() % 2 == 0);
          // There may be no sound yet, and only one that was given may be dropped.
          if (sound) decoder.DropSound(track);
        }
      }
    }
  }
}

TEST(VideoDecoder, MarksTheEndOfEachRound) {
  VideoDecoder decoder(Film("--pictures 10 --size 64x32"));
  decoder.Info(true);
  for (int32_t round = 0; round < 3; ++round) {
    size_t samples = 0;
    for (;; decoder.DropSound(0)) {
      const VideoSound* sound = nullptr;
      while (!(sound = decoder.NextSound(0, true))) {
        ASSERT_TRUE(decoder.Next(true));  // it isn't known before the pictures are through
        decoder.Take();
      }
      EXPECT_EQ(sound->round, round);
      // An empty sound marks the end of a round, at 10 pictures * 0.04 = 0.4 seconds.
      if (sound->samples.empty()) {
        EXPECT_NEAR(sound->time, 0.4, 1e-9);
        break;
      }
      samples += sound->samples.size();
    }
    // The break skipped the loop's own DropSound, so the mark is dropped here, or the next round
    // would begin with it.
    decoder.DropSound(0);
    // 48000 samples in a second for 0.4 seconds.
    EXPECT_EQ(samples, 19200u);
  }
}

}  // namespace
}  // namespace Engine
