/*
 * Represents one sound and passes calls on to the source and the monitor that play it. Start ties
 * the three together; from then on questions about the sound are answered by the source, while
 * playing, pausing and stopping go through the monitor so that fades apply. IsLoaded guards both,
 * so a released or failed sound answers 0 or false and ignores commands. Dispose goes by way of
 * the channel, and SetAsDisposed finally drops the links.
 */
#include "host/audio/audio_playback_info.h"

#include "engine/core/call_each.h"
#include "engine/core/original_of.h"
#include "engine/scene/get_or_add.h"
#include "host/audio/audio_channel.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

AudioPlaybackInfo::AudioPlaybackInfo(Text key) : _key(std::move(key)) {}
// A failed sound is disposed from the start and has no source, so its methods do nothing and
// Exception() tells why.
AudioPlaybackInfo::AudioPlaybackInfo(Text key, ErrorPtr exception)
    : _key(std::move(key)), _exception(std::move(exception)), _disposed(true) {}
AudioPlaybackInfo::~AudioPlaybackInfo() = default;

std::shared_ptr<AudioPlaybackInfo> AudioPlaybackInfo::Start(const Text& key, std::shared_ptr<AudioChannel> channel,
                                                            const Ref<AudioSource>& source, int32_t priority,
                                                            bool ownsSource) {
  auto sound = std::make_shared<AudioPlaybackInfo>(key);
  sound->_channel = std::move(channel);
  sound->_source = source;
  sound->_priority = priority;
  sound->_ownsSource = ownsSource;
  // Renames the clip itself, so a clip played under several keys bears the latest.
  if (source->Clip()) source->Clip()->SetName(key);
  // The monitor left by an earlier sound on this source is used again; SetPlaybackInfo clears its
  // state.
  sound->_monitor = GetOrAdd<AudioMonitor>(source->Owner());
  sound->_monitor->SetPlaybackInfo(sound);
  return sound;
}

Aud::IAudioChannelPtr AudioPlaybackInfo::Channel() const { return _channel; }
float AudioPlaybackInfo::Length() const { return IsLoaded() && _source->Clip() ? _source->Clip()->Length() : 0; }

float AudioPlaybackInfo::Volume() const { return IsLoaded() ? _source->Volume() : 0; }
void AudioPlaybackInfo::SetVolume(float value) {
  // While a fade runs, the monitor's next step overwrites this value.
  if (IsLoaded()) _source->SetVolume(value);
}
bool AudioPlaybackInfo::Mute() const { return IsLoaded() && _source->Mute(); }
void AudioPlaybackInfo::SetMute(bool value) {
  if (IsLoaded()) _source->SetMute(value);
}
bool AudioPlaybackInfo::Loop() const { return IsLoaded() && _source->Loop(); }
void AudioPlaybackInfo::SetLoop(bool value) {
  if (IsLoaded()) _source->SetLoop(value);
}
bool AudioPlaybackInfo::IsPlaying() const { return IsLoaded() && _source->IsPlaying(); }

void AudioPlaybackInfo::Play(float delay) {
  if (IsLoaded()) _monitor->Play(delay);
}
void AudioPlaybackInfo::Pause(bool immediate) {
  if (IsLoaded()) _monitor->Pause(immediate);
}
void AudioPlaybackInfo::UnPause() {
  if (IsLoaded()) _monitor->UnPause();
}
void AudioPlaybackInfo::Stop(bool force, bool invokeCompleteEvent) {
  // Without `force` this may only begin a fade, and the sound stays loaded until the monitor has
  // seen its end.
  if (IsLoaded()) _monitor->Stop(force, invokeCompleteEvent);
}
void AudioPlaybackInfo::Restart(float delay) {
  if (IsLoaded()) _monitor->ReStart(delay);
}

void AudioPlaybackInfo::RaisePlaybackComplete() {
  const Aud::IAudioPlaybackInfoPtr self = shared_from_this();
  // Works on a snapshot, as a listener may change the event or dispose the sound, which clears it.
  CallEach(_playbackComplete.Snapshot(), self);
}

void AudioPlaybackInfo::MarkAsCrossSceneAudio() {
  if (!IsLoaded() || _markedCrossScene) return;
  _monitor->MarkAsCrossSceneAudio();
  // A loader that doesn't implement the marker is skipped, and only the object itself is kept.
  if (const auto marker = SeenAs<Aud::IAudioCrossSceneMarker>(_channel->UsedLoader())) marker->MarkCrossScene(_key);
  _markedCrossScene = true;
}

void AudioPlaybackInfo::Dispose() {
  // Keeps the sound alive until the method returns, even if the last other reference is dropped on
  // the way.
  const std::shared_ptr<AudioPlaybackInfo> self = shared_from_this();
  if (const std::shared_ptr<AudioChannel> channel = _channel) channel->DisposeAudio(self);
  else SetAsDisposed();
}

void AudioPlaybackInfo::SetAsDisposed() {
  // Must run before _channel is cleared, since the loader is reached through it. The exchange lets
  // the unmarking happen once. A failed sound never gets the mark, so its null channel isn't used
  // here.
  if (std::exchange(_markedCrossScene, false)) {
    if (const auto marker = SeenAs<Aud::IAudioCrossSceneMarker>(_channel->UsedLoader())) marker->UnmarkCrossScene(_key);
  }
  _monitor = nullptr;
  _channel = nullptr;
  _source = nullptr;
  // Lets go of the listeners and whatever they hold.
  _playbackComplete = nullptr;
  _disposed = true;
}

}  // namespace Pivra::Impl::Aud::Master
