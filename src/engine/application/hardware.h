#pragma once

#include "engine/core/text.h"

/// The machine that the app runs on.
namespace Engine::Hardware {

/// What its maker calls it, with any characters; where the firmware doesn't say, the system's kind: "Linux x86_64".
Text Model();

}  // namespace Engine::Hardware
