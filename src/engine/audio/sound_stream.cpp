/*
 * Passes samples that arrive in portions to a mixer source, and remembers volume and playing state
 * apart from it. So `LeaveAll` can destroy the source of each listed stream, and `JoinAll` can
 * give each a new one that goes on alike, though without the samples that waited in the old one.
 */
#include "engine/audio/sound_stream.h"

#include <algorithm>

#include "engine/audio/audio_output.h"
#include "engine/audio/shared_samples.h"

namespace Engine {
namespace {

std::vector<SoundStream*>& All() {
  // Never freed, so that a stream with static lifetime can still remove itself at exit.
  static auto& all = *new std::vector<SoundStream*>();
  return all;
}

}  // namespace

SoundStream::SoundStream(int32_t channels, int32_t frequency) : _channels(channels), _frequency(frequency) {
  AudioOutput::Prepare();
  Join();
  // Comes after `Join`: if that throws, no destructor runs to take the pointer out again.
  All().push_back(this);
}
SoundStream::~SoundStream() { std::erase(All(), this); }

void SoundStream::Join() {
  _source.emplace(_channels);
  SetVolume(_volume);
  if (_plays) Play();
}

void SoundStream::Add(std::span<const float> samples) {
  if (samples.empty()) return;
  _source->DropHeard();
  _source->Add(std::make_shared<SharedSamples>(samples, _channels, _frequency));
  _added += std::ssize(samples) / _channels;
}

void SoundStream::Clear() {
  _source->Clear();
  _added = 0;
}

void SoundStream::Play() {
  _plays = true;
  _source->Play();
}

void SoundStream::Pause() {
  _plays = false;
  _source->Pause();
}

void SoundStream::SetVolume(float volume) {
  _volume = volume;
  _source->SetSound({.gain = volume});
}

double SoundStream::Added() const { return static_cast<double>(_added) / _frequency; }
double SoundStream::Waiting() const { return static_cast<double>(_source->Waiting()) / _frequency; }
// With 2 seconds added, 0.5 waiting and a latency of 0.1, 1.4 were heard.
double SoundStream::Heard() const { return Added() - Waiting() - _source->Latency(); }

bool SoundStream::IsAnyPlaying() {
  return std::ranges::any_of(All(), [](const SoundStream* stream) { return stream->_plays; });
}
void SoundStream::LeaveAll() {
  for (SoundStream* stream : All()) stream->_source.reset();
}
void SoundStream::JoinAll() {
  for (SoundStream* stream : All()) stream->Join();
}

}  // namespace Engine
