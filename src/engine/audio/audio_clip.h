#pragma once

#include <vector>

#include "engine/core/ref.h"

namespace Engine {

/// A sound, ready to be played.
class AudioClip : public Object {
  REFLECT()
 public:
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
