#pragma once

#include "host/services/scene/scene.h"
#include "host/story/common/raise.h"

namespace Lumora::Nimbra::Story {

/// Goes with the loading of a big interaction's scene. The scene is shown when the screen has been covered.
class StoryTransAnimation : public Pivra::Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  explicit StoryTransAnimation(Engine::Action<> onComplete) : _onComplete(std::move(onComplete)) {}

  void ShrinkComplete() { _covered.SetResult(true); }

  Engine::Task<> CurrentToLoadingPhase() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingPhaseComplete() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingToTargetPhase() override { return _covered.Get(); }
  Engine::Task<> TargetPhaseComplete() override {
    Raise(_onComplete);
    return Engine::Task<>::Completed();
  }

 private:
  Engine::Action<> _onComplete;
  Engine::TaskSource<bool> _covered;
};

}  // namespace Lumora::Nimbra::Story
