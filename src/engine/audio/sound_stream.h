#pragma once

#include <optional>
#include <span>

#include "engine/audio/mixer_source.h"

namespace Engine {

/// A sound that arrives bit by bit, such as that of a film.
///
///     SoundStream stream(2, 48000);
///     stream.Play();
///     while (stream.Waiting() < 0.5) stream.Add(Decode());    // in each frame
///
/// When all that was added has been heard, the stream falls silent until more is added.
class SoundStream {
 public:
  /// `channels` is 1 or 2. Throws `InvalidOperationException` when the mixer has no room for another voice.
  SoundStream(int32_t channels, int32_t frequency);
  SoundStream(const SoundStream&) = delete;
  ~SoundStream();

  void Add(std::span<const float> samples);
  void Clear();  ///< Drops what nobody has heard yet, and counts from 0 again.
  void Play();
  void Pause();
  void SetVolume(float volume);
  double Added() const;    ///< The seconds that were added since the last `Clear`.
  double Heard() const;    ///< How many of them were heard.
  double Waiting() const;  ///< How many of them aren't mixed yet.

 private:
  friend class AudioOutput;
  static bool IsAnyPlaying();
  static void LeaveAll();  // before the output is set up anew
  static void JoinAll();

  void Join();

  const int32_t _channels;
  const int32_t _frequency;
  std::optional<MixerSource> _source;  // none only while the output is set up anew
  int64_t _added = 0;                  // in frames, which have one sample of each channel
  bool _plays = false;
  float _volume = 1;
};

}  // namespace Engine
