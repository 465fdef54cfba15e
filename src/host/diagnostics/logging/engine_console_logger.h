#pragma once

#include "engine/core/console.h"
#include "host/diagnostics/logging/logger_base.h"

namespace Pivra::Impl::Log::Default {

/// A logger that writes to the engine's console, with its name in front: "Net: Connected". It ignores
/// `Log::GlobalEnabled`, and at the level `None` it writes everything.
class EngineConsoleLogger : public LoggerBase {
  REFLECT()
 public:
  HIDDEN EngineConsoleLogger(Engine::Text tag, Log::LogLevel level, Engine::Console::Handler engineLogger)
      : LoggerBase(std::move(tag), level), _engineLogger(std::move(engineLogger)) {}

  /// The text of a message. With a colour, its first line is enclosed by that colour's tags.
  static Engine::Text Stringify(const Engine::Value& content, const Engine::Color& color);

  void Write(Log::LogLevel level, const Engine::Value& content, const Engine::Color& color) override;

 private:
  bool Accepts(Log::LogLevel level) const override { return LogLevel() <= level || LogLevel() >= Log::LogLevel::None; }

  HIDDEN const Engine::Console::Handler _engineLogger;
};

/// Makes a new logger for every call.
class EngineConsoleLoggerFactory : public Log::ILoggerFactory {
  REFLECT()
 public:
  bool __NullNameEnabled__() const override { return _nullNameEnabled; }
  void Set__NullNameEnabled__(bool value) override { _nullNameEnabled = value; }
  std::shared_ptr<Log::ILogger> CreateLogger(const Engine::Text& name, Log::LogLevel logLevel) override {
    return Create(name, logLevel);
  }
  HIDDEN std::shared_ptr<EngineConsoleLogger> Create(const Engine::Text& name, Log::LogLevel logLevel) const;

  HIDDEN Engine::Console::Handler EngineLogger;  ///< Where new loggers write; without one, to the console.

 private:
  HIDDEN std::atomic<bool> _nullNameEnabled{false};
};

}  // namespace Pivra::Impl::Log::Default
