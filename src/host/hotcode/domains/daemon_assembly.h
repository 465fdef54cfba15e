#pragma once

#include "host/hotcode/domains/strategies.h"
#include "host/services/scene/scene.h"

namespace Brannock {

/// The main sub-app's second assembly. It stays in memory while the app runs, and has the animation that is shown between
/// sub-apps.
class DaemonAssembly {
 public:
  /// Loads the assembly and calls `DaemonStartup.Run()`. Does nothing when there is no loader or no assembly. An error of
  /// the loader is logged, and an error of `Run` fails the task. Call it once, during start-up.
  static Engine::Task<> TryLoadAssembly();
  static IDomainShellPtr Current();  ///< None until the assembly has been loaded.
};

/// Chooses the animation that is shown between sub-apps.
class CrossLoading {
 public:
  /// Makes an object of the daemon assembly's class `CrossLoading.LoadingAnimation` the default animation of all scene
  /// switches. When there is no such class, the default stays as it is, and `CurrentSwitchAnimation` is `defaultAnim` or
  /// else that default.
  static void Initialize(const Pivra::Scene::ISwitchSceneAnimationPtr& defaultAnim);
  static Pivra::Scene::ISwitchSceneAnimationPtr CurrentSwitchAnimation();
};

}  // namespace Brannock
