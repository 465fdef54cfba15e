#pragma once

#include <optional>

#include "engine/hot/translator/routine.h"

namespace Engine::Hot {

/// Translates a method in a fraction of the time that `Translate` takes, to code that is a few times slower. None for a
/// method with a loop, where one call may last. Throws what `Translate` does.
std::optional<Routine> Draft(Runtime& runtime, Method& method);

}  // namespace Engine::Hot
