#pragma once

#include <deque>

#include "engine/audio/audio_clip.h"
#include "engine/math/vector.h"

namespace Engine {

/// A clip in the mix, from its start to its end. The mixer works on copies of the samples, so a long clip is handed over
/// in pieces, some seconds before they are heard.
class Voice {
 public:
  /// How a voice reaches the listener.
  struct Sound {
    float gain = 1;
    float pitch = 1;
    bool hasPlace = false;
    Vector3 direction;  ///< As seen by the listener; only for a voice with a place, as is the next.
    float spread = 0;   ///< The angle over which the voice spreads, in degrees.

    bool operator==(const Sound&) const = default;
  };

  /// A voice is silent until `Resume`. Throws `InvalidOperationException` when the mixer has no room for another one.
  Voice(std::shared_ptr<AudioClip> clip, float time, bool loop);
  Voice(const Voice&) = delete;
  ~Voice();

  void Pause();
  void Resume();
  float Time() const;  ///< In seconds.
  void SetTime(float time);
  void SetLoop(bool loop);
  void SetSound(const Sound& sound);
  bool HasEnded() const;
  void Feed();  ///< Call it several times a second.

 private:
  struct Piece {
    int64_t begin;
    std::shared_ptr<SharedSamples> samples;
  };

  int64_t FrameAt(float time) const;
  std::shared_ptr<SharedSamples> Copy(int64_t begin, int64_t end) const;
  void QueueNext();
  void BeginAt(int64_t frame);
  bool IsShort() const { return _frames <= _piece; }
  bool HasMore() const { return _next < _frames || (_loop && !IsShort()); }

  std::shared_ptr<AudioClip> _clip;
  std::shared_ptr<const std::vector<float>> _samples;
  int64_t _frames;  // a frame has one sample of each channel
  int64_t _piece;   // how many make a piece
  int64_t _next = 0;
  std::deque<Piece> _pieces;
  bool _loop;
  bool _plays = false;
  Sound _sound{.gain = -1};  // none yet
  uint32_t _source = 0;
};

}  // namespace Engine
