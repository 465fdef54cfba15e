/*
 * Sends events to the analytics and makes the texts that go into them. Send calls `gather` inside
 * its own try block, so an error while the values are collected is logged just like one from
 * sending. The functions keep no state between calls.
 */
#include "host/subapps/install/install_report.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/product/analytics/analytics.h"
#include "host/services/log/log.h"
#include "host/services/request/request.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

void InstallReport::Send(const Text& eventName, const Delegate<Values()>& gather) {
  try {
    Lumora::Nimbra::Product::Analytics::Orvane()->Record(eventName, Value(gather()), "", "", "");
  } catch (...) {
    Log::Exception();
  }
}

Text InstallReport::AskRegion() {
  const auto reply = Request::OpenProtocol("base/getCountry");
  // A failed request, a reply without data and an empty text all end as "N/A".
  const Text region = reply.success && reply.data ? reply.data->AsString() : nullptr;
  return region.IsEmpty() ? "N/A" : region;
}

Text InstallReport::RunningId() {
  const auto running = SubAppSystem::Running();
  return running ? running->Id() : "N/A";
}

Text InstallReport::NameOf(const ErrorPtr& error) {
  const auto* ofDownload = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  return ofDownload ? Value(ofDownload->ErrorType()).ToText() : error->ToText();
}

bool InstallReport::IsCancellation(const ErrorPtr& error) {
  const auto* ofDownload = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  // A download's error is judged by its type alone. With no error at all, both casts give null and
  // the answer is false.
  return ofDownload ? ofDownload->ErrorType() == DL::ErrorType::Cancelled
                    : dynamic_cast<const OperationCanceledException*>(error.get()) != nullptr;
}

}  // namespace App::Main
