/*
 * Starts all sounds of a list together at volume zero, then moves the volumes frame by frame so
 * that one track rises while the others fall. `SetData` has to come before `OnStart`, which
 * creates the tracks; calls that check `IsReady` do nothing until then. The fades share one clock,
 * `_currentFadeTime`: setting it to zero begins a fade, and `StepFade` advances it up to the fade
 * duration. `_playState` decides whether the current track may rise, and `_fadeComplete` holds
 * what is to happen at the end.
 */
#include "host/audio/multi_track_audio.h"

#include "engine/scene/frame.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

void MultiTrackAudio::SetData(std::shared_ptr<AudioChannel> channel, SoundList sounds,
                              Aud::MultiTrackOptionsPtr options) {
  if (_channel) throw InvalidOperationException("已经设置过数据");
  _channel = std::move(channel);
  _sounds = std::move(sounds);
  for (size_t i = 0; i < _sounds.Count(); ++i) _sounds.Options(i).FadeOptions = nullptr;
  _options = options ? std::move(options) : std::make_shared<Aud::MultiTrackOptions>();
}

template <class F>
void MultiTrackAudio::ForEach(F&& call) const {
  for (const Aud::IAudioPlaybackInfoPtr& track : _tracks) {
    if (track) call(*track);
  }
}

void MultiTrackAudio::OnStart() {
  if (_disposed || !_channel) return;
  _sounds.Preload(*_channel);
  RollTracks();
  if (_tracks.empty()) return;
  _currentFadeTime = 0;
  // With three tracks an index of 5 becomes 2 and -1 becomes 0. The check for an empty list has to
  // come first, since `std::clamp` needs an upper bound that isn't below the lower one.
  _currentTrackIndex = std::clamp(_options->initTrackIndex, 0, static_cast<int32_t>(_tracks.size()) - 1);
}

void MultiTrackAudio::RollTracks() {
  // A null result is stored too, so that a track has the same index as its sound.
  for (size_t i = 0; i < _sounds.Count(); ++i) _tracks.push_back(_sounds.Play(i, *_channel));
  ForEach([](Aud::IAudioPlaybackInfo& track) {
    track.SetVolume(0);
    track.SetAutoDispose(false);
  });
  _playState = PlayState::Playing;
}

void MultiTrackAudio::OnUpdate() { StepFade(); }

void MultiTrackAudio::StepFade() {
  // The step that reaches the full duration makes `IsFading` false, so the end of a fade is
  // handled once.
  if (!IsReady() || !IsFading()) return;
  _currentFadeTime += Time::UnscaledDelta();  // as the tracks themselves; see `AudioMonitor`
  const float t = std::clamp(_currentFadeTime / _options->fadeDuration, 0.0f, 1.0f);
  const float target = _options->targetVolume;
  const float risen = Aud::EvaluteEase(_options->fadeOption, 0, target, t);
  for (size_t i = 0; i < _tracks.size() && _playState != PlayState::NotPlaying; ++i) {
    if (!_tracks[i]) continue;
    const bool rises = _playState == PlayState::Playing && std::cmp_equal(i, _currentTrackIndex);
    const float volume = _tracks[i]->Volume();
    // The comparison with the present volume keeps a fade that begins in the middle of another
    // from jumping back. With a target of 1 and `risen` at 0.25, a rising track at 0.1 goes to
    // 0.25, a falling one at 1 goes to 0.75, and a falling one at 0.3 stays there.
    _tracks[i]->SetVolume(rises ? std::max(volume, risen) : std::min(volume, target - risen));
  }
  if (t >= 1) OnFadeComplete();
}

void MultiTrackAudio::OnFadeComplete() {
  // The action is taken out before it is called, so it runs once, and one that it sets itself is
  // kept.
  if (const Action<> action = std::exchange(_fadeComplete, nullptr)) action();
}

Aud::IAudioPlaybackInfoPtr MultiTrackAudio::Audible() const {
  // This can be null even when there are tracks, because the current sound may have no clip.
  return _tracks.empty() ? nullptr : _tracks[static_cast<size_t>(_currentTrackIndex)];
}

void MultiTrackAudio::SwitchTrack(int32_t trackIndex) {
  if (!IsReady()) return;
  if (trackIndex < 0 || std::cmp_greater_equal(trackIndex, _tracks.size())) {
    throw ArgumentOutOfRangeException("trackIndex");
  }
  // Resetting the clock starts the crossfade. During a fade to silence it also puts off the
  // pending action, and the new index matters only once the tracks play again.
  _currentFadeTime = 0;
  _currentTrackIndex = trackIndex;
}

void MultiTrackAudio::SyncTracks() {
  const Aud::IAudioPlaybackInfoPtr audible = Audible();
  if (!IsReady() || !audible || !audible->Source()) return;
  const float time = audible->Source()->Time();
  ForEach([time](Aud::IAudioPlaybackInfo& track) {
    if (track.Source()) track.Source()->SetTime(time);
    track.Play(0);
  });
}

float MultiTrackAudio::Volume() const { return Audible() ? Audible()->Volume() : 0; }

void MultiTrackAudio::SetVolume(float value) {
  if (!_options) return;
  _options->targetVolume = value;
  // During a fade only the target changes here, and the next `StepFade` reads it.
  if (Audible() && !IsFading()) Audible()->SetVolume(value);
}

// `SetMute` gives all tracks the same value, so the first one answers for them.
bool MultiTrackAudio::Mute() const { return !_tracks.empty() && _tracks[0] && _tracks[0]->Mute(); }

void MultiTrackAudio::SetMute(bool value) {
  ForEach([value](Aud::IAudioPlaybackInfo& track) { track.SetMute(value); });
}

/// Without a fade time nothing would ever come to its end, so the action follows at once.
void MultiTrackAudio::FadeOutThen(Action<> action, bool immediately) {
  _fadeComplete = std::move(action);
  if (!immediately) {
    _currentFadeTime = 0;
    _playState = PlayState::Stopping;
  }
  if (immediately || _options->fadeDuration <= 0) OnFadeComplete();
}

void MultiTrackAudio::Pause(bool immediate) {
  // A pause during a fading stop is ignored, as it would replace the action that stops the tracks.
  if (!IsReady() || _isStopping) return;
  const Action<> pause = [this] { ForEach([](Aud::IAudioPlaybackInfo& track) { track.Pause(true); }); };
  if (_playState == PlayState::Playing) FadeOutThen(pause, immediate);
  else _fadeComplete = pause;
}

void MultiTrackAudio::UnPause() {
  if (!IsReady() || _isStopping || _playState == PlayState::Playing) return;
  ForEach([](Aud::IAudioPlaybackInfo& track) { track.UnPause(); });
  _currentFadeTime = 0;
  _playState = PlayState::Playing;
  // Otherwise a pause still waiting for its fade would be carried out when the tracks have risen
  // again.
  _fadeComplete = nullptr;
  StepFade();
}

void MultiTrackAudio::Stop(bool force, bool) {
  if (!IsReady()) return;
  _isStopping = !force;
  FadeOutThen([this] { ForEach([](Aud::IAudioPlaybackInfo& track) { track.Stop(true, true); }); }, force);
}

void MultiTrackAudio::Play(float delay) {
  if (!IsReady() || _playState == PlayState::Playing) return;
  ForEach([delay](Aud::IAudioPlaybackInfo& track) { track.Play(delay); });
  _currentFadeTime = 0;
  _playState = PlayState::Playing;  // after a fade to silence it would stay silent
  _isStopping = false;
  _fadeComplete = nullptr;
  StepFade();
}

void MultiTrackAudio::Restart(float delay) {
  if (!IsReady()) return;
  _fadeComplete = nullptr;
  _isStopping = false;
  // `Play` returns at once in this state, so the tracks are restarted directly and no new fade
  // begins. In the other states they are rewound first, and `Play` then fades them in.
  if (_playState == PlayState::Playing) {
    ForEach([delay](Aud::IAudioPlaybackInfo& track) { track.Restart(delay); });
    return;
  }
  ForEach([](Aud::IAudioPlaybackInfo& track) {
    if (track.Source()) track.Source()->SetTime(0);
  });
  Play(delay);
}

void MultiTrackAudio::Dispose() {
  _disposed = true;
  _fadeComplete = nullptr;
  if (_tracks.empty()) return;
  // The member is emptied before the tracks are disposed, so a call that comes back here meanwhile
  // finds none, and a second `Dispose` returns above.
  for (const Aud::IAudioPlaybackInfoPtr& track : std::exchange(_tracks, {})) {
    if (track) track->Dispose();
  }
  _sounds.DisposePreloaded();
  Destroy(Owner());
}

bool MultiTrackAudio::IsLoaded() const { throw NotImplementedException(); }
ErrorPtr MultiTrackAudio::Exception() const { throw NotImplementedException(); }
bool MultiTrackAudio::Loop() const { throw NotImplementedException(); }
void MultiTrackAudio::SetLoop(bool) { throw NotImplementedException(); }
bool MultiTrackAudio::IsPlaying() const { throw NotImplementedException(); }

}  // namespace Pivra::Impl::Aud::Master
