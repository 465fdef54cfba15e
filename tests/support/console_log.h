/*
 * Puts a single object in place as both logger factory and screen printer once the "Log" module is
 * set up. Loggers are kept by name, and what they are given passes through Write, which drops
 * lines below the logger's level and hands the rest to the engine's console. Screen prints go
 * there directly, whatever the levels are.
 */
#pragma once

#include <atomic>
#include <map>
#include <mutex>

#include "engine/core/console.h"
#include "host/services/log/log.h"
#include "support/modules.h"

/// The plainest log, for tests of what logs: its lines go straight to the engine's console, as "name: text".
///
///     ConsoleLog::Register();
///     ConsoleLines console;
class ConsoleLog : public Pivra::Log::ILoggerFactory, public Pivra::Log::IScreenPrinter {
 public:
  using Log = Pivra::Log;
  using Level = Log::LogLevel;
  using Text = Engine::Text;
  using Value = Engine::Value;

  static void Register() {
    RegisterModule("Log", [] {
      auto log = std::make_shared<ConsoleLog>();
      // The casts pick the overload of SetInstance; both pointers share the one object.
      Log::SetInstance(std::shared_ptr<ILoggerFactory>(log));
      Log::SetInstance(std::shared_ptr<IScreenPrinter>(log));
    });
  }

  bool __NullNameEnabled__() const override { return _isNullNameEnabled; }
  void Set__NullNameEnabled__(bool value) override { _isNullNameEnabled = value; }
  std::shared_ptr<Log::ILogger> CreateLogger(const Text& name, Level logLevel) override {
    if (name.IsEmpty() && !_isNullNameEnabled) throw Engine::ArgumentNullException("name");
    std::lock_guard lock(_mutex);
    // A name that is already known gets its existing logger back, and the level asked for now is
    // ignored: after "Shop" at Info, asking for "Shop" at Error still gives the one at Info.
    return _loggers.try_emplace(name, std::make_shared<Logger>(name, logLevel)).first->second;
  }

  void PrintScreen(const Log::PrintScreenOptions& shown) override {
    Engine::Console::Info("On screen: " + shown.content);
  }
  void Clear() override {}
  void Clear(Log::PrintScreenType) override {}

 private:
  struct Logger : Log::ILogger {
    Logger(Text tag, Level lowest) : name(std::move(tag)), level(lowest) {}

    void Dispose() override {}
    Text Name() const override { return name; }
    // Switching logs off globally leaves the stored level alone, so it counts again afterwards.
    // Muting relies on None ranking above the levels that are written.
    Level LogLevel() const override { return Log::GlobalEnabled() ? level.load() : Level::None; }
    void SetLogLevel(Level value) override { level = value; }
    Engine::Color InfoColor() const override { return {}; }
    void SetInfoColor(Engine::Color) override {}

    void Info(const Value& content) override { Write(Level::Info, content); }
    void Info(const Value& content, const Engine::Color&) override { Write(Level::Info, content); }
    void Warning(const Value& content) override { Write(Level::Warning, content); }
    void Error(const Value& content) override { Write(Level::Error, content); }
    void Exception(const Engine::ErrorPtr& content) override { Write(Level::Exception, content); }
    void TryLog(Level of, const Engine::Delegate<Value()>& onLogGranted) override {
      // The level is checked before the delegate is called, so a muted logger never builds the
      // content.
      if (LogLevel() <= of) Write(of, onLogGranted());
    }

    void Write(Level of, const Value& content) const {
      namespace Console = Engine::Console;
      if (LogLevel() > of) return;
      if (of == Level::Exception) return Console::Exception(content.As<Engine::ErrorPtr>());
      const Text text = Console::TextOf(content);
      // The cast needs both enums to number their levels alike. A logger "Shop" writes "open" as
      // "Shop: open", one with an empty name just "open".
      Console::Write({static_cast<Console::Level>(of), name.IsEmpty() ? text : Text(name + ": " + text)});
    }

    Text name;
    // Atomic because the factory's mutex guards only the map, not a logger whose level changes
    // while another thread writes.
    std::atomic<Level> level;
  };

  std::mutex _mutex;
  std::map<Text, std::shared_ptr<Logger>> _loggers;
  std::atomic<bool> _isNullNameEnabled{false};
};
