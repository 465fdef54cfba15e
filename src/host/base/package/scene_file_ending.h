#pragma once

#include <string_view>

namespace Lumora::Corla {

/// How the names of scene files end. Keys of scenes have it, too.
inline constexpr std::string_view kSceneFileEnding = ".scene";

}  // namespace Lumora::Corla
