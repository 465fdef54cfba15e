#pragma once

#include <array>
#include <functional>

#include "engine/audio/sound_stream.h"
#include "engine/video/video_decoder.h"

namespace Engine {

/// Plays a film for one of the players: its time, its sound, and which picture is due. While a `ManualClock` lives, it
/// waits for the picture that belongs to the time, however long decoding takes.
class VideoPlayback {
 public:
  struct Settings {
    bool loop = false;
    bool waitsForFirstFrame = true;
  };
  /// What has changed in a frame.
  struct Changes {
    bool hasNewPicture = false;
    bool hasStarted = false;
    int32_t rounds = 0;  ///< How often the end was reached.
    bool hasFailed = false;
    bool isDamaged = false;  ///< Told once.
  };

  /// `follow` is called at the begin of each frame, before sounds are mixed, with the frame's seconds. It calls `Advance`.
  /// It may drop the playback and whatever it belongs to.
  static std::shared_ptr<VideoPlayback> Open(Text source, std::function<void(float)> follow);

  Changes Advance(float seconds, const Settings& settings);

  /// None before the film is open. With `waits` this is only after a failure.
  const VideoInfo* Info(bool waits = false);
  /// Waits until a file is open, which takes some milliseconds. Of an address on the web it gives true at once.
  bool CanBePlayed();
  bool HasFailed() const { return _decoder.Failure() != nullptr; }
  bool IsReady() const { return _isReady; }                 ///< Whether the first picture is there.
  const VideoPicture& Picture() const { return _picture; }  ///< The one that is due, once it is ready.

  void Play();
  void Pause();
  void Hold(bool holds);  ///< Makes the film stand still while its player is inactive or the app is paused.
  bool IsPlaying() const { return _plays; }
  void Seek(int64_t picture);
  int64_t Number() const { return _isSeeking ? _sought : _picture.number; }
  double Time() const { return _time; }
  double Length() const { return _info ? _info->length : 0; }
  void SetVolume(size_t track, float volume);  ///< From 0 to 1. At first only the first track is heard.

 private:
  struct Track {
    std::unique_ptr<SoundStream> stream;
    bool isFresh = true;  // nothing was added yet
    int32_t round = 0;    // what was added last: the round
    double until = 0;     // and the time up to which it goes
    double offset = 0;    // from the time that the stream tells to the film's
    double nextOffset = 0;
  };

  VideoPlayback(Text source, std::function<void(float)> follow);
  static void FollowAll();
  static const bool _joined;
  bool CheckFailure(Changes& changes);
  void FeedSound(size_t index, double ahead, bool loop, bool waits);
  void RestartSound();
  void MoveTime(double seconds);
  void End(double time);

  const Text _source;
  const std::function<void(float)> _follow;
  VideoDecoder _decoder;
  const VideoInfo* _info = nullptr;
  std::vector<Track> _tracks;
  std::array<float, VideoFile::kMostTracks> _volumes{1};

  VideoPicture _picture;
  bool _isReady = false;
  bool _isSeeking = true;  // also to the first picture
  int64_t _sought = 0;
  double _time = 0;
  int32_t _round = 0;
  bool _plays = false;
  bool _isStarting = false;
  bool _hasEnded = false;
  bool _holds = false;
  bool _hasFailed = false;
  bool _wasDamaged = false;
};

}  // namespace Engine
