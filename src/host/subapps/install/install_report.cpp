#include "host/subapps/install/install_report.h"

#include "host/lifecycle/running_sub_app.h"
#include "host/services/log/log.h"
#include "host/services/request/request.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

void InstallReport::Send(const Text& eventName, const Delegate<Values()>& gather) {
  try {
    const auto event = std::make_shared<Values>();
    event->Set("eventName", eventName);
    event->Set("customMap", Value(std::make_shared<Values>(gather())));
    Request::OpenProtocol("analysis/orvaneRecordEvent", Value(event));
  } catch (...) {
    Log::Exception();
  }
}

Text InstallReport::AskRegion() {
  const auto reply = Request::OpenProtocol("base/getCountry");
  const Text region = reply.success && reply.data ? reply.data->AsString() : nullptr;
  return region.IsEmpty() ? "N/A" : region;
}

Text InstallReport::RunningId() {
  const auto running = RunningSubApp::Get();
  return running ? running->id : "N/A";
}

Text InstallReport::NameOf(const ErrorPtr& error) {
  const auto* ofDownload = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  return ofDownload ? Value(ofDownload->ErrorType()).ToText() : error->ToText();
}

bool InstallReport::IsCancellation(const ErrorPtr& error) {
  const auto* ofDownload = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  return ofDownload ? ofDownload->ErrorType() == DL::ErrorType::Cancelled
                    : dynamic_cast<const OperationCanceledException*>(error.get()) != nullptr;
}

}  // namespace App::Main
