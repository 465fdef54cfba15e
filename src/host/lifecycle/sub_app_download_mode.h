#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

/// Who wants a sub-app's download: the app by itself, which may be interrupted for others, or the user.
enum class SubAppDownloadMode { Automatic, Manual };

}  // namespace App::Main
