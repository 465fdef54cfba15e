#pragma once

#include "engine/core/console.h"
#include "engine/tasks/task.h"
#include "host/diagnostics/logging/log_entry.h"

namespace Pivra::Impl::Log::Default {

/// In debug and release-debug builds, collects every line and delivers it once a second: to the log server when the
/// device is on a local network, and to a file in "logs" when it isn't or the server doesn't take it. What neither takes
/// waits for the next attempt. A server that reads a batch and doesn't answer in time has it as well as the file.
///
///     NIMBRA_LOG_SERVER=http://192.168.1.5:9996/ ./nimbra run --debug
///
/// Workers do the formatting, the sending and the writing.
class LogUploader {
 public:
  static constexpr const char* NO_CONTENT_TRUNCATING_KEY = "LogUploader_noContentTrucating";
  static constexpr int64_t LOCAL_SINGLE_FILE_SIZE = 50'000'000;
  static constexpr int64_t LOCAL_DIR_SIZE = 1'000'000'000;
  /// How many entries wait after an attempt that could deliver nowhere. The log says how many older ones were dropped.
  static constexpr size_t kMostKept = 100'000;

  /// The server's address: NIMBRA_LOG_SERVER of the environment, or else "log_server" of the configuration's section
  /// "app". While it is blank nothing is collected.
  static Engine::Text LOG_SERVER();
  static Engine::Text LogName();  ///< The name of this run's log files.
  static Engine::Text LogUrl();   ///< The address of the server's page for this run.
  static void OpenLogUrl();       ///< Opens that page in the browser, and copies its address to the clipboard.

  /// Any thread may call this. Repeats do no harm.
  static void Initialize();
  static bool CheckEnabled();

  /// From any thread, before the line goes to the console.
  static void AddEntry(const Engine::Value& content, const Engine::Text& tag, Log::LogLevel logLevel);
  static void OnEngineLogReceived(Engine::Text message, Engine::Text stackTrace, Engine::Console::Level logType);

  // For the main thread. While an attempt runs, these two do nothing.
  static Engine::Task<> UploadEntriesAsync();
  static Engine::Task<> SaveLogsToDisk();
  /// Has all that is in memory in the file when it returns. An upload that is under way gets a second to end.
  static void Flush();

  static Engine::Text FormatLogs(std::span<const LogEntry> entries);
  static Engine::Text ProcessEntryContent(const Engine::Value& content);
  static Engine::Text LimitLogSize(const Engine::Text& content);
  static Log::LogLevel ConvertLogLevel(Engine::Console::Level logType);
};

}  // namespace Pivra::Impl::Log::Default
