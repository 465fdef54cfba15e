#pragma once

#include "host/assets/asset.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Assets {

/// A scene that a kit has loaded. It belongs to whoever loaded it: releasing it unloads the scene, and nothing else does.
class SceneAsset : public AssetHandle<Pivra::Res::ISceneRes> {
  REFLECT()
 public:
  /// Makes the handle of a load that has failed.
  HIDDEN static std::shared_ptr<SceneAsset> Empty(const Text& name, Engine::ErrorPtr error = nullptr);

  PROPERTY bool activateOnLoad() const { return _activateOnLoad; }
  PROPERTY bool additive() const { return _additive; }
  PROPERTY Engine::Ref<Engine::Scene> GetScene() const;  ///< None while it isn't loaded.
  Engine::Value Result() const override { return GetScene(); }
  Text AssetName() const override { return _scenePath; }  ///< The scene's path, and not the key.
  void Cleanup() override;
  void Release() override { Cleanup(); }

  // These do nothing when the load has failed.
  void Activate() override;
  Engine::Task<> ActivateAsync() override;

 private:
  friend class AssetKit;
  bool _activateOnLoad = false;
  bool _additive = false;
};
using SceneAssetPtr = std::shared_ptr<SceneAsset>;

}  // namespace Lumora::Nimbra::Assets
