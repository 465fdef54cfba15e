#pragma once

#include "engine/scene/component.h"

/// Runs the routines that were started, each from one wait to the next.
namespace Engine::RoutineRunner {

void Start(Component& owner, RoutinePtr routine);
void Stop(const Component& owner, const IRoutine* routine);  ///< Null stops all routines of the owner.

/// The points of a frame for which routines wait.
enum Stage { FixedStep, NextFrame, EndOfFrame };
void Resume(Stage stage);  ///< In the order in which they began to wait.

}  // namespace Engine::RoutineRunner
