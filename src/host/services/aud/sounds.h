#pragma once

#include "host/services/aud/options.h"

namespace Pivra {

class Aud::AudioException : public Engine::ErrorOf<AudioException, Engine::Exception> {
  REFLECT()
 public:
  explicit AudioException(Engine::Text message = nullptr) : ErrorOf(std::move(message)) {}
};
/// The play policy refused the sound.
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
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;  ///< Why it isn't loaded or doesn't play.
  PROPERTY virtual bool Disposed() const = 0;
};

/// Does nothing when the sound isn't loaded, or disposed.
class Aud::IAudioControl {
  REFLECT()
 public:
  virtual ~IAudioControl() = default;
  PROPERTY virtual float Volume() const = 0;
  virtual void SetVolume(float value) = 0;
  PROPERTY virtual bool Mute() const = 0;
  virtual void SetMute(bool value) = 0;
  PROPERTY virtual bool Loop() const = 0;
  virtual void SetLoop(bool value) = 0;
  PROPERTY virtual bool IsPlaying() const = 0;
  virtual void Play(float delay = 0) = 0;          ///< Fades in, as `UnPause` does.
  virtual void Pause(bool immediate = false) = 0;  ///< Fades out first, unless `immediate`.
  virtual void UnPause() = 0;
  virtual void Stop(bool force = false, bool invokeCompleteEvent = true) = 0;  ///< Fades out first, unless by force.
  virtual void Restart(float delay = 0) = 0;
};

/// A sound on its channel.
class Aud::IAudioPlaybackInfo : public IAudioKey, public IAudioLoadInfo, public IAudioControl {
  REFLECT()
 public:
  PROPERTY virtual Engine::Event<IAudioPlaybackInfoPtr>& PlaybackComplete() = 0;  ///< At its end, or stopped.
  PROPERTY virtual IAudioChannelPtr Channel() const = 0;
  PROPERTY virtual float Length() const = 0;  ///< In seconds.
  PROPERTY virtual Engine::Ref<Engine::AudioSource> Source() const = 0;
  PROPERTY virtual int32_t Priority() const = 0;
  PROPERTY virtual bool AutoDispose() const = 0;  ///< Right after it is complete. True unless set.
  virtual void SetAutoDispose(bool value) = 0;
  virtual void MarkAsCrossSceneAudio() = 0;  ///< Plays on when the scene changes.
  PROPERTY virtual Aud::ReleasePolicy ReleasePolicy() const = 0;
  virtual void SetReleasePolicy(Aud::ReleasePolicy value) = 0;
};

/// A clip that is ready to be played.
class Aud::IPreloadAudioInfo : public IAudioKey, public IAudioLoadInfo {
  REFLECT()
 public:
  PROPERTY virtual std::shared_ptr<Engine::AudioClip> Clip() const = 0;
  PROPERTY virtual Engine::Ref<Engine::AudioSource> Source() const = 0;  ///< None unless it was asked for.
};

/// Tracks of one piece that play side by side. One is heard.
class Aud::IAudioMultiTrack : public IAudioLoadInfo, public IAudioControl {
  REFLECT()
 public:
  virtual void SwitchTrack(int32_t trackIndex) = 0;
  virtual void SyncTracks() = 0;  ///< Brings all to where the one is that is heard.
};

/// Sounds one after another.
class Aud::ISequencePlaybackInfo : public IAudioLoadInfo, public IAudioControl {
  REFLECT()
 public:
  PROPERTY virtual IAudioPlaybackInfoPtr CurrentPlaybackInfo() const = 0;
  PROPERTY virtual bool AutoDispose() const = 0;
  virtual void SetAutoDispose(bool value) = 0;
  virtual void RestartSequence(float delay = 0) = 0;  ///< From the first sound.
  virtual void StopSequence(SequenceStopStrategy strategy) = 0;
};

/// A sound that tells its beats or bars.
class Aud::ITempoAudioPlaybackInfo : public IAudioPlaybackInfo {
  REFLECT()
 public:
  PROPERTY virtual Engine::Event<int32_t>& OnTempo() = 0;  ///< With the running number.
  virtual void SyncTempo(float time = -1) = 0;             ///< Counts on from there; -1: from where the sound is.
  virtual void Goto(int32_t number, TempoType mode) = 0;
};

}  // namespace Pivra
