#pragma once

#include "engine/hot/adaptor.h"
#include "host/base/callbacks/destroyable.h"
#include "host/launch/switching/bundle_go_back_manager.h"

/// The types of the host whose calls are to do more than reach a hot method.
namespace App::Main {

/// An owner of callbacks in hot code. It counts as destroyed once its domain has gone, and so its callbacks end.
class IDestroyableAdapter : public Engine::Hot::Adaptor, public Lumora::Corla::IDestroyable {
 public:
  bool Destroyed() const override { return !IsAlive() || Ask<bool>("get_Destroyed"); }
  void Dispose() override {
    if (IsAlive()) Ask("Dispose");
  }
};

/// An object of hot code that releases something once.
class DestroyableAdaptor : public Engine::Hot::Adaptor, public Lumora::Corla::Destroyable {
 public:
  bool Destroyed() const override { return !IsAlive() || Destroyable::Destroyed(); }

 protected:
  void OnDispose() override {
    if (IsAlive()) Ask("OnDispose");
  }
};

/// A way back through the scenes that hot code has changed. What it doesn't override of these does nothing.
class GoBackManagerAdaptor : public Engine::Hot::Adaptor, public Pivra::Impl::Scene::Nimbra::GoBackManager {
  using Scene = Pivra::Scene;

 public:
  using GoBackManager::GoBack;
  Scene::ISwitchSessionPtr GoBack(Scene::Tag tag, const AnimationPtr& anim) override {
    return Ask<Scene::ISwitchSessionPtr>("GoBack", tag, anim);
  }
  Scene::ISwitchSessionPtr GoRoot(const AnimationPtr& anim) override {
    return Ask<Scene::ISwitchSessionPtr>("GoRoot", anim);
  }
  std::shared_ptr<Scene::IGoBackInfo> Peek(Scene::Tag tag) override {
    return Ask<std::shared_ptr<Scene::IGoBackInfo>>("Peek", tag);
  }
  void SetCurrentScene(const Engine::Text& key, Scene::LoadFrom loadFrom, Scene::Tag tag) override {
    Ask("SetCurrentScene", key, loadFrom, tag);
  }
  void TagCurrentScene(Scene::Tag tag) override { Ask("TagCurrentScene", tag); }
};

/// Adapts a manager of hot code that also decides how to leave the sub-app.
class AppMainGoBackManagerAdapter : public Engine::Hot::Adaptor, public AppMainGoBackManager {
 public:
  Pivra::Scene::ISwitchSessionPtr SubAppGoBack(const Pivra::Scene::ISwitchSceneAnimationPtr& anim) override {
    return Ask<Pivra::Scene::ISwitchSessionPtr>("SubAppGoBack", anim);
  }
};

}  // namespace App::Main
