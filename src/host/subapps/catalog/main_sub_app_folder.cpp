#include "host/subapps/catalog/main_sub_app_folder.h"

#include "host/base/json/lm_json.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using Lumora::Corla::LMJson;

Text MainSubAppFolder::ResourceRoot() {
  const Text& root = _isBuiltIn ? SubAppManageUtil::StreamingAssetDataPath : SubAppManageUtil::PersistantDataPath;
  return fmt::format("{}/{}", root, FOLDER_NAME);
}

SubAppVersionInfoPtr MainSubAppFolder::Version() {
  const Text file = fmt::format("{}/{}", ResourceRoot(), SubAppManageUtil::FILE_NAME_VERSION);
  if (!SubAppManageUtil::FileExists(file)) return std::make_shared<SubAppVersionInfo>();
  return SubAppVersionInfo::FromJson(LMJson::Deserialize(SubAppManageUtil::ReadAllText(file)));
}

}  // namespace App::Main
