#pragma once

#include "engine/scene/component.h"

/// Runs the routines that were started, each from one wait to the next.
namespace Engine::RoutineRunner {

/// Lets routines yield values of further types: `translate` gives the engine's wait for one that it knows, or none.
void AddWaits(Value (*translate)(const Value& yielded));

void Start(Component& owner, RoutinePtr routine);
void Stop(const Component& owner, const IRoutine* routine);  ///< Null stops all routines of the owner.

/// The points of a frame for which routines wait.
enum Stage { FixedStep, NextFrame, EndOfFrame };
void Resume(Stage stage);  ///< In the order in which they began to wait.

}  // namespace Engine::RoutineRunner
