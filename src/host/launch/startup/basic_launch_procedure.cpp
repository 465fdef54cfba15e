/*
 * Assembles the startup that all launch procedures share, and offers them a debug button and a
 * restart for a stuck app. BuildStartup registers named sections and calls the derived class's
 * Build in the middle, once the basic services are in place and before the parts that work on
 * sub-apps. Some sections rely on earlier ones: the download scheduler reads the performance level
 * that the quality section has evaluated. Memory is freed through one event, raised by a shortage
 * or by a longer stay in the background.
 */
#include "host/launch/startup/basic_launch_procedure.h"

#include <malloc.h>

#include "engine/application/app.h"
#include "engine/content/scene_loading.h"
#include "engine/core/clock.h"
#include "engine/drawing/rendering.h"
#include "engine/gpu/render_texture.h"
#include "engine/gpu/screen.h"
#include "engine/hot/domain.h"
#include "engine/scene/frame.h"
#include "host/base/jobs/background_jobs.h"
#include "host/diagnostics/automation/air_test.h"
#include "host/diagnostics/statistics/system_stat.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/launch/startup/debug_panel_starter.h"
#include "host/launch/startup/pivra_bootstrapper.h"
#include "host/launch/switching/app_global.h"
#include "host/launch/switching/app_scene_loader.h"
#include "host/launch/switching/auto_welcome.h"
#include "host/launch/switching/default_loading_animation.h"
#include "host/launch/switching/frame_rate.h"
#include "host/launch/switching/localization.h"
#include "host/launch/switching/stage_handlers.h"
#include "host/launch/switching/switch_scene_gc_middleware.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/product/startup/product_global.h"
#include "host/product/startup/product_starter.h"
#include "host/services/cheat/entry.h"
#include "host/services/dl/dl.h"
#include "host/services/log/log.h"
#include "host/services/scene/overdue_switch.h"
#include "host/services/scene/scene.h"
#include "host/services/sys/sys.h"
#include "host/subapps/install/main_sub_app_ctrl.h"
#include "host/subapps/install/sub_app_caching_system.h"
#include "host/subapps/modular/factories.h"
#include "host/subapps/schedule/function_middlewares.h"
#include "host/subapps/schedule/super_download_man.h"
#include "host/subapps/schedule/super_download_provider.h"

namespace App::Launcher {

using namespace ::App::Main;
using namespace Engine;
using namespace Lumora::Corla;
using namespace Pivra;
using Lumora::Nimbra::Product::ProductGlobal;
using PerfLevel = Sys::PerfLevel;

namespace {

void SetSceneDefaults() {
  constexpr float kMinLoadingSceneStay = 0.25F;  // in seconds
  Pivra::Scene::SetDefaultSwitchSceneAnimation(std::make_shared<DefaultLoadingAnimation>());
  Pivra::Scene::SetDefaultMinLoadingSceneStayTime(kMinLoadingSceneStay);
  Pivra::Scene::SetInstance(std::make_shared<AppSceneLoader>());
  Pivra::Scene::AddDefaultMiddleware(std::make_shared<SwitchSceneGCMiddleware>());
}

void SetQuality() {
  constexpr int32_t kLowQuality = 1, kSmallBuffer = 8196;
  const auto performance = Sys::Perf();
  // Has to come before the level is read, here and later in InitializeDownloadScheduler.
  performance->Evaluate();
  // Only poor devices get the lower quality and the smaller download buffer; the settings after
  // this block hold for every device.
  if (performance->Overall() == PerfLevel::Poor) {
    Rendering::SetQualityLevel(kLowQuality);
    DL::downloadBufferSize = kSmallBuffer;
  }
  Engine::App::SetFrameRate(UsualFrameRate());
  DL::defaultRequestTimeout = 10;
  Screen::SetNeverSleeps(true);
}

void InitializeDownloadScheduler() {
  SubAppSuperDownloadMan::Initialize([](const SubAppSuperDownloadMan::IOCShellPtr& shell) {
    auto provider = std::make_shared<SubAppSuperDownloadProvider>();
    // A poor device downloads one item at a time, any other two.
    provider->SetConcurrentDownloadNumber(Sys::Perf()->Overall() == PerfLevel::Poor ? 1 : 2);
    provider->AddDownloadableMiddleware(std::make_shared<BasicDownloadableMiddleware>());
    IOCShellExtensions::SetProvider(shell, provider);
    IOCShellExtensions::SetFactory(shell, std::make_shared<ModularSuperDownloaderFactory>());
  });
}

void AddStageHandlers() {
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppStartingStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppDestroyingStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppDestroyedStageHandler>());
  SubAppSystem::AddGlobalStageHandler(std::make_shared<SubAppStartDomainLoadingHandler>());
}

Task<> Restart(Text first) {
  Pivra::OverdueSwitch::Drop();  // one that never ends would keep the first sub-app from starting
  // Goes through a copy, since unloading changes the list of loaded sub-apps while the loop is
  // still running.
  for (const SubAppPtr& subApp : std::vector(SubAppSystem::LoadedSubApps())) {
    try {
      co_await SubAppSystem::UnloadAsync(subApp);
    } catch (...) {
      // A sub-app that fails to unload is logged and passed over, so that the rest are still
      // unloaded and the first one is launched in any case.
      Log::Exception();
    }
  }
  SubAppSystem::Launch(first);
}

void FreeMemory() {
  // Small objects of hot code may hold large textures, so they go first.
  for (const auto& domain : Brannock::HalvDomain::Domains()) domain->ILDomain()->Raw()->Collect();
  SceneLoading::UnloadUnusedAssets();
  RenderTexture::EmptyPool();
  // Gives the heap's free pages back to the system, so it comes last, when the steps above have
  // released what they can.
  malloc_trim(0);
}

/// The system ends the largest apps in the background first.
void FreeMemoryInBackground(bool isPaused) {
  constexpr double kPatience = 5;
  // Counts every pause and resume, so a waiting task can tell whether anything has happened since.
  // A pause makes it 1 and starts a wait with 1; a resume within five seconds makes it 2, and the
  // wait ends without freeing anything.
  static int32_t changes = 0;
  // Must not capture anything: the lambda object is gone when the function returns, while its
  // coroutine still waits. The parameter is safe to use, as it is copied into the coroutine.
  const auto wait = [](int32_t own) -> Task<> {
    co_await Delay(kPatience);
    // Raises the event instead of calling FreeMemory, so that its other listeners let go of their
    // memory too.
    if (own == changes) Engine::App::MemoryIsShort()();
  };
  ++changes;
  if (isPaused) Forget(wait(changes));
}

}  // namespace

void BasicLaunchProcedure::BuildStartup(AppStartupster& startupster) {
  // Both subscriptions are made right away and not in a section, so they already hold while the
  // startup is running.
  Engine::App::MemoryIsShort() += &FreeMemory;
  Frame::WasPaused() += &FreeMemoryInBackground;
  startupster.AddSection(&Impl::PivraBootstrapper::RegisterResources, "Custom Pivra Bootstrapper Registeration");
  startupster.AddSection(Impl::PivraBootstrapper::Starter());
  startupster.AddSection(std::make_shared<DebugPanelStarter>());
  startupster.AddSection(&SetSceneDefaults, "Custom Pivra Initialization");
  startupster.AddSection(&AppGlobal::Initialize, "AppGlobal.Initialize");
  startupster.AddSection(ProductGlobal::Starter());
  startupster.AddSection(&Impl::PivraBootstrapper::InitializeCaching, "NimbraCaching.Initialize");
  startupster.AddSection([] { BackgroundJobs::Initialize(60); }, "BackgroundJobs.Initialize");

  // Sections from derived classes land here. The standalone procedure sets up hot code and the
  // sub-app system at this point, ahead of the stage handlers and the main sub-app's control,
  // which are added below.
  Build(startupster);

  startupster.AddSection(
      [] {
        Pivra::Scene::AddDefaultMiddleware(std::make_shared<SystemStat::LoadingEnterMiddleware>());
        Pivra::Scene::AddDefaultMiddleware(std::make_shared<SystemStat::LoadingLeaveMiddleware>());
      },
      "LoadingDebuggerMiddleware.Init");
  startupster.AddSection(
      [] {
        Pivra::Scene::AddDefaultMiddleware(std::make_shared<AutoWelcomeEnterMiddleware>());
        Pivra::Scene::AddDefaultMiddleware(std::make_shared<AutoWelcomeLeaveMiddleware>());
      },
      "AutoWelcome.Init");
  startupster.AddSection(&SetQuality, "Quality");
  startupster.AddSection([] { PluginInitilizer::Instance()->Init(); }, "PluginInitilizer");
  startupster.AddSection(&MainSubAppCtrl::Initialize, "MainSubAppCtrl.Initialize");
  startupster.AddSection(&SubAppCachingSystem::Initialize, "SubAppCachingSystem.Initialize");
  startupster.AddSection(&InitializeDownloadScheduler, "SubAppSuperDownloadMan.Initialize");
  startupster.AddSection(&AddStageHandlers, "SubAppSystem Add StageHandlers");
  startupster.AddSection(&AppGlobal::Startup, "AppGlobal.Startup");
  startupster.AddSection(&AirTest::Startup, "AirTest.Startup");
  startupster.AddSection(
      [] { Log::Info(fmt::format("NIMBRA VERSION: {} ({})", AppGlobal::VERSION, AppGlobal::REVISION)); },
      "Print Nimbra Version");
}

// Adds a button to the "NIMBRA" cheat group; where that group doesn't exist, nothing is added and
// the action can't be reached this way.
void BasicLaunchProcedure::AddWayBack(const Text& button, Action<> action) {
  auto group = Cheat::GetGroup("NIMBRA");
  if (!group) return;
  group->AddCheat(Cheat::Entry::Button(button, [action] {
    auto session = Pivra::Scene::CurrentSession();
    // Ends a switch that is still under way before the action runs, since the action usually
    // starts a switch of its own.
    if (session && session->State() != Pivra::Scene::SwitchSessionState::Ended) session->Dispose();
    action();
  }));
}

// Listens for as long as the app runs. The time of the last restart lives inside the listener, so
// it carries over from one report to the next.
void BasicLaunchProcedure::RestartWhenStuck(const Text& firstSubApp) {
  SubAppSystem::GotStuck() += [firstSubApp, last = std::optional<double>()](const SubAppPtr& stuck) mutable {
    constexpr double kPause = 60;
    // Keeps a root sub-app that gets stuck again and again from causing endless restarts. After a
    // restart at second 100, a report at 130 is ignored because only 30 seconds have passed, and
    // one at 170 restarts again. A report without a sub-app, or about one that isn't a root, skips
    // this pause.
    if (stuck && stuck->IsRoot() && last && Clock::Seconds() - *last < kPause) return;
    // Noted before the restart begins, so reports that arrive while it is still unloading fall
    // under the pause as well.
    last = Clock::Seconds();
    Forget(Restart(firstSubApp));
  };
}

}  // namespace App::Launcher
