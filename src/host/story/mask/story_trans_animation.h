#pragma once

#include "host/services/scene/scene.h"
#include "host/story/mask/raise.h"

namespace Lumora::Nimbra::StoryPlus {

/// Accompanies the change to the scene of an interaction. It shows nothing itself, and tells when the scene is there.
class StoryTransAnimation : public Pivra::Scene::ISwitchSceneAnimation {
  REFLECT()
 public:
  explicit StoryTransAnimation(Engine::Action<> completeCallBack) : _completeCallBack(std::move(completeCallBack)) {}

  Engine::Task<> CurrentToLoadingPhase() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingPhaseComplete() override { return Engine::Task<>::Completed(); }
  Engine::Task<> LoadingToTargetPhase() override { return Engine::Task<>::Completed(); }
  Engine::Task<> TargetPhaseComplete() override {
    Raise(_completeCallBack);
    return Engine::Task<>::Completed();
  }

 private:
  Engine::Action<> _completeCallBack;
};

}  // namespace Lumora::Nimbra::StoryPlus
