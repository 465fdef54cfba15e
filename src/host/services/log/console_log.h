/*
 * Declares the console-backed logger factory, which is also the screen printer, and the start-up
 * step that installs it. The mutex guards the table of loggers, while the null-name switch is
 * atomic and read without it.
 */
#pragma once

#include <atomic>
#include <mutex>

#include "engine/core/dictionary.h"
#include "host/services/bootstrapper.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Log {

using ::Pivra::Log;

class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

/// The plainest log: it writes to the engine's console, and forgets the loggers that nobody holds.
class ConsoleLog : public Log::ILoggerFactory, public Log::IScreenPrinter {
 public:
  bool __NullNameEnabled__() const override { return _isNullNameEnabled; }
  void Set__NullNameEnabled__(bool value) override { _isNullNameEnabled = value; }
  std::shared_ptr<Log::ILogger> CreateLogger(const Engine::Text& name, Log::LogLevel logLevel) override;

  void PrintScreen(const Log::PrintScreenOptions& options) override;
  void Clear() override {}
  void Clear(Log::PrintScreenType) override {}

 private:
  std::mutex _mutex;
  // Weak, so the table keeps no logger alive; an expired entry stays until CreateLogger fills it
  // anew.
  Engine::Dictionary<Engine::Text, std::weak_ptr<Log::ILogger>> _loggers;
  std::atomic<bool> _isNullNameEnabled{false};
};

}  // namespace Pivra::Impl::Log
