#include "host/launch/bundle/bundle_preloading_res_loader.h"

#include "engine/content/scene_loading.h"
#include "host/animation/keyframes/simple_animation_database.h"
#include "host/assets/content_catalogs.h"
#include "host/launch/startup/launch_common.h"
#include "host/services/log/log.h"
#include "host/services/res/res.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Nimbra::Assets;
using Pivra::Log;
using Pivra::Res;
using Util = SubAppManageUtil;

Task<> BundlePreloadingResLoader::Preload(SubAppPtr subApp) {
  ContentCatalogs::Clear();
  const Text catalog = subApp->LaunchArgs()->ResourceRoot + "/" + Util::FILE_NAME_CATALOG;
  if (!Util::FileExists(catalog)) {
    Log::Error("无法在路径:\"" + catalog + "\"找到子包的catalog文件！子包寻址资源初始化失败！");
    co_return;
  }
  Log::Info("[BundlePreloadingResLoader] appId: " + subApp->Id() + " catalogPath: " + catalog);
  co_await LaunchCommon::LoadContent(subApp);
}

Task<> BundlePreloadingResLoader::UnloadAll(SubAppPtr subApp) {
  Lumora::Nimbra::SimpleAnim::SimpleAnimationDatabase::Clear(subApp->Id());
  if (!subApp->IOC()) co_return;
  if (auto indexer = subApp->IOC()->Resolve<Res::IResIndexer>()) Res::RemoveIndexer(indexer);
  if (auto sounds = Res::GetManager("Pivra.Aud", false)) {
    sounds->UnloadAll(Res::ReleasePolicy::Manual);
    sounds->UnloadAll(Res::ReleasePolicy::OnSceneChange);
  }
  ContentCatalogs::Clear(subApp->Id());
  co_await *SceneLoading::UnloadUnusedAssets();
}

}  // namespace App::Main
