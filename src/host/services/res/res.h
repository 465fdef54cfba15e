#pragma once

#include "engine/content/resource_location.h"
#include "engine/core/disposable.h"
#include "engine/scene/scene.h"
#include "engine/tasks/task.h"

namespace Pivra {

/// Assets and scenes, loaded by key through named managers.
///
///     auto manager = Res::GetManager("App");               // none while the module is missing
///     auto map = manager->Load<Texture>("maps/island");
///     if (map->IsLoaded()) Show(map->Result().As<Ref<Texture>>());
///
/// An *indexer* says which asset a key stands for. Each sub-app has one: it is added when the sub-app starts, and
/// removed when it ends. Use all of this on the main thread only.
class Res {
  REFLECT(MainThread)
 public:
  /// When assets are released: `OnSceneChange` ones when the active scene changes, `Manual` ones only by a call.
  enum class ReleasePolicy { OnSceneChange, Manual };

  class IRes;
  using IResPtr = std::shared_ptr<IRes>;
  class ISceneRes;
  using ISceneResPtr = std::shared_ptr<ISceneRes>;
  class IResIndexer;
  using IResIndexerPtr = std::shared_ptr<IResIndexer>;
  class IResourceManager;
  using IResourceManagerPtr = std::shared_ptr<IResourceManager>;
  class IResourceManagerFactory;
  class IIndexerManager;

  static void SetInstance(std::shared_ptr<IResourceManagerFactory> managerFactory);
  static void SetInstance(std::shared_ptr<IIndexerManager> indexerManger);

  static IResourceManagerPtr GetManager(const Engine::Text& name, bool createIfNull = true);
  /// Disposes a manager. Don't call its own `Dispose`: `GetManager` would still return it afterwards.
  static void DisposeManager(const Engine::Text& name);
  static void DisposeManager(const IResourceManagerPtr& manager);

  static IResIndexerPtr AddIndexer(const Engine::Value& data);
  static Engine::Task<IResIndexerPtr> AddIndexerAsync(Engine::Value data);
  static void RemoveIndexer(const IResIndexerPtr& indexer);
};

/// A handle for an asset that was asked for, whether it could be loaded or not. Disposing the handle releases the
/// asset.
class Res::IRes : public Engine::IDisposable {
  REFLECT()
 public:
  PROPERTY virtual void AddOnLoadComplete(Engine::Action<> callback) = 0;
  PROPERTY virtual void RemoveOnLoadComplete(const Engine::Action<>& callback) = 0;
  PROPERTY virtual Engine::Text AssetName() const = 0;
  PROPERTY virtual bool IsLoaded() const = 0;
  /// The asset, or none when it isn't loaded. An engine object is held as a `Ref`.
  PROPERTY virtual Engine::Value Result() const = 0;
  PROPERTY virtual Engine::ErrorPtr Exception() const = 0;
};

/// A handle for a scene. Its result is a `Ref<Engine::Scene>`.
class Res::ISceneRes : public IRes {
  REFLECT()
 public:
  // For scenes that were loaded without being activated.
  virtual void Activate() = 0;
  virtual Engine::Task<> ActivateAsync() = 0;
};

/// A handle for an index of keys that was added to a manager.
class Res::IResIndexer {
  REFLECT(interface)
 public:
  virtual ~IResIndexer() = default;
};

/// Loads assets and keeps them. Loading never throws: the handle has the error.
class Res::IResourceManager : public Engine::IDisposable {
  REFLECT(MainThread)
 public:
  PROPERTY virtual Engine::Text Name() const = 0;
  PROPERTY virtual bool Disposed() const = 0;

  virtual bool HasAsset(const Engine::TypeInfo& type, const Engine::Text& assetUrl) = 0;
  virtual Engine::Task<bool> HasAssetAsync(const Engine::TypeInfo& type, Engine::Text assetUrl) = 0;
  virtual IResPtr Load(const Engine::TypeInfo& type, const Engine::Text& assetUrl,
                       ReleasePolicy releasePolicy = ReleasePolicy::OnSceneChange) = 0;
  virtual Engine::Task<IResPtr> LoadAsync(const Engine::TypeInfo& type, Engine::Text assetUrl,
                                          ReleasePolicy releasePolicy = ReleasePolicy::OnSceneChange) = 0;

  virtual ISceneResPtr LoadScene(const Engine::Text& assetUrl, bool activateOnLoad = true, bool additive = false) = 0;
  virtual Engine::Task<ISceneResPtr> LoadSceneAsync(Engine::Text assetUrl, bool activateOnLoad = true,
                                                    bool additive = false) = 0;

  virtual void Unload(const IResPtr& res) = 0;
  virtual void Unload(const Engine::Text& assetUrl) = 0;
  virtual void UnloadAll(ReleasePolicy mode) = 0;

  /// Loads one bundle ahead of its use. `locations` holds its own location, then those of the bundles that it depends
  /// on.
  virtual bool PreloadBundles(const std::vector<Engine::ResourceLocationPtr>& locations) = 0;
  virtual Engine::Task<bool> PreloadBundlesAsync(std::vector<Engine::ResourceLocationPtr> locations) = 0;
  virtual Engine::Task<> CopyBundlesToCachingAsync(std::vector<Engine::ResourceLocationPtr> locations) = 0;

  // `res.cs` has these for C#, where the result of a load is a `T`. Without a type, any asset will do.
  HIDDEN bool HasAsset(const Engine::Text& assetUrl) { return HasAsset<Engine::Value>(assetUrl); }
  HIDDEN Engine::Task<bool> HasAssetAsync(Engine::Text assetUrl) {
    return HasAssetAsync<Engine::Value>(std::move(assetUrl));
  }
  template <class T>
  HIDDEN bool HasAsset(const Engine::Text& assetUrl) {
    return HasAsset(Engine::TypeOf<T>(), assetUrl);
  }
  template <class T>
  HIDDEN Engine::Task<bool> HasAssetAsync(Engine::Text assetUrl) {
    return HasAssetAsync(Engine::TypeOf<T>(), std::move(assetUrl));
  }
  template <class T>
  HIDDEN IResPtr Load(const Engine::Text& assetUrl, ReleasePolicy releasePolicy = ReleasePolicy::OnSceneChange) {
    return Load(Engine::TypeOf<T>(), assetUrl, releasePolicy);
  }
  template <class T>
  HIDDEN Engine::Task<IResPtr> LoadAsync(Engine::Text assetUrl,
                                         ReleasePolicy releasePolicy = ReleasePolicy::OnSceneChange) {
    return LoadAsync(Engine::TypeOf<T>(), std::move(assetUrl), releasePolicy);
  }
};

class Res::IResourceManagerFactory {
  REFLECT()
 public:
  virtual ~IResourceManagerFactory() = default;
  virtual IResourceManagerPtr Create(const Engine::Text& name) = 0;
};

/// Makes indexes of keys. The implementation decides what an index is made from.
class Res::IIndexerManager {
  REFLECT()
 public:
  virtual ~IIndexerManager() = default;
  virtual IResIndexerPtr AddIndexer(const Engine::Value& input) = 0;
  virtual Engine::Task<IResIndexerPtr> AddIndexerAsync(Engine::Value input) = 0;
  virtual void RemoveIndexer(const IResIndexerPtr& indexer) = 0;
};

}  // namespace Pivra
