#pragma once

#include "host/services/aud/sounds.h"

namespace Pivra {

// What multi-track sounds and sequences are made of.
struct Aud::KeySound {
  REFLECT(struct)
  Engine::Text key;
  PlayOptionsPtr options;
};
struct Aud::PreloadedSound {
  REFLECT(struct)
  IPreloadAudioInfoPtr preloadAudio;
  PlayOptionsPtr options;
};
struct Aud::ClipSound {
  REFLECT(struct)
  Engine::Text key;
  std::shared_ptr<Engine::AudioClip> clip;
  PlayOptionsPtr options;
};

class Aud::IAudioChannel {
  REFLECT(Shared, MainThread)
 public:
  virtual ~IAudioChannel() = default;

  PROPERTY virtual Engine::Text Name() const = 0;
  // For all its sounds.
  PROPERTY virtual bool Mute() const = 0;
  virtual void SetMute(bool value) = 0;
  PROPERTY virtual float Volume() const = 0;  ///< The channel's volume, from 0 to 1.
  virtual void SetVolume(float value) = 0;
  PROPERTY virtual PlayPolicy DefaultPlayPolicy() const = 0;
  virtual void SetDefaultPlayPolicy(PlayPolicy value) = 0;
  PROPERTY virtual bool IsPaused() const = 0;
  PROPERTY virtual std::shared_ptr<IAudioObjectPool> Pool() const = 0;
  PROPERTY virtual IAudioPlaybackInfoPtr CurrentAudio() const = 0;
  /// The channel's present sounds, the oldest first.
  PROPERTY virtual Engine::Array<IAudioPlaybackInfoPtr> AudioList() const = 0;
  /// The channel's loader; none stands for `Aud::DefaultAudioLoader`.
  PROPERTY virtual IAudioLoaderPtr Loader() const = 0;

  virtual IAudioPlaybackInfoPtr Play(const Engine::Text& key, bool loop = false) = 0;
  virtual IAudioPlaybackInfoPtr Play(const Engine::Text& key, PlayPolicy playPolicy, bool loop = false) = 0;
  virtual IAudioPlaybackInfoPtr Play(const Engine::Text& key, ReleasePolicy releasePolicy, bool loop = false) = 0;
  virtual IAudioPlaybackInfoPtr Play(const Engine::Text& key, const PlayOptionsPtr& options) = 0;
  /// Plays a clip. Gives none when `clip` is none.
  virtual IAudioPlaybackInfoPtr Play(const Engine::Text& key, const std::shared_ptr<Engine::AudioClip>& clip,
                                     const PlayOptionsPtr& options = nullptr) = 0;
  virtual IAudioPlaybackInfoPtr Play(const IPreloadAudioInfoPtr& pai, const PlayOptionsPtr& options = nullptr) = 0;

  virtual IAudioMultiTrackPtr PlayMultiTrack(const std::vector<KeySound>& options,
                                             const MultiTrackOptionsPtr& multiTrackOptions) = 0;
  virtual IAudioMultiTrackPtr PlayMultiTrack(const std::vector<PreloadedSound>& options,
                                             const MultiTrackOptionsPtr& multiTrackOptions) = 0;
  virtual IAudioMultiTrackPtr PlayMultiTrack(const std::vector<ClipSound>& options,
                                             const MultiTrackOptionsPtr& multiTrackOptions) = 0;
  virtual ISequencePlaybackInfoPtr PlaySequence(const std::vector<KeySound>& options) = 0;
  virtual ISequencePlaybackInfoPtr PlaySequence(const std::vector<PreloadedSound>& options) = 0;
  virtual ISequencePlaybackInfoPtr PlaySequence(const std::vector<ClipSound>& options) = 0;
  /// Plays a sound that reports its beats. `bpm` is the number of beats a minute, `meterType` that of beats in a bar.
  virtual ITempoAudioPlaybackInfoPtr PlayWithTempo(const Engine::Text& key, const PlayOptionsPtr& options, float bpm,
                                                   int32_t meterType = 4,
                                                   TempoType tempoType = TempoType::EveryBeat) = 0;
  virtual ITempoAudioPlaybackInfoPtr PlayWithTempo(const IPreloadAudioInfoPtr& preloadAudio,
                                                   const PlayOptionsPtr& options, float bpm, int32_t meterType = 4,
                                                   TempoType tempoType = TempoType::EveryBeat) = 0;
  virtual ITempoAudioPlaybackInfoPtr PlayWithTempo(
      const Engine::Text& key, const std::shared_ptr<Engine::AudioClip>& clip, const PlayOptionsPtr& options, float bpm,
      int32_t meterType = 4, TempoType tempoType = TempoType::EveryBeat) = 0;

  virtual void Pause(bool immediate = false) = 0;
  virtual void UnPause() = 0;
  virtual void StopAll(bool force = false, bool invokeCompleteEvent = true) = 0;
  /// The oldest sound with this key, or none.
  virtual IAudioPlaybackInfoPtr GetInfo(const Engine::Text& key) const = 0;
  virtual void Purge() = 0;  ///< Disposes all sounds of the channel.

  // These do the same as `Play`, but load the clip without blocking.
  virtual Engine::Task<IAudioPlaybackInfoPtr> PlayAsync(Engine::Text key, bool loop = false) = 0;
  virtual Engine::Task<IAudioPlaybackInfoPtr> PlayAsync(Engine::Text key, PlayOptionsPtr options) = 0;
  virtual Engine::Task<IAudioPlaybackInfoPtr> PlayAsync(Engine::Text key, ReleasePolicy releasePolicy,
                                                        bool loop = false) = 0;
};

class Aud::IAudioChannelManager {
  REFLECT()
 public:
  virtual ~IAudioChannelManager() = default;
  PROPERTY virtual Engine::Array<IAudioChannelPtr> Channels() const = 0;
  virtual IAudioChannelPtr Get(const Engine::Text& channelName, bool createIfNull, const IAudioLoaderPtr& loader,
                               PlayPolicy pp) = 0;
  virtual bool Has(const Engine::Text& channelName) const = 0;
  virtual IPreloadAudioInfoPtr PreloadAudio(const Engine::Text& key, bool requireAudioSource,
                                            const IAudioLoaderPtr& loader) = 0;
  virtual void Remove(const IAudioChannelPtr& ch) = 0;  ///< Removes a channel with all its sounds.
};

/// Loads the clip for a key in a language.
class Aud::IAudioLoader {
  REFLECT()
 public:
  virtual ~IAudioLoader() = default;
  /// With `crossScene` the clip stays loaded when the scene changes.
  virtual std::shared_ptr<Engine::AudioClip> Load(const Engine::Text& key, const Engine::Text& lang,
                                                  bool crossScene) = 0;
  virtual Engine::Task<std::shared_ptr<Engine::AudioClip>> LoadAsync(Engine::Text key, Engine::Text lang,
                                                                     bool crossScene) = 0;
  /// Called when a sound that was played with this policy has ended.
  virtual void HandleReleasePolicy(const Engine::Text& key, ReleasePolicy releasePolicy) = 0;
};

/// For loaders that can keep a clip through changes of scene after it was loaded.
class Aud::IAudioCrossSceneMarker {
  REFLECT()
 public:
  virtual ~IAudioCrossSceneMarker() = default;
  virtual void MarkCrossScene(const Engine::Text& key) = 0;
  virtual void UnmarkCrossScene(const Engine::Text& key) = 0;
};

/// Keeps scene objects with an audio source for the next sound.
class Aud::IAudioObjectPool {
  REFLECT()
 public:
  virtual ~IAudioObjectPool() = default;
  /// Gives the object that was returned last among those that `filter` accepts, or a new one.
  virtual Engine::Ref<Engine::SceneObject> Get(
      const Engine::Delegate<bool(Engine::Ref<Engine::SceneObject>)>& filter = nullptr) = 0;
  virtual void Set(const Engine::Ref<Engine::SceneObject>& go) = 0;  ///< Returns an object to the pool.
  virtual void Dispose() = 0;                                        ///< Destroys all objects in the pool.
  virtual void DisposeObject(const Engine::Ref<Engine::SceneObject>& go) = 0;
};

}  // namespace Pivra
