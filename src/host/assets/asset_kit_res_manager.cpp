/*
 * Passes calls from `Res` on to an asset kit that the constructor creates and starts and `Dispose`
 * clears. Calls that need the kit ask `IsUsable` first, and after disposal they give false, an
 * empty handle or a finished task. Release policies are translated into load types on the way.
 */
#include "host/assets/asset_kit_res_manager.h"

#include "host/assets/asset_log.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;

namespace {

// Callers translate the policy before they look at the kit, so an unsupported one throws even
// after disposal.
LoadType GetAssetLoadType(Pivra::Res::ReleasePolicy policy) {
  switch (policy) {
    case Pivra::Res::ReleasePolicy::OnSceneChange: return LoadType::Follow;
    case Pivra::Res::ReleasePolicy::Manual: return LoadType::Manual;
    default: throw NotSupportedException();
  }
}

ErrorPtr Gone(const Text& name) { return std::make_shared<ObjectDisposedException>(name); }

}  // namespace

AssetKitResManager::AssetKitResManager(Text name) : _assetKit(std::make_shared<AssetKit>()), _name(std::move(name)) {
  // Reads the member, as the parameter has already been moved from.
  _assetKit->Name = _name;
  _assetKit->Initialize();
}

bool AssetKitResManager::IsUsable() const {
  if (_assetKit) return true;
  kAssetLog.Error("The resource manager {} has been disposed.", _name);
  return false;
}

bool AssetKitResManager::HasAsset(const TypeInfo& type, const Text& assetUrl) {
  return IsUsable() && _assetKit->HasAsset(type, assetUrl);
}

Task<bool> AssetKitResManager::HasAssetAsync(const TypeInfo& type, Text assetUrl) {
  return IsUsable() ? _assetKit->HasAssetAsync(type, std::move(assetUrl)) : Task<bool>::Completed(false);
}

Pivra::Res::IResPtr AssetKitResManager::Load(const TypeInfo& type, const Text& assetUrl,
                                             Res::ReleasePolicy releasePolicy) {
  const LoadType loadType = GetAssetLoadType(releasePolicy);
  // The handle gets no kit, so releasing it can't unload anything by name.
  if (!IsUsable()) return BundleAsset::Empty({}, assetUrl, Gone(_name));
  return _assetKit->LoadAsset(type, assetUrl, loadType);
}

Task<Pivra::Res::IResPtr> AssetKitResManager::LoadAsync(const TypeInfo& type, Text assetUrl,
                                                        Res::ReleasePolicy releasePolicy) {
  const LoadType loadType = GetAssetLoadType(releasePolicy);
  if (!IsUsable()) co_return BundleAsset::Empty({}, assetUrl, Gone(_name));
  // Awaited instead of passed on, because the kit's task gives a `BundleAssetPtr` and this one an
  // `IResPtr`.
  co_return co_await _assetKit->LoadAssetAsync(type, assetUrl, loadType);
}

Pivra::Res::ISceneResPtr AssetKitResManager::LoadScene(const Text& assetUrl, bool activateOnLoad, bool additive) {
  if (!IsUsable()) return SceneAsset::Empty(assetUrl, Gone(_name));
  // This call has no release policy, so scenes are loaded as `Follow`.
  return _assetKit->LoadScene(assetUrl, activateOnLoad, additive, LoadType::Follow);
}

Task<Pivra::Res::ISceneResPtr> AssetKitResManager::LoadSceneAsync(Text assetUrl, bool activateOnLoad, bool additive) {
  if (!IsUsable()) co_return SceneAsset::Empty(assetUrl, Gone(_name));
  co_return co_await _assetKit->LoadSceneAsync(assetUrl, activateOnLoad, additive, LoadType::Follow);
}

void AssetKitResManager::Unload(const Res::IResPtr& res) {
  // Goes by name, so assets of other types under the same name are unloaded too.
  if (res) Unload(res->AssetName());
}

void AssetKitResManager::Unload(const Text& assetUrl) {
  if (IsUsable()) _assetKit->UnloadAsset(assetUrl);
}

void AssetKitResManager::UnloadAll(Res::ReleasePolicy mode) {
  if (!IsUsable()) return;
  // The null path stands for all scenes, not only the active one.
  if (mode == Res::ReleasePolicy::OnSceneChange) _assetKit->UnloadFollowSceneAssets(nullptr);
  if (mode == Res::ReleasePolicy::Manual) _assetKit->UnloadManualAssets();
}

bool AssetKitResManager::PreloadBundles(const Locations& locations) {
  return IsUsable() && _assetKit->PreloadBundles(locations);
}

Task<bool> AssetKitResManager::PreloadBundlesAsync(Locations locations) {
  return IsUsable() ? _assetKit->PreloadBundlesAsync(std::move(locations)) : Task<bool>::Completed(false);
}

Task<> AssetKitResManager::CopyBundlesToCachingAsync(Locations locations) {
  return IsUsable() ? _assetKit->CopyBundlesToCachingAsync(std::move(locations)) : Task<>::Completed();
}

void AssetKitResManager::Dispose() {
  _disposed = true;
  // The member is emptied before the kit is cleared, so calls made during `ClearUp` already find
  // the manager unusable, and a second `Dispose` does nothing. Asynchronous loads still running
  // keep the kit alive until they end.
  if (const auto kit = std::exchange(_assetKit, nullptr)) kit->ClearUp();
}

}  // namespace Lumora::Nimbra::Assets
