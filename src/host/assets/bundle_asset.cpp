/*
 * Implements the asset handle: it reads the result from a content operation and releases that
 * operation once, through the kit while there is one.
 */
#include "host/assets/bundle_asset.h"

#include "host/assets/asset_log.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

BundleAssetPtr BundleAsset::Empty(std::weak_ptr<IAssetKit> assetKit, const Text& name, ErrorPtr error) {
  auto asset = std::make_shared<BundleAsset>(std::move(assetKit));
  // Marked as released from the start, since it has no operation.
  asset->_isReleased = true;
  asset->_abName = name;
  asset->_otherException = std::move(error);
  return asset;
}

Value BundleAsset::Result() const {
  if (_handle && _handle->IsValid()) return _handle->Result();
  kAssetLog.Error("调用无效的资源: {}", _abName);
  return nullptr;
}

void BundleAsset::Cleanup() {
  _isDone = false;
  if (!HoldsOperation()) return;
  kAssetLog.Info("释放AB资源: {}", _abName);
  _handle->Release();
  _isReleased = true;
  _abName = "";
}

void BundleAsset::Release() {
  // The kit also takes the asset out of its table, which `Cleanup` alone would not do.
  if (const auto kit = _assetKit.lock()) kit->UnloadAsset(_abName);
  else Cleanup();
}

}  // namespace Lumora::Nimbra::Assets
