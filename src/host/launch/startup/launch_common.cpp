/*
 * Prepares what a starting sub-app needs to find its content. The asset catalog is indexed
 * asynchronously, the indexer goes into the sub-app's own container, and the keyframe animations
 * follow from the same resource folder. Catalog and animations are both filed under the sub-app's
 * id, so a repeated start must first clear what the earlier one left.
 */
#include "host/launch/startup/launch_common.h"

#include "host/animation/keyframes/simple_animation_database.h"
#include "host/assets/catalog_kit.h"
#include "host/base/files/path_util.h"
#include "host/launch/adaptors/app_main_app_domain_initializer.h"
#include "host/services/res/res.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace App::Main {

void LaunchCommon::SetAppDomainInitializer(
    const Brannock::HalvStartup::IOCShellPtr& ioc,
    const Engine::Action<std::shared_ptr<Brannock::IAppDomainInitializer>>& moreAction) {
  const auto initializer = std::make_shared<AppMainAppDomainInitializer>();
  // The additions are made before the shell gets the initializer. The default, an empty action,
  // adds nothing.
  if (moreAction) moreAction(initializer);
  Brannock::HalvStartupConfigureExtensions::SetAppDomainInitializer(ioc, initializer);
}

Engine::Task<> LaunchCommon::LoadContent(SubAppPtr subApp) {
  using namespace Lumora::Nimbra::Assets;
  // A start that was broken off may have left its catalog in the registry, which would refuse this one.
  CatalogKit::RemoveCatalog(subApp->Id());
  const Engine::Text folder = subApp->LaunchArgs()->ResourceRoot;
  const auto info = std::make_shared<CatalogLoaderInfo>();
  info->id = subApp->Id();
  info->catalogPath = Lumora::Corla::PathUtil::Combine(folder, SubAppManageUtil::FILE_NAME_CATALOG);
  info->resPaths = SubAppPlaces::RootsOf(subApp->Id(), folder);
  const auto indexer = co_await Pivra::Res::AddIndexerAsync(info);
  // Declared after the await, so its scope covers the registration and the animations but not the
  // waiting.
  const Engine::HotCode::HostWork work;
  subApp->IOC()->Set<Pivra::Res::IResIndexer>().ToSingleInstance(indexer);
  LoadSimpleAnimationLibrary(subApp->Id(), folder);
}

void LaunchCommon::LoadSimpleAnimationLibrary(const Engine::Text& subAppId, const Engine::Text& resRoot) {
  using Lumora::Nimbra::SimpleAnim::SimpleAnimationDatabase;
  const Engine::Text path = Lumora::Corla::PathUtil::Combine(resRoot, "sa-libs.json");
  // The file is optional: without it, the animation database isn't touched.
  if (!SubAppManageUtil::FileExists(path)) return;
  SimpleAnimationDatabase::Load(
      SubAppManageUtil::ReadAllText(path), subAppId, SimpleAnimationDatabase::LoadStrategy::ClearBeforeLoad);
}

}  // namespace App::Main
