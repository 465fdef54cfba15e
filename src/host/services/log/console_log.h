#pragma once

#include <atomic>
#include <mutex>

#include "engine/core/dictionary.h"
#include "host/services/bootstrapper.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Log {

/// The plainest log: it writes to the engine's console, and forgets the loggers that nobody holds.
class ConsoleLog : public ::Pivra::Log::ILoggerFactory, public ::Pivra::Log::IScreenPrinter {
 public:
  /// Has the `Log` facade install one at its first use.
  static void Register();

  bool __NullNameEnabled__() const override { return _isNullNameEnabled; }
  void Set__NullNameEnabled__(bool value) override { _isNullNameEnabled = value; }
  std::shared_ptr<::Pivra::Log::ILogger> CreateLogger(const Engine::Text& name,
                                                      ::Pivra::Log::LogLevel logLevel) override;

  void PrintScreen(const ::Pivra::Log::PrintScreenOptions& options) override;
  void Clear() override {}
  void Clear(::Pivra::Log::PrintScreenType) override {}

 private:
  std::mutex _mutex;
  Engine::Dictionary<Engine::Text, std::weak_ptr<::Pivra::Log::ILogger>> _loggers;
  std::atomic<bool> _isNullNameEnabled{false};
};

}  // namespace Pivra::Impl::Log
