/*
 * Runs the voices of all sources through one shared list, `Busy`. `Play` joins the list and starts
 * a voice or a delay. The output's step then calls `FollowAll`, which adjusts and feeds the voices
 * and stops those that have ended, and `PassTime`, which measures the Doppler effect and counts
 * delays down. Leaving only sets a place to null, so the walks by index stay valid while sources
 * stop or join; the nulls are erased after the walk in `FollowAll`.
 */
#include "engine/audio/audio_source.h"

#include "engine/audio/audio_listener.h"
#include "engine/audio/audio_output.h"
#include "engine/audio/voice.h"
#include "engine/core/console.h"
#include "engine/scene/transform.h"

namespace Engine {
namespace {

constexpr float kSpeedOfSound = 343;

/// The sources that play, wait or are paused; null where one has ended during a walk.
std::vector<AudioSource*>& Busy() {
  static auto& busy = *new std::vector<AudioSource*>();
  return busy;
}

float NotNegative(float value) { return value > 0 ? value : 0; }  // not a number: 0

/// A place in the world, as the listener sees it.
Vector3 AsHeard(const Vector3& place) {
  const Ref<AudioListener> listener = AudioListener::Current();
  return listener ? listener->GetTransform()->DirectionToLocal(place - listener->GetTransform()->Position()) : place;
}

float Falloff(const AudioSource& source, float distance) {
  // The lower bounds keep the divisor above 0 and the range for the clamp in order. With distances
  // 1 and 5, a sound at 2 has the factor 1/2, or (5 - 2) / (5 - 1) = 0.75 when linear.
  const float nearest = std::max(source.minDistance, 1e-4f), farthest = std::max(source.maxDistance, nearest);
  distance = std::clamp(distance, nearest, farthest);
  if (source.rolloffMode != AudioRolloffMode::Linear) return nearest / distance;
  return farthest > nearest ? (farthest - distance) / (farthest - nearest) : 1;
}

}  // namespace

AudioSource::AudioSource() = default;
AudioSource::~AudioSource() { Leave(); }

void AudioSource::SetClip(std::shared_ptr<AudioClip> clip) {
  if (clip == _clip) return;
  Stop();
  _clip = std::move(clip);
}
void AudioSource::SetVolume(float volume) {
  _volume = std::min(NotNegative(volume), 1.0f);
  Adjust();
}
void AudioSource::SetMute(bool mute) {
  _mute = mute;
  Adjust();
}
void AudioSource::SetLoop(bool loop) {
  _loop = loop;
  if (_voice) _voice->SetLoop(loop);
}
void AudioSource::SetPitch(float pitch) {
  _pitch = NotNegative(pitch);
  Adjust();
}

void AudioSource::Play(float delay) {
  if (!IsActiveAndEnabled()) {
    return Console::Warning(fmt::format("{} can't play, because it is inactive.", ToString()));
  }
  if (!_clip || _clip->Length() == 0) return Stop();
  AudioOutput::Prepare();
  Join();  // first, since a source that the mixer refuses leaves again
  if (delay > 0) {
    // Read before the voice goes, since `Time` asks the voice for its place.
    _start = Time();
    _voice = nullptr;
    _delay = delay;
    _waits = true;
  } else if (_waits || !_voice || _voice->HasEnded()) {
    Begin();
  } else {
    _voice->Resume();
  }
  _paused = false;
}

void AudioSource::Begin() {
  if (_clip->Length() == 0) return Stop();  // it was destroyed while this waited
  _waits = false;
  // Marks that there is no earlier distance, so the first measurement takes the speed as 0.
  _distance = -1;
  _doppler = 1;
  try {
    _voice = std::make_unique<Voice>(_clip, _start, _loop);
    Adjust();
    _voice->Resume();
  } catch (const InvalidOperationException& error) {
    Console::Warning(fmt::format("{} can't play. {}", ToString(), error.Message()));
    Stop();
  }
  // The place is used up: once this voice has ended, the next `Play` begins at 0.
  _start = 0;
}

void AudioSource::Pause() {
  if (!IsPlaying()) return;
  _paused = true;
  if (_voice) _voice->Pause();
}

void AudioSource::UnPause() {
  if (!std::exchange(_paused, false)) return;
  if (_voice) _voice->Resume();
}

void AudioSource::Stop() {
  _voice = nullptr;
  _start = 0;
  _waits = _paused = false;
  Leave();
}

bool AudioSource::IsPlaying() const { return !_paused && (_waits || (_voice && !_voice->HasEnded())); }

float AudioSource::Time() const {
  if (_waits) return 0;
  if (!_voice) return _start;
  return _voice->HasEnded() ? 0 : _voice->Time();
}

void AudioSource::SetTime(float time) {
  // Without a clip the limit is 0, so a time can be chosen only after the clip.
  time = std::min(NotNegative(time), _clip ? _clip->Length() : 0);
  if (_voice && !_voice->HasEnded()) return _voice->SetTime(time);
  // An ended voice would make `Time` give 0 instead of the new start.
  _voice = nullptr;
  _start = time;
}

void AudioSource::OnEnable() {
  if (playOnEnable && _clip) Play();
}
void AudioSource::OnDisable() { Stop(); }

void AudioSource::OnPause(bool paused) {
  // This pause leaves `_paused` alone, so `IsPlaying` stays as it was, and a source that was
  // paused by `Pause` isn't resumed here.
  if (!_voice || _paused) return;
  if (paused) _voice->Pause();
  else _voice->Resume();
}

// Called by the setters, and again by `FollowAll`, because the position, the group's volume and
// the public fields change without a setter.
void AudioSource::Adjust() {
  if (!_voice) return;
  Voice::Sound sound{.gain = _mute ? 0 : _volume, .pitch = _pitch * _doppler};
  if (group) sound.gain *= NotNegative(group->volume);
  if (const float blend = std::clamp(spatialBlend, 0.0f, 1.0f); blend > 0) {
    const Vector3 place = AsHeard(GetTransform()->Position());
    const float distance = place.Length();
    // A falloff of 0.25 at a blend of 0.5 gives the factor 0.625.
    sound.gain *= std::lerp(1.0f, Falloff(*this, distance), blend);
    sound.hasPlace = true;
    // At the listener's own place there is no direction to divide out, so the sound comes from the
    // front.
    sound.direction = distance > 0 ? place / distance : Vector3{0, 0, 1};
    sound.spread = std::lerp(360.0f, spread, blend);
  }
  _voice->SetSound(sound);
}

// A growing distance lowers the pitch: 3.43 more in 0.1 seconds is a speed of 34.3, and 343 /
// 377.3 is about 0.91. The inner maximum keeps the divisor positive when something approaches
// faster than sound. The next `Adjust` applies the result.
void AudioSource::MeasureDoppler(float seconds) {
  if (spatialBlend <= 0 || dopplerLevel <= 0 || seconds <= 0) return void(_doppler = 1);
  const float distance = AsHeard(GetTransform()->Position()).Length();
  const float speed = _distance < 0 ? 0 : (distance - _distance) / seconds * dopplerLevel * spatialBlend;
  _distance = distance;
  _doppler = std::clamp(kSpeedOfSound / std::max(kSpeedOfSound + speed, 1.0f), 0.5f, 2.0f);  // a jump is no speed
}

void AudioSource::Join() {
  if (std::ranges::find(Busy(), this) != Busy().end()) return;
  // Thousands of short sounds may begin and end within one frame, so the list reuses the places of those that have ended.
  const auto free = std::ranges::find(Busy(), nullptr);
  if (free == Busy().end()) Busy().push_back(this);
  else *free = this;
}
void AudioSource::Leave() { std::ranges::replace(Busy(), this, nullptr); }

// Sources that wait or are paused also make this true, whereas `IsAnyPlaying` leaves out the
// paused ones.
bool AudioSource::FollowAll() {
  for (size_t i = 0; i < Busy().size(); ++i) {
    AudioSource* source = Busy()[i];
    if (!source || !source->_voice) continue;
    source->Adjust();
    source->_voice->Feed();
    if (source->_voice->HasEnded()) source->Stop();
  }
  std::erase(Busy(), nullptr);
  return !Busy().empty();
}

bool AudioSource::IsAnyPlaying() {
  return std::ranges::any_of(Busy(), [](const AudioSource* source) { return source && source->IsPlaying(); });
}

void AudioSource::PassTime(float seconds) {
  for (size_t i = 0; i < Busy().size(); ++i) {
    AudioSource* source = Busy()[i];
    if (source && source->_voice) source->MeasureDoppler(seconds);
    // The delay of a paused source stands still.
    if (!source || !source->_waits || source->_paused) continue;
    source->_delay -= seconds;
    if (source->_delay <= 0) source->Begin();
  }
}

// A reset calls this before it exchanges the device, so that no source keeps a voice of the old
// one.
void AudioSource::StopAll() {
  for (size_t i = 0; i < Busy().size(); ++i) {
    if (Busy()[i]) Busy()[i]->Stop();
  }
}

}  // namespace Engine
