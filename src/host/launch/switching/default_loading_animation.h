#pragma once

#include "host/launch/switching/default_loading_view.h"
#include "host/services/scene/scene.h"

namespace App::Main {

/// What is seen during a scene switch, unless somebody wants something else: a view of the app's own.
///
///     Scene::SetDefaultSwitchSceneAnimation(std::make_shared<DefaultLoadingAnimation>());
class DefaultLoadingAnimation : public Pivra::Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  static constexpr const char* PATH = "DefaultLoading/Prefab";

  Engine::Task<> CurrentToLoadingPhase() override;  ///< Done when the view covers everything.
  Engine::Task<> LoadingPhaseComplete() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingToTargetPhase() override { return Engine::Task<>::Completed(); }
  Engine::Task<> TargetPhaseComplete() override;  ///< Doesn't wait for the view, which fades out now.

 private:
  static std::shared_ptr<Engine::SceneObject> _pref;
  Engine::Ref<Engine::SceneObject> _root;
  Engine::Ref<DefaultLoadingView> _view;
};

}  // namespace App::Main
