#pragma once

#include "engine/content/bundle.h"
#include "engine/content/content_catalog.h"
#include "engine/content/content_operation.h"
#include "engine/core/disposable.h"

namespace Engine {

/// Loads assets and scenes by key from catalogs and bundles. Each sub-app has a system of its own. Disposing a system
/// releases the scenes that it has loaded, and those that it is still loading never show. After that it finds no key any
/// more.
///
///     auto catalog = content->LoadCatalogAsync(folder + "/catalog.json");
///     co_await catalog->WhenDone();
///     auto map = content->LoadAsync("pictures/map.png", TypeOf<Texture>());
class ContentSystem : public IDisposable {
  REFLECT()
 public:
  explicit ContentSystem(Text name);
  ~ContentSystem() override;
  PROPERTY const Text& Name() const { return _name; }
  void Dispose() override;

  /// Loads a catalog. The result is a `ContentLocator`, and from then on its keys can be loaded. The path may lead into
  /// an archive: "jar:file://…!/assets/…".
  ContentOperationPtr LoadCatalogAsync(const Text& path);
  PROPERTY const std::vector<ContentLocatorPtr>& Locators() const { return *_locators; }
  void RemoveLocator(const ContentLocatorPtr& locator);
  void ClearLocators();

  /// All locations of a key: those in the first catalog that can supply the type, or without a type those of all catalogs.
  std::vector<ResourceLocationPtr> Locate(const Value& key, const TypeInfo* type = nullptr) const;
  /// Loads an asset. This and the functions below fail with a `FileNotFoundException` when no catalog has the key.
  ContentOperationPtr LoadAsync(const Value& keyOrLocation, const TypeInfo& type);
  /// Opens a bundle with all others that it needs. The result is the `Bundle`.
  ContentOperationPtr LoadBundlesAsync(const ResourceLocationPtr& location);
  /// Loads a scene; the result is the `Scene`. With `activates` off the operation is done as soon as everything has
  /// been read, and `ActivateAsync` does the rest. `SceneLoading::Priority` counts here, too.
  ContentOperationPtr LoadSceneAsync(const Value& keyOrLocation, LoadSceneMode mode = LoadSceneMode::Single,
                                     bool activates = true);
  ContentOperationPtr UnloadSceneAsync(const ContentOperationPtr& scene, bool releases = true);

  /// Sets a function that is called for every location before it is loaded. Its result replaces the location's internal
  /// id; when it throws, that load fails.
  void SetIdTransform(Delegate<Text(ResourceLocationPtr)> transform) { _transform = std::move(transform); }
  Text IdOf(const ResourceLocationPtr& location) const;  ///< What a location is loaded from, after that.

  /// Opens a bundle file, given its path and checksum, on any thread. All systems use the same opener. None stands for
  /// `Bundle::Open`.
  using Opener = Delegate<std::shared_ptr<Bundle>(Text, uint32_t)>;
  using AsyncOpener = Delegate<std::shared_ptr<BundleOperation>(Text, uint32_t)>;
  HIDDEN static void SetBundleOpeners(Opener opener, AsyncOpener asyncOpener);

 private:
  friend class ContentOperation;
  struct OpenBundle;
  struct OpenBundles;
  ContentOperationPtr Start(std::shared_ptr<ContentOperation::Work> work);
  ContentOperationPtr Fail(const Value& key, const TypeInfo& type) const;
  std::shared_ptr<ContentOperation::Work> WorkOn(const ResourceLocationPtr& location) const;
  ResourceLocationPtr Resolve(const Value& keyOrLocation, const TypeInfo& type) const;

  Text _name;
  std::shared_ptr<std::vector<ContentLocatorPtr>> _locators = std::make_shared<std::vector<ContentLocatorPtr>>();
  std::shared_ptr<OpenBundles> _bundles;
  std::vector<std::weak_ptr<ContentOperation>> _scenes;
  Delegate<Text(ResourceLocationPtr)> _transform;
  bool _isDisposed = false;
};

}  // namespace Engine
