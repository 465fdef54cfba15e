/*
 * Registers a block of lines with the device's debug info, each a label with a callback that
 * yields its text. The sub-app lines ask SubAppSystem again at each call, so they follow a change
 * of sub-app, while the app id and nimbraVersion are captured once at registration. Without device
 * info, or outside a debug build, nothing is registered.
 */
#include "host/diagnostics/pages/debug_panel_system_info.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/services/request/request.h"
#include "host/services/sys/device.h"

namespace App::Main {

using namespace Engine;
using Pivra::Device::Info;

namespace {

Text OrNull(const Text& text) { return text == nullptr ? "null" : text; }

Text IdOfSubApp() {
  const SubAppPtr running = SubAppSystem::Running();
  return running ? running->Id() : "当前没有正在运行的子包";
}

// Gives, for example, "1.2.0 (null)" when the version is known but the revision is null, and "..."
// when no sub-app runs or it has no version info.
Text VersionOfSubApp() {
  const SubAppPtr running = SubAppSystem::Running();
  const SubAppVersionInfoPtr version = running ? running->VersionInfo() : nullptr;
  return version ? fmt::format("{} ({})", OrNull(version->Version()), OrNull(version->Revision())) : "...";
}

/// The shell is asked once, even if it has no answer.
Text FrameworkCode() {
  // The static keeps the first result, and a failed request is kept as "N/A" too. The text is
  // never destroyed, so the reference stays valid during shutdown.
  static const Text& code = *new Text([]() -> Text {
    const auto [success, data] = Pivra::Request::OpenProtocol("base/getFrameworkCode");
    return success && data ? data->AsString() : "N/A";
  }());
  return code;
}

}  // namespace

void DebugPanelSystemInfo::Initialize(const Text& nimbraVersion) {
  const auto info = Info();
  if (!info || !info->IsDebugBuild()) return;
  const struct {
    const char* name;
    Delegate<Text()> text;
  } kLines[] = {
      {"AppId", [id = info->BundleId()] { return id; }},
      {"Nimbra版本", [nimbraVersion] { return nimbraVersion; }},
      {"当前子包id", &IdOfSubApp},
      {"当前子包版本", &VersionOfSubApp},
      {"当前设备性能", [] { return Value(Pivra::Device::Overall()).ToText(); }},
      {"当前语言", [] { return Pivra::Device::Language(); }},
      {"调试模式", [] { return Value(Pivra::Device::IsReleaseDebug()).ToText(); }},
      {"应用层版本", &FrameworkCode},
      {"当前时间", [] { return DateTime::Now().Format("yyyy-MM-dd HH:mm"); }},
  };
  for (const auto& [name, text] : kLines) info->AddDebugInfo(name, text, "Nimbra Engine");
}

}  // namespace App::Main
