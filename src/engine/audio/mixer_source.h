#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "engine/math/vector.h"

namespace Engine {

class SharedSamples;

/// A source of the mixer, and the pieces of sound that it plays one after another.
///
/// The mixer works on a thread of its own. So that nothing clicks, a sound that is paused, cleared or destroyed isn't cut
/// off: it fades out within the next samples that are mixed, while this object may already play something else. And all
/// that starts in one frame starts together, with what was set until then.
class MixerSource {
 public:
  /// How the sound reaches the listener.
  struct Sound {
    float gain = 1;
    float pitch = 1;
    bool hasPlace = false;
    Vector3 direction;  ///< As seen by the listener; only for a sound with a place, as is the next.
    float spread = 0;   ///< The angle over which the sound spreads, in degrees.

    bool operator==(const Sound&) const = default;
  };

  /// Throws `InvalidOperationException` when the mixer has no room for another one.
  explicit MixerSource(int32_t channels);
  MixerSource(const MixerSource&) = delete;
  ~MixerSource();

  void SetSound(const Sound& sound);
  void SetLoop(bool loop);  ///< For a source with a single piece.

  // Positions are counted in frames, which have one sample of each channel.
  void Add(std::shared_ptr<SharedSamples> piece);
  void Skip(int64_t frames);  ///< Begins so much later. For a source that doesn't play yet.
  void Clear();
  void DropHeard();  ///< Frees the pieces that were heard.
  size_t Pieces() const { return _pieces.size(); }
  int64_t Waiting() const;  ///< How much isn't mixed yet.
  double Latency() const;   ///< The seconds from the mixer to the ear.

  /// When all pieces have been heard, the source falls silent until another one is added.
  void Play();
  void Pause();
  void PlayToEnd();  ///< Lets what waits be heard even when this object is destroyed.

  static void StartAll();
  static bool AreAnyEnding();  ///< Whether something of destroyed or cleared sources is still heard.
  static void EndAll();        ///< Silences those at once, before the output closes.

 private:
  using PieceList = std::deque<std::shared_ptr<SharedSamples>>;
  struct Ending;
  static std::vector<Ending>& AllEnding();

  void ApplySound() const;

  uint32_t _source;
  const int32_t _channels;
  PieceList _pieces;
  int64_t _queued = 0;
  int64_t _skipped = 0;
  Sound _sound;
  bool _loops = false;
  bool _plays = false;
  bool _playsToEnd = false;
};

}  // namespace Engine
