/*
 * Declares the resource manager that offers an asset kit through the interface of `Res`. The kit
 * pointer decides whether calls go through: it is set on construction and emptied by `Dispose`,
 * while the name stays for messages.
 */
#pragma once

#include "host/assets/asset_kit.h"

namespace Lumora::Nimbra::Assets {

/// What stands behind `Res`: each manager has an asset kit of its own. Once disposed it finds nothing.
class AssetKitResManager : public Pivra::Res::IResourceManager {
  REFLECT()
 public:
  using Text = Engine::Text;
  using TypeInfo = Engine::TypeInfo;
  using Res = Pivra::Res;
  using Locations = std::vector<Engine::ResourceLocationPtr>;

  explicit AssetKitResManager(Text name);

  Text Name() const override { return _name; }
  bool Disposed() const override { return _disposed; }
  PROPERTY std::shared_ptr<AssetKit> Raw() const { return _assetKit; }  ///< None once it is disposed.

  bool HasAsset(const TypeInfo& type, const Text& assetUrl) override;
  Engine::Task<bool> HasAssetAsync(const TypeInfo& type, Text assetUrl) override;
  // Throws `NotSupportedException` for policies other than `OnSceneChange` and `Manual`.
  Res::IResPtr Load(const TypeInfo& type, const Text& assetUrl, Res::ReleasePolicy releasePolicy) override;
  Engine::Task<Res::IResPtr> LoadAsync(const TypeInfo& type, Text assetUrl, Res::ReleasePolicy releasePolicy) override;
  Res::ISceneResPtr LoadScene(const Text& assetUrl, bool activateOnLoad, bool additive) override;
  Engine::Task<Res::ISceneResPtr> LoadSceneAsync(Text assetUrl, bool activateOnLoad, bool additive) override;
  // A null resource is ignored.
  void Unload(const Res::IResPtr& res) override;
  void Unload(const Text& assetUrl) override;
  // Does nothing for policies other than those two.
  void UnloadAll(Res::ReleasePolicy mode) override;
  bool PreloadBundles(const Locations& locations) override;
  Engine::Task<bool> PreloadBundlesAsync(Locations locations) override;
  Engine::Task<> CopyBundlesToCachingAsync(Locations locations) override;
  void Dispose() override;

 private:
  // Goes by the kit pointer, not by `_disposed`, and logs an error when the kit is gone.
  HIDDEN bool IsUsable() const;

  // Shared, because asynchronous loads hold the kit too and may outlast the manager's use of it.
  std::shared_ptr<AssetKit> _assetKit;
  Text _name;
  bool _disposed = false;
};

}  // namespace Lumora::Nimbra::Assets
