#pragma once

#include "engine/content/bundle.h"
#include "engine/tasks/task.h"

namespace Lumora::Nimbra::Assets {

/// Loads assets from a folder of bundles that has no catalog. The bundle "AssetBundles" there tells which ones need which
/// others.
///
///     co_await AssetBundleManager::Init(folder);
///     auto map = co_await AssetBundleManager::LoadAssetAsync<Texture>("map", "pictures.bundle");
///
/// Bundles stay open until they are unloaded. For the main thread.
class AssetBundleManager {
  REFLECT()
 public:
  using Text = Engine::Text;
  using BundlePtr = std::shared_ptr<Engine::Bundle>;

  static constexpr const char* kManifestName = "AssetBundles";

  /// Reads which bundles there are. The bundles of an earlier call are closed, but the assets from them stay. When the
  /// folder has no "AssetBundles", nothing can be loaded from it.
  static Engine::Task<> Init(Text assetBundlePath);
  /// Loads the asset `bundleName` of the bundle `groupName`, and opens all bundles that this needs. Gives none when there
  /// is no such asset, and throws `InvalidOperationException` before `Init`.
  static Engine::Task<Engine::Value> LoadAssetAsync(const Engine::TypeInfo& type, Text bundleName, Text groupName);
  template <class T>
  HIDDEN static Engine::Task<std::shared_ptr<T>> LoadAssetAsync(Text bundleName, Text groupName) {
    const Engine::Value asset = co_await LoadAssetAsync(Engine::TypeOf<T>(), bundleName, groupName);
    co_return asset.As<std::shared_ptr<T>>();
  }
  static Engine::Task<BundlePtr> LoadAssetBundleAsync(Text groupName);  ///< None when there is no such file.
  /// Closes a bundle. `unloadAllLoadedObjects` also destroys the assets that were loaded from it.
  static void Unload(const Text& groupName, bool unloadAllLoadedObjects);
  static void Cleanup();  ///< Closes everything and destroys the assets. `Init` can be called again.
};

}  // namespace Lumora::Nimbra::Assets
