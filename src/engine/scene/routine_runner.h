#pragma once

#include "engine/scene/component.h"

/// Takes every started routine from wait to wait.
namespace Engine::RoutineRunner {

void Start(Component& owner, RoutinePtr routine);
void Stop(const Component& owner, const IRoutine* routine);  ///< Null: all of the owner's.

/// The points of a frame for which routines wait.
enum Stage { FixedStep, NextFrame, EndOfFrame };
void Resume(Stage stage);  ///< In the order in which they began to wait.

}  // namespace Engine::RoutineRunner
