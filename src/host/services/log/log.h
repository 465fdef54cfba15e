#pragma once

#include "engine/core/attribute.h"
#include "engine/core/disposable.h"
#include "engine/core/value.h"
#include "engine/math/color.h"

namespace Pivra {

/// The app's log. Write through the default logger, or keep one with a name of its own:
///
///     Log::Info("Ready");
///     try { Load(); }
///     catch (...) { Log::Exception(); }
///
///     static auto logger = Log::GetLogger("SubApps");     // none while the module is missing
///     if (logger) logger->Warning("Slow start");
///
/// Every thread may write.
class Log {
  REFLECT(CustomLog)
 public:
  /// The importance of a message. A logger writes messages at or above its own level.
  enum class LogLevel { Info, Warning, Error, Exception, None };
  enum class PrintScreenType { Log, Subtitle };

  class ILogger;
  class ILoggerFactory;
  class IScreenPrinter;
  struct PrintScreenOptions;

  static void SetInstance(std::shared_ptr<ILoggerFactory> factory);
  static void SetInstance(std::shared_ptr<IScreenPrinter> screenPrinter);

  PROPERTY static std::shared_ptr<ILogger> DefaultLogger();
  /// Gives the logger with this name. The same name always gives the same logger, so `defaultLogLevel` only matters for
  /// a new one.
  static std::shared_ptr<ILogger> GetLogger(const Engine::Text& tagName);
  static std::shared_ptr<ILogger> GetLogger(const Engine::Text& tagName, LogLevel defaultLogLevel);

  /// While this is false, no logger writes anything.
  PROPERTY static bool GlobalEnabled();
  static void SetGlobalEnabled(bool value);

  static void Info(const Engine::Value& content);
  static void Info(const Engine::Value& content, const Engine::Color& color);
  static void Warning(const Engine::Value& content);
  static void Error(const Engine::Value& content);
  [[clang::not_tail_called]] static void Exception(const Engine::ErrorPtr& content);
  HIDDEN static void Exception(const Engine::Exception& content) { Exception(content.Share()); }
  HIDDEN static void Exception() { Exception(Engine::CurrentError()); }  ///< Inside a `catch (...)`.

  // A literal becomes a value only when it will be written.
  template <size_t N>
  static void Info(const char (&text)[N]) {
    if (!Suppresses(LogLevel::Info)) Info(Engine::Value(text));
  }
  template <size_t N>
  static void Warning(const char (&text)[N]) {
    if (!Suppresses(LogLevel::Warning)) Warning(Engine::Value(text));
  }
  template <size_t N>
  static void Error(const char (&text)[N]) {
    if (!Suppresses(LogLevel::Error)) Error(Engine::Value(text));
  }

  /// Shows a text on the screen. This only happens in debug builds.
  static void PrintScreen(const Engine::Value& content);
  static void PrintScreen(const PrintScreenOptions& options);
  PROPERTY static std::shared_ptr<IScreenPrinter> ScreenPrinter();

  /// Marks classes that write to the log in a way of their own.
  class CustomLogAttribute : public Engine::Attribute {
    REFLECT()
  };

 private:
  HIDDEN static bool Suppresses(LogLevel level);
};

class Log::ILogger : public Engine::IDisposable {
  REFLECT(Shared)
 public:
  PROPERTY virtual Engine::Text Name() const = 0;  ///< The logger's name, or none for the default logger.
  /// The lowest level that is written. It is `None` while `Log::GlobalEnabled` is false.
  PROPERTY virtual Log::LogLevel LogLevel() const = 0;
  virtual void SetLogLevel(Log::LogLevel value) = 0;
  /// The colour of information messages. All zeros stand for no colour.
  PROPERTY virtual Engine::Color InfoColor() const = 0;
  virtual void SetInfoColor(Engine::Color value) = 0;
  virtual void Info(const Engine::Value& content) = 0;
  virtual void Info(const Engine::Value& content, const Engine::Color& color) = 0;
  virtual void Warning(const Engine::Value& content) = 0;
  virtual void Error(const Engine::Value& content) = 0;
  virtual void Exception(const Engine::ErrorPtr& content) = 0;
  /// Calls `onLogGranted` for the message only if this level is written. For the level `Exception` it must give an
  /// error.
  virtual void TryLog(Log::LogLevel logLevel, const Engine::Delegate<Engine::Value()>& onLogGranted) = 0;

  HIDDEN virtual bool Accepts(Log::LogLevel level) const { return LogLevel() <= level; }
  // A literal becomes a value only when it will be written. No stack shows these.
  template <size_t N>
  [[gnu::always_inline]] void Info(const char (&text)[N]) {
    if (Accepts(Log::LogLevel::Info)) Info(Engine::Value(text));
  }
  template <size_t N>
  [[gnu::always_inline]] void Warning(const char (&text)[N]) {
    if (Accepts(Log::LogLevel::Warning)) Warning(Engine::Value(text));
  }
  template <size_t N>
  [[gnu::always_inline]] void Error(const char (&text)[N]) {
    if (Accepts(Log::LogLevel::Error)) Error(Engine::Value(text));
  }
};

class Log::ILoggerFactory {
  REFLECT()
 public:
  virtual ~ILoggerFactory() = default;
  /// Whether a logger without a name stands for the default logger. Otherwise a missing name is an argument error.
  PROPERTY virtual bool __NullNameEnabled__() const = 0;
  virtual void Set__NullNameEnabled__(bool value) = 0;
  virtual std::shared_ptr<ILogger> CreateLogger(const Engine::Text& name, LogLevel logLevel = LogLevel::Info) = 0;
};

struct Log::PrintScreenOptions {
  REFLECT(struct)
  Engine::Text content;
  PrintScreenType type = PrintScreenType::Log;
  int32_t filter = 0;  ///< The channels that the text belongs to, one bit for each. At 0 the text is always shown.
  float timeout = 0;   ///< How long the text is shown, in seconds. 0 or less stands for the printer's own time.
};

class Log::IScreenPrinter {
  REFLECT()
 public:
  virtual ~IScreenPrinter() = default;
  virtual void PrintScreen(const PrintScreenOptions& options) = 0;
  virtual void Clear() = 0;
  virtual void Clear(PrintScreenType pst) = 0;
};

}  // namespace Pivra
