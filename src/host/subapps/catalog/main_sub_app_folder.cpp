/*
 * Works out where the first sub-app's files lie, who owns them and which version they have. The
 * built-in flag picks the root, and the version is read from there too.
 */
#include "host/subapps/catalog/main_sub_app_folder.h"

#include "host/base/config/corla_cfg.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;

bool MainSubAppFolder::IsOfProduct() {
  const Text project = CorlaCfg::App()["project_code"];
  return project == "x" || project == "ue";
}
// Under any project code but "x" and "ue" this is "main".
Text MainSubAppFolder::Owner() { return IsOfProduct() ? CorlaCfg::App()["code_name"] : SUBAPP_ID; }

Text MainSubAppFolder::ResourceRoot() {
  const Text& root = _isBuiltIn ? SubAppManageUtil::StreamingAssetDataPath : SubAppManageUtil::PersistantDataPath;
  return fmt::format("{}/{}", root, FOLDER_NAME);
}

SubAppVersionInfoPtr MainSubAppFolder::Version() { return SubAppManageUtil::ReadVersion(ResourceRoot()); }

}  // namespace App::Main
