#pragma once

#include "host/audio/sound_list.h"

namespace Pivra::Impl::Aud::Master {

/// Plays all its tracks at once, one of them aloud, and fades from one to the next. The tracks start in the first frame.
class MultiTrackAudio : public Engine::Component, public Aud::IAudioMultiTrack {
  REFLECT(AnswersWhenDestroyed)
 public:
  enum class PlayState { NotPlaying, Playing, Stopping };

  /// Clears the fades in the options of the sounds, which fade together. Throws when it is called again.
  HIDDEN void SetData(std::shared_ptr<AudioChannel> channel, SoundList sounds, Aud::MultiTrackOptionsPtr options);

  PROPERTY bool Initialized = false;  ///< For the caller's own use.
  PROPERTY Engine::Text Key() const { return nullptr; }

  void SwitchTrack(int32_t trackIndex) override;
  void SyncTracks() override;

  // These belong to single sounds, and throw.
  bool IsLoaded() const override;
  Engine::ErrorPtr Exception() const override;
  bool Loop() const override;
  void SetLoop(bool value) override;
  bool IsPlaying() const override;

  bool Disposed() const override { return _disposed || IsDestroyed(); }
  void Dispose() override;
  float Volume() const override;
  void SetVolume(float value) override;
  bool Mute() const override;
  void SetMute(bool value) override;
  void Play(float delay = 0) override;
  void Pause(bool immediate = false) override;
  void UnPause() override;
  void Stop(bool force = false, bool invokeCompleteEvent = false) override;
  void Restart(float delay = 0) override;

 protected:
  void OnStart() override;
  void OnUpdate() override;

 private:
  bool IsReady() const { return !_disposed && !_tracks.empty(); }
  bool IsFading() const { return _currentFadeTime < _options->fadeDuration; }
  Aud::IAudioPlaybackInfoPtr Audible() const;
  template <class F>
  void ForEach(F&& call) const;
  void RollTracks();
  void StepFade();
  void FadeOutThen(Engine::Action<> action, bool immediately);
  void OnFadeComplete();

  std::shared_ptr<AudioChannel> _channel;
  SoundList _sounds;
  std::vector<Aud::IAudioPlaybackInfoPtr> _tracks;  // a track without a clip is none
  Aud::MultiTrackOptionsPtr _options;
  Engine::Action<> _fadeComplete;
  float _currentFadeTime = 0;
  int32_t _currentTrackIndex = 0;
  PlayState _playState = PlayState::NotPlaying;
  bool _isStopping = false;  // by a fade; only playing it anew brings it back
  bool _disposed = false;
};

}  // namespace Pivra::Impl::Aud::Master
