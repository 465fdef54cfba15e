#pragma once

#include "engine/scene/component.h"

/// Takes every started routine from wait to wait.
namespace Engine::RoutineRunner {

void Start(Component& owner, RoutinePtr routine);
void Stop(const Component& owner, const IRoutine* routine);  ///< Null: all of the owner's.

void ResumeFrame();       ///< All but those that wait for the end of the frame.
void ResumeEndOfFrame();  ///< In the order in which they began to wait.

}  // namespace Engine::RoutineRunner
