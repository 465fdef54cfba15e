/*
 * Opens bundle files from one folder and keeps them by name, so that assets can be loaded after
 * the bundles they depend on. `Init` has to finish before assets are loaded: it closes what was
 * open, sets the folder and reads the manifest with the dependencies. All of this state is in one
 * record, meant for the main thread alone. Requests for the same bundle share one task.
 */
#include "host/assets/asset_bundle_manager.h"

#include "engine/core/slow_assert.h"
#include "host/services/fidi/fidi.h"
#include "host/services/log/log.h"
#include "host/subapps/install/sub_app_caching_system.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;
using Pivra::FiDi;
using Pivra::Log;
using BundlePtr = AssetBundleManager::BundlePtr;

namespace {

struct Bundles {
  Text folder;
  BundlePtr manifestBundle;
  std::shared_ptr<BundleManifest> manifest;
  Dictionary<Text, Task<BundlePtr>> open;  // also those that are still being opened
  bool isInitialized = false;
};
Bundles& TheBundles() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  static Bundles& bundles = *new Bundles();
  return bundles;
}

/// Opens a bundle file, which may lie in the app package. Gives none when there is no such file.
Task<BundlePtr> Open(Text path) {
  if (!FiDi::Exists(path).IsFile()) co_return nullptr;
  const auto operation = ::App::Main::SubAppCachingSystem::OnAssetBundleLoaderAsync(path, 0);
  co_await *operation;
  co_return operation->GetBundle();
}

void Unload(const Task<BundlePtr>& opened, bool destroysAssets) {
  if (opened.IsCompleted()) opened.Result()->Unload(destroysAssets);  // else it closes when nobody holds it any more
}

/// Closes the manifest, whose assets stay, and all other bundles.
void UnloadAll(bool destroysAssets) {
  Bundles& bundles = TheBundles();
  if (const auto manifest = std::exchange(bundles.manifestBundle, nullptr)) manifest->Unload(false);
  bundles.manifest = nullptr;
  // The table is emptied before the bundles close, so that no lookup finds one that is being
  // closed.
  for (const auto& [name, opened] : std::exchange(bundles.open, {})) Unload(opened, destroysAssets);
  bundles.isInitialized = false;
}

}  // namespace

Task<> AssetBundleManager::Init(Text assetBundlePath) {
  UnloadAll(false);  // in another folder the same names stand for other files, and no file can be open twice
  TheBundles().folder = assetBundlePath;
  const BundlePtr bundle = co_await Open(fmt::format("{}/{}", assetBundlePath, kManifestName));
  TheBundles().manifestBundle = bundle;
  if (!bundle) {
    Log::Info("Failed to load AssetBundle!");
    co_return;
  }
  constexpr const char* kAsset = "AssetBundleManifest";
  if (!bundle->Contains(kAsset)) co_return;
  const Value manifest = co_await bundle->LoadAsync(TypeOf<BundleManifest>(), kAsset);
  TheBundles().manifest = manifest.As<std::shared_ptr<BundleManifest>>();
  // Set last, so that asset loads throw until the manifest has been read.
  TheBundles().isInitialized = true;
}

// `groupName` is the bundle file and `bundleName` the asset in it. A call before `Init` throws,
// while empty names, a missing bundle or a missing asset give null.
Task<Value> AssetBundleManager::LoadAssetAsync(const TypeInfo& type, Text bundleName, Text groupName) {
  if (!TheBundles().isInitialized) throw InvalidOperationException("Please Init First!");
  // This copy keeps the manifest alive during the waits below, even if `Init` or `Cleanup` drops
  // it from the record.
  const auto manifest = TheBundles().manifest;
  if (bundleName.IsEmpty() || groupName.IsEmpty() || !manifest) co_return nullptr;
  // Dependencies are opened one after another before the asset is loaded, as its references point
  // into them. One without a file doesn't stop the load.
  for (const Text& needed : manifest->AllDependencies(groupName)) {
    Log::Info("load Dependencies: " + needed);
    co_await LoadAssetBundleAsync(needed);
  }
  const BundlePtr bundle = co_await LoadAssetBundleAsync(groupName);
  if (!bundle || !bundle->Contains(bundleName)) co_return nullptr;
  co_return bundle->Load(type, bundleName);
}

Task<BundlePtr> AssetBundleManager::LoadAssetBundleAsync(Text groupName) {
  const auto known = TheBundles().open.Find(groupName);
  // Waits on a copy of the task, because its entry can leave the table in the meantime.
  if (known) co_return co_await Task<BundlePtr>(*known);
  const Task<BundlePtr> opening = Open(fmt::format("{}/{}", TheBundles().folder, groupName));
  // Stored before the wait, so that a second call joins this opening and doesn't open the file
  // twice.
  TheBundles().open.Set(groupName, opening);
  opening.Then([groupName, opening] {
    const bool isOpen = !opening.Error() && opening.Result();
    // A failed opening is forgotten, so that the next call tries again. The comparison spares a
    // newer task that was stored under the same name after an unload.
    if (!isOpen && TheBundles().open.Get(groupName) == opening) TheBundles().open.Remove(groupName);
  });
  co_return co_await opening;
}

void AssetBundleManager::Unload(const Text& groupName, bool unloadAllLoadedObjects) {
  const Task<BundlePtr> opened = TheBundles().open.Get(groupName);
  if (!opened) return;
  // Taken out first, so that the next load of this name opens the file anew.
  TheBundles().open.Remove(groupName);
  Assets::Unload(opened, unloadAllLoadedObjects);
}

// Destroys the loaded assets too, unlike `Init`, and asset loads throw afterwards until `Init` has
// run again.
void AssetBundleManager::Cleanup() { UnloadAll(true); }

}  // namespace Lumora::Nimbra::Assets
