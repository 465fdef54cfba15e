#pragma once

#include <span>
#include <vector>

#include <AL/al.h>
#include <AL/alext.h>

#include "engine/core/exception.h"

namespace Engine {

/// Samples that the mixer has a copy of.
class SharedSamples {
 public:
  /// The mixer takes one or two channels; more than two are heard as their average.
  template <class Sample>
  SharedSamples(std::span<const Sample> samples, int32_t channels, int32_t frequency)
      : _frames(std::ssize(samples) / channels) {
    std::vector<Sample> average;
    if (channels > 2) {
      for (size_t i = 0; i < samples.size(); i += static_cast<size_t>(channels)) {
        float sum = 0;
        for (Sample sample : samples.subspan(i, static_cast<size_t>(channels))) sum += sample;
        average.push_back(static_cast<Sample>(sum / static_cast<float>(channels)));
      }
      samples = average;
    }
    constexpr bool kIsFloat = std::is_same_v<Sample, float>;
    constexpr ALenum kStereo = kIsFloat ? AL_FORMAT_STEREO_FLOAT32 : AL_FORMAT_STEREO16;
    constexpr ALenum kMono = kIsFloat ? AL_FORMAT_MONO_FLOAT32 : AL_FORMAT_MONO16;
    alGetError();
    alGenBuffers(1, &_buffer);
    alBufferData(_buffer, channels == 2 ? kStereo : kMono, samples.data(), static_cast<ALsizei>(samples.size_bytes()),
                 frequency);
    if (alGetError() == AL_NO_ERROR) return;
    alDeleteBuffers(1, &_buffer);
    throw InvalidOperationException("The mixer has no room for another sound.");
  }
  SharedSamples(const SharedSamples&) = delete;
  ~SharedSamples() { alDeleteBuffers(1, &_buffer); }
  ALuint Buffer() const { return _buffer; }
  int64_t Frames() const { return _frames; }  ///< A frame has one sample of each channel.

 private:
  ALuint _buffer = 0;
  int64_t _frames;
};

}  // namespace Engine
