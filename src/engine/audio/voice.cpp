#include "engine/audio/voice.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include <AL/alext.h>

#include "engine/audio/shared_samples.h"

namespace Engine {
namespace {

constexpr int64_t kSamplesOfPiece = 1 << 19;  // five seconds in CD quality, copied in less than a millisecond
constexpr size_t kPiecesAhead = 3;

ALint Get(ALuint source, ALenum what) {
  ALint value = 0;
  alGetSourcei(source, what, &value);
  return value;
}

}  // namespace

Voice::Voice(std::shared_ptr<AudioClip> clip, float time, bool loop)
    : _clip(std::move(clip)),
      _samples(_clip->_samples),
      _frames(std::ssize(*_samples) / _clip->Channels()),
      _piece(kSamplesOfPiece / _clip->Channels()),
      _loop(loop) {
  alGetError();
  alGenSources(1, &_source);
  if (alGetError() != AL_NO_ERROR) throw InvalidOperationException("Too many sounds play at the same time.");
  alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);  // places are told as the listener sees them
  alSourcef(_source, AL_ROLLOFF_FACTOR, 0);
  alSourcef(_source, AL_MAX_GAIN, kMiddleGain);
  try {
    BeginAt(FrameAt(time));
  } catch (...) {
    alDeleteSources(1, &_source);
    throw;
  }
}

Voice::~Voice() {
  alSourceStop(_source);
  alSourcei(_source, AL_BUFFER, 0);  // the pieces can go only then
  alDeleteSources(1, &_source);
}

int64_t Voice::FrameAt(float time) const {
  const double frame = std::round(static_cast<double>(time) * _clip->Frequency());
  return frame > 0 ? static_cast<int64_t>(std::min(frame, static_cast<double>(_frames - 1))) : 0;
}

std::shared_ptr<SharedSamples> Voice::Copy(int64_t begin, int64_t end) const {
  auto copy = IsShort() ? _clip->_inMixer.lock() : nullptr;
  if (copy) return copy;
  const auto channels = static_cast<size_t>(_clip->Channels());
  copy = std::make_shared<SharedSamples>(
      std::span(*_samples).subspan(static_cast<size_t>(begin) * channels, static_cast<size_t>(end - begin) * channels),
      _clip->Channels(), _clip->Frequency());
  if (IsShort()) _clip->_inMixer = copy;
  return copy;
}

void Voice::QueueNext() {
  if (_next == _frames) _next = 0;
  const int64_t end = std::min(_next + _piece, _frames);
  const Piece& piece = _pieces.emplace_back(_next, Copy(_next, end));
  const ALuint buffer = piece.samples->Buffer();
  alSourceQueueBuffers(_source, 1, &buffer);
  _next = end;
}

void Voice::BeginAt(int64_t frame) {
  alSourceRewind(_source);  // a stopped source would count each piece that is queued as heard
  alSourcei(_source, AL_BUFFER, 0);
  _pieces.clear();
  _next = IsShort() ? 0 : frame;
  QueueNext();
  alSourcei(_source, AL_LOOPING, _loop && IsShort());
  if (IsShort()) alSourcei(_source, AL_SAMPLE_OFFSET, static_cast<ALint>(frame));
  if (_plays) alSourcePlay(_source);
}

void Voice::Pause() {
  _plays = false;
  alSourcePause(_source);
}

void Voice::Resume() {
  if (std::exchange(_plays, true)) return;
  alSourcePlay(_source);
}

float Voice::Time() const {
  const int64_t frame = _pieces.front().begin + Get(_source, AL_SAMPLE_OFFSET);
  return static_cast<float>(static_cast<double>(frame % _frames) / _clip->Frequency());
}

void Voice::SetTime(float time) {
  if (IsShort() && !HasEnded()) alSourcei(_source, AL_SAMPLE_OFFSET, static_cast<ALint>(FrameAt(time)));
  else BeginAt(FrameAt(time));
}

void Voice::SetLoop(bool loop) {
  if (std::exchange(_loop, loop) == loop) return;
  if (IsShort()) alSourcei(_source, AL_LOOPING, loop);
  // The beginning may wait behind the end already.
  else if (!loop && !std::ranges::is_sorted(_pieces, {}, &Piece::begin)) BeginAt(FrameAt(Time()));
}

void Voice::SetSound(const Sound& sound) {
  if (sound == _sound) return;
  _sound = sound;
  alSourcef(_source, AL_GAIN, sound.hasPlace || _clip->Channels() == 2 ? sound.gain : sound.gain * kMiddleGain);
  alSourcef(_source, AL_PITCH, sound.pitch);
  alSourcei(_source, AL_SOURCE_SPATIALIZE_SOFT, sound.hasPlace);
  alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, !sound.hasPlace);
  if (!sound.hasPlace) return;
  // The listener looks along z, which the mixer counts the other way round. A radius is what spreads a voice for it.
  alSource3f(_source, AL_POSITION, sound.direction.x, sound.direction.y, -sound.direction.z);
  constexpr float kPi = std::numbers::pi_v<float>;
  const float spread = std::clamp(sound.spread, 0.0f, 360.0f) * kPi / 180;
  alSourcef(_source, AL_SOURCE_RADIUS, spread <= kPi ? std::sin(spread / 2) : std::min(kPi / (2 * kPi - spread), 1e6f));
}

bool Voice::HasEnded() const { return _plays && !_loop && !HasMore() && Get(_source, AL_SOURCE_STATE) == AL_STOPPED; }

void Voice::Feed() {
  if (IsShort()) return;
  for (ALint heard = Get(_source, AL_BUFFERS_PROCESSED); heard > 0 && _pieces.size() > 1; --heard) {
    ALuint buffer;
    alSourceUnqueueBuffers(_source, 1, &buffer);
    _pieces.pop_front();
  }
  if (!HasMore() || _pieces.size() > kPiecesAhead) return;
  QueueNext();
  // After a frame that took too long the mixer had run out of pieces.
  if (_plays && Get(_source, AL_SOURCE_STATE) != AL_PLAYING) alSourcePlay(_source);
}

}  // namespace Engine
