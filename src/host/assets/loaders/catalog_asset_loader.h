#pragma once

#include "host/assets/loaders/loader_base.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Loaders {

/// A loader that takes a resource manager.
class ILoaderResManContainer {
  REFLECT()
 public:
  virtual ~ILoaderResManContainer() = default;
  virtual void SetResourceManager(const Pivra::Res::IResourceManagerPtr& resMan) = 0;
};

/// Shows an asset of the running sub-app, in the rectangle of its own object.
///
///     loader->loadType = LoaderUtil::LoadType::Sprite;
///     loader->locationString = "pictures/cat.png";
///     loader->Load();
///
/// The asset comes from the manager that was set or else, unless `useHotfixResManager` is false, from the one that the
/// sub-app's code offers as the static property `Hotfix.AppCore.Res`.
class CatalogAssetLoader : public LoaderBase, public ILoaderResManContainer {
  REFLECT()
 public:
  Engine::Text locationString;  ///< The asset's key.
  bool loadAsBinary = false;    ///< Reads a texture or sprite from a text asset that holds the picture file.
  /// Releases the asset when the loader is reset or destroyed. Otherwise it stays until the scene changes.
  bool disposeAssetOnDestroy = false;
  MARK(Unsaved) Pivra::Res::IResourceManagerPtr resManager;  ///< The manager that was set, or none.
  bool useHotfixResManager = true;

  void SetResourceManager(const Pivra::Res::IResourceManagerPtr& resMan) override { resManager = resMan; }
  void Reset() override;
  Engine::Text ToString() const override;

 protected:
  Engine::Task<Engine::Ref<Engine::SceneObject>> LoadResource(Engine::CancelToken token) override;

 private:
  Pivra::Res::IResPtr _res;
};

/// Finds the resource manager of the running sub-app's code, and remembers it until another one runs.
class ResManagerCache {
  REFLECT()
 public:
  /// The value of the static property `Hotfix.AppCore.Res`. Logs an error and gives none when there is no such manager.
  static Pivra::Res::IResourceManagerPtr GetHotfixResMan();
};

}  // namespace Lumora::Nimbra::Loaders
