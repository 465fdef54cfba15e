#pragma once

#include "engine/content/content_catalog.h"
#include "engine/core/dictionary.h"
#include "engine/tasks/task.h"
#include "host/assets/catalog_id_transformer.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Assets {

/// What `Res::AddIndexerAsync` takes: a sub-app's main catalog, and the folders that hold its files. Of two folders with
/// the same file, the first one counts.
struct CatalogLoaderInfo {
  REFLECT()
  Engine::Text id;
  Engine::Text catalogPath;
  Engine::Array<Engine::Text> resPaths;
};

/// What `Res::AddIndexerAsync` gives for a `CatalogLoaderInfo`.
class ResourceLocatorWrapper : public Pivra::Res::IResIndexer {
  REFLECT()
 public:
  ResourceLocatorWrapper(Engine::Text id, Engine::ContentLocatorPtr locator)
      : _id(std::move(id)), _locator(std::move(locator)) {}
  PROPERTY const Engine::Text& Id() const { return _id; }
  PROPERTY const Engine::ContentLocatorPtr& Locator() const { return _locator; }  ///< None when it couldn't be loaded.

 private:
  Engine::Text _id;
  Engine::ContentLocatorPtr _locator;
};

/// Knows which catalogs and which folders belong to which sub-app. Each sub-app has a main catalog and may have others,
/// which are known by the ids in their files.
///
///     auto keys = co_await CatalogKit::LoadCatalogAsync(folder + "/catalog.json", "island", {folder});
///
/// Catalogs name files as "#island#/pictures.bundle"; the folders take the place of the mark. For the main thread.
class CatalogKit {
  REFLECT()
 public:
  using Text = Engine::Text;
  using Roots = Engine::Array<Text>;
  using Locator = Engine::ContentLocatorPtr;
  class IdTransformer;

  /// Has the sub-app that starts use this registry. `ContentCatalogs::StartUp` comes first.
  static void StartUp();

  // These load a catalog. When the file holds none, or the catalog is loaded already, they log an error and give none.
  // Without roots the task fails.
  static Engine::Task<Locator> LoadCatalogAsync(Text catalogPath, Text subAppId, Roots resRoots);
  /// Loads a further catalog of a sub-app whose main catalog is loaded.
  static Engine::Task<Locator> LoadSubCatalogAsync(Text catalogPath, Text subAppId, Text identifier, Roots resRoots);
  /// The same, but the sub-app needs no main catalog.
  static Engine::Task<Locator> LoadSubCatalogForHouseAsync(Text catalogPath, Text subAppId, Text identifier,
                                                           Roots resRoots);
  static bool RemoveCatalog(const Text& subAppId);  ///< Removes all catalogs of a sub-app. False when it has none.
  static bool RemoveSubCatalog(const Text& subAppId, const Text& identifier);

  /// The bundles of one catalog, or of all catalogs when there is no identifier. `Res::IResourceManager` can preload
  /// them.
  static std::vector<Engine::ResourceLocationPtr> GetAssetBundleLocations(const Text& subAppId, const Text& identifier);

  PROPERTY static const Engine::Dictionary<Text, std::vector<Locator>>& CatalogDic();
  PROPERTY static const std::shared_ptr<IdTransformer>& DefaultTransformer();

 private:
  HIDDEN static Engine::Task<Locator> DoLoadCatalogAsync(Text catalogPath, Text subAppId, Roots resRoots);
};

/// Replaces "#id#" in the path of a bundle by the first of the sub-app's folders that has the file. A folder that has the
/// bundle's segment as a whole download comes before the others.
class CatalogKit::IdTransformer : public ICustomIdTransormer {
  REFLECT()
 public:
  static constexpr const char* ID_STR = "#lang_id";
  static constexpr const char* IN_STR = "#lang_in";

  /// Gives none for assets, and for bundles without such a mark. A path that leads out of its folder is refused.
  Text Transform(const Engine::ResourceLocationPtr& location) override;
  Text PostProcessResult(const Engine::ResourceLocationPtr& location, const Text& result);
};

}  // namespace Lumora::Nimbra::Assets
