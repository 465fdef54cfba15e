#pragma once

#include "engine/files/io_exception.h"
#include "host/services/log/log.h"

/// What the cache's classes share among themselves.
namespace Lumora::Nimbra::Caching {

void LogLine(Pivra::Log::LogLevel level, const Engine::Text& line);  ///< Through the logger "NimbraCaching".
inline void LogInfo(const Engine::Text& line) { LogLine(Pivra::Log::LogLevel::Info, line); }
inline void LogError(const Engine::Text& line) { LogLine(Pivra::Log::LogLevel::Error, line); }

void RequireMainThread();  ///< Throws on any other thread, because nothing in the cache is locked.
bool IsOffline();

bool StartsWithIgnoreCase(std::string_view text, std::string_view start);
Engine::FileNotFoundException NoSuchFile(const Engine::Text& path);

}  // namespace Lumora::Nimbra::Caching
