/*
 * Registers the kit's factory and indexer manager with `Res`. A `CatalogLoaderInfo` then becomes a
 * loaded catalog, wrapped together with its id, and that id is what later removes it.
 */
#include "host/assets/asset_kit_bootstrapper.h"

#include "host/assets/asset_kit_res_manager.h"
#include "host/assets/catalog_kit.h"
#include "host/services/task_util/task_util.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;
using Pivra::Res;

void AssetKitBootstrapper::Execute() {
  Res::SetInstance(std::make_shared<AssetKitResManagerFactory>());
  Res::SetInstance(std::make_shared<AssetKitIndexerManager>());
}

Res::IResourceManagerPtr AssetKitResManagerFactory::Create(const Text& name) {
  return std::make_shared<AssetKitResManager>(name);
}

Res::IResIndexerPtr AssetKitIndexerManager::AddIndexer(const Value&) {
  throw NotSupportedException("请使用AddIndexerAsync方法！");
}

Task<Res::IResIndexerPtr> AssetKitIndexerManager::AddIndexerAsync(Value input) {
  using InfoPtr = std::shared_ptr<CatalogLoaderInfo>;
  // Tested before `As`, so that a missing or wrong input gives an error that names the expected
  // class.
  if (input.IsNone() || !input.Is<InfoPtr>()) throw ArgumentException("参数input必须是是CatalogLoaderInfo类");
  const InfoPtr info = input.As<InfoPtr>();
  const Text id = info->id;
  const ContentLocatorPtr locator = co_await CatalogKit::LoadCatalogAsync(info->catalogPath, id, info->resPaths);
  co_await Pivra::TaskUtil::PostLateUpdate();
  co_return std::make_shared<ResourceLocatorWrapper>(id, locator);
}

void AssetKitIndexerManager::RemoveIndexer(const Res::IResIndexerPtr& indexer) {
  // The cast gives null for a null indexer and for one of another class, and both are ignored.
  if (const auto* wrapper = dynamic_cast<ResourceLocatorWrapper*>(indexer.get()))
    CatalogKit::RemoveCatalog(wrapper->Id());
}

}  // namespace Lumora::Nimbra::Assets
