#pragma once

#include <vector>

#include "host/diagnostics/logging/engine_console_logger.h"

namespace Pivra::Impl::Log::Default {

/// Hands out one logger for each name, as long as somebody holds it. A new one has the level that is saved for its
/// name, or else the one asked for. Any thread may call.
class LoggerFactory : public Log::ILoggerFactory {
  REFLECT()
 public:
  PROPERTY std::shared_ptr<Default::EngineConsoleLoggerFactory> EngineConsoleLoggerFactory() const { return _console; }

  bool __NullNameEnabled__() const override { return _console->__NullNameEnabled__(); }
  void Set__NullNameEnabled__(bool value) override { _console->Set__NullNameEnabled__(value); }
  std::shared_ptr<Log::ILogger> CreateLogger(const Engine::Text& name, Log::LogLevel logLevel) override;

  /// The loggers that still exist. With `sort` they are sorted by name, ignoring case.
  static std::vector<std::shared_ptr<Log::ILogger>> GetValidLoggers(bool sort);

 private:
  const std::shared_ptr<Default::EngineConsoleLoggerFactory> _console =
      std::make_shared<Default::EngineConsoleLoggerFactory>();
};

}  // namespace Pivra::Impl::Log::Default
