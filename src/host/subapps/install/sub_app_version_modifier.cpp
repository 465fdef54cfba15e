#include "host/subapps/install/sub_app_version_modifier.h"

#include <regex>

#include "engine/core/date_time.h"
#include "host/lifecycle/sub_app_version_info.h"
#include "host/services/cheat/cheat.h"
#include "host/services/log/log.h"
#include "host/services/request/request.h"
#include "host/services/sys/device.h"
#include "host/subapps/catalog/main_sub_app_folder.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;

namespace {

Text& TypedVersion() {
  static Text version = "";
  return version;
}

}  // namespace

void SubAppVersionModifier::Init() {
  const auto group = Cheat::GetGroup("NIMBRA");
  if (!group) return;
  group->AddCheats({
      Cheat::Entry::StringField("主体版本号", TypedVersion(), [](const Text& text) { TypedVersion() = text; }),
      Cheat::Entry::Button("修改版本号", [] { DoModify(); }),
  });
}

void SubAppVersionModifier::DoModify() { DoModify(TypedVersion()); }

void SubAppVersionModifier::DoModify(const Text& version) {
  static const std::regex form("[0-9]+\\.[0-9]+\\.[0-9]+");
  if (version.IsEmpty()) return ShowToast("版本号为空.");
  const auto info = Device::Info();
  if (MainSubAppFolder::IsBuiltIn() || (info && info->IsEditor())) return ShowToast("无法修改版本号.");
  if (!std::regex_match(version.String(), form)) return ShowToast("版本号格式错误");
  const auto changed = std::make_shared<SubAppVersionInfo>(version, DateTime::Now().Format("yyyyMMddHHmmss"));
  const Text file = fmt::format("{}/{}", MainSubAppFolder::ResourceRoot(), SubAppManageUtil::FILE_NAME_VERSION);
  SubAppManageUtil::WriteVersion(changed, file);
  ShowToast("版本号修改完毕，请重启App！");
}

void SubAppVersionModifier::ShowToast(const Text& message) {
  Log::Info(message);
  Request::OpenProtocol("util/showToast", Value(Dictionary<Text, Value>{{"toastStr", message}, {"isForce", true}}));
}

}  // namespace App::Main
