#pragma once

#include "engine/core/console.h"
#include "host/services/bootstrapper.h"
#include "host/services/log/log.h"

/// A log that writes to the console, where `ConsoleLines` finds it.
class ConsoleLog : public Pivra::Log::ILoggerFactory, public Pivra::Log::IScreenPrinter {
 public:
  /// Installs one with the first use of the log.
  static void Register() {
    struct Bootstrapper : Pivra::IBootstrapper {
      void Execute() override {
        auto log = std::make_shared<ConsoleLog>();
        Pivra::Log::SetInstance(std::shared_ptr<ILoggerFactory>(log));
        Pivra::Log::SetInstance(std::shared_ptr<IScreenPrinter>(log));
      }
    };
    Pivra::Bootstrapper::AddBootstrapper("Log", std::make_shared<Bootstrapper>());
  }

  bool __NullNameEnabled__() const override { return _isNullNameEnabled; }
  void Set__NullNameEnabled__(bool value) override { _isNullNameEnabled = value; }
  std::shared_ptr<Pivra::Log::ILogger> CreateLogger(const Engine::Text& name, Pivra::Log::LogLevel logLevel) override {
    if (name.IsEmpty() && !_isNullNameEnabled) throw Engine::ArgumentNullException("name");
    return std::make_shared<Logger>(name, logLevel);
  }

  void PrintScreen(const Pivra::Log::PrintScreenOptions& options) override {
    Engine::Console::Info("On screen: " + options.content);
  }
  void Clear() override {}
  void Clear(Pivra::Log::PrintScreenType) override {}

 private:
  class Logger : public Pivra::Log::ILogger {
   public:
    Logger(Engine::Text name, Pivra::Log::LogLevel level) : _name(std::move(name)), _level(level) {}
    void Dispose() override {}
    Engine::Text Name() const override { return _name; }
    Pivra::Log::LogLevel LogLevel() const override { return _level; }
    void SetLogLevel(Pivra::Log::LogLevel value) override { _level = value; }
    Engine::Color InfoColor() const override { return {}; }
    void SetInfoColor(Engine::Color) override {}
    void Info(const Engine::Value& content) override { Engine::Console::Info(content); }
    void Info(const Engine::Value& content, const Engine::Color&) override { Info(content); }
    void Warning(const Engine::Value& content) override { Engine::Console::Warning(content); }
    void Error(const Engine::Value& content) override { Engine::Console::Error(content); }
    void Exception(const Engine::ErrorPtr& content) override { Engine::Console::Exception(content); }
    void TryLog(Pivra::Log::LogLevel logLevel, const Engine::Delegate<Engine::Value()>& onLogGranted) override {
      if (logLevel >= _level) Info(onLogGranted());
    }

   private:
    Engine::Text _name;
    Pivra::Log::LogLevel _level;
  };

  bool _isNullNameEnabled = false;
};
