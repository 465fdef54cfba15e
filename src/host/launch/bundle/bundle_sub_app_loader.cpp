#include "host/launch/bundle/bundle_sub_app_loader.h"

#include "host/base/json/lm_json.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"
#include "host/subapps/install/main_sub_app_ctrl.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using Pivra::Log;
using Util = SubAppManageUtil;

SubAppPtr BundleSubAppLoader::Load(const Text& subAppId, SubAppLaunchMode launchMode) {
  Log::Info("开始加载子包" + subAppId);
  if (subAppId == MainSubAppCtrl::SUBAPP_ID) return LoadMainSubApp(launchMode);
  if (!Util::IsSafeName(subAppId)) {
    Log::Error("\"" + subAppId + "\" can't be the id of a sub-app.");
    return nullptr;
  }
  return LoadSubApp(subAppId, launchMode);
}
Task<SubAppPtr> BundleSubAppLoader::LoadAsync(Text, SubAppLaunchMode) { throw NotImplementedException(); }

SubAppPtr BundleSubAppLoader::LoadMainSubApp(SubAppLaunchMode launchMode) {
  return DoLoadSubApp(MainSubAppCtrl::SUBAPP_ID, MainSubAppCtrl::ResourceRoot(), launchMode);
}

SubAppPtr BundleSubAppLoader::LoadSubApp(const Text& id, SubAppLaunchMode mode) {
  SubAppPlaces places = SubAppPlaces::Of(id);
  if (places.whole != nullptr && !Util::IsIntact(places.whole)) {
    Util::RemoveMarkers(places.whole);  // so it counts as not installed, and is downloaded again
    if (const auto answers = std::dynamic_pointer_cast<ISubAppInfoCaching>(SubAppSystem::Manager()))
      answers->InvalidateCache(id);
    places = SubAppPlaces::Of(id);
  }
  if (places.whole != places.downloaded) Log::Info("尝试加载内置子包");
  return DoLoadSubApp(id, places.whole, mode);
}

SubAppPtr BundleSubAppLoader::DoLoadSubApp(const Text& id, const Text& resRoot, SubAppLaunchMode launchMode) {
  Log::Info("当前子包资源目录：" + resRoot);
  const Text entriesFile = resRoot + "/" + Util::FILE_NAME_ENTRIES;
  if (!Util::FileExists(entriesFile)) {
    Log::Error("在子包目录下无法找到entries.json");
    return nullptr;
  }
  auto entries = LMJson::Deserialize(Util::ReadAllText(entriesFile));
  if (!entries) {
    Log::Error("无法读取子包目录下的entries.json");
    return nullptr;
  }
  auto arguments = std::make_shared<SubAppLaunchArgs>();
  arguments->ResourceRoot = resRoot;
  arguments->Entries = ReadEntries(*entries);
  arguments->Options = Util::ReadLaunchOptions(resRoot);
  if (!arguments->Options) arguments->Options = std::make_shared<LMJsonDictionary>();

  return std::make_shared<SubApp>(id, launchMode, arguments, Util::ReadVersion(resRoot));
}

Array<SubAppEntryDataPtr> BundleSubAppLoader::ReadEntries(const LMJsonObject& json) {
  return json.AsList() ? json.AsArray<SubAppEntryDataPtr>() : nullptr;
}

}  // namespace App::Main
