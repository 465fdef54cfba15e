#pragma once

#include <span>
#include <vector>

#include "engine/core/held_memory.h"
#include "engine/core/ref.h"

namespace Engine {

class SharedSamples;

/// A sound, ready to be played.
class AudioClip : public Object {
  REFLECT()
 public:
  /// The most samples that a clip can have, all channels together: twelve minutes in CD quality.
  static constexpr int32_t kMostSamples = 1 << 26;

  /// Reads a sound file in one of the formats WAV, Ogg, MP3, FLAC and AIFF. Gives none when the file has another format
  /// or too many samples. Any thread may call it.
  HIDDEN static std::shared_ptr<AudioClip> Decode(std::span<const uint8_t> file);

  AudioClip(int32_t channels, int32_t frequency, std::vector<float> samples)
      : _channels(channels),
        _frequency(frequency),
        _samples(std::make_shared<const std::vector<float>>(std::move(samples))),
        _memory(_samples->size() * sizeof(float)) {}
  ~AudioClip() override;

  PROPERTY int32_t Channels() const { return _channels; }
  PROPERTY int32_t Frequency() const { return _frequency; }  ///< The number of samples a second in each channel.
  PROPERTY float Length() const {                            ///< The length in seconds.
    return _samples->empty() ? 0 : static_cast<float>(_samples->size()) / static_cast<float>(_channels * _frequency);
  }
  HIDDEN const std::vector<float>& Samples() const { return *_samples; }  ///< The samples of all channels, interleaved.

 protected:
  HIDDEN void End(bool now) override;

 private:
  void Free();
  friend class Voice;
  mutable std::weak_ptr<SharedSamples> _inMixer;  // a copy for all who play a short clip at the same time

  int32_t _channels;
  int32_t _frequency;
  std::shared_ptr<const std::vector<float>> _samples;  // voices that play them keep them
  HeldMemory _memory;
};

}  // namespace Engine
