#pragma once

#include "host/lifecycle/sub_app.h"
#include "host/scenes/scene_switch_session_base.h"

namespace Pivra::Impl::Scene::Nimbra {

/// The way back into another sub-app: starts it with the scene that the user was in. That start makes a scene switch of
/// its own; this session only stands for it, stays `Ready`, and runs no middlewares.
class SubAppStartupSceneSwitchSession : public SceneSwitchSessionBase {
  REFLECT()
 public:
  SubAppStartupSceneSwitchSession(const Engine::Text& subAppId, const Engine::Text& entryResKey, Scene::Tag tag,
                                  const Scene::ISwitchSceneAnimationPtr& animation = nullptr)
      : SceneSwitchSessionBase(entryResKey, tag), Animation(animation), _subAppId(subAppId) {}

  Scene::ISwitchSceneAnimationPtr Animation;

  Engine::Task<> Begin() override;
  Engine::Task<> End() override;  ///< Waits until the sub-app runs.
  void Dispose() override { _subApp = nullptr; }

  // These throw, because a sub-app's start doesn't support them.
  Engine::Task<Res::ISceneResPtr> BeginAdditive() override;
  void SetAnimation(const Scene::ISwitchSceneAnimationPtr&) override { throw Engine::NotSupportedException(); }
  void SetSceneLoader(const Scene::ISceneLoaderPtr&) override { throw Engine::NotSupportedException(); }
  void Redirect(const Engine::Text&, Scene::LoadFrom, Scene::Tag) override { throw Engine::NotSupportedException(); }

 private:
  Engine::Text _subAppId;
  App::Main::SubAppPtr _subApp;
};

}  // namespace Pivra::Impl::Scene::Nimbra
