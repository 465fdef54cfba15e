#pragma once

#include "engine/core/reflect.h"

namespace Lumora::GamePlay {

/// When a component does its work: every frame, before every step of the physics, or every frame after all `OnUpdate`.
enum class UpdateMode { PerFrame, Fixed, Late };

/// Where a component calculates: inside its callback, or, with `ASync`, on other threads while the frame goes on. `Sync` is
/// another name for the first.
enum class RunMode { MainThread, ASync, Sync };

}  // namespace Lumora::GamePlay
