#include "host/assets/scene_asset.h"

#include "host/assets/asset_log.h"
#include "host/assets/content_catalogs.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

SceneAssetPtr SceneAsset::Empty(const Text& name, ErrorPtr error) {
  auto asset = std::make_shared<SceneAsset>();
  asset->_isReleased = true;
  asset->_abName = name;
  asset->_otherException = std::move(error);
  return asset;
}

Ref<Scene> SceneAsset::GetScene() const {
  return _isDone && HoldsOperation() ? _handle->Result().As<Ref<Scene>>() : nullptr;
}

void SceneAsset::Cleanup() {
  _isDone = false;
  if (!HoldsOperation()) return;
  kAssetLog.Info("释放AB资源: {}", _scenePath);
  // The operation of a content system that has ended isn't valid any more, so this is the one that loaded it.
  ContentCatalogs::Current()->UnloadSceneAsync(_handle);
  _isReleased = true;
  _abName = "";
}

void SceneAsset::Activate() { Forget(ActivateAsync()); }

Task<> SceneAsset::ActivateAsync() {
  if (!_isDone || GetException()) return Task<>::Completed();
  return _handle->ActivateAsync();
}

}  // namespace Lumora::Nimbra::Assets
