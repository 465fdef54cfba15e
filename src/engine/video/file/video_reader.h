#pragma once

#include "engine/video/video_file.h"

/// FFmpeg, which does the work, brings some ninety libraries along. So programs don't link this one: `VideoFile::Open`
/// loads it with the first film.
extern "C" Engine::VideoFile* OpenVideoFile(const Engine::StreamPtr& file, const std::atomic<bool>& isStopped);
