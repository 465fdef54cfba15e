#include "host/diagnostics/logging/log_uploader_script.h"

#include "engine/application/preferences.h"
#include "host/base/startup/app_startup_system.h"
#include "host/diagnostics/logging/log_uploader.h"
#include "host/services/cheat/cheat.h"
#include "host/services/sys/device.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;
using Lumora::Corla::AppStartupSystem;

namespace {

Routine AddToDebugPanel() {
  while (AppStartupSystem::State() != AppStartupSystem::StateValue::Started) co_yield WaitForSeconds{1};
  constexpr const char* kKey = LogUploader::NO_CONTENT_TRUNCATING_KEY;
  if (auto group = Cheat::GetGroup("NIMBRA")) {
    group->AddCheats({
        Cheat::Entry::Button("在线日志", &LogUploader::OpenLogUrl),
        Cheat::Entry::BoolField(
            "全日志上传", Preferences::GetInt(kKey) > 0, [](bool on) { Preferences::SetInt(kKey, on); }),
    });
  }
  if (auto info = Device::Info()) info->AddDebugInfo("日志ID", LogUploader::LogName(), "Nimbra Engine");
}

}  // namespace

Task<> LogUploaderScript::TryUpload() {
  try {
    co_await LogUploader::UploadEntriesAsync();
  } catch (...) {
    Console::Exception();
  }
}

void LogUploaderScript::OnCreate() {
  InvokeEvery(INTERVAL, INTERVAL, [] { Forget(TryUpload()); });
}

void LogUploaderScript::OnStart() { StartRoutine(AddToDebugPanel()); }

void LogUploaderScript::OnPause(bool paused) {
  if (paused) LogUploader::Flush();
}

void LogUploaderScript::OnQuit() { LogUploader::Flush(); }

}  // namespace Pivra::Impl::Log::Default
