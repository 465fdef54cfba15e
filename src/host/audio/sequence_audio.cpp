/*
 * Plays a list of sounds in turn by letting the completion of each one start the next. `SetData`
 * supplies the channel and the sounds, and `OnStart` loads them and begins at the first.
 * `_nextIndex` names the sound after the current one, so the order is changed by moving it before
 * the current sound ends. Once it has reached the count, `PlayNext` disposes the whole sequence if
 * `_autoDispose` is set.
 */
#include "host/audio/sequence_audio.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

void SequenceAudio::SetData(std::shared_ptr<AudioChannel> channel, SoundList sounds) {
  if (_channel) throw InvalidOperationException("已经设置过数据");
  if (_disposed) return;
  _channel = std::move(channel);
  _sounds = std::move(sounds);
}

void SequenceAudio::OnStart() {
  if (_disposed || !_channel) return;
  _sounds.Preload(*_channel);
  RestartSequence();
}

void SequenceAudio::RestartSequence(float) {
  if (_disposed) return;
  if (HasCurrent()) _current->Dispose();
  _nextIndex = 0;
  PlayNext();
}

void SequenceAudio::PlayNext() {
  if (_disposed || !_channel) return;
  while (_nextIndex < _sounds.Count()) {
    _current = _sounds.Play(_nextIndex, *_channel);
    if (!_current) return;
    ++_nextIndex;
    // A handler added now would come too late for such a sound, so the loop itself goes on to the
    // next.
    if (_current->Disposed() && !_current->Exception()) continue;  // so short that it has completed already
    // The sound may outlive this component, so the handler checks its reference before using it.
    _current->PlaybackComplete() += [self = Ref<SequenceAudio>(this)](const Aud::IAudioPlaybackInfoPtr&) {
      if (self) self->PlayNext();
    };
    return;
  }
  if (_autoDispose) Dispose();
}

void SequenceAudio::StopSequence(Aud::SequenceStopStrategy strategy) {
  if (_disposed) return;
  const bool playsLast = strategy == Aud::SequenceStopStrategy::PlayLastSound && _nextIndex < _sounds.Count();
  // The index has to be set before `Stop`, whose completion event leads to `PlayNext`. With five
  // sounds and `_nextIndex` at 2, playing the last sets it to 4; otherwise it becomes 5 and
  // nothing follows.
  _nextIndex = playsLast ? _sounds.Count() - 1 : _sounds.Count();
  if (HasCurrent()) _current->Stop(playsLast || strategy == Aud::SequenceStopStrategy::StopImmeditate, true);
}

void SequenceAudio::Dispose() {
  // The flag is set first, so a completion raised while the sound is disposed can't start another
  // one.
  if (std::exchange(_disposed, true)) return;
  if (_current && !_current->Disposed()) _current->Dispose();
  _sounds.DisposePreloaded();
  Destroy(Owner());
}

void SequenceAudio::SetVolume(float) { throw NotSupportedException(); }
void SequenceAudio::SetMute(bool) { throw NotSupportedException(); }
void SequenceAudio::SetLoop(bool) { throw NotSupportedException(); }

void SequenceAudio::Play(float delay) {
  if (HasCurrent()) _current->Play(delay);
}
void SequenceAudio::Pause(bool immediate) {
  if (HasCurrent()) _current->Pause(immediate);
}
void SequenceAudio::UnPause() {
  if (HasCurrent()) _current->UnPause();
}
void SequenceAudio::Stop(bool force, bool invokeCompleteEvent) {
  if (HasCurrent()) _current->Stop(force, invokeCompleteEvent);
}
void SequenceAudio::Restart(float delay) {
  // This repeats only the present sound; `RestartSequence` goes back to the first.
  if (HasCurrent()) _current->Restart(delay);
}

}  // namespace Pivra::Impl::Aud::Master
