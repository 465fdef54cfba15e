#pragma once

#include "host/services/bootstrapper.h"
#include "host/services/res/res.h"

namespace Lumora::Nimbra::Assets {

/// Puts asset kits and content catalogs behind `Res`.
class AssetKitBootstrapper : public Pivra::IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

class AssetKitResManagerFactory : public Pivra::Res::IResourceManagerFactory {
  REFLECT()
 public:
  Pivra::Res::IResourceManagerPtr Create(const Engine::Text& name) override;
};

/// Makes indexers of `CatalogLoaderInfo`, by `AddIndexerAsync` only.
class AssetKitIndexerManager : public Pivra::Res::IIndexerManager {
  REFLECT()
 public:
  Pivra::Res::IResIndexerPtr AddIndexer(const Engine::Value& input) override;
  /// Loads the catalog. When it can't be loaded or is loaded already, the indexer has no locator.
  Engine::Task<Pivra::Res::IResIndexerPtr> AddIndexerAsync(Engine::Value input) override;
  /// Removes all catalogs of the indexer's sub-app.
  void RemoveIndexer(const Pivra::Res::IResIndexerPtr& indexer) override;
};

}  // namespace Lumora::Nimbra::Assets
