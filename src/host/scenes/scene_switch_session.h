#pragma once

#include "engine/scene/hot_code.h"
#include "host/scenes/scene_switch_session_base.h"

namespace Pivra::Impl::Scene::Nimbra {

/// The way from one scene to the next. `Begin` goes through these steps; "animation" and "middlewares" are the phases of
/// theirs that it waits for:
///
///     middlewares   PrepareUnloadPrevious
///     animation     CurrentToLoadingPhase
///     middlewares   BeforeUnloadPrevious
///                   "__Loading__" takes the place of all scenes
///     middlewares   AfterUnloadPrevious
///     animation     LoadingPhaseComplete
///     middlewares   BeforeLoadTarget
///                   the target is loaded
///     animation     LoadingToTargetPhase
///                   the target is activated and becomes the go-back manager's current scene
///     middlewares   AfterLoadTarget
///                   the rest of the loading scene's least stay; with `Manual`, the wait for `End`
///     animation     TargetPhaseComplete
///     middlewares   Complete
///
/// `BeginAdditive` goes the same way without the loading scene and the go-back manager. An error ends the switch and
/// disposes the session, so that the next one can begin. A switch that is disposed before its end drops what is left, and
/// its task is cancelled.
class SceneSwitchSession : public SceneSwitchSessionBase {
  REFLECT()
 public:
  SceneSwitchSession(const Engine::Text& targetScene, Scene::LoadFrom loadFrom, Scene::Tag tag)
      : SceneSwitchSessionBase(targetScene, tag), _loadFrom(loadFrom) {}

  void SetAnimation(const Scene::ISwitchSceneAnimationPtr& animation) override {
    _anim = animation;
    _animOwner = Engine::HotCode::Calling();
  }
  void SetSceneLoader(const Scene::ISceneLoaderPtr& sceneLoader) override { _loader = sceneLoader; }

  Engine::Task<> Begin() override;
  Engine::Task<Res::ISceneResPtr> BeginAdditive() override;
  Engine::Task<> End() override;
  void Dispose() override;

  /// `NotSupportedException` once the target is loaded.
  void Redirect(const Engine::Text& sceneName, Scene::LoadFrom loadFrom, Scene::Tag tag) override;

 private:
  using Animated = Engine::Task<> (Scene::ISwitchSceneAnimation::*)();

  Engine::Task<Res::ISceneResPtr> BeginTask(Engine::LoadSceneMode loadSceneMode);
  Engine::Task<Res::ISceneResPtr> Switch(Engine::LoadSceneMode loadSceneMode);
  Engine::Task<Res::ISceneResPtr> LoadTargetScene(bool additive);
  Engine::Task<> DoEnd();
  // Steps of the switch: once it has been disposed, they fail at their end.
  Engine::Task<> Step(Engine::Task<> work);
  Engine::Task<> Animate(Animated phase);
  Engine::Task<> RunPhase(Scene::MiddlewareProcessPhase phase);

  Scene::LoadFrom _loadFrom;
  Scene::ISwitchSceneAnimationPtr _anim;
  HIDDEN std::shared_ptr<Engine::HotCode> _animOwner;
  Scene::ISceneLoaderPtr _loader;
  bool _endSignalSent = false;
  bool _targetSceneLoaded = false;
  bool _hasBegun = false;
  HIDDEN Engine::Task<> _ending;
};

}  // namespace Pivra::Impl::Scene::Nimbra
