#pragma once

#include "host/services/scene/scene.h"

namespace Pivra::Impl::Scene::Nimbra {

using ::Pivra::Scene;

/// A scene that the user has been in.
class SceneGoBackInfo : public Scene::IGoBackInfo {
  REFLECT()
 public:
  SceneGoBackInfo(const Engine::Text& sceneName, Scene::Tag tag, Scene::LoadFrom loadFrom, const Engine::Text& subAppId)
      : _sceneName(sceneName), _loadFrom(loadFrom), _tag(tag), _subAppId(subAppId) {}

  Engine::Text SceneName() const override { return _sceneName; }
  Scene::LoadFrom LoadFrom() const override { return _loadFrom; }
  Scene::Tag Tag() const override { return _tag; }
  void SetTag(Scene::Tag value) { _tag = value; }
  PROPERTY const Engine::Text& SubAppId() const { return _subAppId; }  ///< None for scenes of the app package.

  Engine::Text ToString() const;  ///< "Menu, Module, main, AssetBundle"

 private:
  Engine::Text _sceneName;
  Scene::LoadFrom _loadFrom;
  Scene::Tag _tag;
  Engine::Text _subAppId;
};
using SceneGoBackInfoPtr = std::shared_ptr<SceneGoBackInfo>;

}  // namespace Pivra::Impl::Scene::Nimbra
