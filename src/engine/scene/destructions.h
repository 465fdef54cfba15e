#pragma once

#include "engine/core/delegate.h"

/// What remains to be done for objects that were destroyed during a frame. It waits for the frame's end.
namespace Engine::Destructions {

void Add(Action<> finish);  ///< Calls `finish` later. Whatever that holds stays in memory until then.
void Run();                 ///< Calls what was added, and also what is added meanwhile.

}  // namespace Engine::Destructions
