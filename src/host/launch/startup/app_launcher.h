#pragma once

#include "host/base/global/mono_singleton.h"
#include "host/lifecycle/sub_app.h"
#include "host/product/welcome/welcome.h"

namespace App::Launcher {

/// Stands in the launch scene, and starts the first sub-app behind the shell's splash:
///
///     AppLauncher::Ins()->LoadSubApp("main", &AutoWelcome::Init);
///
/// It also tells the analytics how far the start has come.
class AppLauncher : public Lumora::Corla::MonoSingleton<AppLauncher> {
  REFLECT()
 public:
  class SceneSwitchAnimation;

  /// Returns at once; the sub-app starts as soon as the app has. The callbacks are not called when the sub-app can't be
  /// read.
  void LoadSubApp(const Engine::Text& subAppId, Engine::Action<App::Main::SubAppPtr> onSubAppLoaded = {},
                  Engine::Action<App::Main::SubAppPtr> onSubAppStarted = {});

 protected:
  void OnStart() override;

 private:
  Engine::Routine Launch();

  std::shared_ptr<SceneSwitchAnimation> _animation;  ///< None until the app has started.
};

/// Keeps the splash over the loading scene until the shell has ended it, and closes it when the first scene is up.
class AppLauncher::SceneSwitchAnimation : public Pivra::Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  using SplashPtr = std::shared_ptr<Lumora::Nimbra::Product::WelcomeStartSplashContext>;

  explicit SceneSwitchAnimation(SplashPtr welcomeSplash) : _welcomeSplash(std::move(welcomeSplash)) {}

  Engine::Task<> CurrentToLoadingPhase() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingPhaseComplete() override;
  Engine::Task<> LoadingToTargetPhase() override;
  Engine::Task<> TargetPhaseComplete() override;

 private:
  SplashPtr _welcomeSplash;
};

}  // namespace App::Launcher
