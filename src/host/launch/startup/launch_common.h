#pragma once

#include "host/hotcode/startup/halv_startup.h"
#include "host/lifecycle/sub_app.h"

namespace App::Main {

/// What all launch procedures share.
class LaunchCommon {
 public:
  /// Lets every domain of hot code know what the host offers.
  static void SetAppDomainInitializer(
      const Brannock::HalvStartup::IOCShellPtr& ioc,
      const Engine::Action<std::shared_ptr<Brannock::IAppDomainInitializer>>& moreAction = {});
  /// Gives the sub-app unchanged.
  static const SubAppPtr& PreProcessSubApp(const SubAppPtr& subApp) { return subApp; }
  /// Has a starting sub-app find its assets by the keys of its catalog, and its keyframe animations by name.
  static Engine::Task<> LoadContent(SubAppPtr subApp);
  /// Loads the keyframe animations that a sub-app has in "sa-libs.json", if there is such a file.
  static void LoadSimpleAnimationLibrary(const Engine::Text& subAppId, const Engine::Text& resRoot);
};

}  // namespace App::Main
