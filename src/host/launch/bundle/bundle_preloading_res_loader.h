#pragma once

#include "host/lifecycle/sub_app_strategies.h"

namespace App::Main {

/// Makes a sub-app's assets reachable by key: its "catalog.json" becomes a resource indexer, which the sub-app's own
/// container keeps.
class BundlePreloadingResLoader : public ISubAppResPreloader {
  REFLECT()
 public:
  /// Without a catalog the sub-app starts all the same, and finds no assets.
  Engine::Task<> Preload(SubAppPtr subApp) override;
  Engine::Task<> UnloadAll(SubAppPtr subApp) override;
};

}  // namespace App::Main
