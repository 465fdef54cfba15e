#include "host/launch/developer/dev_mode_launch_procedure.h"

#include "engine/files/files.h"
#include "engine/scene/scene.h"
#include "host/diagnostics/ue_toolkit/ue.h"
#include "host/hotcode/domains/daemon_assembly.h"
#include "host/hotcode/startup/halv_startup.h"
#include "host/launch/developer/dev_mode_strategies.h"
#include "host/launch/startup/launch_common.h"
#include "host/launch/switching/default_loading_animation.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/subapps/managers/bundle_sub_app_manager.h"

namespace App::Launcher {

using namespace App::Main;
using namespace Brannock;
using namespace Engine;
using Lumora::Corla::CorlaCfg;

namespace {

Task<> StartHotCode() {
  HalvStartup::Configure([](const HalvStartup::IOCShellPtr& ioc) {
    using Set = HalvStartupConfigureExtensions;
    LaunchCommon::SetAppDomainInitializer(ioc);
    Set::SetAppDomainLoader(ioc, std::make_shared<DevModeAppDomainLoader>());
    Set::SetCrossLoadingAppDomainLoader(ioc, std::make_shared<DevModeDaemonAppDomainLoader>());
  });
  return HalvStartup::Run(std::make_shared<HalvConfig>());
}

void ConfigureSubApps() {
  SubAppSystem::Configure([](const SubAppSystem::IOCShellPtr& ioc) {
    using Set = SubAppSystemIOCExtensions;
    Set::SetSubAppLoader(ioc, std::make_shared<DevModeSubAppLoader>());
    Set::SetResPreloader(ioc, std::make_shared<DevModePreloadingResLoader>());
    Set::SetSubAppManager(ioc, std::make_shared<BundleSubAppManager>());
    Set::SetCastingHandler(ioc, std::make_shared<DevModeCastingHandler>());
  });
}

Task<> LoadDaemon() {
  co_await DaemonAssembly::TryLoadAssembly();
  CrossLoading::Initialize(std::make_shared<DefaultLoadingAnimation>());
}

void StartUEToolkit() {
  using Lumora::Nimbra::UEToolkit::UE;
  const Text path = "Assets/Hotfix/~Config/ue-data.json";
  if (Files::FileExists(path))
    UE::Startup(Lumora::Nimbra::UEToolkit::Config::LoadFromJson(ViewOf(Files::ReadAll(path))));
}

/// On the scene that is open. Later starts of the project switch scenes as any other.
Task<> StartOpenScene() {
  SubAppPtr subApp;
  {
    struct Flag {
      Flag() { DevModeSubAppLoader::noSceneSwitching = true; }
      ~Flag() { DevModeSubAppLoader::noSceneSwitching = false; }
    } const whileItIsCreated;
    subApp = co_await SubAppSystem::CreateAsync(DevMode::SUBAPP_ID, SubAppLaunchMode::Single);
  }
  subApp->AddStageHandler(std::make_shared<DevModeSubAppStartingStageHandler>());
  co_await subApp->StartupAsync();
}

}  // namespace

void DevModeLaunchProcedure::Build(Lumora::Corla::AppStartupster& startupster) {
  startupster.AddSection([] { Pivra::Scene::SetInstance(std::make_shared<DevModeGoBackManager>()); }, "Pivra Override");
  startupster.AddSection(&StartHotCode, "Halv Startup");
  startupster.AddSection(&ConfigureSubApps, "SubAppSystem Startup");
  const bool isMainSubApp = CorlaCfgExtensions::SubAppCodeName(CorlaCfg::App()) == "main";
  if (isMainSubApp) startupster.AddSection(&LoadDaemon, "DaemonAssembly and CrossLoading");
  startupster.AddSection(&StartUEToolkit, "UEToolkit Startup");
}

void DevModeLaunchProcedure::Launch() {
  AddWayBack("返回主体子包", [] {
    if (auto ways = Pivra::Scene::GoBackManager()) ways->Clear();
    SubAppSystem::Launch(DevMode::SUBAPP_ID, SubAppLaunchMode::Single);
  });
  constexpr const char* kLaunchScene = "__Launch__";
  if (Engine::Scene::Active()->Name() != kLaunchScene) Forget(StartOpenScene());
}

}  // namespace App::Launcher
