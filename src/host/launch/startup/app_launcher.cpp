/*
 * Runs two flows that meet in _animation. Launch waits for the app's startup, begins the splash
 * and then sets _animation; Load, started by LoadSubApp, polls until it is there and only then
 * creates and starts the sub-app. The animation object goes along with the scene switch and closes
 * the splash at its end, by which time the launcher may be gone.
 */
#include "host/launch/startup/app_launcher.h"

#include "host/base/startup/app_startup_system.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/product/analytics/analytics.h"
#include "host/services/log/log.h"
#include "host/services/task_util/task_util.h"

namespace App::Launcher {

using namespace App::Main;
using namespace Engine;
using namespace Lumora::Nimbra::Product;
using Lumora::Corla::AppStartupSystem;
using Pivra::Log;

namespace {

void Mark(const char* marker) { Analytics::Talvane()->Event("NIMBRA_STARTUP", marker); }

/// The launcher itself goes with the launch scene, in the middle of this. Until then it may still have to get its
/// animation.
Task<> Load(Ref<AppLauncher> launcher, Delegate<std::shared_ptr<AppLauncher::SceneSwitchAnimation>()> animation,
            Text subAppId, Action<SubAppPtr> onLoaded, Action<SubAppPtr> onStarted) {
  // The order of the two tests matters: the animation delegate reads a member of the launcher, so
  // it may be called only while the reference still holds.
  constexpr double kPoll = 0.1;  // in seconds
  while (launcher && !animation()) co_await Delay(kPoll);
  if (!launcher) co_return;
  // Taken right after the check, with no await in between. From here on the launcher is not used
  // any more, so the scene switch may destroy it.
  const auto splash = animation();
  Mark("40");
  auto subApp = co_await SubAppSystem::CreateAsync(subAppId, SubAppLaunchMode::Single);
  if (!subApp) co_return;
  // Called before the sub-app starts, so the callback can still change how it does.
  if (onLoaded) onLoaded(subApp);
  co_await subApp->StartupAsync(splash);
  Mark("85");
  if (onStarted) onStarted(subApp);
}

}  // namespace

void AppLauncher::OnStart() { StartRoutine(Launch()); }

Routine AppLauncher::Launch() {
  Mark("20");
  co_yield AppStartupSystem::StartupContext()->Yield();
  Mark("27");
  Log::Info("AppStartup Complete");
  auto splash = Welcome::StartSplashScreen();
  Log::Info("StartSplash Stage1");
  Log::Info("StartSplash Stage2");
  // Setting this is what lets a waiting Load go on, so it comes last, after the startup and the
  // splash.
  _animation = std::make_shared<SceneSwitchAnimation>(splash);
}

void AppLauncher::LoadSubApp(const Text& subAppId, Action<SubAppPtr> onSubAppLoaded,
                             Action<SubAppPtr> onSubAppStarted) {
  Forget(Load(
      Ref<AppLauncher>(this), [this] { return _animation; }, subAppId, std::move(onSubAppLoaded),
      std::move(onSubAppStarted)));
}

Task<> AppLauncher::SceneSwitchAnimation::LoadingPhaseComplete() {
  Mark("44");
  return Task<>::Completed();
}
Task<> AppLauncher::SceneSwitchAnimation::LoadingToTargetPhase() {
  // The local copy keeps the splash alive during the await, even if this animation is released
  // meanwhile.
  const auto splash = _welcomeSplash;
  Mark("47");
  co_await splash;
  Mark("60");
  Log::Info("StartSplash Stage3");
}
Task<> AppLauncher::SceneSwitchAnimation::TargetPhaseComplete() {
  const auto splash = _welcomeSplash;
  co_await splash;  // A switch that fails comes here early, and only the first call of `CloseSplashScreen` counts.
  co_await Pivra::TaskUtil::LateUpdate();
  co_await Pivra::TaskUtil::LateUpdate();
  Welcome::CloseSplashScreen();
}

}  // namespace App::Launcher
