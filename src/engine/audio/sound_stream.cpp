#define AL_ALEXT_PROTOTYPES
#include "engine/audio/sound_stream.h"

#include <algorithm>

#include <AL/alext.h>

#include "engine/audio/audio_output.h"
#include "engine/audio/shared_samples.h"

namespace Engine {
namespace {

std::vector<SoundStream*>& All() {
  static auto& all = *new std::vector<SoundStream*>();
  return all;
}

}  // namespace

SoundStream::SoundStream(int32_t channels, int32_t frequency) : _channels(channels), _frequency(frequency) {
  AudioOutput::Prepare();
  Join();
  All().push_back(this);
}
SoundStream::~SoundStream() {
  std::erase(All(), this);
  Leave();
}

void SoundStream::Join() {
  alGetError();
  alGenSources(1, &_source);
  if (alGetError() != AL_NO_ERROR) throw InvalidOperationException("Too many sounds play at the same time.");
  alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);
  alSourcef(_source, AL_ROLLOFF_FACTOR, 0);
  alSourcef(_source, AL_MAX_GAIN, kMiddleGain);
  alSourcei(_source, AL_SOURCE_SPATIALIZE_SOFT, AL_FALSE);
  alSourcei(_source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);
  SetVolume(_volume);
}

void SoundStream::Leave() {
  alSourceStop(_source);
  alSourcei(_source, AL_BUFFER, 0);  // the pieces can go only then
  alDeleteSources(1, &_source);
  _source = 0;
  _pieces.clear();
  _queued = 0;
}

void SoundStream::DropMixed() {
  ALint mixed = 0;
  alGetSourcei(_source, AL_BUFFERS_PROCESSED, &mixed);
  for (; mixed > 0; --mixed) {
    ALuint buffer;
    alSourceUnqueueBuffers(_source, 1, &buffer);
    _queued -= _pieces.front().frames;
    _pieces.pop_front();
  }
}

void SoundStream::Add(std::span<const float> samples) {
  if (samples.empty()) return;
  DropMixed();
  if (State() == AL_STOPPED) alSourceRewind(_source);  // it ran dry, and would take the new piece for a heard one
  const auto frames = static_cast<int64_t>(samples.size()) / _channels;
  const Piece& piece = _pieces.emplace_back(std::make_shared<SharedSamples>(samples, _channels, _frequency), frames);
  const ALuint buffer = piece.samples->Buffer();
  alSourceQueueBuffers(_source, 1, &buffer);
  _queued += frames;
  _added += frames;
  if (_plays) Play();
}

void SoundStream::Clear() {
  alSourceRewind(_source);
  alSourcei(_source, AL_BUFFER, 0);
  _pieces.clear();
  _queued = _added = 0;
}

void SoundStream::Play() {
  _plays = true;
  const int32_t state = State();
  if (state == AL_PAUSED || (state == AL_INITIAL && !_pieces.empty())) alSourcePlay(_source);
}

void SoundStream::Pause() {
  _plays = false;
  alSourcePause(_source);
}

void SoundStream::SetVolume(float volume) {
  _volume = volume;
  alSourcef(_source, AL_GAIN, _channels == 1 ? volume * kMiddleGain : volume);
}

int32_t SoundStream::State() const {
  ALint state = AL_STOPPED;
  alGetSourcei(_source, AL_SOURCE_STATE, &state);
  return state;
}
int64_t SoundStream::WaitingFrames() const {
  ALint mixed = 0;
  if (State() == AL_STOPPED) return 0;
  alGetSourcei(_source, AL_SAMPLE_OFFSET, &mixed);
  return std::max(_queued - mixed, int64_t{0});
}
double SoundStream::Added() const { return static_cast<double>(_added) / _frequency; }
double SoundStream::Waiting() const { return static_cast<double>(WaitingFrames()) / _frequency; }

double SoundStream::Heard() const {
  ALdouble offsetAndLatency[2] = {};
  alGetSourcedvSOFT(_source, AL_SEC_OFFSET_LATENCY_SOFT, offsetAndLatency);
  return Added() - Waiting() - offsetAndLatency[1];
}

bool SoundStream::IsAnyPlaying() {
  return std::ranges::any_of(All(), [](const SoundStream* stream) { return stream->_plays; });
}
void SoundStream::LeaveAll() {
  for (SoundStream* stream : All()) stream->Leave();
}
void SoundStream::JoinAll() {
  for (SoundStream* stream : All()) stream->Join();
}

}  // namespace Engine
