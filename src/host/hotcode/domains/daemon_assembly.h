#pragma once

#include "host/hotcode/domains/strategies.h"
#include "host/services/scene/scene.h"

namespace Brannock {

/// The assembly of the main sub-app that stays for as long as the app runs. It brings the animation that is seen between
/// sub-apps.
class DaemonAssembly {
 public:
  /// Once, during start-up. Without a loader or an assembly there is nothing to do. Failures of loading are logged; what
  /// `DaemonStartup.Run()` throws comes through.
  static Engine::Task<> TryLoadAssembly();
  static IDomainShellPtr Current();  ///< None until then.
};

/// The animation that is seen between sub-apps: the daemon assembly's `CrossLoading.LoadingAnimation`, or another one.
class CrossLoading {
 public:
  /// Makes that class's object the default of all scene switches. Without one, `defaultAnim` or what was the default
  /// before counts here, and nothing changes there.
  static void Initialize(const Pivra::Scene::ISwitchSceneAnimationPtr& defaultAnim);
  static Pivra::Scene::ISwitchSceneAnimationPtr CurrentSwitchAnimation();
};

}  // namespace Brannock
