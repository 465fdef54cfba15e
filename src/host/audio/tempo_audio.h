#pragma once

#include "host/audio/audio_playback_info.h"

namespace Pivra::Impl::Aud::Master {

/// Counts the beats or bars of one sound, and ends with it. Each is reported in the first frame in which the sound has
/// passed it by 0.06 seconds; after a long frame some are left out.
class TempoAudio : public Engine::Component, public Aud::ITempoAudioPlaybackInfo {
  REFLECT(AnswersWhenDestroyed)
 public:
  using TempoEvent = Engine::Event<int32_t>;

  void SetData(const std::shared_ptr<AudioPlaybackInfo>& audio, float bpm, int32_t meterType, Aud::TempoType tempoMode);

  TempoEvent& OnTempo() override { return _onTempo; }
  void SyncTempo(float time = -1) override;
  /// Moves the sound to this beat or bar, which is then reported.
  void Goto(int32_t number, Aud::TempoType mode) override;
  /// Like `SyncTempo`. Without `offset`, the beat that `t` lies in isn't reported again.
  void SyncTime(float t, bool offset = true);

  // These give what the sound has. When the sound has ended, they give what a sound has that isn't loaded.
  Engine::Event<Aud::IAudioPlaybackInfoPtr>& PlaybackComplete() override;
  Aud::IAudioChannelPtr Channel() const override { return _currentAudio ? _currentAudio->Channel() : nullptr; }
  float Length() const override { return _currentAudio ? _currentAudio->Length() : 0; }
  Engine::Ref<Engine::AudioSource> Source() const override;
  int32_t Priority() const override { return _currentAudio ? _currentAudio->Priority() : 0; }
  bool AutoDispose() const override { return !_currentAudio || _currentAudio->AutoDispose(); }
  void SetAutoDispose(bool value) override;
  void MarkAsCrossSceneAudio() override;
  bool IsLoaded() const override { return _currentAudio && _currentAudio->IsLoaded(); }
  Engine::ErrorPtr Exception() const override { return _currentAudio ? _currentAudio->Exception() : nullptr; }
  float Volume() const override { return _currentAudio ? _currentAudio->Volume() : 1; }
  void SetVolume(float value) override;
  bool Mute() const override { return _currentAudio && _currentAudio->Mute(); }
  void SetMute(bool value) override;
  bool Loop() const override { return _currentAudio && _currentAudio->Loop(); }
  void SetLoop(bool value) override;
  bool IsPlaying() const override { return _currentAudio && _currentAudio->IsPlaying(); }
  void Play(float delay = 0) override;
  void Pause(bool immediate = false) override;
  void UnPause() override;
  void Stop(bool force = false, bool invokeCompleteEvent = true) override;
  void Restart(float delay = 0) override;

  Engine::Text Key() const override { return nullptr; }
  Aud::ReleasePolicy ReleasePolicy() const override { return _releasePolicy; }
  void SetReleasePolicy(Aud::ReleasePolicy value) override { _releasePolicy = value; }
  bool Disposed() const override { return _disposed || IsDestroyed(); }
  void Dispose() override;

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  bool HasTempo() const { return _triggerTime > 0 && std::isfinite(_triggerTime); }
  bool IsReady() const { return !_disposed && IsLoaded() && HasTempo(); }
  void Step();

  std::shared_ptr<AudioPlaybackInfo> _currentAudio;
  Aud::TempoType _tempoMode = Aud::TempoType::EveryBeat;
  float _meterType = 4;
  float _beat = 0;         // in seconds
  float _triggerTime = 0;  // between two reports
  float _lastTime = 0;     // of the last report
  TempoEvent _onTempo;
  Engine::Event<Aud::IAudioPlaybackInfoPtr> _noEvent;
  Aud::ReleasePolicy _releasePolicy = Aud::ReleasePolicy::None;
  bool _disposed = false;
};

}  // namespace Pivra::Impl::Aud::Master
