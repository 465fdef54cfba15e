/*
 * Loads a sub-app's code and content from the folder that the sub-app manager names for its id.
 * The sub-app loader passes that folder on at launch, and the preloader later reads it back from
 * the launch arguments, while the domain loader asks for it again by code name. Id and code name
 * must therefore lead the manager to the same folder.
 */
#include "host/launch/standalone/standalone_strategies.h"

#include "host/base/files/path_util.h"
#include "host/base/json/lm_json.h"
#include "host/launch/bundle/bundle_sub_app_loader.h"
#include "host/launch/startup/launch_common.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace App::Main {

using namespace Brannock;
using namespace Engine;
using namespace Lumora::Corla;
using Pivra::FiDi;
using Pivra::Log;
using Pivra::Res;
using Util = SubAppManageUtil;
using Switch = Pivra::Scene;

Text StandaloneHelper::GetResRoot(const Text& id) { return SubAppSystem::RequireManager()->GetSubAppResourceRoot(id); }

SubAppPtr StandaloneSubAppLoader::Load(const Text& subAppId, SubAppLaunchMode launchMode) {
  Log::Info("开始加载子包" + subAppId);
  return BundleSubAppLoader::DoLoadSubApp(subAppId, StandaloneHelper::GetResRoot(subAppId), launchMode);
}
// IsAsyncLoader returns false, so callers are expected to use Load; this one throws at the call
// itself instead of returning a failed task.
Task<SubAppPtr> StandaloneSubAppLoader::LoadAsync(Text, SubAppLaunchMode) { throw NotImplementedException(); }

HalvDomainPtr StandaloneAppDomainLoader::Load(const Text& codeName) {
  const Text path = PathUtil::Combine(StandaloneHelper::GetResRoot(codeName), Util::FILE_NAME_DLL);
  if (!FiDi::Exists(path).IsFile()) {
    Log::Error("无法在路径" + path + "上找到目标程序集！");
    return nullptr;
  }
  return HalvDomain::RegisterAppDomain(codeName, FiDi::ReadAllBytes(path), Util::GetCurrentSubAppJitFlags());
}
Task<HalvDomainPtr> StandaloneAppDomainLoader::LoadAsync(Text) { throw NotImplementedException(); }

Task<> StandalonePreloadingResLoader::Preload(SubAppPtr subApp) {
  const Text folder = subApp->LaunchArgs()->ResourceRoot;
  // Without a catalog the task still completes normally: the sub-app's start goes on with none of
  // its content loaded, and only the log tells.
  if (!Util::FileExists(PathUtil::Combine(folder, Util::FILE_NAME_CATALOG))) {
    Log::Error("无法找到子包的catalog文件！子包寻址资源初始化失败！");
    co_return;
  }
  Log::Info("StandalonePreloadingResLoader:" + LMJson::Serialize(SubAppPlaces::RootsOf(subApp->Id(), folder)));
  co_await LaunchCommon::LoadContent(subApp);
}

Task<> StandalonePreloadingResLoader::UnloadAll(SubAppPtr subApp) {
  // A sub-app that has no container, or no indexer in it, has nothing to take back. Otherwise the
  // indexer is removed so that later asset lookups no longer go through it.
  if (!subApp->IOC()) co_return;
  if (auto indexer = subApp->IOC()->Resolve<Res::IResIndexer>()) Res::RemoveIndexer(indexer);
}

void StandaloneCastingHandler::OnBack(const Value& data) { Switch::GoBack(AnimationIn(data)); }
void StandaloneCastingHandler::OnQuit(const Value& data) { Switch::GoRoot(AnimationIn(data)); }

}  // namespace App::Main
