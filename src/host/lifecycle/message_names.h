#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

/// Messages on a sub-app's caster, sent by their names. The host acts on the first two; the others are between parts of
/// hot code.
enum class MessageNames { Back, Quit, PredefinedJump, ModuleFinished };

}  // namespace App::Main
