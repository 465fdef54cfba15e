#include "host/services/log/log.h"

#include "engine/core/guarded.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

struct LogModule : Module {
  LogModule() : Module("Log", FirstUse::ChecksNothing) {}
  std::shared_ptr<Log::ILoggerFactory> loggerFactory;
  std::shared_ptr<Log::IScreenPrinter> screenPrinter;
  void CheckFields() const override {
    CheckNull(loggerFactory, "_loggerFactory");
    CheckNull(screenPrinter, "ScreenPrinter");
  }

  enum class Creation { None, Running, Done };
  std::atomic<Creation> creation{Creation::None};
  std::shared_ptr<Log::ILogger> defaultLogger;  // stays what it is once created
};

std::atomic<bool> globalEnabled{true};

/// None while it is being created, whoever asks.
std::shared_ptr<Log::ILogger> DefaultLoggerOf(LogModule& module) {
  using Creation = LogModule::Creation;
  if (module.creation == Creation::Done) return module.defaultLogger;
  auto factory = module.loggerFactory;
  Creation before = Creation::None;
  if (!factory || !module.creation.compare_exchange_strong(before, Creation::Running)) return nullptr;
  struct End {
    ~End() {
      factory.Set__NullNameEnabled__(false);
      module.creation = module.defaultLogger ? Creation::Done : Creation::None;
    }
    LogModule& module;
    Log::ILoggerFactory& factory;
  } end{module, *factory};
  factory->Set__NullNameEnabled__(true);
  return module.defaultLogger = factory->CreateLogger(nullptr, Log::LogLevel::Info);
}

/// The factory reads its settings from files, which logs when they are damaged: such a line must not ask for the
/// default logger again. Whatever comes while there is none goes to the console; who logs never gets an error for it.
template <class Write, class WriteToConsole>
void WriteToDefault(const Write& write, const WriteToConsole& writeToConsole) {
  if (!ModuleOf<LogModule>().CheckInit()) return;
  std::shared_ptr<Log::ILogger> logger;
  Guarded([&] { logger = Log::DefaultLogger(); });
  if (logger) write(*logger);
  else if (Log::GlobalEnabled()) writeToConsole();
}

}  // namespace

void Log::SetInstance(std::shared_ptr<ILoggerFactory> factory) {
  Install(&LogModule::loggerFactory, std::move(factory));
}
void Log::SetInstance(std::shared_ptr<IScreenPrinter> screenPrinter) {
  Install(&LogModule::screenPrinter, std::move(screenPrinter));
}

std::shared_ptr<Log::ILogger> Log::DefaultLogger() {
  auto& module = ModuleOf<LogModule>();
  return module.CheckInit() ? DefaultLoggerOf(module) : nullptr;
}
std::shared_ptr<Log::ILogger> Log::GetLogger(const Text& tagName) { return GetLogger(tagName, LogLevel::Info); }
std::shared_ptr<Log::ILogger> Log::GetLogger(const Text& tagName, LogLevel defaultLogLevel) {
  auto factory = Use(&LogModule::loggerFactory);
  return factory ? factory->CreateLogger(tagName, defaultLogLevel) : nullptr;
}

bool Log::GlobalEnabled() { return globalEnabled; }
void Log::SetGlobalEnabled(bool value) { globalEnabled = value; }

void Log::Info(const Value& content) {
  WriteToDefault([&](ILogger& logger) { logger.Info(content); }, [&] { Console::Info(content); });
}
void Log::Info(const Value& content, const Color& color) {
  WriteToDefault([&](ILogger& logger) { logger.Info(content, color); }, [&] { Console::Info(content); });
}
void Log::Warning(const Value& content) {
  WriteToDefault([&](ILogger& logger) { logger.Warning(content); }, [&] { Console::Warning(content); });
}
void Log::Error(const Value& content) {
  WriteToDefault([&](ILogger& logger) { logger.Error(content); }, [&] { Console::Error(content); });
}
void Log::Exception(const ErrorPtr& content) {
  WriteToDefault([&](ILogger& logger) { logger.Exception(content); }, [&] { Console::Exception(content); });
}

void Log::PrintScreen(const Value& content) {
  if (content.IsNone()) throw ArgumentNullException("content");
  PrintScreen(PrintScreenOptions{.content = content.ToText()});
}
void Log::PrintScreen(const PrintScreenOptions& options) {
  if (auto printer = Use(&LogModule::screenPrinter)) printer->PrintScreen(options);
}
std::shared_ptr<Log::IScreenPrinter> Log::ScreenPrinter() { return ModuleOf<LogModule>().screenPrinter; }

}  // namespace Pivra
