#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

/// The points of a sub-app's life at which stage handlers run.
enum class SubAppStageValue {
  BeforeStart = -1,    ///< The previous scene is still there. Only when the start switches scenes; nobody waits.
  Starting,            ///< The sub-app has become the current one; its resources come next.
  StartDomainLoading,  ///< The resources are ready; the code comes next.
  StartSceneLoading,   ///< The entry scene is loaded; the start of its code comes next. Only for sub-apps with code.
  Started,             ///< It runs. Nobody waits.
  Destroying,          ///< First step of the unloading.
  Destroyed,           ///< Last step of the unloading.
};

}  // namespace App::Main
