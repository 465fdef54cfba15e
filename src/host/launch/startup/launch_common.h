#pragma once

#include "host/hotcode/startup/halv_startup.h"

namespace App::Main {

/// What all launch procedures share.
class LaunchCommon {
 public:
  /// Lets every domain of hot code know what the host offers.
  static void SetAppDomainInitializer(
      const Brannock::HalvStartup::IOCShellPtr& ioc,
      const Engine::Action<std::shared_ptr<Brannock::IAppDomainInitializer>>& moreAction = {});
};

}  // namespace App::Main
