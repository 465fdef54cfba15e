#pragma once

#include <atomic>
#include <mutex>

#include "host/services/log/log.h"

namespace Pivra::Impl::Log::Default {

using ::Pivra::Log;

/// What all loggers share: a name, a level, a colour, and one way for every kind of message. Any thread may use one.
class LoggerBase : public Log::ILogger {
  REFLECT()
 public:
  void Dispose() override {}
  Engine::Text Name() const override { return _name; }
  Log::LogLevel LogLevel() const override { return _logLevel; }
  void SetLogLevel(Log::LogLevel value) override { _logLevel = value; }
  Engine::Color InfoColor() const override;
  void SetInfoColor(Engine::Color value) override;

  void Info(const Engine::Value& content) override;
  void Info(const Engine::Value& content, const Engine::Color& color) override;
  void Warning(const Engine::Value& content) override;
  void Error(const Engine::Value& content) override;
  void Exception(const Engine::ErrorPtr& content) override;
  void TryLog(Log::LogLevel logLevel, const Engine::Delegate<Engine::Value()>& onLogGranted) override;

  /// A message that got through. At `Exception` the content is an error.
  HIDDEN virtual void Write(Log::LogLevel level, const Engine::Value& content, const Engine::Color& color) = 0;

 protected:
  HIDDEN LoggerBase(Engine::Text name, Log::LogLevel level) : _name(std::move(name)), _logLevel(level) {}

  HIDDEN const Engine::Text _name;

 private:
  HIDDEN void WriteFor(const void* returnAddress, Log::LogLevel level, const Engine::Value& content,
                       const Engine::Color& color = {});

  HIDDEN std::atomic<Log::LogLevel> _logLevel;
  HIDDEN mutable std::mutex _colorMutex;
  HIDDEN Engine::Color _infoColor;
};

}  // namespace Pivra::Impl::Log::Default
