#include "host/launch/bundle/bundle_launch_procedure.h"

#include "host/assets/asset_bundle_manager.h"
#include "host/hotcode/domains/daemon_assembly.h"
#include "host/hotcode/startup/halv_startup.h"
#include "host/launch/bundle/bundle_domain_loaders.h"
#include "host/launch/bundle/bundle_preloading_res_loader.h"
#include "host/launch/bundle/bundle_sub_app_loader.h"
#include "host/launch/startup/app_launcher.h"
#include "host/launch/startup/launch_common.h"
#include "host/launch/switching/auto_welcome.h"
#include "host/launch/switching/bundle_go_back_manager.h"
#include "host/launch/switching/default_loading_animation.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/subapps/catalog/sub_app_data_service.h"
#include "host/subapps/install/main_sub_app_ctrl.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"

namespace App::Launcher {

using namespace App::Main;
using namespace Brannock;
using namespace Engine;
using Lumora::Nimbra::Assets::AssetBundleManager;

namespace {

Task<> StartHotCode() {
  HalvStartup::Configure([](const HalvStartup::IOCShellPtr& ioc) {
    using Set = HalvStartupConfigureExtensions;
    LaunchCommon::SetAppDomainInitializer(ioc);
    Set::SetAppDomainLoader(ioc, std::make_shared<BundleAppDomainLoader>());
    Set::SetCrossLoadingAppDomainLoader(ioc, std::make_shared<BundleDaemonAppDomainLoader>());
  });
  return HalvStartup::Run(std::make_shared<HalvConfig>());
}

void ConfigureSubApps() {
  SubAppSystem::Configure([](const SubAppSystem::IOCShellPtr& ioc) {
    using Set = SubAppSystemIOCExtensions;
    Set::SetSubAppLoader(ioc, std::make_shared<BundleSubAppLoader>());
    Set::SetResPreloader(ioc, std::make_shared<BundlePreloadingResLoader>());
    Set::SetSubAppManager(ioc, std::make_shared<BundleSubAppManager>());
    Set::SetCastingHandler(ioc, std::make_shared<BundleCastingHandler>());
  });
}

/// The main sub-app's folder on the device isn't chosen yet, so both come from the app package.
Task<> LoadDaemon() {
  co_await AssetBundleManager::Init(MainSubAppCtrl::ResourceRoot());
  co_await DaemonAssembly::TryLoadAssembly();
  CrossLoading::Initialize(std::make_shared<DefaultLoadingAnimation>());
}

}  // namespace

void BundleLaunchProcedure::Build(Lumora::Corla::AppStartupster& startupster) {
  startupster.AddSection([] { Pivra::Scene::SetInstance(std::make_shared<BundleGoBackManager>()); }, "Pivra Override");
  startupster.AddSection(&StartHotCode, "Halv Startup");
  startupster.AddSection(&ConfigureSubApps, "SubAppSystem Startup");
  startupster.AddSection(&LoadDaemon, "CrossLoading.LoadAssembly");
  startupster.AddSection([] { SubAppDataService::OnServiceStopped().AddListener(&OnSubAppDataUpdated); },
                         "Listening: SubAppDataService.OnServiceStopped");
}

void BundleLaunchProcedure::OnSubAppDataUpdated(bool changed) {
  SubAppDataService::OnServiceStopped().RemoveListener(&OnSubAppDataUpdated);
  if (changed) MainSubAppCtrl::CheckUpdate();
}

void BundleLaunchProcedure::Launch() {
  RestartWhenStuck("main");
  AddWayBack("返回主体子包", [] { SubAppSystem::Launch("main", SubAppLaunchMode::Single); });
  AutoWelcome::ConfigureWelcomeOptions([](const auto& options) { options->iosNoWelcomeAd = true; });
  AppLauncher::Ins()->LoadSubApp("main", &AutoWelcome::Init);
}

}  // namespace App::Launcher
