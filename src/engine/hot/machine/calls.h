#pragma once

#include "engine/hot/machine/cpu.h"

namespace Engine::Hot::Threaded {

/// The instruction at which a call from C++ begins. It enters the method in the word accumulator, whose frame is ready.
Pc Entrance();
/// The instruction to which such a frame returns. The result goes to the start of the frame below.
Pc Exit();

/// Where a call of the method begins now. Later calls can begin there, too, once `method.entry` is set.
Pc EntryOf(Runtime& runtime, Method& method);

/// What a virtual call of `declared` runs on the object. Throws when it has nothing like that.
Method& ImplementationFor(Object& object, Method& declared);
bool TakesOpenBox(const Method& method);
/// Whether a delegate with this `Invoke` leaves out its target when it calls `method`.
bool IgnoresTarget(Method& method, Method& invoke);

}  // namespace Engine::Hot::Threaded
