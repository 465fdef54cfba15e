/*
 * Adds the hot code, the sub-app system and the loading animation of a single-product app to the
 * common startup, and then launches its one sub-app. Build only registers sections, which do their
 * work when the startup runs them; Launch hands the sub-app's name to AppLauncher, which waits for
 * the startup by itself. The variant for user tests keeps all these sections, adds one for its
 * questions, and launches a different sub-app.
 */
#include "host/launch/standalone/standalone_launch_procedure.h"

#include "host/base/package/kelvane_loader.h"
#include "host/diagnostics/ue_toolkit/ue.h"
#include "host/hotcode/domains/daemon_assembly.h"
#include "host/hotcode/startup/halv_startup.h"
#include "host/launch/standalone/standalone_strategies.h"
#include "host/launch/startup/app_launcher.h"
#include "host/launch/startup/launch_common.h"
#include "host/launch/switching/auto_welcome.h"
#include "host/launch/switching/default_loading_animation.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/subapps/managers/standalone_sub_app_manager.h"

namespace App::Launcher {

using namespace App::Main;
using namespace Brannock;
using namespace Engine;
using Lumora::Corla::CorlaCfg;
using Lumora::Corla::KelvaneLoader;
using Lumora::Nimbra::UEToolkit::UE;
using UEConfig = Lumora::Nimbra::UEToolkit::Config;
using Switch = Pivra::Scene;

namespace {

// The loader is set before Run, and Run's task is handed back so that the section can be awaited
// as a whole.
Task<> StartHotCode() {
  HalvStartup::Configure([](const HalvStartup::IOCShellPtr& ioc) {
    LaunchCommon::SetAppDomainInitializer(ioc);
    HalvStartupConfigureExtensions::SetAppDomainLoader(ioc, std::make_shared<StandaloneAppDomainLoader>());
  });
  return HalvStartup::Run(std::make_shared<HalvConfig>());
}

void ConfigureSubApps() {
  SubAppSystem::Configure([](const SubAppSystem::IOCShellPtr& ioc) {
    using Set = SubAppSystemIOCExtensions;
    Set::SetSubAppLoader(ioc, std::make_shared<StandaloneSubAppLoader>());
    Set::SetResPreloader(ioc, std::make_shared<StandalonePreloadingResLoader>());
    Set::SetSubAppManager(ioc, std::make_shared<StandaloneSubAppManager>());
    Set::SetCastingHandler(ioc, std::make_shared<StandaloneCastingHandler>());
  });
}

// Clears the history first, so the scenes visited before can't be reached by going back from the
// first scene. The entry is looked up by the running sub-app's own launch key; without a running
// sub-app or a matching entry no switch happens.
void ReturnToFirstScene() {
  if (auto ways = Switch::GoBackManager()) ways->Clear();
  const SubAppPtr subApp = SubAppSystem::Running();
  if (!subApp) return;
  const auto entry = subApp->GetEntry(subApp->LaunchArgs()->EntryResKey);
  if (entry) Switch::DirectSwitch(entry->resKey, Switch::LoadFrom::AssetBundle, Switch::Tag::Title);
}

// Never returns null. A missing file gives a config whose title and three questions all show the
// same notice, while a file that can't be parsed into a config gives a default one without that
// notice.
std::shared_ptr<UEConfig> ReadQuestions() {
  const Text path = fmt::format("{}/ue-data.json", StandaloneLaunchProcedure::APP_FOLDER);
  auto config = std::make_shared<UEConfig>();
  if (KelvaneLoader::FileExists(path)) {
    const auto read = UEConfig::LoadFromJson(KelvaneLoader::ReadAllText(path));
    return read ? read : config;
  }
  constexpr const char* kMissing = "尚未填写ue-data.json";
  config->title = kMissing;
  config->questions = {kMissing, kMissing, kMissing};
  return config;
}

}  // namespace

void StandaloneLaunchProcedure::Build(Lumora::Corla::AppStartupster& startupster) {
  startupster.AddSection(&StartHotCode, "Halv Startup");
  startupster.AddSection(&ConfigureSubApps, "SubAppSystem Startup");
  startupster.AddSection(
      [] { CrossLoading::Initialize(std::make_shared<DefaultLoadingAnimation>()); }, "CrossLoading Redirect");
}

void StandaloneLaunchProcedure::Launch() {
  AddWayBack("返回首场景", &ReturnToFirstScene);
  // The same name serves for the first launch and for each restart after getting stuck.
  const Text product = CorlaCfgExtensions::SubAppCodeName(CorlaCfg::App());
  RestartWhenStuck(product);
  AppLauncher::Ins()->LoadSubApp(product, &AutoWelcome::Init);
}

void UELaunchProcedure::Build(Lumora::Corla::AppStartupster& startupster) {
  StandaloneLaunchProcedure::Build(startupster);
  startupster.AddSection([] { UE::Startup(ReadQuestions()); }, "UEToolkit Startup");
}

// Replaces the inherited Launch without calling it, so there is neither a button back to the first
// scene nor a restart when stuck.
void UELaunchProcedure::Launch() { AppLauncher::Ins()->LoadSubApp(UE::SUBAPP_ID, &AutoWelcome::Init); }

}  // namespace App::Launcher
