#include "engine/audio/voice.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/audio/shared_samples.h"
#include "engine/audio/sound_file.h"
#include "engine/tasks/workers.h"

namespace Engine {
namespace {

constexpr int64_t kSamplesOfPiece = 1 << 16;  // 0.7 seconds in CD quality, decoded in a few milliseconds
constexpr size_t kPiecesAhead = 16;
constexpr size_t kPiecesAtOnce = 3;   // a scene's first frame takes long, and its music has begun by then
constexpr double kShortSupply = 0.5;  // with fewer seconds left, the next piece is waited for
constexpr double kShortRest = 0.05;   // so few seconds are rather heard to their end than faded out

}  // namespace

/// Reads from the clip's samples or from its file. It keeps them when the clip is destroyed.
struct Voice::Reader {
  std::vector<int16_t> Read(int64_t begin, int64_t end) {
    std::vector<int16_t> read(static_cast<size_t>((end - begin) * channels));
    if (file) file->Read(begin, read);  // what is damaged stays silent
    else std::copy_n(samples->begin() + begin * channels, read.size(), read.begin());
    return read;
  }
  const int64_t channels;
  const std::shared_ptr<const std::vector<int16_t>> samples;
  const std::unique_ptr<SoundFile> file;
};

Voice::Voice(std::shared_ptr<AudioClip> clip, float time, bool loop)
    : _clip(std::move(clip)),
      _reader(std::make_shared<Reader>(
          _clip->Channels(), _clip->_samples, _clip->_file ? SoundFile::Open(_clip->_file) : nullptr)),
      _frames(_clip->_frames),
      _source(_clip->Channels()),
      _loop(loop) {
  _source.SetLoop(loop && IsShort());
  BeginAt(FrameAt(time));
}

Voice::~Voice() {
  if (_plays && !_loop && !HasMore() && SecondsIn(_source.Waiting()) < kShortRest) _source.PlayToEnd();
}

bool Voice::IsShort() const { return _frames * _reader->channels <= AudioClip::kMostOfShort; }

int64_t Voice::FrameAt(float time) const {
  const double frame = std::round(static_cast<double>(time) * _clip->Frequency());
  return frame > 0 ? static_cast<int64_t>(std::min(frame, static_cast<double>(_frames - 1))) : 0;
}

int64_t Voice::Position() const {
  const int64_t frame = (_next - _source.Waiting()) % _frames;
  return frame < 0 ? frame + _frames : frame;
}

void Voice::BeginAt(int64_t frame) {
  if (_coming) _coming.Wait();
  _coming = nullptr;
  _source.Clear();
  if (IsShort()) {
    auto copy = _clip->_inMixer.lock();
    if (!copy) _clip->_inMixer = copy = Copy(*_reader->samples);
    _source.Add(copy);
    _source.Skip(frame);
    _next = _frames;
  } else {
    // The mixer fades in what it begins behind the start of a piece.
    _next = std::max(frame - 1, int64_t{0});
    const int64_t skipped = frame - _next;
    while (_next < _frames && _source.Pieces() < kPiecesAtOnce) Add(_reader->Read(_next, EndOfNext()));
    _source.Skip(skipped);
  }
}

std::shared_ptr<SharedSamples> Voice::Copy(std::span<const int16_t> samples) const {
  return std::make_shared<SharedSamples>(samples, _clip->Channels(), _clip->Frequency());
}

int64_t Voice::EndOfNext() const { return std::min(_next + kSamplesOfPiece / _clip->Channels(), _frames); }

void Voice::Add(std::span<const int16_t> samples) {
  _next = EndOfNext();
  _source.Add(Copy(samples));
}

void Voice::Feed() {
  if (IsShort()) return;
  _source.DropHeard();
  if (!_coming) {
    if (!HasMore() || _source.Pieces() > kPiecesAhead) return;
    if (_next == _frames) _next = 0;
    _coming = Workers::Run([reader = _reader, begin = _next, end = EndOfNext()] { return reader->Read(begin, end); });
  }
  if (!_coming.IsCompleted() && SecondsIn(_source.Waiting()) > kShortSupply) return;
  Add(std::exchange(_coming, nullptr).Result());
}

void Voice::Pause() {
  _plays = false;
  _source.Pause();
}

void Voice::Resume() {
  _plays = true;
  _source.Play();
}

float Voice::Time() const { return static_cast<float>(SecondsIn(Position())); }
void Voice::SetTime(float time) { BeginAt(FrameAt(time)); }

void Voice::SetLoop(bool loop) {
  if (std::exchange(_loop, loop) == loop) return;
  if (IsShort()) _source.SetLoop(loop);
  else if (!loop && _source.Waiting() > _next) BeginAt(Position());  // the beginning waits behind the end already
}

bool Voice::HasEnded() const { return _plays && !_coming && !_loop && !HasMore() && _source.Waiting() == 0; }

}  // namespace Engine
