/*
 * Turns the playing position of one sound into numbered reports of beats or bars. `SetData`
 * derives the interval between reports from the tempo, and `Step` compares the position with
 * `_lastTime` each frame. `SyncTime` and `Goto` move that same mark to choose which number is due
 * next. Most other calls are passed on to the sound.
 */
#include "host/audio/tempo_audio.h"

#include <cmath>

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

namespace {

constexpr float kShift = 0.06f;  // a beat is reported so many seconds later

}  // namespace

void TempoAudio::SetData(const std::shared_ptr<AudioPlaybackInfo>& audio, float bpm, int32_t meterType,
                         Aud::TempoType tempoMode) {
  if (_disposed) return;
  _currentAudio = audio;
  _tempoMode = tempoMode;
  _meterType = static_cast<float>(meterType);
  _beat = 60 / bpm;
  // At 120 beats a minute and a meter of 4, a beat lasts 0.5 seconds and a bar 2. A tempo of zero
  // gives an infinite interval and a negative one a negative interval; `HasTempo` refuses both.
  _triggerTime = (tempoMode == Aud::TempoType::EveryBar ? _meterType * 60 : 60) / bpm;
}

void TempoAudio::OnStart() { Step(); }
void TempoAudio::OnUpdate() { Step(); }

void TempoAudio::Step() {
  if (!_currentAudio || _currentAudio->Disposed()) return Dispose();
  if (!IsReady() || !IsPlaying()) return;
  const float time = Source()->Time() - kShift;
  if (time - _lastTime < _triggerTime) return;
  constexpr float kMost = 1 << 30;  // an absurd tempo has more beats than an int can count
  const auto number = static_cast<int32_t>(std::min(time / _triggerTime, kMost));
  // The mark is set to a multiple of the interval, so late frames don't add up to a drift. With an
  // interval of 0.5 and a position of 1.57, `time` is 1.51, the number 3 and the mark 1.5. It is
  // set before the event, so a handler that calls `Goto` or `SyncTempo` has the last word.
  _lastTime = _triggerTime * static_cast<float>(number);
  _onTempo(number);
}

void TempoAudio::SyncTempo(float time) {
  if (!IsReady()) return;
  SyncTime(time == -1 ? Source()->Time() : time);
}

void TempoAudio::SyncTime(float t, bool offset) {
  // With an interval of 0.5 and `t` at 1.3, the quotient is cut to 2. The offset puts the mark at
  // 0.5, so beat 2 is due again; without it the mark is 1.0 and beat 3 comes next.
  if (HasTempo()) _lastTime = _triggerTime * (std::trunc(t / _triggerTime) - (offset ? 1.0f : 0.0f));
}

void TempoAudio::Goto(int32_t number, Aud::TempoType mode) {
  if (!IsReady()) return;
  constexpr float kBefore = 0.01f;
  const float beats = static_cast<float>(number) * (mode == Aud::TempoType::EveryBar ? _meterType : 1);
  // Beat 8 at 0.5 seconds each puts the sound at 3.99, just before the beat. The mark becomes 3.5
  // when beats are reported, so number 8 is due at 4.06.
  Source()->SetTime(std::max(beats * _beat - kBefore, 0.0f));
  // The target may be given in beats while bars are reported, or the other way round, so it is
  // converted to the unit of the reports.
  const float perReport = _tempoMode == Aud::TempoType::EveryBar ? _meterType : 1;
  _lastTime = _triggerTime * (std::trunc(beats / perReport) - 1);
}

void TempoAudio::Dispose() {
  if (std::exchange(_disposed, true)) return;
  if (_currentAudio) _currentAudio->Dispose();
  _currentAudio = nullptr;
  Destroy(Owner());
}

Event<Aud::IAudioPlaybackInfoPtr>& TempoAudio::PlaybackComplete() {
  // The spare event is a member, so there is something to refer to after the sound has been
  // released.
  return _currentAudio ? _currentAudio->PlaybackComplete() : _noEvent;
}
Ref<AudioSource> TempoAudio::Source() const { return _currentAudio ? _currentAudio->Source() : nullptr; }

void TempoAudio::SetAutoDispose(bool value) {
  if (_currentAudio) _currentAudio->SetAutoDispose(value);
}
void TempoAudio::MarkAsCrossSceneAudio() {
  if (_currentAudio) _currentAudio->MarkAsCrossSceneAudio();
}
void TempoAudio::SetVolume(float value) {
  if (_currentAudio) _currentAudio->SetVolume(value);
}
void TempoAudio::SetMute(bool value) {
  if (_currentAudio) _currentAudio->SetMute(value);
}
void TempoAudio::SetLoop(bool value) {
  if (_currentAudio) _currentAudio->SetLoop(value);
}
void TempoAudio::Play(float delay) {
  // The counter isn't told of this or the calls below; `Step` asks `IsPlaying` each frame instead.
  if (_currentAudio) _currentAudio->Play(delay);
}
void TempoAudio::Pause(bool immediate) {
  if (_currentAudio) _currentAudio->Pause(immediate);
}
void TempoAudio::UnPause() {
  if (_currentAudio) _currentAudio->UnPause();
}
void TempoAudio::Stop(bool force, bool invokeCompleteEvent) {
  if (_currentAudio) _currentAudio->Stop(force, invokeCompleteEvent);
}
void TempoAudio::Restart(float delay) {
  if (_currentAudio) _currentAudio->Restart(delay);
}

}  // namespace Pivra::Impl::Aud::Master
