#pragma once

#include "engine/core/delegate.h"
#include "engine/video/video_file.h"

namespace Engine {

/// Decodes a film some pictures ahead, on a worker. After the end it begins anew, so that a film can be repeated without
/// a gap.
///
/// The functions that take `waits` give none where something isn't there yet. With `waits` they block until it is.
class VideoDecoder {
 public:
  /// Sets what says where the film of a URL is kept. Without it, one from the web is downloaded each time it is opened.
  static void SetKeeper(Delegate<Text(Text url)> keeper);

  /// Begins to open a file or a URL.
  explicit VideoDecoder(Text source);
  VideoDecoder(const VideoDecoder&) = delete;
  ~VideoDecoder();

  const VideoInfo* Info(bool waits);  ///< None before the film is open, and when it can't be played.
  Text Failure() const;               ///< Why it can't be played, or none.
  bool IsDamaged() const;             ///< Whether something couldn't be decoded so far.

  const VideoPicture* Next(bool waits);  ///< The first picture that wasn't taken.
  VideoPicture Take();                   ///< Takes the picture that `Next` gave.
  /// The first samples that weren't dropped. Empty ones stand at the end of each round, and have its length as `time`.
  /// None, too, when all sound of the round was dropped and its pictures aren't through.
  const VideoSound* NextSound(size_t track, bool waits);
  void DropSound(size_t track);

  void Seek(int64_t picture);  ///< Goes on with this picture, in round 0.

 private:
  class Work;
  std::shared_ptr<Work> _work;
};

}  // namespace Engine
