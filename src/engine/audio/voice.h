#pragma once

#include <span>

#include "engine/audio/audio_clip.h"
#include "engine/audio/mixer_source.h"
#include "engine/tasks/task.h"

namespace Engine {

/// A clip in the mix, from its start to its end. The mixer works on copies of the samples, so a long clip is handed over
/// in pieces, some seconds before they are heard. A worker reads or decodes them.
class Voice {
 public:
  using Sound = MixerSource::Sound;

  /// A voice is silent until `Resume`. Throws `InvalidOperationException` when the mixer has no room for another one.
  Voice(std::shared_ptr<AudioClip> clip, float time, bool loop);
  Voice(const Voice&) = delete;
  ~Voice();

  void Pause();
  void Resume();
  float Time() const;  ///< In seconds.
  void SetTime(float time);
  void SetLoop(bool loop);
  void SetSound(const Sound& sound) { _source.SetSound(sound); }
  bool HasEnded() const;
  void Feed();  ///< Call it several times a second.

 private:
  struct Reader;

  // A frame has one sample of each channel.
  int64_t FrameAt(float time) const;
  double SecondsIn(int64_t frames) const { return static_cast<double>(frames) / _clip->Frequency(); }
  int64_t Position() const;
  void BeginAt(int64_t frame);
  int64_t EndOfNext() const;
  void Add(std::span<const int16_t> samples);
  std::shared_ptr<SharedSamples> Copy(std::span<const int16_t> samples) const;
  bool IsShort() const;
  bool HasMore() const { return _next < _frames || (_loop && !IsShort()); }

  std::shared_ptr<AudioClip> _clip;
  std::shared_ptr<Reader> _reader;  // while `_coming` is read, it belongs to a worker
  int64_t _frames;
  int64_t _next = 0;  // what the mixer gets next
  Task<std::vector<int16_t>> _coming;
  MixerSource _source;
  bool _loop;
  bool _plays = false;
};

}  // namespace Engine
