/*
 * Fetches the opening function by name from the library `engine_video_file` once, on the first
 * call, and takes over the film it returns.
 */
#include "engine/video/video_file.h"

#include "engine/core/late_library.h"
#include "engine/video/file/video_reader.h"

namespace Engine {

std::unique_ptr<VideoFile> VideoFile::Open(const StreamPtr& file, const std::atomic<bool>& isStopped) {
  static const auto open = LateFunction<decltype(OpenVideoFile)>("engine_video_file", "OpenVideoFile");
  return std::unique_ptr<VideoFile>(open(file, isStopped));
}

}  // namespace Engine
