#pragma once

#include <optional>

#include "host/services/log/log.h"
#include "host/services/save/save.h"

/// What a developer has chosen on the device, kept in a save region: a level for each logger, and the global switch.
///
///     LoggerWrapper(region, Log::GetLogger("Net")).SetLogLevel(Log::LogLevel::Error);     // also in the next run
namespace Pivra::Impl::Log::Default {

using ::Pivra::Log;
using ::Pivra::Save;

/// Regions have no lock, and loggers are made on any thread: whoever reads or changes this one does it here.
namespace LoggerSettings {

inline constexpr const char* SAVE_KEY = "appLoggerSettings";

Engine::Text KeyOf(const Engine::Text& loggerName);
std::optional<Log::LogLevel> LevelIn(Save::IRegion& region, const Engine::Text& loggerName);
std::optional<bool> GlobalEnabledIn(Save::IRegion& region);
void Clear(Save::IRegion& region);  ///< Forgets everything, and saves that at once.

}  // namespace LoggerSettings

/// One logger's level. A change is saved at once.
class LoggerWrapper {
  REFLECT()
 public:
  LoggerWrapper(Save::IRegionPtr region, std::shared_ptr<Log::ILogger> logger)
      : _region(std::move(region)), _logger(std::move(logger)) {}

  PROPERTY Log::LogLevel LogLevel() const { return _logger->LogLevel(); }
  void SetLogLevel(Log::LogLevel value);

 private:
  const Save::IRegionPtr _region;
  const std::shared_ptr<Log::ILogger> _logger;
};

/// The global switch. A change is saved at once.
class GlobalEnableWrapper {
  REFLECT()
 public:
  explicit GlobalEnableWrapper(Save::IRegionPtr region) : _region(std::move(region)) {}

  PROPERTY bool Enabled() const { return Log::GlobalEnabled(); }
  void SetEnabled(bool value);

 private:
  const Save::IRegionPtr _region;
};

}  // namespace Pivra::Impl::Log::Default
