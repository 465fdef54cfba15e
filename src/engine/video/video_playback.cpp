/*
 * Keeps a film's time and brings sound and pictures to it, frame by frame. `FollowAll` reaches
 * `Advance` through the callback given to `Open`. After a seek, `Advance` first waits for one
 * picture; from then on it fills the sound streams, moves the time by what is heard and takes the
 * pictures that are due. `_round` and each track's `round` count the repeats as the decoder does,
 * since sound is handed out ahead and may already belong to the next round.
 */
#include "engine/video/video_playback.h"

#include <cmath>

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/web/url.h"

namespace Engine {
namespace {

constexpr double kTolerance = 1e-3;    // sums of frames are a little off
constexpr double kSoundInMixer = 0.5;  // in seconds
constexpr double kGap = 0.02;          // between samples; less is how files round their times
// in seconds; when the sound leads by more, the time jumps to it instead of drifting
constexpr double kJump = 0.2;

std::vector<std::weak_ptr<VideoPlayback>>& All() {
  static auto& all = *new std::vector<std::weak_ptr<VideoPlayback>>();
  return all;
}

}  // namespace

// At the program's start, and so before the mixer, which joins with the first sound.
const bool VideoPlayback::_joined = [] {
  Frame::At(Frame::Input) += &VideoPlayback::FollowAll;
  return true;
}();

void VideoPlayback::FollowAll() {
  std::erase_if(All(), [](const auto& playback) { return playback.expired(); });
  for (size_t i = 0; i < All().size(); ++i) {  // more may come meanwhile
    if (const auto playback = All()[i].lock()) Guarded([&] { playback->_follow(Engine::Time::UnscaledDelta()); });
  }
}

std::shared_ptr<VideoPlayback> VideoPlayback::Open(Text source, std::function<void(float)> follow) {
  const std::shared_ptr<VideoPlayback> playback(new VideoPlayback(std::move(source), std::move(follow)));
  All().push_back(playback);
  return playback;
}
VideoPlayback::VideoPlayback(Text source, std::function<void(float)> follow)
    : _source(source), _follow(std::move(follow)), _decoder(std::move(source)) {}

const VideoInfo* VideoPlayback::Info(bool waits) {
  // The streams are made once, when the info first arrives; volumes set before that have waited in
  // `_volumes`.
  if (_info || !(_info = _decoder.Info(waits))) return _info;
  for (const auto [channels, frequency] : _info->tracks) {
    Track& track = _tracks.emplace_back(std::make_unique<SoundStream>(channels, frequency));
    track.stream->SetVolume(_volumes[_tracks.size() - 1]);
  }
  return _info;
}

bool VideoPlayback::CanBePlayed() { return Url::IsOnWeb(_source) || Info(true); }

bool VideoPlayback::CheckFailure(Changes& changes) {
  const Text failure = _decoder.Failure();
  if (failure == nullptr) return false;
  Console::Error(fmt::format("{} can't be played. {}", _source, failure));
  _plays = false;
  return _hasFailed = changes.hasFailed = true;
}

VideoPlayback::Changes VideoPlayback::Advance(float seconds, const Settings& settings) {
  const bool waits = Clock::IsHeld();
  Changes changes;
  if (_hasFailed || (!Info(waits) && CheckFailure(changes)) || !_info) return changes;
  if (_decoder.IsDamaged() && !std::exchange(_wasDamaged, true)) {
    Console::Warning(fmt::format("{} is damaged, so a part of it is missing.", _source));
    changes.isDamaged = true;
  }
  const bool runs = _plays && !_holds;
  if (_isSeeking) {
    if (!_decoder.Next(waits)) {
      // Without `waitsForFirstFrame` the time runs on meanwhile, and pictures that have become
      // late are passed over afterwards.
      if (!CheckFailure(changes) && runs && !settings.waitsForFirstFrame) _time += seconds;
      return changes;
    }
    _picture = _decoder.Take();
    if (!runs || settings.waitsForFirstFrame) _time = _picture.time;
    _isSeeking = false;
    _isReady = changes.hasNewPicture = true;
    return changes;
  }
  if (!runs) return changes;

  changes.hasStarted = std::exchange(_isStarting, false);
  // The decoder's next pictures belong to the round after the one that ended, and `End` has left
  // `_round` one below it.
  if (std::exchange(_hasEnded, false)) {
    _time = 0;
    ++_round;
  }
  // The frame's own seconds come on top, so about half a second is still left when they have been
  // played.
  for (size_t i = 0; i < _tracks.size(); ++i) FeedSound(i, kSoundInMixer + seconds, settings.loop, waits);
  MoveTime(seconds);
  while (const VideoPicture* const next = _decoder.Next(waits)) {
    if (next->round == _round) {
      // Each picture that is due is taken and the last one stays, so a long frame skips some.
      if (next->time > _time + kTolerance) break;
      _picture = _decoder.Take();
      changes.hasNewPicture = true;
      continue;
    }
    if (_time + kTolerance < _picture.end) break;
    ++changes.rounds;
    if (!settings.loop) {
      End(_picture.end);
      break;
    }
    // What runs over goes into the new round: 10.02 s in a film of 10 s becomes 0.02 s.
    _time = std::max(_time - _picture.end, 0.0);
    ++_round;
    for (Track& track : _tracks) {
      // Sound that was handed out ahead is already in this round and only changes its offset. A
      // track that hasn't come so far starts afresh at the new time.
      if (track.round == _round) track.offset = track.nextOffset;
      else track.isFresh = true;
    }
  }
  CheckFailure(changes);
  return changes;
}

/// The sound leads, because one hears a gap sooner than one sees a picture that comes late.
void VideoPlayback::MoveTime(double seconds) {
  if (!_tracks.empty() && _tracks[0].stream->Waiting() > 0) {
    // Smaller differences are corrected by a tenth per frame: with 0.05 s of lead, a frame of
    // 0.016 s counts as 0.021 s. A lag slows the time but never turns it back.
    const double ahead = _tracks[0].stream->Heard() + _tracks[0].offset - _time;
    seconds += ahead > kJump ? ahead : ahead / 10;
  }
  _time += std::max(seconds, 0.0);
}

void VideoPlayback::FeedSound(size_t index, double ahead, bool loop, bool waits) {
  Track& track = _tracks[index];
  const auto [channels, frequency] = _info->tracks[index];
  // Where a track has nothing for a while, the pictures go on without it.
  if (track.round == _round && track.stream->Waiting() <= 0) track.isFresh = true;
  if (track.isFresh) {
    track.stream->Clear();
    track.round = _round;
    track.until = track.offset = _time;
  }
  const auto samplesOf = [&](double seconds) {
    // Rounded before the channels are counted in, so that a stereo stream never gets half a pair.
    return static_cast<size_t>(std::llround(seconds * frequency)) * static_cast<size_t>(channels);
  };
  while (track.stream->Waiting() < ahead) {
    const VideoSound* const sound = _decoder.NextSound(index, waits);
    if (!sound) break;
    const bool isEnd = sound->samples.empty();
    if (sound->round < track.round) {
      _decoder.DropSound(index);
      continue;
    }
    // The mark stays with the decoder, in case `loop` is turned on before the film ends. A replay
    // drops it above, as sound of an older round.
    if (isEnd && !loop) break;
    const double gap = sound->time - track.until;
    if (gap > (isEnd ? kTolerance : kGap)) {
      // At most `ahead` seconds at a time: a pause of 2 s is filled over several frames, while the
      // sound behind it stays in the decoder.
      const double silence = std::min(gap, ahead);
      track.stream->Add(std::vector<float>(samplesOf(silence)));
      track.until += silence;
    } else if (isEnd) {
      // Time 0 of the next round lies where the stream ends now: with 10 s added, 10.5 s heard
      // will mean 0.5 s. This takes effect when the pictures get there.
      track.nextOffset = -track.stream->Added();
      ++track.round;
      track.until = 0;
      _decoder.DropSound(index);
      continue;
    } else {
      // Cuts off what lies before `until`: a fresh track at 3 s drops 0.05 s of a piece from 2.95
      // s, which is 4800 values in stereo at 48000 Hz. Overlaps of up to `kGap` in running sound
      // stay.
      const size_t skipped = gap < -kGap || track.isFresh ? samplesOf(std::max(-gap, 0.0)) : 0;
      const std::span<const float> samples(sound->samples);
      if (skipped < samples.size()) {
        track.stream->Add(samples.subspan(skipped));
        track.until += static_cast<double>(samples.size() - skipped) / (channels * frequency);
      }
      _decoder.DropSound(index);
      if (skipped >= samples.size()) continue;
    }
    track.isFresh = false;
  }
  track.stream->Play();
}

void VideoPlayback::RestartSound() {
  for (Track& track : _tracks) {
    track.stream->Clear();
    track.isFresh = true;
  }
}

void VideoPlayback::End(double time) {
  _plays = false;
  _hasEnded = true;
  _time = time;
  // Sound of the next round may have been taken while the film was to be repeated.
  if (std::ranges::any_of(_tracks, [&](const Track& track) { return track.round > _round; })) {
    // The decoder no longer has that sound, so it goes back to the first picture. It then counts
    // from round 0, which `Advance` reaches from -1.
    _decoder.Seek(0);
    _round = -1;
  }
  Pause();
  RestartSound();
}

void VideoPlayback::Play() {
  if (_plays || _hasFailed) return;
  _plays = _isStarting = true;
}
void VideoPlayback::Pause() {
  _plays = _isStarting = false;
  for (Track& track : _tracks) track.stream->Pause();
}
void VideoPlayback::Hold(bool holds) {
  _holds = holds;
  if (!holds) return;  // the next frame lets the sound go on
  for (Track& track : _tracks) track.stream->Pause();
}

void VideoPlayback::Seek(int64_t picture) {
  picture = std::max(picture, int64_t{0});
  if (_info && _info->frameCount > 0) picture = std::min(picture, _info->frameCount - 1);
  // Once the time has moved on from the picture's begin, seeking to the same picture winds back to
  // it.
  const bool isThere = _isSeeking || (_time == _picture.time && !_hasEnded);
  if (isThere && picture == Number()) return;
  _isSeeking = true;
  _sought = picture;
  if (_info) _time = static_cast<double>(picture) / _info->frameRate;
  _round = 0;
  _hasEnded = false;
  _decoder.Seek(picture);
  RestartSound();
}

void VideoPlayback::SetVolume(size_t track, float volume) {
  volume = volume > 0 ? std::min(volume, 1.0f) : 0;
  if (std::exchange(_volumes[track], volume) == volume) return;
  if (track < _tracks.size()) _tracks[track].stream->SetVolume(volume);
}

}  // namespace Engine
