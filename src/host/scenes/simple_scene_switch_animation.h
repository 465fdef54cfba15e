#pragma once

#include "host/services/scene/scene.h"

namespace Engine {
class Image;
}

namespace Pivra::Impl::Scene::Nimbra {

using ::Pivra::Scene;

/// A plain fade: the screen turns white, and the target comes out of it.
class SimpleSceneSwitchAnimation : public Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  Engine::Task<> CurrentToLoadingPhase() override;
  Engine::Task<> LoadingPhaseComplete() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingToTargetPhase() override { return Engine::Task<>::Completed(); }
  Engine::Task<> TargetPhaseComplete() override;

 private:
  Engine::Ref<Engine::SceneObject> _overlayGo;
  HIDDEN Engine::Ref<Engine::Image> _image;
};

}  // namespace Pivra::Impl::Scene::Nimbra
