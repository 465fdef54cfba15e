#define AL_ALEXT_PROTOTYPES
#include "engine/audio/mixer_source.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <AL/alc.h>
#include <AL/alext.h>

#include "engine/audio/shared_samples.h"

namespace Engine {
namespace {

/// The mixer makes a single channel quieter when it is heard in the middle. This factor makes up for it.
constexpr float kMiddleGain = 1.679f;

/// A volume reaches its new value within the next block that is mixed. The mixer's blocks are shorter than this, so after
/// two of them a source that fades out is silent, even if it began to in the middle of one.
constexpr int64_t kFadeNanoseconds = 100'000'000;

int64_t MixedNanoseconds() {
  ALCint64SOFT time = 0;
  alcGetInteger64vSOFT(alcGetContextsDevice(alcGetCurrentContext()), ALC_DEVICE_CLOCK_SOFT, 1, &time);
  return time;
}

ALint Get(ALuint source, ALenum what) {
  ALint value = 0;
  alGetSourcei(source, what, &value);
  return value;
}

/// Gives 0 when the mixer has no more.
ALuint MakeSource() {
  ALuint source = 0;
  alGetError();
  alGenSources(1, &source);
  if (alGetError() != AL_NO_ERROR) return 0;
  alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);  // places are told as the listener sees them
  alSourcef(source, AL_ROLLOFF_FACTOR, 0);
  alSourcef(source, AL_MAX_GAIN, kMiddleGain);
  return source;
}

/// Those that will start together.
std::vector<ALuint>& Starting() {
  static auto& starting = *new std::vector<ALuint>();
  return starting;
}

void Empty(ALuint source) {
  std::erase(Starting(), source);
  alSourceRewind(source);
  alSourcei(source, AL_BUFFER, 0);  // the pieces can go only then
}

}  // namespace

/// A source of the mixer that nobody has any more, and that is still heard for a moment.
struct MixerSource::Ending {
  ALuint source;
  PieceList pieces;
  int64_t silentAt;
};

std::vector<MixerSource::Ending>& MixerSource::AllEnding() {
  static auto& all = *new std::vector<Ending>();
  return all;
}

MixerSource::MixerSource(int32_t channels) : _source(MakeSource()), _channels(channels) {
  if (!_source) throw InvalidOperationException("Too many sounds play at the same time.");
  ApplySound();
}

MixerSource::~MixerSource() {
  if (_playsToEnd) {
    AllEnding().push_back({_source, std::move(_pieces), INT64_MAX});
    return;
  }
  Clear();
  alDeleteSources(1, &_source);
}

void MixerSource::ApplySound() const {
  alSourcef(_source, AL_GAIN, _sound.hasPlace || _channels == 2 ? _sound.gain : _sound.gain * kMiddleGain);
  alSourcef(_source, AL_PITCH, _sound.pitch);
  alSourcei(_source, AL_SOURCE_SPATIALIZE_SOFT, _sound.hasPlace);
  alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, !_sound.hasPlace);
  if (!_sound.hasPlace) return;
  // The listener looks along z, which the mixer counts the other way round. A radius is what spreads a sound for it.
  alSource3f(_source, AL_POSITION, _sound.direction.x, _sound.direction.y, -_sound.direction.z);
  constexpr float kPi = std::numbers::pi_v<float>;
  const float spread = std::clamp(_sound.spread, 0.0f, 360.0f) * kPi / 180;
  alSourcef(_source, AL_SOURCE_RADIUS, spread <= kPi ? std::sin(spread / 2) : std::min(kPi / (2 * kPi - spread), 1e6f));
}

void MixerSource::SetSound(const Sound& sound) {
  if (sound == _sound) return;
  _sound = sound;
  ApplySound();
}

void MixerSource::SetLoop(bool loop) {
  _loops = loop;
  alSourcei(_source, AL_LOOPING, loop);
}

void MixerSource::Add(std::shared_ptr<SharedSamples> piece) {
  if (Get(_source, AL_SOURCE_STATE) == AL_STOPPED) Clear();  // it would take the new piece for a heard one
  const ALuint buffer = piece->Buffer();
  alSourceQueueBuffers(_source, 1, &buffer);
  _queued += piece->Frames();
  _pieces.push_back(std::move(piece));
  if (_plays) Play();
}

void MixerSource::Skip(int64_t frames) {
  _skipped = frames;
  alSourcei(_source, AL_SAMPLE_OFFSET, static_cast<ALint>(frames));
}

void MixerSource::Clear() {
  const ALuint other = Get(_source, AL_SOURCE_STATE) == AL_PLAYING ? MakeSource() : 0;
  if (other) {
    alSourcef(_source, AL_GAIN, 0);
    AllEnding().push_back({_source, std::move(_pieces), MixedNanoseconds() + kFadeNanoseconds});
    _source = other;
    ApplySound();
    SetLoop(_loops);
  } else {
    Empty(_source);
  }
  _pieces.clear();
  _queued = _skipped = 0;
}

void MixerSource::DropHeard() {
  for (ALint heard = Get(_source, AL_BUFFERS_PROCESSED); heard > 0; --heard) {
    ALuint buffer;
    alSourceUnqueueBuffers(_source, 1, &buffer);
    _queued -= _pieces.front()->Frames();
    _pieces.pop_front();
  }
}

int64_t MixerSource::Waiting() const {
  const int64_t mixed = Get(_source, AL_SAMPLE_OFFSET);
  const ALint state = Get(_source, AL_SOURCE_STATE);  // asked last, since the offset of a stopped one is 0
  return state == AL_STOPPED ? 0 : _queued - (state == AL_INITIAL ? _skipped : mixed);
}

double MixerSource::Latency() const {
  ALdouble offsetAndLatency[2] = {};
  alGetSourcedvSOFT(_source, AL_SEC_OFFSET_LATENCY_SOFT, offsetAndLatency);
  return offsetAndLatency[1];
}

void MixerSource::Play() {
  _plays = true;
  if (_pieces.empty() || Get(_source, AL_SOURCE_STATE) != AL_INITIAL) return;
  if (std::ranges::find(Starting(), _source) == Starting().end()) Starting().push_back(_source);
}

void MixerSource::Pause() {
  _plays = false;
  DropHeard();
  const int64_t mixed = _queued - Waiting();
  const PieceList pieces = _pieces;
  Clear();
  for (const auto& piece : pieces) Add(piece);
  Skip(mixed);
}

void MixerSource::PlayToEnd() { _playsToEnd = true; }

void MixerSource::StartAll() {
  if (!Starting().empty()) alSourcePlayv(static_cast<ALsizei>(Starting().size()), Starting().data());
  Starting().clear();
}

bool MixerSource::AreAnyEnding() {
  if (AllEnding().empty()) return false;
  std::erase_if(AllEnding(), [now = MixedNanoseconds()](const Ending& each) {
    const bool isSilent = now >= each.silentAt || Get(each.source, AL_SOURCE_STATE) == AL_STOPPED;
    if (!isSilent) return false;
    Empty(each.source);
    alDeleteSources(1, &each.source);
    return true;
  });
  return !AllEnding().empty();
}

void MixerSource::EndAll() {
  for (const Ending& each : AllEnding()) {
    Empty(each.source);
    alDeleteSources(1, &each.source);
  }
  AllEnding().clear();
}

}  // namespace Engine
