#pragma once

#include "host/audio/sound_list.h"

namespace Pivra::Impl::Aud::Master {

/// Plays sounds one after another. The first one starts in the first frame, each other one when the one before completes.
class SequenceAudio : public Engine::Component, public Aud::ISequencePlaybackInfo {
  REFLECT(AnswersWhenDestroyed)
 public:
  /// Throws when it is called again.
  HIDDEN void SetData(std::shared_ptr<AudioChannel> channel, SoundList sounds);

  int32_t PlayOptionsCount() const { return static_cast<int32_t>(_sounds.Count()); }
  void PlayNext();

  Aud::IAudioPlaybackInfoPtr CurrentPlaybackInfo() const override { return _current; }
  bool AutoDispose() const override { return _autoDispose; }
  void SetAutoDispose(bool value) override { _autoDispose = value; }
  void RestartSequence(float delay = 0) override;
  void StopSequence(Aud::SequenceStopStrategy strategy) override;

  bool IsLoaded() const override { return false; }
  Engine::ErrorPtr Exception() const override { return nullptr; }
  bool Disposed() const override { return _disposed || IsDestroyed(); }
  void Dispose() override;

  // These give what the present sound has. The first three can't be set.
  float Volume() const override { return _current ? _current->Volume() : 0; }
  void SetVolume(float value) override;
  bool Mute() const override { return _current && _current->Mute(); }
  void SetMute(bool value) override;
  bool Loop() const override { return _current && _current->Loop(); }
  void SetLoop(bool value) override;
  bool IsPlaying() const override { return _current && _current->IsPlaying(); }
  void Play(float delay = 0) override;
  void Pause(bool immediate = false) override;
  void UnPause() override;
  void Stop(bool force = false, bool invokeCompleteEvent = true) override;
  void Restart(float delay = 0) override;

 protected:
  void OnStart() override;

 private:
  bool HasCurrent() const { return !_disposed && _current && !_current->Disposed(); }

  std::shared_ptr<AudioChannel> _channel;
  SoundList _sounds;
  Aud::IAudioPlaybackInfoPtr _current;
  size_t _nextIndex = 0;
  bool _autoDispose = true;
  bool _disposed = false;
};

}  // namespace Pivra::Impl::Aud::Master
