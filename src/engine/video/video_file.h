#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "engine/files/stream.h"

struct AVFrame;

namespace Engine {

struct VideoInfo {
  struct Track {
    int32_t channels;  ///< 1 or 2: what has more is mixed down.
    int32_t frequency;
  };
  int32_t width = 0;   ///< In pixels, as the film is to be seen: turned and stretched.
  int32_t height = 0;  ///< In pixels, too.
  /// Leads from a place in the film as it is seen to the same one in the stored pictures, both from their middle and
  /// downwards: the two parts of the new x, and those of the new y.
  std::array<float, 4> turn{1, 0, 0, 1};
  double length = 0;       ///< How long the pictures last, in seconds; 0 when it isn't known.
  double frameRate = 25;   ///< In some films, single pictures last longer.
  int64_t frameCount = 0;  ///< The length in pictures of equal duration.
  std::vector<Track> tracks;
};

/// A decoded picture: a plane for the brightness, and two of half the size for the colours.
struct VideoPicture {
  int64_t number = 0;  ///< The pictures are counted from 0.
  double time = 0;     ///< In seconds, from the begin of the film.
  double end = 0;      ///< Until when the picture is shown, should it be the last one.
  int32_t round = 0;   ///< How often the film has begun anew before this picture.
  std::shared_ptr<const AVFrame> planes;
};

/// Some samples of one track, all channels in turns.
struct VideoSound {
  double time = 0;
  int32_t round = 0;
  std::vector<float> samples;
};

/// Reads and decodes a film, step by step. One thread at a time may use it.
///
/// Films come from outside. Only MP4 and WebM files with the usual codecs are read, no other file or address that one
/// names is ever opened, and sizes and times are bounded.
class VideoFile {
 public:
  static constexpr int32_t kMostPixels = 1 << 24;
  static constexpr size_t kMostTracks = 8;

  /// Throws when it is no film that can be played. When `isStopped` turns true, the film ends at once.
  static std::unique_ptr<VideoFile> Open(const StreamPtr& file, const std::atomic<bool>& isStopped);
  virtual ~VideoFile() = default;

  virtual const VideoInfo& Info() const = 0;
  virtual std::optional<VideoPicture> NextPicture() = 0;          ///< None at the end.
  virtual std::optional<VideoSound> NextSound(size_t track) = 0;  ///< None at the end.
  /// Goes to the picture that is shown at the time of this one, and to the sound there. Beyond the end that is the last.
  virtual void Seek(int64_t picture) = 0;
  virtual bool IsDamaged() const = 0;  ///< Whether something couldn't be decoded so far.
};

}  // namespace Engine
