#pragma once

#include "engine/audio/audio_clip.h"
#include "engine/scene/component.h"

namespace Engine {

class Voice;

/// How the volume falls with the distance. `Logarithmic` halves it each time the distance doubles, `Linear` reaches
/// silence at the greatest distance. `Custom` has no curve of its own and sounds like `Logarithmic`.
enum class AudioRolloffMode { Logarithmic, Linear, Custom };

/// Sources that share a volume, such as all voices of a game.
class AudioGroup : public Object {
  REFLECT()
 public:
  PROPERTY float volume = 1;
};

/// Plays a clip from the place of its scene object.
///
///     source->SetClip(bell);
///     source->Play();
///
/// The game's time scale doesn't change it. It ends when the clip has ended, when the clip is exchanged, and when the
/// source becomes inactive; then `IsPlaying` is false and `Time` is 0.
class AudioSource : public Component {
  REFLECT()
 public:
  AudioSource();
  ~AudioSource() override;

  PROPERTY const std::shared_ptr<AudioClip>& Clip() const { return _clip; }  ///< The source keeps the clip in memory.
  void SetClip(std::shared_ptr<AudioClip> clip);
  PROPERTY float Volume() const { return _volume; }  ///< From 0 to 1.
  void SetVolume(float volume);
  PROPERTY bool Mute() const { return _mute; }
  void SetMute(bool mute);
  PROPERTY bool Loop() const { return _loop; }
  void SetLoop(bool loop);
  PROPERTY float Pitch() const { return _pitch; }  ///< The speed: at 2 the clip takes half the time, an octave higher.
  void SetPitch(float pitch);
  PROPERTY std::shared_ptr<AudioGroup> group;
  PROPERTY bool playOnEnable = true;  ///< Whether the clip starts when the source becomes active.

  /// At 0 the clip is equally loud everywhere, at 1 it comes from the object's place.
  PROPERTY float spatialBlend = 0;
  PROPERTY float dopplerLevel = 1;
  PROPERTY float spread = 0;  ///< The angle over which the sound spreads, in degrees.
  PROPERTY AudioRolloffMode rolloffMode = AudioRolloffMode::Logarithmic;
  PROPERTY float minDistance = 1;  ///< Within this distance the clip has its full volume.
  PROPERTY float maxDistance = 500;

  /// Starts the clip at `Time`, or lets it go on when it plays or was paused. With a delay in seconds it is silent until
  /// then, and counts as playing at time 0.
  void Play(float delay = 0);
  void Pause();
  void UnPause();  ///< Does nothing unless the source was paused.
  void Stop();
  PROPERTY bool IsPlaying() const;
  HIDDEN bool IsWaiting() const { return _waits; }  ///< For the delay of `Play`.
  PROPERTY float Time() const;  ///< The place in the clip, in seconds. It can be set before the clip is played, too.
  void SetTime(float time);

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnPause(bool paused) override;

 private:
  friend class AudioOutput;
  static bool FollowAll();  // false when none is heard
  static bool IsAnyPlaying();
  static void PassTime(float seconds);
  static void StopAll();

  void Begin();
  void Join();
  void Leave();
  void Adjust();  // how the voice sounds
  void MeasureDoppler(float seconds);

  MARK(Stored) std::shared_ptr<AudioClip> _clip;
  MARK(Stored) float _volume = 1;
  MARK(Stored) bool _mute = false;
  MARK(Stored) bool _loop = false;
  MARK(Stored) float _pitch = 1;

  std::unique_ptr<Voice> _voice;
  float _start = 0;  // where it begins
  float _delay = 0;
  bool _waits = false;
  bool _paused = false;
  float _distance = -1;  // from the listener in the last frame; -1 before the first
  float _doppler = 1;
};

}  // namespace Engine
