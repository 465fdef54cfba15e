#include "host/subapps/managers/basic_sub_app_manager.h"

#include "engine/core/unicode.h"
#include "host/base/config/corla_cfg.h"
#include "host/base/json/lm_json.h"
#include "host/services/task_util/task_util.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"
#include "host/subapps/managers/content_catalogs.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using namespace Pivra;

BasicSubAppManager::BasicSubAppManager()
    : _resourceRoot(fmt::format("{}/{}", SubAppManageUtil::PersistantDataPath, SubAppManageUtil::SUB_APP_FOLDER_NAME)),
      _projectCode(CorlaCfg::App()["project_code"]),
      _downloadManager(std::make_shared<BundleSubAppDownloadManager>(*this)) {
  FiDi::CreateDirectory(_resourceRoot);
}

Text BasicSubAppManager::GetSubAppResourceRoot(const Text& id) const {
  const SubAppPlaces places = SubAppPlaces::Of(id);
  return places.whole == nullptr ? places.downloaded : places.whole;
}
Text BasicSubAppManager::GetResourceDownloadPath(const Text& id) const { return SubAppPlaces::Of(id).downloaded; }

Text BasicSubAppManager::FindCatalog(const Text& subAppId, const Text& fileName) const {
  const SubAppPlaces places = SubAppPlaces::Of(subAppId);
  if (places.IsEmbedded()) {
    const Text path = fmt::format("{}/{}", places.whole, fileName);
    LogInfo("尝试加载内置子包catalog: " + path);
    if (fileName != SubAppManageUtil::FILE_NAME_CATALOG) LogBuiltInSubCatalog(path);
  }
  for (const Text& folder : {places.whole, places.downloaded}) {
    const Text path = fmt::format("{}/{}", folder, fileName);
    if (places.whole == nullptr || !SubAppManageUtil::FileExists(path)) continue;
    LogInfo("LoadCatalog:" + LMJson::Serialize(Value(path)));
    return folder;
  }
  LogError("无法找到子包的catalog文件！子包寻址资源初始化失败！");
  return nullptr;
}

Task<bool> BasicSubAppManager::LoadCatalog(Text subAppId) {
  const Text file = SubAppManageUtil::FILE_NAME_CATALOG, folder = FindCatalog(subAppId, file);
  if (folder == nullptr) co_return false;
  if (!co_await IContentCatalogs::Require()->Load(fmt::format("{}/{}", folder, file), subAppId, folder))
    co_return false;
  co_await TaskUtil::PostLateUpdate();
  co_return true;
}

Task<bool> BasicSubAppManager::LoadSubCatalog(Text subAppId, Text identifier) {
  if (identifier.IsEmpty()) co_return false;
  SubAppManageUtil::RequireSafeName(identifier, "identifier");
  const Text file = Unicode::ToLower(identifier) + SubAppManageUtil::FILE_SUB_CATALOG;
  const Text folder = FindCatalog(subAppId, file);
  if (folder == nullptr) co_return false;
  const Text path = fmt::format("{}/{}", folder, file);
  if (!co_await IContentCatalogs::Require()->LoadSub(path, subAppId, identifier, folder)) co_return false;
  co_await TaskUtil::PostLateUpdate();
  co_return true;
}

bool BasicSubAppManager::RemoveCatalog(const Text& subAppId) { return IContentCatalogs::Require()->Remove(subAppId); }
bool BasicSubAppManager::RemoveSubCatalog(const Text& subAppId, const Text& identifier) {
  return IContentCatalogs::Require()->RemoveSub(subAppId, identifier);
}

}  // namespace App::Main
