#pragma once

#include "engine/core/reflect.h"

namespace App::Main {

/// The messages on a sub-app's caster, which are sent by these names. The host acts on the first two. The others are
/// sent between parts of hot code.
enum class MessageNames { Back, Quit, PredefinedJump, ModuleFinished };

}  // namespace App::Main
