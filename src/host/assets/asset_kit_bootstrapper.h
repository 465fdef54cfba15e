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
  /// One without a locator when the catalog can't be loaded or is there already.
  Engine::Task<Pivra::Res::IResIndexerPtr> AddIndexerAsync(Engine::Value input) override;
  void RemoveIndexer(const Pivra::Res::IResIndexerPtr& indexer) override;  ///< And all catalogs of its sub-app.
};

}  // namespace Lumora::Nimbra::Assets
