#pragma once

#include <map>

#include "engine/scene/hot_code.h"
#include "host/assets/bundle_asset.h"
#include "host/assets/language_candidates.h"
#include "host/assets/scene_asset.h"

namespace Lumora::Nimbra::Assets {

/// Loads assets and scenes by their keys in the content catalogs, and keeps the assets: whoever asks for a loaded one gets
/// the same handle at once. For the main thread.
///
///     auto map = co_await kit->LoadAssetAsync<Texture>("pictures/map.png", LoadType::Follow);
///     if (map->IsLoaded()) Show(map->Result().As<Ref<Texture>>());
///
/// The key "$title.png" is that of an asset in several languages: "en_title.png" and so on. Loading never throws for a bad
/// key or file: the handle says so.
class AssetKit : public IAssetKit, public std::enable_shared_from_this<AssetKit> {
  REFLECT()
 public:
  using Text = Engine::Text;
  using TypeInfo = Engine::TypeInfo;
  using Locations = std::vector<Engine::ResourceLocationPtr>;

  AssetKit() = default;
  AssetKit(const AssetKit&) = delete;
  ~AssetKit() override;

  PROPERTY Text Name;  ///< The name of the resource manager that has this kit.
  void Initialize();   ///< From then on, changes of the active scene unload assets.
  void ClearUp();

  bool HasAsset(const TypeInfo& type, const Text& key) const;
  Engine::Task<bool> HasAssetAsync(const TypeInfo& type, Text key) const;
  BundleAssetPtr LoadAsset(const TypeInfo& type, const Text& key, LoadType loadType);
  Engine::Task<BundleAssetPtr> LoadAssetAsync(const TypeInfo& type, Text key, LoadType loadType);
  SceneAssetPtr LoadScene(const Text& key, bool activateOnLoad, bool additive, LoadType loadType);
  Engine::Task<SceneAssetPtr> LoadSceneAsync(Text key, bool activateOnLoad, bool additive, LoadType loadType);

  template <class T>
  bool HasAsset(const Text& key) const {
    return HasAsset(Engine::TypeOf<T>(), key);
  }
  template <class T>
  Engine::Task<bool> HasAssetAsync(Text key) const {
    return HasAssetAsync(Engine::TypeOf<T>(), std::move(key));
  }
  // `asset_kit.cs` has these for C#, where the asset is a `T`.
  template <class T>
  HIDDEN BundleAssetPtr LoadAsset(const Text& key, LoadType loadType) {
    return LoadAsset(Engine::TypeOf<T>(), key, loadType);
  }
  template <class T>
  HIDDEN Engine::Task<BundleAssetPtr> LoadAssetAsync(Text key, LoadType loadType) {
    return LoadAssetAsync(Engine::TypeOf<T>(), std::move(key), loadType);
  }

  // Only the last two also end loads that are still running.
  void UnloadAsset(const Text& key) override;
  void UnloadManualAssets();
  /// Unloads the `Follow` assets of the scene with this path, or those of all scenes when the path is absent.
  void UnloadFollowSceneAssets(const Text& scenePath);
  void UnloadAll();

  /// Opens a bundle, which stays open as long as the game that asks for it, or else the kit. `locations` holds its own
  /// location, then those of the bundles that it depends on.
  bool PreloadBundles(const Locations& locations);
  Engine::Task<bool> PreloadBundlesAsync(Locations locations);
  Engine::Task<> CopyBundlesToCachingAsync(Locations locations);

 private:
  // One file can be several things: a PNG is a texture and a sprite.
  using Key = std::pair<Text, const TypeInfo*>;
  using Table = std::map<Key, BundleAssetPtr>;

  HIDDEN void ForgetEarlierGames();
  HIDDEN BundleAssetPtr LoadFromCache(const Key& key, LoadType loadType);
  HIDDEN BundleAssetPtr BeginLoad(const Key& key, const Engine::ResourceLocationPtr& location, LoadType loadType);
  HIDDEN BundleAssetPtr CompleteLoadAsset(const Key& key, const BundleAssetPtr& asset);
  HIDDEN void DropFailed(const Key& key, const BundleAssetPtr& asset);
  HIDDEN static SceneAssetPtr BeginScene(const Engine::ResourceLocationPtr& location, bool activateOnLoad,
                                         bool additive, LoadType loadType);
  HIDDEN bool CompleteSceneLoad(SceneAsset& asset, const Text& key, const Text& name);
  HIDDEN bool CompletePreload(const Engine::ContentOperationPtr& operation,
                              const std::shared_ptr<Engine::HotCode>& game);
  HIDDEN void LogForLoadFailed(const Text& message, const Text& key, const Engine::ErrorPtr& error, bool warning) const;
  HIDDEN void OnActiveSceneChanged(Engine::Ref<Engine::Scene> before, Engine::Ref<Engine::Scene> now);

  HIDDEN Table _loadingBundles;
  HIDDEN Table _finishedBundles;
  HIDDEN std::vector<Engine::ContentOperationPtr> _preloads;
  HIDDEN mutable LanguageCandidates _languages;
  Text _activeScenePath;
};

}  // namespace Lumora::Nimbra::Assets
