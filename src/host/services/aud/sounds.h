#pragma once

#include "host/services/aud/options.h"

namespace Pivra {

class Aud::AudioException : public Engine::ErrorOf<AudioException, Engine::Exception> {
  REFLECT()
 public:
  explicit AudioException(Engine::Text message = nullptr) : ErrorOf(std::move(message)) {}
};
/// Thrown when the play policy has refused the sound.
class Aud::AudioNotAbleToPlayException : public Engine::ErrorOf<AudioNotAbleToPlayException, AudioException> {
  REFLECT()
 public:
  explicit AudioNotAbleToPlayException(Engine::Text message = nullptr) : ErrorOf(std::move(message)) {}
};
class Aud::AudioNotFoundException : public Engine::ErrorOf<AudioNotFoundException, AudioException> {
  REFLECT()
 public:
  explicit AudioNotFoundException(const Engine::Text& key) : ErrorOf("[" + key + "]"), _key(key) {}
  AudioNotFoundException(const Engine::Text& key, const Engine::Text& message)
      : ErrorOf("[" + key + "] " + message), _key(key) {}
  PROPERTY const Engine::Text& Key() const { return _key; }

 private:
  Engine::Text _key;
};

class Aud::IAudioKey {
  REFLECT()
 public:
  virtual ~IAudioKey() = default;
  PROPERTY virtual Engine::Text Key() const = 0;
};

class Aud::IAudioLoadInfo : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual bool IsLoaded() const = 0;
  /// The error if the sound couldn't be loaded or played, otherwise none.
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
  PROPERTY virtual bool Disposed() const = 0;
};

/// Controls a sound. Nothing happens when the sound isn't loaded or was disposed.
class Aud::IAudioControl {
  REFLECT(MainThread)
 public:
  virtual ~IAudioControl() = default;
  PROPERTY virtual float Volume() const = 0;
  virtual void SetVolume(float value) = 0;
  PROPERTY virtual bool Mute() const = 0;
  virtual void SetMute(bool value) = 0;
  PROPERTY virtual bool Loop() const = 0;
  virtual void SetLoop(bool value) = 0;
  PROPERTY virtual bool IsPlaying() const = 0;
  /// Starts the sound after a delay in seconds. The sound fades in, here and at `UnPause`.
  virtual void Play(float delay = 0) = 0;
  /// Pauses the sound. It fades out first, unless `immediate` is true.
  virtual void Pause(bool immediate = false) = 0;
  virtual void UnPause() = 0;
  /// Stops the sound. It fades out first, unless `force` is true.
  virtual void Stop(bool force = false, bool invokeCompleteEvent = true) = 0;
  virtual void Restart(float delay = 0) = 0;
};

/// A sound on its channel.
class Aud::IAudioPlaybackInfo : public IAudioKey, public IAudioLoadInfo, public IAudioControl {
  REFLECT()
 public:
  /// Raised when the sound has ended or was stopped.
  PROPERTY virtual Engine::Event<IAudioPlaybackInfoPtr>& PlaybackComplete() = 0;
  PROPERTY virtual IAudioChannelPtr Channel() const = 0;
  PROPERTY virtual float Length() const = 0;  ///< The length in seconds.
  PROPERTY virtual Engine::Ref<Engine::AudioSource> Source() const = 0;
  PROPERTY virtual int32_t Priority() const = 0;
  /// Whether the sound is disposed as soon as it has ended. This is true by default.
  PROPERTY virtual bool AutoDispose() const = 0;
  virtual void SetAutoDispose(bool value) = 0;
  virtual void MarkAsCrossSceneAudio() = 0;  ///< Lets the sound play on when the scene changes.
  PROPERTY virtual Aud::ReleasePolicy ReleasePolicy() const = 0;
  virtual void SetReleasePolicy(Aud::ReleasePolicy value) = 0;
};

/// A clip that is ready to be played.
class Aud::IPreloadAudioInfo : public IAudioKey, public IAudioLoadInfo {
  REFLECT()
 public:
  PROPERTY virtual std::shared_ptr<Engine::AudioClip> Clip() const = 0;
  /// The audio source, or none unless one was asked for.
  PROPERTY virtual Engine::Ref<Engine::AudioSource> Source() const = 0;
};

/// Several tracks of one piece that play at the same time. Only one of them is heard.
class Aud::IAudioMultiTrack : public IAudioLoadInfo, public IAudioControl {
  REFLECT()
 public:
  virtual void SwitchTrack(int32_t trackIndex) = 0;
  virtual void SyncTracks() = 0;  ///< Moves all tracks to the place at which the track that is heard is now.
};

/// Several sounds that play one after another.
class Aud::ISequencePlaybackInfo : public IAudioLoadInfo, public IAudioControl {
  REFLECT()
 public:
  PROPERTY virtual IAudioPlaybackInfoPtr CurrentPlaybackInfo() const = 0;
  PROPERTY virtual bool AutoDispose() const = 0;
  virtual void SetAutoDispose(bool value) = 0;
  virtual void RestartSequence(float delay = 0) = 0;  ///< Starts again with the first sound, at once.
  virtual void StopSequence(SequenceStopStrategy strategy) = 0;
};

/// A sound that reports its beats or bars.
class Aud::ITempoAudioPlaybackInfo : public IAudioPlaybackInfo {
  REFLECT()
 public:
  PROPERTY virtual Engine::Event<int32_t>& OnTempo() = 0;  ///< Raised at each beat or bar, with its number.
  /// Continues counting the beats from this time in the sound. -1 stands for the place at which the sound is now.
  virtual void SyncTempo(float time = -1) = 0;
  virtual void Goto(int32_t number, TempoType mode) = 0;
};

}  // namespace Pivra
