#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

enum class SubAppLaunchMode {
  Single,  ///< Starting this sub-app unloads every other one that isn't `Multiple`.
  /// Starting this sub-app unloads no other one, and starting another one doesn't unload this. Meanwhile the others can't
  /// load anything: a game that has started a story has to unload it before it shows its next scene.
  Multiple,
};

}  // namespace App::Main
