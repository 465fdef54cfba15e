#pragma once

#include <span>
#include <vector>

#include "engine/core/held_memory.h"
#include "engine/core/ref.h"

namespace Engine {

class SharedSamples;

/// A sound, ready to be played. A long one from a file stays as it is in the file, and is decoded while it plays.
class AudioClip : public Object {
  REFLECT()
 public:
  /// A clip with more samples, all channels together, is long: that is one and a half seconds in CD quality.
  HIDDEN static constexpr int64_t kMostOfShort = 1 << 17;

  /// Reads a sound file in one of the formats WAV, Ogg, MP3, FLAC and AIFF. Gives none when the file has another format.
  /// Any thread may call it.
  HIDDEN static std::shared_ptr<AudioClip> Decode(std::span<const uint8_t> file);

  AudioClip(int32_t channels, int32_t frequency, const std::vector<float>& samples);  ///< From -1 to 1.
  HIDDEN AudioClip(int32_t channels, int32_t frequency, std::vector<int16_t> samples);
  HIDDEN AudioClip(int32_t channels, int32_t frequency, int64_t frames,
                   std::shared_ptr<const std::vector<uint8_t>> file);
  ~AudioClip() override;

  PROPERTY int32_t Channels() const { return _channels; }
  PROPERTY int32_t Frequency() const { return _frequency; }  ///< The number of samples a second in each channel.
  PROPERTY float Length() const {                            ///< The length in seconds.
    return static_cast<float>(static_cast<double>(_frames) / _frequency);
  }
  /// The samples of all channels, interleaved. A long clip from a file has none.
  HIDDEN const std::vector<int16_t>& Samples() const { return *_samples; }

 protected:
  HIDDEN void End(bool now) override;

 private:
  void Free();
  friend class Voice;
  mutable std::weak_ptr<SharedSamples> _inMixer;  // a copy for all who play a short clip at the same time

  int32_t _channels;
  int32_t _frequency;
  int64_t _frames;  // a frame has one sample of each channel
  // Voices that play these keep them.
  std::shared_ptr<const std::vector<int16_t>> _samples;
  std::shared_ptr<const std::vector<uint8_t>> _file;  // of a long clip
  HeldMemory _memory;
};

}  // namespace Engine
