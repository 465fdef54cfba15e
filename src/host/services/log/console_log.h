#pragma once

#include <atomic>

#include "host/services/bootstrapper.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::Log {

/// The plainest log: loggers without a memory that write to the engine's console.
class ConsoleLog : public ::Pivra::Log::ILoggerFactory, public ::Pivra::Log::IScreenPrinter {
 public:
  /// Has the `Log` facade install one at its first use.
  static void Register();

  bool __NullNameEnabled__() const override { return _isNullNameEnabled; }
  void Set__NullNameEnabled__(bool value) override { _isNullNameEnabled = value; }
  std::shared_ptr<::Pivra::Log::ILogger> CreateLogger(const Engine::Text& name,
                                                      ::Pivra::Log::LogLevel logLevel) override;

  void PrintScreen(const ::Pivra::Log::PrintScreenOptions& options) override;
  void Clear(std::optional<::Pivra::Log::PrintScreenType>) override {}

 private:
  std::atomic<bool> _isNullNameEnabled{false};
};

}  // namespace Pivra::Impl::Log
