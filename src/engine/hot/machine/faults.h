#pragma once

#include "engine/hot/machine/cpu.h"

/// How what goes wrong becomes an object of the library's classes. None of this fails for want of memory or stack: the
/// exception is then the one that says so.
namespace Engine::Hot::Threaded {

Object& ExceptionFor(Thread& thread, Stop stop);
/// For the C++ error that is being handled. `Aborted` is thrown on.
Object& ExceptionForCurrentError(Thread& thread);
/// Makes the exception for a full heap while there is room.
void PrepareForFaults(Runtime& runtime);

std::string CastMessage(const Class& actual, const Class& wanted);

/// Notes the thread's stack in the exception; with `keepsOld` only if it has none.
void NoteStack(Thread& thread, Object& exception, bool keepsOld = false);

/// Sets the top of the stack to the end of the frame at `Thread::at`, if that frame belongs to hot code.
void Settle(Thread& thread);

}  // namespace Engine::Hot::Threaded
