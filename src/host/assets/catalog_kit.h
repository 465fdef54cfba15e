#pragma once

#include "engine/content/content_catalog.h"
#include "engine/core/dictionary.h"
#include "engine/tasks/task.h"
#include "host/assets/catalog_id_transformer.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Assets {

/// What `Res::AddIndexerAsync` takes: a sub-app's main catalog, and the folders that hold its files, the best one first.
struct CatalogLoaderInfo {
  REFLECT()
  Engine::Text id;
  Engine::Text catalogPath;
  Engine::Array<Engine::Text> resPaths;
};

/// What `Res::AddIndexerAsync` gives for it.
class ResourceLocatorWrapper : public Pivra::Res::IResIndexer {
  REFLECT()
 public:
  ResourceLocatorWrapper(Engine::Text id, Engine::ContentLocatorPtr locator)
      : _id(std::move(id)), _locator(std::move(locator)) {}
  PROPERTY const Engine::Text& Id() const { return _id; }
  PROPERTY const Engine::ContentLocatorPtr& Locator() const { return _locator; }  ///< None when it didn't load.

 private:
  Engine::Text _id;
  Engine::ContentLocatorPtr _locator;
};

/// Which catalogs and which folders belong to which sub-app. Each has a main catalog and may have more, which are told
/// apart by the id that stands in their file.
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

  static void StartUp();  ///< Whenever a sub-app starts, after `ContentCatalogs::StartUp`.

  // None, with an error in the log, when a file holds no catalog, or when it is loaded already. Without roots the task
  // fails.
  static Engine::Task<Locator> LoadCatalogAsync(Text catalogPath, Text subAppId, Roots resRoots);
  /// Once the main catalog is there.
  static Engine::Task<Locator> LoadSubCatalogAsync(Text catalogPath, Text subAppId, Text identifier, Roots resRoots);
  /// With or without a main catalog.
  static Engine::Task<Locator> LoadSubCatalogForHouseAsync(Text catalogPath, Text subAppId, Text identifier,
                                                           Roots resRoots);
  static bool RemoveCatalog(const Text& subAppId);  ///< All of them. False when there is none.
  static bool RemoveSubCatalog(const Text& subAppId, const Text& identifier);

  /// The bundles of one catalog, or of all without an identifier, as `Res::IResourceManager` preloads them.
  static std::vector<Engine::ResourceLocationPtr> GetAssetBundleLocations(const Text& subAppId, const Text& identifier);

  PROPERTY static const Engine::Dictionary<Text, std::vector<Locator>>& CatalogDic();
  PROPERTY static const std::shared_ptr<IdTransformer>& DefaultTransformer();

 private:
  HIDDEN static Engine::Task<Locator> DoLoadCatalogAsync(Text catalogPath, Text subAppId, Roots resRoots);
};

/// Puts the folder that has the file in the place of "#id#".
class CatalogKit::IdTransformer : public ICustomIdTransormer {
  REFLECT()
 public:
  static constexpr const char* ID_STR = "#lang_id";
  static constexpr const char* IN_STR = "#lang_in";

  /// None for what is no bundle, or has no such mark. A path that leads out of its folder is refused.
  Text Transform(const Engine::ResourceLocationPtr& location) override;
  Text PostProcessResult(const Engine::ResourceLocationPtr& location, const Text& result);
};

}  // namespace Lumora::Nimbra::Assets
