#include "host/launch/startup/launch_common.h"

#include "host/animation/keyframes/simple_animation_database.h"
#include "host/base/files/path_util.h"
#include "host/launch/adaptors/app_main_app_domain_initializer.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

void LaunchCommon::SetAppDomainInitializer(
    const Brannock::HalvStartup::IOCShellPtr& ioc,
    const Engine::Action<std::shared_ptr<Brannock::IAppDomainInitializer>>& moreAction) {
  const auto initializer = std::make_shared<AppMainAppDomainInitializer>();
  if (moreAction) moreAction(initializer);
  Brannock::HalvStartupConfigureExtensions::SetAppDomainInitializer(ioc, initializer);
}

void LaunchCommon::LoadSimpleAnimationLibrary(const Engine::Text& subAppId, const Engine::Text& resRoot) {
  using Lumora::Nimbra::SimpleAnim::SimpleAnimationDatabase;
  const Engine::Text path = Lumora::Corla::PathUtil::Combine(resRoot, "sa-libs.json");
  if (!SubAppManageUtil::FileExists(path)) return;
  SimpleAnimationDatabase::Load(
      SubAppManageUtil::ReadAllText(path), subAppId, SimpleAnimationDatabase::LoadStrategy::ClearBeforeLoad);
}

}  // namespace App::Main
