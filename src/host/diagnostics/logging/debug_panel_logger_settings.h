#pragma once

#include "host/diagnostics/logging/logger_settings.h"

namespace Pivra::Impl::Log::Default {

/// The page of the debug panel on which a developer switches logs on and off, and chooses the level of each logger. All of
/// it is kept for the next run.
class DebugPanelLoggerSettings {
 public:
  static constexpr const char* SAVE_KEY = LoggerSettings::SAVE_KEY;

  static void ShowSettings();
  /// Forgets what is kept. Loggers that are there go on as they are.
  static void ClearAllSettings();
};

}  // namespace Pivra::Impl::Log::Default
