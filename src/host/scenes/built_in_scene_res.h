#pragma once

#include "host/services/res/res.h"

namespace Pivra::Impl::Scene::Nimbra {

/// A scene of the app package that has been loaded. Disposing it unloads the scene.
class BuiltInSceneRes : public Res::ISceneRes {
  REFLECT()
 public:
  /// Finds the newest loaded scene of this name.
  explicit BuiltInSceneRes(const Engine::Text& sceneName);

  void Activate() override {}  // it is active already
  Engine::Task<> ActivateAsync() override { return Engine::Task<>::Completed(); }

  void AddOnLoadComplete(Engine::Action<> callback) override { _onLoadComplete += std::move(callback); }
  void RemoveOnLoadComplete(const Engine::Action<>& callback) override { _onLoadComplete -= callback; }
  Engine::Text AssetName() const override { return _assetName; }
  bool IsLoaded() const override { return true; }
  Engine::Value Result() const override { return _result; }
  Engine::ErrorPtr Exception() const override { return nullptr; }
  void Dispose() override;

 private:
  Engine::Text _assetName;
  Engine::Ref<Engine::Scene> _result;
  HIDDEN Engine::Event<> _onLoadComplete;  // never raised: the scene is there
};

}  // namespace Pivra::Impl::Scene::Nimbra
