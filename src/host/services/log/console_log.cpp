/*
 * Writes log lines to the engine's console through named loggers. Bootstrapper registers a single
 * ConsoleLog both as logger factory and as screen printer. Each logger compares a line's level
 * with its own, or with None while logging is globally off, and puts its name in front of what it
 * writes, except for exceptions.
 */
#include "host/services/log/console_log.h"

#include "engine/core/console.h"

namespace Pivra::Impl::Log {

using namespace Engine;
using Level = Log::LogLevel;

namespace {

class ConsoleLogger : public Log::ILogger {
 public:
  ConsoleLogger(Text name, Level level) : _name(std::move(name)), _level(level) {}

  void Dispose() override {}
  Text Name() const override { return _name; }
  Level LogLevel() const override { return Log::GlobalEnabled() ? _level.load() : Level::None; }
  void SetLogLevel(Level value) override { _level = value; }
  Color InfoColor() const override { return {}; }
  void SetInfoColor(Color) override {}

  void Info(const Value& content) override {
    if (Writes(Level::Info)) Console::Info(Tagged(content));
  }
  void Info(const Value& content, const Color&) override { Info(content); }
  void Warning(const Value& content) override {
    if (Writes(Level::Warning)) Console::Warning(Tagged(content));
  }
  void Error(const Value& content) override {
    if (Writes(Level::Error)) Console::Error(Tagged(content));
  }
  void Exception(const ErrorPtr& content) override {
    if (Writes(Level::Exception)) Console::Exception(content);
  }
  void TryLog(Level logLevel, const Delegate<Value()>& onLogGranted) override {
    // The level is checked before the delegate is called, so content that wouldn't be written is
    // never built.
    if (!onLogGranted || !Writes(logLevel)) return;
    Value content = onLogGranted();
    if (logLevel == Level::Info) Info(content);
    if (logLevel == Level::Warning) Warning(content);
    if (logLevel == Level::Error) Error(content);
    if (logLevel == Level::Exception) content.Is<ErrorPtr>() ? Exception(content.As<ErrorPtr>()) : Error(content);
  }

 private:
  // Passes levels equal to or above the logger's own, so it depends on the order of the LogLevel
  // values.
  bool Writes(Level level) const { return LogLevel() <= level; }
  Value Tagged(const Value& content) const {
    return _name.IsEmpty() ? content : Value(_name + ": " + content.ToText());
  }

  Text _name;
  std::atomic<Level> _level;
};

}  // namespace

void Bootstrapper::Execute() {
  auto log = std::make_shared<ConsoleLog>();
  Log::SetInstance(std::shared_ptr<Log::ILoggerFactory>(log));
  Log::SetInstance(std::shared_ptr<Log::IScreenPrinter>(log));
}

// While somebody holds a logger, its name gives the same one again, and `logLevel` is then
// ignored. Lookup and creation share one lock, so two threads asking for a new name get one
// logger. An empty name throws unless the switch for it is on.
std::shared_ptr<Log::ILogger> ConsoleLog::CreateLogger(const Text& name, Level logLevel) {
  if (name.IsEmpty() && !_isNullNameEnabled) throw ArgumentNullException("name");
  std::lock_guard lock(_mutex);
  auto& known = _loggers[name];
  auto logger = known.lock();
  if (!logger) known = logger = std::make_shared<ConsoleLogger>(name, logLevel);
  return logger;
}

void ConsoleLog::PrintScreen(const Log::PrintScreenOptions& options) { Console::Info("On screen: " + options.content); }

}  // namespace Pivra::Impl::Log
