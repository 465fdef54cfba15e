#pragma once

#include "host/diagnostics/logging/engine_console_logger.h"

namespace Pivra::Impl::Log::Default {

/// What `Log::GetLogger` gives: it obeys the global switch, and hands each message to the uploader and to the console.
class Logger : public LoggerBase {
  REFLECT()
 public:
  Logger(Engine::Text tag, std::shared_ptr<EngineConsoleLogger> consoleLogger)
      : LoggerBase(std::move(tag), Log::LogLevel::Info), _consoleLogger(std::move(consoleLogger)) {}

  Log::LogLevel LogLevel() const override {
    return Log::GlobalEnabled() ? LoggerBase::LogLevel() : Log::LogLevel::None;
  }
  void Write(Log::LogLevel level, const Engine::Value& content, const Engine::Color& color) override;

 private:
  const std::shared_ptr<EngineConsoleLogger> _consoleLogger;
};

}  // namespace Pivra::Impl::Log::Default
