#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

/// The points of a sub-app's life at which stage handlers run.
enum class SubAppStageValue {
  /// Before the start, while the previous scene is still there. This stage comes only when the start changes the scene,
  /// and the start doesn't wait for its handlers.
  BeforeStart = -1,
  Starting,            ///< The sub-app has become the current one; its resources come next.
  StartDomainLoading,  ///< The resources are ready; the code comes next.
  StartSceneLoading,   ///< The entry scene is loaded; the start of its code comes next. Only for sub-apps with code.
  Started,             ///< The sub-app is running. The start doesn't wait for the handlers of this stage.
  Destroying,          ///< The first step of unloading the sub-app.
  Destroyed,           ///< The last step of unloading the sub-app.
};

}  // namespace App::Main
