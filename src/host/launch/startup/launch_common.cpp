#include "host/launch/startup/launch_common.h"

#include "host/hotcode/adaptors/app_main_app_domain_initializer.h"

namespace App::Main {

void LaunchCommon::SetAppDomainInitializer(
    const Brannock::HalvStartup::IOCShellPtr& ioc,
    const Engine::Action<std::shared_ptr<Brannock::IAppDomainInitializer>>& moreAction) {
  const auto initializer = std::make_shared<AppMainAppDomainInitializer>();
  if (moreAction) moreAction(initializer);
  Brannock::HalvStartupConfigureExtensions::SetAppDomainInitializer(ioc, initializer);
}

}  // namespace App::Main
