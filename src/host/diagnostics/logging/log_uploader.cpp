#include "host/diagnostics/logging/log_uploader.h"

#include "engine/application/app.h"
#include "engine/application/desktop.h"
#include "engine/application/hardware.h"
#include "engine/application/preferences.h"
#include "engine/core/text_builder.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "engine/web/url.h"
#include "host/base/config/corla_cfg.h"
#include "host/diagnostics/logging/log_collector.h"
#include "host/diagnostics/logging/log_courier.h"
#include "host/diagnostics/logging/log_text.h"
#include "host/diagnostics/logging/log_uploader_script.h"
#include "host/diagnostics/logging/nimbra_log_handler.h"
#include "host/services/global_obj.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;
using namespace Lumora::Nimbra;

namespace {

/// Identifies this run of the app to the server.
const BatchLogInfo& Sender() {
  static const auto& sender =
      *new BatchLogInfo{App::Identifier(), DateTime::Now().Format("yyyy_MM_dd_HH_mm_ss"), Hardware::Model()};
  return sender;
}

Text Folder() { return App::PersistentDataPath() + "/logs"; }

struct Uploading {
  LogCollector collector;
  LogCourier courier{collector,
                     LogUploader::LOG_SERVER(),
                     Sender(),
                     {Folder(), LogUploader::LogName(), LogUploader::LOCAL_SINGLE_FILE_SIZE}};
};

std::atomic<Uploading*> uploading{nullptr};  // none while disabled; never destroyed
std::atomic<bool> truncates{true};
std::atomic<bool> isInitialized{false};

void Enable() {
  Guarded([] { truncates = Preferences::GetInt(LogUploader::NO_CONTENT_TRUNCATING_KEY) != 1; });
  uploading = new Uploading();
  Console::MessageReceived() += &LogUploader::OnEngineLogReceived;
  MainThread::RunOrPost([] { GlobalObj::Ins()->AddComponent<LogUploaderScript>(); });
}

void TrimFolder() {
  if (App::PersistentDataPath().IsEmpty() || !Files::DirectoryExists(Folder())) return;
  Workers::Post([folder = Folder()] { Guarded([&] { LogFiles::TrimFolder(folder, LogUploader::LOCAL_DIR_SIZE); }); });
}

Text PageOf(std::string_view name) {
  return fmt::format("{}log/view/{}/{}", LogUploader::LOG_SERVER(), Sender().AppId, name);
}

}  // namespace

Text LogUploader::LOG_SERVER() {
  Text server = std::getenv("NIMBRA_LOG_SERVER");
  if (server == nullptr) server = Lumora::Corla::CorlaCfg::App().GetString("log_server");
  if (server.IsBlank()) return "";
  return server.View().ends_with('/') ? server : Text(server + "/");
}

Text LogUploader::LogName() { return LogFiles::SafeName(Sender().DeviceName + "_" + Sender().Id); }
Text LogUploader::LogUrl() { return PageOf(LogName()); }

void LogUploader::OpenLogUrl() {
  Desktop::CopyToClipboard(LogUrl());
  Desktop::OpenUrl(PageOf(Url::Escape(LogName())));
}

void LogUploader::Initialize() {
  if (isInitialized) return;
  const bool isEnabled = CheckEnabled();
  if (isInitialized.exchange(true)) return;
  if (isEnabled) Enable();
  Console::Info("LogUploader Init Complete");
  TrimFolder();
}

bool LogUploader::CheckEnabled() {
  return (Device::IsDebugBuild() || Device::IsReleaseDebug()) && !LOG_SERVER().IsEmpty();
}

void LogUploader::AddEntry(const Value& content, const Text& tag, Log::LogLevel logLevel) {
  if (Uploading* enabled = uploading)
    enabled->collector.Add({logLevel, tag, DateTime::Now(), ProcessEntryContent(content)});
}

void LogUploader::OnEngineLogReceived(Text message, Text stackTrace, Console::Level logType) {
  if (Uploading* enabled = uploading) {
    enabled->collector.AddFromConsole(
        {ConvertLogLevel(logType), LogEntry::kEngineTag, DateTime::Now(), LogText::Plain(message),
         NimbraLogHandler::PruneStrackTrace(stackTrace, truncates)});
  }
}

Task<> LogUploader::UploadEntriesAsync() {
  Uploading* enabled = uploading;
  if (enabled) co_await enabled->courier.Deliver(Device::NetworkInfo() == Sys::NetworkInfoValue::Local);
}

Task<> LogUploader::SaveLogsToDisk() {
  if (Uploading* enabled = uploading) co_await enabled->courier.Deliver(false);
}

void LogUploader::Flush() {
  if (Uploading* enabled = uploading) enabled->courier.Flush();
}

Text LogUploader::FormatLogs(std::span<const LogEntry> entries) {
  TextBuilder block;
  int64_t second = -1;
  Text time;
  for (const LogEntry& entry : entries) {
    const DateTime local = entry.Time.GetKind() == DateTime::Kind::Universal ? entry.Time.ToLocal() : entry.Time;
    if (const int64_t own = local.Ticks() / TimeSpan::kTicksPerSecond; std::exchange(second, own) != own)
      time = local.Format("yyyy-MM-dd HH:mm:ss");
    const Text content = LimitLogSize(entry.Content);
    const std::string_view tag = entry.Tag.IsBlank() ? "NOTAG" : entry.Tag.View();
    for (std::string_view piece : std::initializer_list<std::string_view>{
             "| ", time, " | ", tag, " | ", entry.LevelString(), " |\n", content, "\n", entry.StackTrace, "\n\n"})
      block += piece;
  }
  return block.Take();
}

Text LogUploader::ProcessEntryContent(const Value& content) {
  if (content && !content.Is<Text>() && content.Is<ErrorPtr>())
    return NimbraLogHandler::GetFormatedExceptionString(content.As<ErrorPtr>());
  return LogText::Plain(Console::TextOf(content));
}

Text LogUploader::LimitLogSize(const Text& content) {
  return truncates ? LogText::Truncated(content, "\n --- Truncated ---") : content;
}

Log::LogLevel LogUploader::ConvertLogLevel(Console::Level logType) {
  switch (logType) {
    case Console::Level::Warning: return Log::LogLevel::Warning;
    case Console::Level::Error: return Log::LogLevel::Error;
    case Console::Level::Exception: return Log::LogLevel::Exception;
    default: return Log::LogLevel::Info;
  }
}

}  // namespace Pivra::Impl::Log::Default
