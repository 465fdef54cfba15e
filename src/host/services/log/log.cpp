#include "engine/core/guarded.h"
#include "host/services/log/logger_of_game.h"
#include "host/services/module.h"

namespace Pivra {

using namespace Engine;

namespace {

struct LogModule : Module {
  LogModule() : Module("Log", FirstUse::ChecksNothing) {}
  Replaceable<Log::ILoggerFactory> loggerFactory;
  Replaceable<Log::IScreenPrinter> screenPrinter;
  /// A log without a screen is whole: only who prints is told that the printer is missing.
  void CheckFields() const override { CheckNull(loggerFactory, "_loggerFactory"); }
  void CheckScreenPrinter() const { CheckNull(screenPrinter, "ScreenPrinter"); }

  std::mutex mutex;
  int creators = 0;                             // threads that are asking the factory for the default logger
  std::shared_ptr<Log::ILogger> defaultLogger;  // stays what it is once created
};

std::atomic<bool> globalEnabled{true};
std::atomic<Log::ILogger*> createdLogger{nullptr};  // the default one, to be had without a lock
thread_local bool isCreating = false;

/// The factory reads files, so threads don't wait for each other here: each calls the factory, and the first result
/// counts.
class Creation {
 public:
  Creation(LogModule& module, Log::ILoggerFactory& factory) : _module(module), _factory(factory) {
    std::lock_guard lock(_module.mutex);
    if (_module.creators++ == 0) _factory.Set__NullNameEnabled__(true);
    isCreating = true;
  }
  ~Creation() {
    isCreating = false;
    std::lock_guard lock(_module.mutex);
    if (--_module.creators == 0) _factory.Set__NullNameEnabled__(false);
  }

  std::shared_ptr<Log::ILogger> Run() {
    auto logger = _factory.CreateLogger(nullptr, Log::LogLevel::Info);
    std::lock_guard lock(_module.mutex);
    if (!_module.defaultLogger) createdLogger = (_module.defaultLogger = std::move(logger)).get();
    return _module.defaultLogger;
  }

 private:
  LogModule& _module;
  Log::ILoggerFactory& _factory;
};

/// None for the thread that is creating it.
std::shared_ptr<Log::ILogger> DefaultLoggerOf(LogModule& module) {
  if (createdLogger) return module.defaultLogger;
  auto factory = module.loggerFactory.Get();
  return factory && !isCreating ? Creation(module, *factory).Run() : nullptr;
}

/// Where a line of the facade goes. The factory reads its settings from files, which logs when they are damaged: such
/// a line must not ask for the default logger again. Whatever comes while there is none goes to the console; who logs
/// never gets an error for it. The facade calls either itself, since only its own frames are pruned from stacks.
struct Destination {
  Destination() {
    auto& module = ModuleOf<LogModule>();
    if (!module.CheckInit()) return;
    if (!createdLogger) Guarded([&] { DefaultLoggerOf(module); });
    logger = createdLogger;
    isConsole = !logger && globalEnabled;
  }

  Log::ILogger* logger = nullptr;
  bool isConsole = false;
};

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
std::shared_ptr<Log::ILogger> LoggerOfGame(const Text& tagName, Log::LogLevel defaultLogLevel) {
  auto factory = Use(&LogModule::loggerFactory);
  return factory ? factory->CreateLogger(tagName, defaultLogLevel) : nullptr;
}
std::shared_ptr<Log::ILogger> Log::GetLogger(const Text& tagName) { return GetLogger(tagName, LogLevel::Info); }
std::shared_ptr<Log::ILogger> Log::GetLogger(const Text& tagName, LogLevel defaultLogLevel) {
  auto& module = ModuleOf<LogModule>();
  const auto factory = module.CheckInit() ? module.loggerFactory.OfHost() : nullptr;
  return factory ? factory->CreateLogger(tagName, defaultLogLevel) : nullptr;
}

bool Log::GlobalEnabled() { return globalEnabled; }
void Log::SetGlobalEnabled(bool value) { globalEnabled = value; }

void Log::Info(const Value& content) {
  if (const Destination to; to.logger) to.logger->Info(content);
  else if (to.isConsole) Console::Info(content);
}
void Log::Info(const Value& content, const Color& color) {
  if (const Destination to; to.logger) to.logger->Info(content, color);
  else if (to.isConsole) Console::Info(content);
}
void Log::Warning(const Value& content) {
  if (const Destination to; to.logger) to.logger->Warning(content);
  else if (to.isConsole) Console::Warning(content);
}
void Log::Error(const Value& content) {
  if (const Destination to; to.logger) to.logger->Error(content);
  else if (to.isConsole) Console::Error(content);
}
void Log::Exception(const ErrorPtr& content) {
  if (const Destination to; to.logger) to.logger->Exception(content);
  else if (to.isConsole) Console::Exception(content);
}

bool Log::Suppresses(LogLevel level) {
  const ILogger* logger = createdLogger;
  return logger && !logger->Accepts(level);
}

void Log::PrintScreen(const Value& content) {
  if (content.IsNone()) throw ArgumentNullException("content");
  PrintScreen(PrintScreenOptions{.content = content.ToText()});
}
void Log::PrintScreen(const PrintScreenOptions& options) {
  auto& module = ModuleOf<LogModule>();
  if (!module.CheckInit()) return;
  module.CheckScreenPrinter();
  if (auto printer = module.screenPrinter.Get()) printer->PrintScreen(options);
}
std::shared_ptr<Log::IScreenPrinter> Log::ScreenPrinter() { return ModuleOf<LogModule>().screenPrinter.Get(); }

}  // namespace Pivra
