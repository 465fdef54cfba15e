#pragma once

#include "engine/hot/machine/cpu.h"

namespace Engine::Hot::Threaded {

/// Where C++ begins: the instruction that enters the method in the word accumulator, whose frame is ready.
Pc Entrance();
/// Where such a frame returns to. The result goes to the start of the frame below.
Pc Exit();

/// What a virtual call of `declared` runs on the object. Throws when it has nothing like that.
Method& ImplementationFor(Object& object, Method& declared);
bool TakesOpenBox(const Method& method);
/// Whether a delegate with this `Invoke` leaves out its target when it calls `method`.
bool IgnoresTarget(Method& method, Method& invoke);

}  // namespace Engine::Hot::Threaded
