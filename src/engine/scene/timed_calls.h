#pragma once

#include "engine/core/delegate.h"

/// Calls on the game clock. They end with their owner.
namespace Engine::TimedCalls {

void Add(Ref<Object> owner, float delay, Action<> action);
/// At most once a frame; periods that a long frame swallows are dropped.
void AddRepeating(Ref<Object> owner, float delay, float period, Action<> action);
void Cancel(const Object& owner, const Action<>* action);  ///< Null: all of the owner's.
void Run();

}  // namespace Engine::TimedCalls
