/*
 * Gives the cache's classes their shared helpers for logging, thread and network checks, prefix
 * comparison and a file-not-found error.
 */
#include "host/net/cache/cache_support.h"

#include "engine/core/unicode.h"
#include "engine/tasks/main_thread.h"
#include "host/services/sys/device.h"

namespace Lumora::Nimbra {

using namespace Engine;
using namespace Pivra;

void Caching::LogLine(Log::LogLevel level, const Text& line) {
  // Looked up once, at the first logged line; if that gives none, later lines are dropped too.
  static const auto logger = Log::GetLogger("NimbraCaching");
  if (logger) logger->TryLog(level, [&]() -> Value { return line; });
}

void Caching::RequireMainThread() {
  if (!MainThread::IsCurrent()) throw InvalidOperationException("The cache can only be used on the main thread.");
}

bool Caching::IsOffline() { return Device::NetworkInfo() == Sys::NetworkInfoValue::Disconnected; }

bool Caching::StartsWithIgnoreCase(std::string_view text, std::string_view start) {
  return Unicode::EqualsIgnoreCase(text.substr(0, start.size()), start);
}

FileNotFoundException Caching::NoSuchFile(const Text& path) {
  return FileNotFoundException(fmt::format("Could not find file \"{}\"", path), path);
}

}  // namespace Lumora::Nimbra
