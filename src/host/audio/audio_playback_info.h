#pragma once

#include "engine/scene/hot_code.h"
#include "host/audio/audio_monitor.h"

namespace Pivra::Impl::Aud::Master {

class AudioChannel;

/// A sound that a channel has started, or the reason why it couldn't.
class AudioPlaybackInfo : public Aud::IAudioPlaybackInfo, public std::enable_shared_from_this<AudioPlaybackInfo> {
  REFLECT()
 public:
  /// Binds a sound to the source that plays it.
  HIDDEN static std::shared_ptr<AudioPlaybackInfo> Start(const Engine::Text& key, std::shared_ptr<AudioChannel> channel,
                                                         const Engine::Ref<Engine::AudioSource>& source,
                                                         int32_t priority, bool ownsSource);
  AudioPlaybackInfo(Engine::Text key, Engine::ErrorPtr exception);
  HIDDEN explicit AudioPlaybackInfo(Engine::Text key);  ///< Makes a playback that `Start` begins.
  ~AudioPlaybackInfo() override;

  Engine::Event<Aud::IAudioPlaybackInfoPtr>& PlaybackComplete() override { return _playbackComplete; }
  Aud::IAudioChannelPtr Channel() const override;
  float Length() const override;
  Engine::Ref<Engine::AudioSource> Source() const override { return _source; }
  int32_t Priority() const override { return _priority; }
  bool AutoDispose() const override { return _autoDispose; }
  void SetAutoDispose(bool value) override { _autoDispose = value; }
  void MarkAsCrossSceneAudio() override;
  Aud::ReleasePolicy ReleasePolicy() const override { return _releasePolicy; }
  void SetReleasePolicy(Aud::ReleasePolicy value) override { _releasePolicy = value; }

  Engine::Text Key() const override { return _key; }
  bool IsLoaded() const override { return _source && !_disposed; }
  Engine::ErrorPtr Exception() const override { return _exception; }
  bool Disposed() const override { return _disposed; }
  void Dispose() override;

  float Volume() const override;
  void SetVolume(float value) override;
  bool Mute() const override;
  void SetMute(bool value) override;
  bool Loop() const override;
  void SetLoop(bool value) override;
  bool IsPlaying() const override;
  void Play(float delay = 0) override;
  void Pause(bool immediate = false) override;
  void UnPause() override;
  void Stop(bool force = false, bool invokeCompleteEvent = true) override;
  void Restart(float delay = 0) override;

  /// Set when the output was reset, which has interrupted the sound. The monitor starts it again.
  HIDDEN bool AudioJustReset = false;
  /// Whether the source ends with the sound. That of a preloaded clip stays with the clip, which can be played again.
  HIDDEN bool OwnsSource() const { return _ownsSource; }
  HIDDEN std::shared_ptr<Engine::HotCode> User;  ///< The game that has started the sound; none when the host has.
  HIDDEN void RaisePlaybackComplete();
  HIDDEN void SetAsDisposed();

 private:
  Engine::Text _key;
  Engine::ErrorPtr _exception;
  Engine::Event<Aud::IAudioPlaybackInfoPtr> _playbackComplete;
  std::shared_ptr<AudioChannel> _channel;  // none once the sound is released
  Engine::Ref<Engine::AudioSource> _source;
  Engine::Ref<AudioMonitor> _monitor;
  int32_t _priority = 0;
  Aud::ReleasePolicy _releasePolicy = Aud::ReleasePolicy::None;
  bool _ownsSource = true;
  bool _autoDispose = true;
  bool _markedCrossScene = false;
  bool _disposed = false;
};

}  // namespace Pivra::Impl::Aud::Master
