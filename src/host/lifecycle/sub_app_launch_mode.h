#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

enum class SubAppLaunchMode {
  Single,    ///< Starting this sub-app unloads every other one that isn't `Multiple`.
  Multiple,  ///< Starting this sub-app unloads no other one, and starting another one doesn't unload this.
};

}  // namespace App::Main
