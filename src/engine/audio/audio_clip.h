#pragma once

#include <span>
#include <vector>

#include "engine/core/ref.h"

namespace Engine {

/// A sound, ready to be played.
class AudioClip : public Object {
  REFLECT()
 public:
  static constexpr int32_t kMostSamples = 1 << 26;  ///< Of all channels: twelve minutes in the quality of a CD.

  /// From a sound file whose bytes tell its format: WAV, Ogg, MP3, FLAC, AIFF. None when it is no such file, or has too
  /// many samples. From any thread.
  HIDDEN static std::shared_ptr<AudioClip> Decode(std::span<const uint8_t> file);

  AudioClip(int32_t channels, int32_t frequency, std::vector<float> samples)
      : _channels(channels), _frequency(frequency), _samples(std::move(samples)) {}

  PROPERTY int32_t Channels() const { return _channels; }
  PROPERTY int32_t Frequency() const { return _frequency; }  ///< Samples a second, of each channel.
  PROPERTY float Length() const {                            ///< In seconds.
    return _samples.empty() ? 0 : static_cast<float>(_samples.size()) / static_cast<float>(_channels * _frequency);
  }
  HIDDEN const std::vector<float>& Samples() const { return _samples; }  ///< Channels interleaved.

 private:
  int32_t _channels;
  int32_t _frequency;
  std::vector<float> _samples;
};

}  // namespace Engine
