#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

enum class SubAppLaunchMode {
  Single,    ///< Its start unloads every other sub-app that isn't `Multiple`.
  Multiple,  ///< Its start unloads nothing, and no other one's start unloads it.
};

}  // namespace App::Main
