#pragma once

#include "engine/content/bundle.h"
#include "engine/content/content_catalog.h"
#include "engine/content/content_operation.h"
#include "engine/core/disposable.h"

namespace Engine {

/// Loads assets and scenes by key from catalogs and bundles. Each sub-app has one of its own; disposing it releases the
/// scenes that it loaded, and it finds nothing any more.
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

  /// Gives a `ContentLocator`, which counts from then on. The path may lead into an archive: "jar:file://…!/assets/…".
  ContentOperationPtr LoadCatalogAsync(const Text& path);
  PROPERTY const std::vector<ContentLocatorPtr>& Locators() const { return *_locators; }
  void RemoveLocator(const ContentLocatorPtr& locator);
  void ClearLocators();

  /// All locations of a key, from the first locator that has one for the type.
  std::vector<ResourceLocationPtr> Locate(const Value& key, const TypeInfo* type = nullptr) const;
  /// A key that leads nowhere fails with a `FileNotFoundException`; so below.
  ContentOperationPtr LoadAsync(const Value& keyOrLocation, const TypeInfo& type);
  ContentOperationPtr LoadBundlesAsync(
      const ResourceLocationPtr& location);  ///< With all that it needs; gives the `Bundle`.
  /// Gives the `Scene`. With `activates` off it is done as soon as everything is read.
  ContentOperationPtr LoadSceneAsync(const Value& keyOrLocation, LoadSceneMode mode = LoadSceneMode::Single,
                                     bool activates = true, LoadingPriority priority = LoadingPriority::Normal);
  ContentOperationPtr UnloadSceneAsync(const ContentOperationPtr& scene, bool releases = true);

  /// Called for every location before it is loaded; the result takes the place of its internal id, and an error fails the
  /// load.
  void SetIdTransform(Delegate<Text(ResourceLocationPtr)> transform) { _transform = std::move(transform); }
  Text IdOf(const ResourceLocationPtr& location) const;  ///< What a location is loaded from, after that.

  /// Every bundle file that any system opens passes one of these, on whichever thread opens it. None is `Bundle::Open`.
  using Opener = Delegate<std::shared_ptr<Bundle>(Text, uint32_t)>;
  using AsyncOpener = Delegate<std::shared_ptr<BundleOperation>(Text, uint32_t)>;
  HIDDEN static void SetBundleOpeners(Opener opener, AsyncOpener asyncOpener);

 private:
  friend class ContentOperation;
  struct OpenBundle;
  ContentOperationPtr Start(std::shared_ptr<ContentOperation::Work> work);
  ContentOperationPtr Fail(const Value& key, const TypeInfo& type) const;
  std::shared_ptr<ContentOperation::Work> WorkOn(const ResourceLocationPtr& location) const;
  ResourceLocationPtr Resolve(const Value& keyOrLocation, const TypeInfo& type) const;

  Text _name;
  std::shared_ptr<std::vector<ContentLocatorPtr>> _locators = std::make_shared<std::vector<ContentLocatorPtr>>();
  std::vector<std::weak_ptr<ContentOperation>> _scenes;
  Delegate<Text(ResourceLocationPtr)> _transform;
  bool _isDisposed = false;
};

}  // namespace Engine
