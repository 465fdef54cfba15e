/*
 * Fades the sound on one audio source and finds out when it has ended. SetPlaybackInfo binds a
 * sound, after which Play, Pause, UnPause and Stop act on the source directly or begin a fade
 * whose closing action does so. Every update moves the fade on, then reads the source's time to
 * resume after a reset or to report the end. OnAudioComplete raises the event and releases a sound
 * that disposes itself.
 */
#include "host/audio/audio_monitor.h"

#include "engine/scene/frame.h"
#include "host/audio/audio_playback_info.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

namespace {

constexpr float kEnd = 0.05f;  // a sound counts as complete so many seconds before its end

}  // namespace

void AudioMonitor::SetPlaybackInfo(std::shared_ptr<AudioPlaybackInfo> info) {
  _aud = Owner()->GetComponent<AudioSource>();
  // Binding the same sound again keeps its fade. Another sound clears all of it, or the closing
  // action of the old fade could stop the new sound. Fade options must therefore be set after the
  // sound is bound.
  if (info == _playbackInfo) return;
  _playbackInfo = std::move(info);
  _lastTime = 0;
  _dontCallComplete = false;
  _fadeOptions = nullptr;
  _fadeData = {};
}

float AudioMonitor::Volume() const { return _aud ? _aud->Volume() : -1; }
void AudioMonitor::SetVolume(float value) {
  if (_aud) _aud->SetVolume(value);
}
bool AudioMonitor::Mute() const { return _aud && _aud->Mute(); }
void AudioMonitor::SetMute(bool value) {
  if (_aud) _aud->SetMute(value);
}

Ref<AudioMonitor> AudioMonitor::Play(float delay) {
  if (!_aud) return this;
  _aud->Play(delay);
  InitFadeIn();
  return this;
}

Ref<AudioMonitor> AudioMonitor::ReStart(float delay) {
  if (_aud) _aud->SetTime(0);
  return Play(delay);
}

Ref<AudioMonitor> AudioMonitor::Pause(bool immediate) {
  if (!_aud) return this;
  // A fade towards Stop is left alone by a gentle pause, which would otherwise replace the stop
  // with a pause.
  if (immediate) _aud->Pause();
  else if (!IsFadingToStop()) InitFadeOut({_aud, &AudioSource::Pause});
  return this;
}

Ref<AudioMonitor> AudioMonitor::UnPause() {
  if (!_aud) return this;
  _aud->UnPause();
  // Starting the fade-in overwrites a pause fade that is still running, so its Pause is no longer
  // carried out.
  if (!IsFadingToStop()) InitFadeIn();
  return this;
}

Ref<AudioMonitor> AudioMonitor::Stop(bool force, bool callComplete) {
  if (!_aud) return this;
  // Stored because the end is noticed only in a later update, after the fade if there is one.
  _dontCallComplete = !callComplete;
  if (force) _aud->Stop();
  else InitFadeOut({_aud, &AudioSource::Stop});
  return this;
}

void AudioMonitor::MarkAsCrossSceneAudio() {
  if (!Owner()->Parent()) Owner()->KeepAcrossLoads();
}

void AudioMonitor::InitFadeIn() {
  if (!_fadeOptions) return;
  // A fade time of 0 must not get into _fadeData, as StepFade divides by it. The volume is set at
  // once instead.
  if (_fadeOptions->FadeInTime() > 0) {
    _fadeData = {.currentMode = FadeMode::FadeIn,
                 .fadeTime = _fadeOptions->FadeInTime(),
                 .targetVolume = _fadeOptions->FadeInVolume(),
                 .currentFadeOption = _fadeOptions->FadeInOption()};
  } else {
    _fadeData = {};
    SetVolume(_fadeOptions->FadeInVolume());
  }
}

void AudioMonitor::InitFadeOut(Action<> onComplete) {
  if (_fadeOptions && _fadeOptions->FadeOutTime() > 0) {
    // The fade starts from the present volume, not the full one. If a fade-in to 0.8 has come to
    // 0.4, the sound falls from 0.4 to 0 without a jump.
    _fadeData = {.currentMode = FadeMode::FadeOut,
                 .fadeTime = _fadeOptions->FadeOutTime(),
                 .targetVolume = Volume(),
                 .currentFadeOption = _fadeOptions->FadeOutOption(),
                 .onComplete = std::move(onComplete)};
  } else if (onComplete) {
    onComplete();
  }
}

/// A sound that was stopped is over for its caller, so only playing it anew brings it back.
bool AudioMonitor::IsFadingToStop() const { return _fadeData.onComplete == Action<>{_aud, &AudioSource::Stop}; }

void AudioMonitor::StepFade() {
  if (_fadeData.currentMode == FadeMode::None) return;
  _fadeData.currentFadeTime += Time::UnscaledDelta();  // as the sound itself; a pause menu stops only the game's time
  // With a fade time of 2 seconds, half a second gives 0.25. The clamp makes a late last frame
  // land exactly on the final volume.
  const float t = std::clamp(_fadeData.currentFadeTime / _fadeData.fadeTime, 0.0f, 1.0f);
  const bool rises = _fadeData.currentMode == FadeMode::FadeIn;
  SetVolume(Aud::EvaluteEase(
      _fadeData.currentFadeOption, rises ? 0 : _fadeData.targetVolume, rises ? _fadeData.targetVolume : 0, t));
  if (t < 1) return;
  // Mode and action are cleared before the call, so that a fade begun by the action isn't wiped
  // out afterwards.
  _fadeData.currentMode = FadeMode::None;
  if (const Action<> onComplete = std::exchange(_fadeData.onComplete, nullptr)) onComplete();
}

void AudioMonitor::OnUpdate() { UpdateImmediately(); }

void AudioMonitor::UpdateImmediately() {
  if (!_playbackInfo || !_playbackInfo->IsLoaded() || !_aud) return;
  const float length = _aud->Clip() ? _aud->Clip()->Length() : 0;
  // A looping sound has no end to fade towards, and one that still waits for its delay hasn't
  // begun.
  const bool comesToItsEnd = !_aud->Loop() && !_aud->IsWaiting();
  // A 10 second clip with a fade-out of 2 seconds starts to fade at second 8. The check of the
  // mode keeps the fade from starting anew in each frame.
  if (comesToItsEnd && _fadeOptions && _fadeOptions->FadeOutTime() > 0 && _fadeData.currentMode != FadeMode::FadeOut &&
      _fadeOptions->FadeOutTime() >= length - _aud->Time()) {
    InitFadeOut();
  }
  StepFade();

  const float time = _aud->Time();
  const bool isPlaying = _aud->IsPlaying();
  // Remembers the last position at which the source was seen running, to which a reset sound
  // returns.
  if (isPlaying && time > 0) _lastTime = time;
  // Has to come before the test for the end, where an interrupted source that stands at 0 would
  // count as complete.
  if (_playbackInfo->AudioJustReset) {
    _aud->Play();
    _aud->SetTime(_lastTime);
    _playbackInfo->AudioJustReset = false;
  } else if (isPlaying ? comesToItsEnd && length - time < kEnd : time == 0) {
    // While playing, a 10 second clip is complete just after 9.95. When not playing, only time 0
    // counts, so a sound paused at second 3 is not taken for a finished one.
    OnAudioComplete(!_dontCallComplete);
  }
}

void AudioMonitor::OnAudioComplete(bool callComplete) {
  // The local pointer keeps the sound alive while listeners run, and shows afterwards whether they
  // have bound another one.
  const std::shared_ptr<AudioPlaybackInfo> completed = _playbackInfo;
  if (!completed || completed->Disposed()) return;
  if (callComplete) completed->RaisePlaybackComplete();
  // A listener may have started another sound on this source.
  if (_playbackInfo != completed || !completed->AutoDispose()) return;
  // The source plays the last moments without this, so a fade comes to its end now.
  if (_aud && _aud->Time() > 0 && _fadeData.currentMode == FadeMode::FadeOut) SetVolume(0);
  completed->Dispose();
  _playbackInfo = nullptr;
}

void AudioMonitor::OnDestroy() {
  // If the object is destroyed, for instance with its scene, the sound is released with it and
  // doesn't linger without a source.
  if (_playbackInfo) _playbackInfo->Dispose();
}

}  // namespace Pivra::Impl::Aud::Master
