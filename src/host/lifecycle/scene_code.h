#pragma once

#include <optional>

#include "host/hotcode/domains/shells.h"

namespace App::Main {

/// What a scene's own code says about `IsReady`. None when its class has no such property.
std::optional<bool> IsSceneReady(const Brannock::IObjectShellPtr& scene);

}  // namespace App::Main
