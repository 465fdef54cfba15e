#pragma once

#include "engine/tasks/task.h"
#include "host/hotcode/domains/shells.h"
#include "host/services/scene/scene.h"

namespace Lumora::Nimbra::Story {

/// The scene of an interaction, which the story's hot code shows beside the story: see `SSceneHelper` in
/// `content/hotfix/Brannock`.
///
///     const auto pond = SubScene::Launch("scenes/pond.scene", animation);
///     co_await pond->Loading();
///     ...
///     co_await SubScene::Unload(pond);
class SubScene {
 public:
  /// Throws a `KeyNotFoundException` when `StoryModel::TypeMapping` has no class for the scene. Whatever else goes wrong,
  /// `Loading` fails with it.
  static std::shared_ptr<SubScene> Launch(const Engine::Text& sceneKey,
                                          const Pivra::Scene::ISwitchSceneAnimationPtr& animation);
  const Engine::Task<Engine::Value>& Loading() const { return _loading; }
  /// Removes the scene, as soon as it is there. Nothing happens when it couldn't be loaded.
  static Engine::Task<> Unload(std::shared_ptr<SubScene> scene);

 private:
  Brannock::IDomainShellPtr _domain;
  Engine::Task<Engine::Value> _loading;  // of a `Brannock.EasySubSceneInfo`
};

/// Leaves the running sub-app. While a scene is being changed the host would ignore that, so it waits for the end. Returns
/// false where the child stays, because a story that is tried by itself has no other place to go to.
bool LeaveSubApp();

}  // namespace Lumora::Nimbra::Story
