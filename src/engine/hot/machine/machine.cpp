/*
 * Enters hot code from C++ and keeps it going across exceptions. A `Call` claims room at the
 * thread's top, its user fills in the arguments, and both ways to run it end in `Execute`, which
 * starts a handler and, after a throw or a fault, goes on where `Dispatch` says. Calls share
 * `thread.at`, `thread.top` and `thread.ceiling` and put the first two back, so nested calls must
 * end in reverse order.
 */
#include "engine/hot/machine/machine.h"

#include <pthread.h>

#include "engine/hot/machine/calls.h"
#include "engine/hot/machine/code.h"
#include "engine/hot/machine/faults.h"
#include "engine/hot/machine/unwinding.h"
#include "engine/hot/types/attributes.h"

namespace Engine::Hot {
namespace Threaded {
namespace {

/// The lowest address of the C++ stack from which hot code may still be called. What lies below is for natives, the
/// translator and the host.
uintptr_t NativeFloor() {
  constexpr size_t kMostUsed = 4 << 20, kLeft = 1 << 20;
  pthread_attr_t attributes;
  void* lowest = nullptr;
  size_t size = 0;
  if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
    pthread_attr_getstack(&attributes, &lowest, &size);
    pthread_attr_destroy(&attributes);
  }
  const auto here = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
  // Keeps 1 MB at the low end, or half of a stack under 2 MB, and allows at most 4 MB below this
  // point. When the attributes can't be had, both numbers stay 0 and only the 4 MB count.
  return std::max(reinterpret_cast<uintptr_t>(lowest) + std::min(size / 2, kLeft), here - kMostUsed);
}

/// Handlers keep no register for their caller, so C++ exceptions find them again in this frame.
[[gnu::noinline, clang::disable_tail_calls, clang::no_sanitize("function")]] Stop Start(Thread& thread, Entry handler,
                                                                                        Position from, Word word) {
  return handler(from.pc, from.frame, &thread, &thread.runtime, word, 0, 0);
}

[[noreturn]] void Overflow(Thread& thread) {
  throw Thrown{thread.exception = &ExceptionFor(thread, Stop::StackOverflow)};
}

}  // namespace

bool IsNativeStackFull() {
  // Zero means not yet measured. The 4 MB count from the depth of the thread's first call.
  thread_local uintptr_t floor = 0;
  if (!floor) floor = NativeFloor();
  return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)) < floor;
}

void Settle(Thread& thread) {
  if (const Code* code = thread.runtime.Part<Codes>().At(thread.at.pc)) thread.top = thread.at.frame + code->frameSize;
}

// Stands in for the handler at `pc`, then runs that one as a tail call with zeros, so it fits only
// where the handler expects nothing in the last three parameters.
HOT_CONVENTION Stop Attend(Pc pc, std::byte* frame, Thread* thread, Runtime* runtime, Word, float, double) {
  thread->at = {pc + 1, frame};
  Settle(*thread);
  const Code* code = runtime->Part<Codes>().At(thread->at.pc);
  if (!code || !IsAtomic(*code->method)) thread->Attend();
  [[clang::musttail]] return Read<Entry>(pc)(pc, frame, thread, runtime, 0, 0, 0);
}

Stop Execute(Thread& thread, Position from, Word word, std::byte* boundary) {
  for (Entry handler = Read<Entry>(from.pc);;) {
    Stop stop = Stop::Thrown;
    try {
      stop = Start(thread, handler, from, word);
    } catch (...) {
      Settle(thread);
      thread.exception = &ExceptionForCurrentError(thread);
    }
    if (stop < Stop::Thrown) return stop;
    Settle(thread);
    // What runs after an overflow needs room above the usual ceiling. The next outermost call
    // lowers it again.
    if (stop == Stop::StackOverflow) thread.ceiling = UsualCeiling(thread) + kOverflowReserve;
    from = Dispatch(thread, stop == Stop::Thrown ? *thread.exception : ExceptionFor(thread, stop), boundary);
    if (!from.pc) return Stop::Unhandled;
    // Throwing and catching may be all that an endless loop does.
    handler = thread.runtime.attention ? &Attend : Read<Entry>(from.pc);
  }
}

}  // namespace Threaded

using namespace Threaded;

/// On the stack a call is a frame of its own that holds the result, and the method's frame above that.
Call::Call(Thread& thread, Method& method) : _thread(thread), _method(method), _below(thread.top) {
  if (!thread.ceiling) PrepareForFaults(thread.runtime);
  if (!thread.at.pc) thread.ceiling = UsualCeiling(thread);
  const Signature& signature = method.GetSignature();
  const size_t result = signature.result->kind == Kind::Struct ? InSlots(signature.result->GetLayout().size) : kSlot;
  // From `_below` up lie a `Position`, the result, another `Position` and the arguments. With
  // positions of 16 bytes, a result of 8 and arguments of 24 that makes 64 bytes, and the
  // arguments begin at 40.
  const size_t size = 2 * sizeof(Position) + result + signature.size;
  if (size > static_cast<size_t>(thread.limit - _below)) Overflow(thread);
  // Cleared before `top` covers it, so the heap finds no stale references here.
  std::memset(_below, 0, size);
  _arguments = _below + size - signature.size;
  thread.top = _below + size;
}

Call::~Call() { _thread.top = _below; }

void* Call::Argument(size_t index) const { return _arguments + _method.GetSignature().parameters[index].offset; }

void* Call::Run() { return Enter(_method); }

void* Call::RunVirtual() {
  Object* self = Read<Object*>(_arguments);
  if (!self) throw Thrown{_thread.exception = &ExceptionFor(_thread, Stop::NullReference)};
  Method* method = self->type->Implementation(_method);
  if (!method)
    Throw(_thread, *NewException(_thread, "System.InvalidCastException", CastMessage(*self->type, *_method.owner)));
  // Such a method wants the address of the value inside the box, not the object.
  if (TakesOpenBox(*method)) Write(_arguments, self->Boxed());
  return Enter(*method);
}

void* Call::Enter(Method& method) {
  if (IsNativeStackFull()) Overflow(_thread);
  struct Restorer {
    ~Restorer() {
      thread.at = at;
      thread.top = top;
    }
    Thread& thread;
    Position at;
    std::byte* top;
  } restorer{_thread, _thread.at, _thread.top};

  std::byte* result = _below + sizeof(Position);
  // The method returns to `Exit()` in the frame of the result, and that frame links to where the
  // thread was before.
  CallerOf(result) = _thread.at;
  CallerOf(_arguments) = _thread.at = {Exit(), result};
  // Without compiled code, above the ceiling or when attention is wanted, the call begins at
  // `Entrance()`, which gets the method as its word.
  const bool isReady = method.entry && _arguments <= _thread.ceiling && !_thread.runtime.attention;
  if (Execute(_thread, {isReady ? method.entry : Entrance(), _arguments}, WordOf(&method), result) != Stop::Finished)
    throw Thrown{_thread.exception};
  return result;
}

}  // namespace Engine::Hot
