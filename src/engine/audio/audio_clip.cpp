/*
 * Makes clips from sound files or raw samples, and registers the decoder for the asset endings
 * below. Decoding copies the file, counts its frames, and then unpacks a short sound at once or
 * keeps the encoded bytes of a long one. Samples and file sit behind shared pointers, so freeing a
 * clip drops only its own hold on them.
 */
#include "engine/audio/audio_clip.h"

#include "engine/audio/sound_file.h"
#include "engine/content/asset_format.h"

namespace Engine {
namespace {

/// How many frames there really are: a damaged file can end before it should.
int64_t FramesOf(SoundFile& file) {
  // If the last frame can be read in full, the count that the file tells is right. Otherwise the
  // frames are counted in blocks of 10'000 until a read gives less than one whole frame.
  const auto channels = static_cast<size_t>(file.Channels());
  std::vector<int16_t> samples(channels);
  if (file.Read(file.Frames() - 1, samples) == channels) return file.Frames();
  samples.resize(channels * 10'000);
  int64_t frames = 0;
  while (const size_t count = file.Read(frames, samples) / channels) frames += static_cast<int64_t>(count);
  return frames;
}

AssetFormat::Decoded DecodeClip(const AssetFormat::File& file) {
  const std::shared_ptr<AudioClip> clip = AudioClip::Decode(file.content.Span());
  if (!clip) throw FormatException(fmt::format("{} is no sound that can be played.", file.key));
  clip->SetName(file.key);
  return {.finish = [clip](const IAssetSource&) -> Value { return clip; }};
}
const AssetFormat::Adder clips({.type = &TypeOf<AudioClip>(),
                                .endings = {".wav", ".ogg", ".mp3", ".flac", ".aiff", ".aif"},
                                .decode = &DecodeClip});

std::vector<int16_t> SamplesOf(const std::vector<float>& values) {
  std::vector<int16_t> samples(values.size());
  std::ranges::transform(values, samples.begin(), &SoundFile::SampleOf);
  return samples;
}

}  // namespace

AudioClip::AudioClip(int32_t channels, int32_t frequency, const std::vector<float>& samples)
    : AudioClip(channels, frequency, SamplesOf(samples)) {}
AudioClip::AudioClip(int32_t channels, int32_t frequency, std::vector<int16_t> samples)
    : _channels(channels),
      _frequency(frequency),
      _samples(std::make_shared<const std::vector<int16_t>>(std::move(samples))),
      _memory(_samples->size() * sizeof(int16_t)) {
  if (channels < 1) throw ArgumentOutOfRangeException("channels");
  if (frequency < 1) throw ArgumentOutOfRangeException("frequency");
  // An incomplete last frame isn't counted: 7 samples in 2 channels make 3 frames.
  _frames = std::ssize(*_samples) / channels;
}
// The samples are empty rather than null, because `Samples` dereferences them. The memory counted
// is that of the encoded file.
AudioClip::AudioClip(int32_t channels, int32_t frequency, int64_t frames, SoundFile::Content file)
    : _channels(channels),
      _frequency(frequency),
      _frames(frames),
      _samples(std::make_shared<const std::vector<int16_t>>()),
      _file(std::move(file)),
      _memory(_file->size()) {}
AudioClip::~AudioClip() { Free(); }

void AudioClip::End(bool now) {
  Object::End(now);
  Free();
}

// May run twice, from `End` and again from the destructor. With no frames left `Length` is 0, by
// which a source notices that its clip can't be played.
void AudioClip::Free() {
  _samples = std::make_shared<const std::vector<int16_t>>();
  _file = nullptr;
  _frames = 0;
  _memory.Set(0);
}

std::shared_ptr<AudioClip> AudioClip::Decode(std::span<const uint8_t> file) {
  // The caller's bytes may go after this call, but a long clip still decodes from them while it
  // plays.
  const auto content = std::make_shared<const std::vector<uint8_t>>(file.begin(), file.end());
  const std::unique_ptr<SoundFile> sound = SoundFile::Open(content);
  if (!sound) return nullptr;
  const int64_t frames = FramesOf(*sound);
  if (frames == 0) return nullptr;
  const int32_t channels = sound->Channels(), frequency = sound->Frequency();
  // In stereo the limit is 131072 / 2 = 65536 frames; one more and the clip stays encoded.
  if (frames > kMostOfShort / channels) return std::make_shared<AudioClip>(channels, frequency, frames, content);
  std::vector<int16_t> samples(static_cast<size_t>(frames * channels));
  sound->Read(0, samples);
  return std::make_shared<AudioClip>(channels, frequency, std::move(samples));
}

}  // namespace Engine
