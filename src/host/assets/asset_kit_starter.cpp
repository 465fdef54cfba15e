/*
 * Starts the content catalogs on the first call and returns at once on later ones.
 */
#include "host/assets/asset_kit_starter.h"

#include "host/assets/catalog_kit.h"
#include "host/services/log/log.h"
#include "host/services/task_util/task_util.h"

namespace Lumora::Nimbra::Assets {

Engine::Task<> AssetKitStarter::ExecuteAsync() {
  static bool initialized = false;
  if (initialized) co_return;
  CatalogKit::StartUp();
  // Set after `StartUp`, so that one that throws can be tried again, but before the wait, so that
  // a call made meanwhile doesn't start them twice.
  initialized = true;
  co_await Pivra::TaskUtil::PostLateUpdate();
  Pivra::Log::Info("The content catalogs are initialised.");
}

}  // namespace Lumora::Nimbra::Assets
