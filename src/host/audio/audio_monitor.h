#pragma once

#include "host/services/aud/aud.h"

namespace Pivra::Impl::Aud::Master {

class AudioPlaybackInfo;

/// Stands beside an audio source, fades its present sound and notices when it has ended. It stays with the source from
/// one sound to the next.
class AudioMonitor : public Engine::Component {
  REFLECT()
 public:
  enum class FadeMode { None, FadeIn, FadeOut };

  PROPERTY std::shared_ptr<AudioPlaybackInfo> PlaybackInfo() const { return _playbackInfo; }
  HIDDEN void SetPlaybackInfo(std::shared_ptr<AudioPlaybackInfo> info);
  PROPERTY Aud::FadeOptionsPtr FadeOptions() const { return _fadeOptions; }
  void SetFadeOptions(Aud::FadeOptionsPtr value) { _fadeOptions = std::move(value); }
  PROPERTY float Volume() const;  ///< -1 when the source is gone.
  void SetVolume(float value);
  PROPERTY bool Mute() const;
  void SetMute(bool value);

  // Each returns the monitor itself.
  Engine::Ref<AudioMonitor> Play(float delay = 0);
  Engine::Ref<AudioMonitor> ReStart(float delay = 0);
  Engine::Ref<AudioMonitor> Pause(bool immediate = false);
  Engine::Ref<AudioMonitor> UnPause();
  Engine::Ref<AudioMonitor> Stop(bool force = false, bool callComplete = true);

  void MarkAsCrossSceneAudio();  ///< Keeps the object when its scene ends, unless it belongs to another object.
  void UpdateImmediately();      ///< Does now what happens in every frame.

 protected:
  void OnUpdate() override;
  void OnDestroy() override;

 private:
  struct FadeData {
    FadeMode currentMode = FadeMode::None;
    float fadeTime = 0;
    float currentFadeTime = 0;
    float targetVolume = 0;
    Engine::Value currentFadeOption;
    Engine::Action<> onComplete;
  };

  void InitFadeIn();
  void InitFadeOut(Engine::Action<> onComplete = nullptr);
  bool IsFadingToStop() const;
  void StepFade();
  void OnAudioComplete(bool callComplete);

  Engine::Ref<Engine::AudioSource> _aud;
  std::shared_ptr<AudioPlaybackInfo> _playbackInfo;
  Aud::FadeOptionsPtr _fadeOptions;
  FadeData _fadeData;
  bool _dontCallComplete = false;
  float _lastTime = 0;
};

}  // namespace Pivra::Impl::Aud::Master
