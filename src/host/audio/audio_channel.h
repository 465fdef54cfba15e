/*
 * Declares the channel that starts sounds and keeps hold of them. A request to play names a key, a
 * preloaded sound or a clip, and is answered with an AudioPlaybackInfo that carries either the
 * running sound or the reason for its failure. From then on the sound's AudioMonitor watches for
 * the end, and AudioPlaybackInfo::Dispose leads back to DisposeAudio here. The users noted by
 * AddUser decide through IsAbandoned whether AudioMaster still gives out the channel under its
 * name.
 */
#pragma once

#include "engine/core/stand_in.h"
#include "engine/scene/hot_code.h"
#include "host/audio/audio_playback_info.h"

namespace Pivra::Impl::Aud::Master {

/// The sounds that share a volume, a policy and a loader. A sound's audio source comes from the channel's pool, or is made
/// for it and destroyed afterwards.
class AudioChannel : public Aud::IAudioChannel, public std::enable_shared_from_this<AudioChannel> {
  REFLECT()
 public:
  // A channel has to be owned by a shared_ptr, as AudioMaster::Get makes it, because
  // shared_from_this throws std::bad_weak_ptr otherwise. The loader may be null, in which case
  // UsedLoader supplies the default one. AudioMaster passes its shared pool when its own caller
  // gave none.
  AudioChannel(Engine::Text name, Aud::IAudioLoaderPtr loader, Aud::PlayPolicy defaultPlayPolicy,
               std::shared_ptr<Aud::IAudioObjectPool> pool = nullptr);

  Engine::Text Name() const override { return _name; }
  bool Mute() const override { return _mute; }
  void SetMute(bool value) override;
  float Volume() const override { return _volume; }
  void SetVolume(float value) override;
  Aud::PlayPolicy DefaultPlayPolicy() const override { return _defaultPlayPolicy; }
  // Only stores the value, so sounds that are already running are not touched by it.
  void SetDefaultPlayPolicy(Aud::PlayPolicy value) override { _defaultPlayPolicy = value; }
  bool IsPaused() const override { return _isPaused; }
  std::shared_ptr<Aud::IAudioObjectPool> Pool() const override { return _pool; }
  // Hands out the pointer as it is stored, without asking IsCurrentAudioValid. It is null as long
  // as no sound has been set.
  Aud::IAudioPlaybackInfoPtr CurrentAudio() const override { return _currentAudio; }
  // AudioMaster walks this list after an output reset and casts the entries back to
  // AudioPlaybackInfo to mark them.
  Engine::Array<Aud::IAudioPlaybackInfoPtr> AudioList() const override;
  Aud::IAudioLoaderPtr Loader() const override { return _loader; }

  // C++ takes default arguments from the static type of the expression, so a call through
  // IAudioChannelPtr uses those of the interface. The defaults here and there must therefore
  // agree, or the same call would differ with the pointer's type.
  Aud::IAudioPlaybackInfoPtr Play(const Engine::Text& key, bool loop = false) override;
  Aud::IAudioPlaybackInfoPtr Play(const Engine::Text& key, Aud::PlayPolicy playPolicy, bool loop = false) override;
  // What a release policy does is up to the loader: DefaultAudioLoader ignores it, while
  // SmartAudioLoader queues or counts the key and may unload the clip.
  Aud::IAudioPlaybackInfoPtr Play(const Engine::Text& key, Aud::ReleasePolicy releasePolicy,
                                  bool loop = false) override;
  Aud::IAudioPlaybackInfoPtr Play(const Engine::Text& key, const Aud::PlayOptionsPtr& options) override;
  Aud::IAudioPlaybackInfoPtr Play(const Engine::Text& key, const std::shared_ptr<Engine::AudioClip>& clip,
                                  const Aud::PlayOptionsPtr& options = nullptr) override;
  Aud::IAudioPlaybackInfoPtr Play(const Aud::IPreloadAudioInfoPtr& pai,
                                  const Aud::PlayOptionsPtr& options = nullptr) override;
  /// Plays a clip on this source, or without one on a source from the pool. A sound that still holds the source ends. The
  /// sounds of a game fade out when it ends.
  Aud::IAudioPlaybackInfoPtr Play(const Engine::Text& key, const std::shared_ptr<Engine::AudioClip>& clip,
                                  const Engine::Ref<Engine::AudioSource>& src, const Aud::PlayOptionsPtr& options);

  // The three forms differ in what names a sound: a key, a preloaded sound or a clip. One call
  // can't mix them, as a vector has a single element type.
  Aud::IAudioMultiTrackPtr PlayMultiTrack(const std::vector<Aud::KeySound>& options,
                                          const Aud::MultiTrackOptionsPtr& multiTrackOptions) override;
  Aud::IAudioMultiTrackPtr PlayMultiTrack(const std::vector<Aud::PreloadedSound>& options,
                                          const Aud::MultiTrackOptionsPtr& multiTrackOptions) override;
  Aud::IAudioMultiTrackPtr PlayMultiTrack(const std::vector<Aud::ClipSound>& options,
                                          const Aud::MultiTrackOptionsPtr& multiTrackOptions) override;
  Aud::ISequencePlaybackInfoPtr PlaySequence(const std::vector<Aud::KeySound>& options) override;
  Aud::ISequencePlaybackInfoPtr PlaySequence(const std::vector<Aud::PreloadedSound>& options) override;
  Aud::ISequencePlaybackInfoPtr PlaySequence(const std::vector<Aud::ClipSound>& options) override;
  Aud::ITempoAudioPlaybackInfoPtr PlayWithTempo(const Engine::Text& key, const Aud::PlayOptionsPtr& options, float bpm,
                                                int32_t meterType = 4,
                                                Aud::TempoType tempoType = Aud::TempoType::EveryBeat) override;
  Aud::ITempoAudioPlaybackInfoPtr PlayWithTempo(const Aud::IPreloadAudioInfoPtr& preloadAudio,
                                                const Aud::PlayOptionsPtr& options, float bpm, int32_t meterType = 4,
                                                Aud::TempoType tempoType = Aud::TempoType::EveryBeat) override;
  Aud::ITempoAudioPlaybackInfoPtr PlayWithTempo(const Engine::Text& key, const std::shared_ptr<Engine::AudioClip>& clip,
                                                const Aud::PlayOptionsPtr& options, float bpm, int32_t meterType = 4,
                                                Aud::TempoType tempoType = Aud::TempoType::EveryBeat) override;

  void Pause(bool immediate = false) override;
  void UnPause() override;
  void StopAll(bool force = false, bool invokeCompleteEvent = true) override;
  Aud::IAudioPlaybackInfoPtr GetInfo(const Engine::Text& key) const override;
  // AudioMaster::Remove calls this before it takes the name out of its map.
  void Purge() override;

  // Key and options come by value because a coroutine can outlive the caller's temporaries. A
  // reference parameter could dangle after the first suspension.
  Engine::Task<Aud::IAudioPlaybackInfoPtr> PlayAsync(Engine::Text key, bool loop = false) override;
  Engine::Task<Aud::IAudioPlaybackInfoPtr> PlayAsync(Engine::Text key, Aud::PlayOptionsPtr options) override;
  Engine::Task<Aud::IAudioPlaybackInfoPtr> PlayAsync(Engine::Text key, Aud::ReleasePolicy releasePolicy,
                                                     bool loop = false) override;

  /// Plays a clip as above, for a game that has asked for it earlier. Without one it is the host's.
  HIDDEN Aud::IAudioPlaybackInfoPtr PlayFor(
      std::shared_ptr<Engine::HotCode> user, const Engine::Text& key, const std::shared_ptr<Engine::AudioClip>& clip,
      const Engine::Ref<Engine::AudioSource>& src, const Aud::PlayOptionsPtr& options);
  // AudioMaster::Get calls this whenever it returns a channel, new or known, so the same user can
  // be passed in many times.
  HIDDEN void AddUser(const std::shared_ptr<Engine::HotCode>& user);
  /// Whether all that have used the channel are games that have left.
  HIDDEN bool IsAbandoned() const { return std::ranges::all_of(_users, &Engine::HotCode::HasLeft); }
  // AudioPlaybackInfo::Dispose comes here as long as the sound has a channel. SetAsDisposed cuts
  // that link, so disposing the sound again no longer reaches the channel.
  HIDDEN void DisposeAudio(const Aud::IAudioPlaybackInfoPtr& info);  ///< Releases a sound, which is also what ends it.
  // Chosen anew at each call, since the given loader can cease to be alive while the channel goes
  // on. Keeping the result for later would lose that check.
  HIDDEN Aud::IAudioLoaderPtr UsedLoader() const {
    return _loader && Engine::IsAlive(_loader) ? _loader : Aud::DefaultAudioLoader();
  }

 private:
  using SoundPtr = std::shared_ptr<AudioPlaybackInfo>;

  bool IsAbleToPlay(const Engine::Text& key, const Aud::PlayOptions& options);
  bool IsCurrentAudioValid() const;
  void Dismiss(const SoundPtr& sound);
  void EndSoundsOf(const Engine::HotCode* user);
  void EndReplaced();
  int64_t CountOf(const Engine::Text& key) const;
  template <class F>
  void ForEach(F&& call);
  Engine::Ref<Engine::AudioSource> TakeSource(const Engine::Ref<Engine::Transform>& target);
  void ReleaseOnComplete(const Aud::IAudioPlaybackInfoPtr& sound, Aud::ReleasePolicy policy);

  // AudioMaster files the channel under this name and removes it by Name(), so the two must stay
  // the same for the channel's whole life. That is why there is no setter.
  Engine::Text _name;
  Aud::IAudioLoaderPtr _loader;
  Aud::PlayPolicy _defaultPlayPolicy;
  // Often the same object in several channels, because AudioMaster gives one pool to those made
  // without their own. Whatever is done to the pool as a whole reaches the other channels, too.
  std::shared_ptr<Aud::IAudioObjectPool> _pool;
  // Each sound points back to its channel with a shared pointer, so an entry here forms a cycle
  // that keeps both alive. It is broken when the entry goes or when SetAsDisposed clears the
  // sound's side.
  std::vector<SoundPtr> _audios;    // the oldest first
  std::vector<SoundPtr> _replaced;  // they fade out, and are none of the channel's sounds any more
  // The pointer keeps the object alive, not the sound: after SetAsDisposed it can still be set
  // while IsLoaded() is false and the source is gone.
  SoundPtr _currentAudio;
  // Shared pointers, so that a game can still be asked whether it has left after everything else
  // has let go of it.
  HIDDEN std::vector<std::shared_ptr<Engine::HotCode>> _users;  // none stands for the host
  bool _mute = false;
  float _volume = 1;
  bool _isPaused = false;
};

}  // namespace Pivra::Impl::Aud::Master
