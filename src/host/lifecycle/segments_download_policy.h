#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

/// Which of a sub-app's optional segments are installed together with it. `Minimal` and `Optional` can be combined.
enum class MARK(Flags) SegmentsDownloadPolicy { None = 0, Minimal = 1, Optional = 2, All = 0xFFFF };

}  // namespace App::Main
