/*
 * Encodes samples with libsndfile and checks what AudioClip::Decode makes of the bytes. A short
 * clip is unpacked into 16-bit samples, while a long one keeps its file and leaves Samples()
 * empty, so it is checked by playing it through an AudioSource. The remaining tests feed it files
 * that are unsuitable or damaged, for which it returns null, and go through the asset format,
 * which throws instead.
 */
#include "engine/audio/audio_clip.h"

#include <cmath>
#include <fstream>
#include <random>

#include <gtest/gtest.h>
#include <sndfile.h>

#include "engine/audio/audio_source.h"
#include "engine/content/asset_format.h"
#include "engine/files/temporary_folder.h"
#include "engine/scene/scene_object.h"
#include "support/heard.h"

namespace Engine {
namespace {

constexpr int kFrequency = 16000;

// The samples are interleaved, left then right, so their number has to be even. The result is read
// back from a file on disk, and only after sf_close, which writes out what is still buffered and
// completes the header.
std::vector<uint8_t> SoundFile(int format, const std::vector<float>& samples, int frequency = kFrequency) {
  TemporaryFolder folder;
  const Text path = folder / "sound";
  SF_INFO info{.samplerate = frequency, .channels = 2, .format = format};
  SNDFILE* file = sf_open(path.CString(), SFM_WRITE, &info);
  int variable = SF_BITRATE_MODE_VARIABLE;  // for MP3 files
  sf_command(file, SFC_SET_BITRATE_MODE, &variable, sizeof variable);
  sf_write_float(file, samples.data(), std::ssize(samples));
  sf_close(file);
  std::ifstream written(path.String(), std::ios::binary);
  return {std::istreambuf_iterator<char>(written), {}};
}

/// Half a second of it, on the left only.
std::vector<float> ToneSamples() {
  // 16000 values are 8000 stereo frames, which last half a second at 16000 Hz.
  std::vector<float> samples(kFrequency);
  for (size_t i = 0; i < samples.size(); i += 2) samples[i] = 0.5f * std::sin(static_cast<float>(i) * 0.1f);
  return samples;
}

const int kFormats[] = {
    SF_FORMAT_WAV | SF_FORMAT_PCM_16,  SF_FORMAT_FLAC | SF_FORMAT_PCM_16, SF_FORMAT_WAVEX | SF_FORMAT_PCM_24,
    SF_FORMAT_AIFF | SF_FORMAT_PCM_16, SF_FORMAT_OGG | SF_FORMAT_VORBIS,  SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III};

TEST(AudioClip, FindsTheFormatInTheBytes) {
  const std::vector<float> tone = ToneSamples();
  for (int format : kFormats) {
    SCOPED_TRACE(format);
    auto clip = AudioClip::Decode(SoundFile(format, tone));
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->Channels(), 2);
    EXPECT_EQ(clip->Frequency(), kFrequency);
    ASSERT_FLOAT_EQ(clip->Length(), 0.5f);
    // These are 50 frames from the middle. As the right channel is silent, swapped channels would
    // fail too. The tolerance is for the formats that lose something.
    for (size_t i = 8000; i < 8100; ++i) ASSERT_NEAR(clip->Samples()[i] / 32768.f, tone[i], 0.05f);
  }
}

TEST(AudioClip, ALongFileIsHeardAsItIsFromAnywhere) {
  constexpr size_t kLength = 6 * Heard::kFrequency;
  std::vector<float> song(2 * kLength);  // its pitch rises all the time, so each moment is another one
  for (size_t i = 0; i < kLength; ++i) {
    const double time = static_cast<double>(i) / Heard::kFrequency;
    // The phase (200 + 20t)t makes the pitch rise from 200 Hz to 440 Hz over the six seconds.
    song[2 * i] = 0.4f * static_cast<float>(std::sin(2 * std::numbers::pi * (200 + 20 * time) * time));
  }
  Heard heard;
  const auto source = SceneObject::Create("speaker")->AddComponent<AudioSource>();
  for (int format : kFormats) {
    SCOPED_TRACE(format);
    const auto clip = AudioClip::Decode(SoundFile(format, song, Heard::kFrequency));
    ASSERT_TRUE(clip);
    EXPECT_FLOAT_EQ(clip->Length(), 6);
    EXPECT_TRUE(clip->Samples().empty());
    source->SetClip(clip);
    source->SetLoop(true);
    source->Play();
    for (const float from : {0.0f, 4.0f, 5.9f}) {
      source->SetTime(from);
      heard.Run(7);  // beyond the end
      size_t wrong = 0;
      for (size_t i = Heard::kFrequency / 50; i < heard.left.size(); ++i) {  // what was heard before fades out first
        // The clip loops, so the expected position wraps around: starting at 5.9 s, frame 0 is due
        // again after 0.1 s.
        const size_t frame = (static_cast<size_t>(std::lround(from * Heard::kFrequency)) + i) % kLength;
        wrong += std::abs(heard.left[i] - song[2 * frame]) > 0.05f;
      }
      EXPECT_LT(wrong, Heard::kFrequency / 100) << from;  // the formats that lose something lose it at the seam
    }
  }
}

TEST(AudioClip, ASpokenSentenceTakesNoMoreMemoryThanItsFile) {
  const std::vector<float> sentence(2 * 5 * kFrequency);
  const auto file = SoundFile(SF_FORMAT_OGG | SF_FORMAT_VORBIS, sentence);
  // Taken once the file's bytes exist, so the difference is what the clips hold. Five seconds stay
  // packed and cost exactly the file's size; the half second of the bell is unpacked and costs two
  // bytes for each of its 16000 samples.
  const size_t before = HeldMemory::Total();
  const auto clip = AudioClip::Decode(file);
  EXPECT_EQ(HeldMemory::Total() - before, file.size());
  const auto bell = AudioClip::Decode(SoundFile(SF_FORMAT_OGG | SF_FORMAT_VORBIS, ToneSamples()));
  EXPECT_EQ(HeldMemory::Total() - before, file.size() + ToneSamples().size() * sizeof(int16_t));
}

TEST(AudioClip, AnMp3FileNeedNotTellItsLength) {
  std::vector<float> samples(2 * 10 * kFrequency);
  std::mt19937 random(1);
  // Only the first second is noise and the other nine are silent. With a variable bit rate the
  // early frames are therefore much larger than the late ones, and a length estimated from the
  // beginning would be far off.
  for (size_t i = 0; i < samples.size() / 10; ++i) samples[i] = std::uniform_real_distribution(-0.5f, 0.5f)(random);
  std::vector<uint8_t> file = SoundFile(SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III, samples);
  // Finds the second frame by the two bytes that also begin the first. The search starts at byte 4
  // so as not to find the first frame itself, which is why the 4 is added again when erasing.
  const auto second = std::ranges::search(std::span(file).subspan(4), std::span(file).first(2)).begin();
  file.erase(
      file.begin(), file.begin() + 4 + (second - std::span(file).subspan(4).begin()));  // the first frame tells it
  EXPECT_NEAR(AudioClip::Decode(file)->Length(), 10, 0.2);
}

TEST(AudioClip, TakesNothingThatCouldNotBePlayed) {
  constexpr int kFloats = SF_FORMAT_WAV | SF_FORMAT_FLOAT;
  EXPECT_FALSE(AudioClip::Decode({}));
  EXPECT_FALSE(AudioClip::Decode(std::vector<uint8_t>(1000, '<')));
  EXPECT_FALSE(AudioClip::Decode(SoundFile(SF_FORMAT_AU | SF_FORMAT_FLOAT, {0, 0})));
  EXPECT_FALSE(AudioClip::Decode(SoundFile(kFloats, {})));
  EXPECT_FALSE(AudioClip::Decode(SoundFile(kFloats, {0, 0}, 2'000'000'000)));
  // NaN becomes silence, and 0.25 becomes 0.25 * 32768 = 8192.
  EXPECT_EQ(AudioClip::Decode(SoundFile(kFloats, {NAN, 0.25f}))->Samples(), std::vector<int16_t>({0, 1 << 13}));
}

TEST(AudioClip, SurvivesDamagedFiles) {
  std::mt19937 random(1);
  for (int format : kFormats) {
    const std::vector<uint8_t> whole = SoundFile(format, ToneSamples());
    for (int round = 0; round < 100; ++round) {
      // Odd rounds also cut off the end, but at least 65 bytes remain, so the indexes below 64 in
      // the next line stay inside. The fixed seed repeats the same damage in each run.
      std::vector<uint8_t> file(whole.begin(), whole.end() - (round % 2 ? random() % (whole.size() - 64) : 0));
      for (int i = 0; i < 3; ++i) file[random() % 64] = static_cast<uint8_t>(random());
      const auto clip = AudioClip::Decode(file);
      // Refusing a damaged file is fine; a clip that does come out must have a length and whole
      // frames.
      if (!clip) continue;
      EXPECT_GT(clip->Length(), 0);
      EXPECT_EQ(std::ssize(clip->Samples()) % clip->Channels(), 0);
    }
  }
}

TEST(AudioClip, IsAnAsset) {
  const AssetFormat* format = AssetFormat::Find("sounds/bell.wav", TypeOf<AudioClip>());
  ASSERT_NE(format, nullptr);
  const auto file = SoundFile(SF_FORMAT_WAV | SF_FORMAT_PCM_16, ToneSamples());
  EXPECT_NO_THROW(format->decode({"sounds/bell.wav", Bytes(std::span<const uint8_t>(file)), nullptr}));
  EXPECT_THROW(format->decode({"sounds/bell.wav", BytesOf("no sound"), nullptr}), FormatException);
}

}  // namespace
}  // namespace Engine
