#pragma once

#include "host/launch/switching/casting_handler.h"
#include "host/scenes/go_back_manager.h"

/// How a sub-app's code leaves a scene, or the whole sub-app: it says "Back" or "Quit" on its caster.
namespace App::Main {

/// A go-back manager that also leads out of the current sub-app.
class AppMainGoBackManager : public Pivra::Impl::Scene::Nimbra::GoBackManager {
  REFLECT()
 public:
  /// Makes the session that leads back out of the sub-app. Like those of `GoBack`, the caller has to begin it. None
  /// when there is nowhere to go.
  virtual Pivra::Scene::ISwitchSessionPtr SubAppGoBack(const Pivra::Scene::ISwitchSceneAnimationPtr& anim) = 0;
};

/// Leads to the newest scene of another sub-app.
class BundleGoBackManager : public AppMainGoBackManager {
  REFLECT()
 public:
  Pivra::Scene::ISwitchSessionPtr SubAppGoBack(const Pivra::Scene::ISwitchSceneAnimationPtr& anim) override;
};

/// Answers "Back" and "Quit". What comes during a scene switch is ignored.
class BundleCastingHandler : public CastingHandler {
  REFLECT()
 public:
  BundleCastingHandler() : BundleCastingHandler("main") {}
  /// `mainSubAppId` is launched when the go-back manager can't lead out of a sub-app.
  explicit BundleCastingHandler(const Engine::Text& mainSubAppId) : _mainSubAppId(mainSubAppId) {}

  void OnQuit(const Engine::Value& data) override;
  /// Goes back to the newest scene that is tagged as a module. When that scene belongs to another sub-app, this one is
  /// left.
  void OnBack(const Engine::Value& data) override;

 private:
  HIDDEN static Engine::Task<> Quit(Engine::Value data, Engine::Text mainSubAppId);

  const Engine::Text _mainSubAppId;
};

}  // namespace App::Main
