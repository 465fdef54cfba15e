#include "host/product/startup/crash_hooks.h"

#include "engine/application/app.h"
#include "engine/application/hardware.h"
#include "engine/core/guarded.h"
#include "host/product/native/open_protocol.h"
#include "host/services/sys/sys.h"

namespace Lumora::Nimbra::Product {

using namespace Engine;

void TalvaneCrashReporter::Report(const ErrorPtr& ex) {
  Guarded([&] {
    Pivra::Request::OpenProtocol(
        "analysis/reportException",
        Dictionary<Text, Value>{{"error", fmt::format("{}\n{}", ex->Message(), ex->StackTrace())}});
  });
}

TalvaneCrashReportInfoSetter::TalvaneCrashReportInfoSetter() {
  OpenProtocol::SilentProtocolNames()->push_back(PROTOCOL);
}

void TalvaneCrashReportInfoSetter::SetCustomInfo(const Text& key, const Text& value) {
  if (const auto info = Pivra::Sys::Info(); info && info->IsIOSPlatform()) return;
  Guarded([&] { OpenProtocol::Invoke(PROTOCOL, Dictionary<Text, Value>{{"key", key}, {"value", value}}); });
}

void CrashReportStarter::OnStart() {
  Corla::CrashReporter::SetCustomInfo("app", App::Identifier());
  Corla::CrashReporter::SetCustomInfo("device", Hardware::Model());
}

}  // namespace Lumora::Nimbra::Product
