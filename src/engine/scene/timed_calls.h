#pragma once

#include "engine/core/delegate.h"

/// Calls on the game clock. They end with their owner.
namespace Engine::TimedCalls {

void Add(Ref<Object> owner, float delay, Action<> action);
/// Calls `action` at most once in each frame: of the periods that end within one frame only one counts.
void AddRepeating(Ref<Object> owner, float delay, float period, Action<> action);
void Cancel(const Object& owner, const Action<>* action);  ///< Null cancels all calls of the owner.
void Run();

}  // namespace Engine::TimedCalls
