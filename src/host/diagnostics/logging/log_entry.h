#pragma once

#include "engine/core/array.h"
#include "engine/core/date_time.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Log::Default {

using ::Pivra::Log;

/// One collected line. The server reads these members by their names.
struct LogEntry {
  REFLECT(struct)
  /// The tag of lines that came through no logger.
  static constexpr const char* kEngineTag = "Engine";

  HIDDEN std::string_view LevelString() const {
    return std::string_view("IWEXN").substr(std::min(static_cast<size_t>(Level), size_t{4}), 1);
  }

  PROPERTY Log::LogLevel Level = Log::LogLevel::Info;
  PROPERTY Engine::Text Tag;
  PROPERTY Engine::DateTime Time;
  PROPERTY Engine::Text Content;
  PROPERTY Engine::Text StackTrace;  ///< The call stack. Only lines of the main thread have one.
};

/// The body of one upload.
struct BatchLogInfo {
  REFLECT()
  PROPERTY Engine::Text AppId;
  PROPERTY Engine::Text Id;  ///< The run's id.
  PROPERTY Engine::Text DeviceName;
  PROPERTY Engine::Array<LogEntry> LogEntries;
};

}  // namespace Pivra::Impl::Log::Default
