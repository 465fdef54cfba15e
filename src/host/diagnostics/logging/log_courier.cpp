#include "host/diagnostics/logging/log_courier.h"

#include <algorithm>

#include "engine/tasks/workers.h"
#include "host/base/reflection/reflection_extensions.h"
#include "host/base/reflection/reflection_util.h"
#include "host/diagnostics/logging/log_server.h"
#include "host/diagnostics/logging/log_uploader.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;

namespace {

constexpr size_t kMostComplaints = 8;

/// Silences the open protocol's logger while it lives, where the app has one.
class QuietProtocol {
 public:
  QuietProtocol() {
    // When the global switch is off, the logger is silent already and its own level can't be read.
    if (!Log::GlobalEnabled()) return;
    const TypeInfo* type =
        Lumora::Corla::ReflectionUtil::FindType("Lumora.Nimbra.Product", "Lumora.Nimbra.Product.OpenProtocol");
    if (type) _logger = ReflectionExtensions::Reflection(type).GetFieldValue<std::shared_ptr<Log::ILogger>>("_logger");
    if (!_logger) return;
    _level = _logger->LogLevel();
    _logger->SetLogLevel(Log::LogLevel::None);
  }
  QuietProtocol(const QuietProtocol&) = delete;
  ~QuietProtocol() {
    if (_logger) _logger->SetLogLevel(_level);
  }

 private:
  std::shared_ptr<Log::ILogger> _logger;
  Log::LogLevel _level = Log::LogLevel::Info;
};

/// The question is a call of the open protocol, whose lines would give every attempt something for the next one. When
/// there is no answer, writing will show.
bool HasFreeDiskSpace() {
  try {
    const QuietProtocol quiet;
    return Device::HasFreeDiskSpace();
  } catch (...) {
    Workers::Post([error = CurrentError()] { Console::Exception(error); });  // from there it isn't collected
    return true;
  }
}

}  // namespace

Task<> LogCourier::Deliver(bool triesServer) {
  if (std::exchange(_isDelivering, true)) co_return;
  _outbox.Append(_collector.Take());
  if (triesServer && !_outbox.IsEmpty()) co_await OnWorker(&LogCourier::Upload);
  if (!_outbox.IsEmpty() && HasFreeDiskSpace()) co_await OnWorker(&LogCourier::Save);
  if (_outbox.entries.size() > LogUploader::kMostKept) co_await OnWorker(&LogCourier::Trim);
  _isDelivering = false;
}

void LogCourier::Flush() {
  _isHurried = true;
  _work.Wait();
  _isHurried = false;
  _outbox.Append(_collector.Take());
  if (!_outbox.IsEmpty() && HasFreeDiskSpace()) OnWorker(&LogCourier::Save).Wait();
}

Task<> LogCourier::OnWorker(void (LogCourier::*step)()) {
  return _work = Workers::Run([this, step] {
           try {
             (this->*step)();
           } catch (...) {
             Complain({Console::Level::Exception, CurrentError()->ToText(), CurrentError()});
           }
         });
}

void LogCourier::Upload() {
  auto batch = std::make_shared<BatchLogInfo>(_sender);
  batch->LogEntries = _outbox.ToArray();
  const auto [isAccepted, complaint] = LogServer::Send(_server, std::move(batch), _isHurried);
  if (isAccepted) Clear();
  else if (complaint.text != nullptr) Complain(complaint);
}

void LogCourier::Save() {
  _files.Append(LogUploader::FormatLogs(_outbox.ToArray().Span()));
  Clear();
}

void LogCourier::Trim() { _outbox.KeepNewest(LogUploader::kMostKept); }

void LogCourier::Clear() {
  _outbox = {};
  _complaints.clear();
}

/// The console lines of workers aren't collected. This one travels with the batch that it is about, so it can't become
/// the next batch, and draw the next complaint.
void LogCourier::Complain(const Console::Line& line) {
  if (_complaints.size() == kMostComplaints || std::ranges::count(_complaints, line.text) > 0) return;
  _complaints.push_back(line.text);
  Console::Write(line);
  _outbox.entries.push_back({LogUploader::ConvertLogLevel(line.level), LogEntry::kEngineTag, DateTime::Now(),
                             LogUploader::ProcessEntryContent(line.error ? Value(line.error) : Value(line.text))});
}

}  // namespace Pivra::Impl::Log::Default
