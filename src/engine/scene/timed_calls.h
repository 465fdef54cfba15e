#pragma once

#include "engine/core/delegate.h"
#include "engine/scene/component.h"

/// Calls that components asked for, on the game clock.
namespace Engine::TimedCalls {

/// With a period of zero or more it repeats, at most once a frame.
void Add(Component& owner, float delay, float period, Action<> action);
void Cancel(const Component& owner, const Action<>* action);  ///< Null: all of the owner's.
void Run();

}  // namespace Engine::TimedCalls
