#pragma once

#include "engine/content/content_system.h"
#include "host/assets/asset.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Assets {

/// An asset that a kit has loaded. All who load the same one share the handle, and whoever releases it releases it for all.
class BundleAsset : public AssetHandle<Pivra::Res::IRes> {
  REFLECT()
 public:
  HIDDEN explicit BundleAsset(std::weak_ptr<IAssetKit> assetKit) : _assetKit(std::move(assetKit)) {}
  /// Makes the handle of a load that has failed.
  HIDDEN static std::shared_ptr<BundleAsset> Empty(std::weak_ptr<IAssetKit> assetKit, const Text& name,
                                                   Engine::ErrorPtr error = nullptr);

  PROPERTY Engine::Value Asset() const { return Result(); }
  Engine::Value Result() const override;
  Text AssetName() const override { return _abName; }
  void Cleanup() override;
  void Release() override;

 private:
  friend class AssetKit;
  HIDDEN std::weak_ptr<IAssetKit> _assetKit;
  HIDDEN std::weak_ptr<Engine::ContentSystem> _content;  ///< The system that loaded the asset.
};
using BundleAssetPtr = std::shared_ptr<BundleAsset>;

}  // namespace Lumora::Nimbra::Assets
