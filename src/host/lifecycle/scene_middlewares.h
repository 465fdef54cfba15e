#pragma once

#include "host/lifecycle/sub_app.h"
#include "host/services/scene/scene.h"

/// What every scene switch does for the running sub-apps' code. Scenes that are loaded beside others are left alone.
namespace App::Main {

/// Ends the code of the scene that has gone.
class HalvUnloadCurrentSceneMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override;
  bool IsAsyncProcess() const override { return false; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr session) override;
};

/// Starts the class that the running sub-app has for the new scene, and keeps the loading scene until that says
/// "SceneReady". A sub-app that is only starting does this for itself.
class HalvSceneSwitchingMiddleware : public Pivra::Scene::ISwitchSceneMiddleware {
  REFLECT()
 public:
  Pivra::Scene::MiddlewareProcessPhase ProcessPhase() const override;
  bool IsAsyncProcess() const override { return true; }
  void Process(const Pivra::Scene::ISwitchSessionPtr& session) override;
  Engine::Task<> ProcessAsync(Pivra::Scene::ISwitchSessionPtr session) override;
};

/// Waits until a scene's code says "SceneReady" on its sub-app's caster. After ten seconds the log says now and then
/// that it still waits.
class WaitForSceneReadyContext : public std::enable_shared_from_this<WaitForSceneReadyContext> {
  REFLECT()
 public:
  /// The wait also ends when `subApp` is unloaded, since its scenes can't say anything any more.
  explicit WaitForSceneReadyContext(const Pivra::Cast::ICasterPtr& caster, const SubAppPtr& subApp = nullptr)
      : _caster(caster), _subApp(subApp) {}

  Engine::Task<> WaitForCompletion();
  void OnSceneReady();

 private:
  bool IsOver() const { return _sceneReady || (_subApp && _subApp->State() == SubApp::StateValue::Unloaded); }

  Pivra::Cast::ICasterPtr _caster;
  bool _sceneReady = false;
  SubAppPtr _subApp;
};

}  // namespace App::Main
