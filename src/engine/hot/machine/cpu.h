#pragma once

#include <bit>
#include <cstring>

#include "engine/hot/runtime.h"

/// The interpreter's loop, which is no loop: an instruction is the address of its handler followed by its operands,
/// packed, and each handler ends by jumping to the next one's. Its rules:
///
/// - The machine's state travels in the handlers' parameters, so in the processor's registers.
/// - A result goes to its register in the frame, and to the accumulator of its type. An accumulator is only ever a copy
///   that saves a load: the assembler knows of what, and forgets it at labels and calls.
/// - Hot calls don't recurse in C++. A frame lies above its caller's, behind the `Position` to return to; the two bytes
///   before that position's instruction name the register for the result.
/// - Before C++ that may throw, an instruction notes where it is (`Note`). Before C++ that may run hot code or the
///   heap's steps it also says where the stack ends (`Expose`).
/// - Every jump that is taken and every call looks at the runtime's attention.
/// - What is rare is a detour to another handler. An exception ends the chain of handlers with a `Stop`; `Execute` finds
///   out where to go on.
namespace Engine::Hot::Threaded {

// Handlers save no registers for their callers. The address sanitizer can't build its frames that way.
#if __has_feature(address_sanitizer) || !__has_cpp_attribute(clang::preserve_none)
#define HOT_CONVENTION
#else
#define HOT_CONVENTION [[clang::preserve_none]]
#endif

/// For the pieces of handlers. Thousands of those are made, and checks of every step of `pc` would be most of each.
#define HOT_INLINE \
  [[gnu::always_inline, gnu::nodebug, clang::no_sanitize("pointer-overflow", "null", "alignment")]] inline

// clang-format off
enum class Stop : uint8_t {
  Finished,   ///< The call from C++ has returned, or the filter takes the exception.
  Declined,   ///< The filter doesn't.
  Unhandled,  ///< `Thread::exception` has left all frames of this run.
  Thrown,     ///< `Thread::exception`, at `Thread::at`.
  NullReference, IndexOutOfRange, DivideByZero, Overflow, NotFinite, ArrayTypeMismatch, StackOverflow,
};
// clang-format on

using Word = uint64_t;  ///< Also references and pointers.
using Slot = uint16_t;  ///< A register: an offset in the frame.
using Pc = const std::byte*;
using Entry = Stop (*)(Pc pc, std::byte* frame, Thread* thread, Runtime* runtime, Word word, float single,
                       double real) HOT_CONVENTION;

template <class T>
HOT_INLINE T Read(const void* place) {
  T value;
  __builtin_memcpy(&value, place, sizeof value);
  return value;
}

template <class T>
HOT_INLINE void Write(void* place, T value) {
  __builtin_memcpy(place, &value, sizeof value);
}

template <class T = std::byte>
HOT_INLINE T* PointerOf(Word word) {
  return reinterpret_cast<T*>(word);
}
HOT_INLINE Word WordOf(const void* pointer) { return reinterpret_cast<Word>(pointer); }

HOT_INLINE Position& CallerOf(std::byte* frame) { return reinterpret_cast<Position*>(frame)[-1]; }

template <Stop stop>
HOT_CONVENTION [[gnu::noinline, gnu::cold]] Stop Halt(Pc pc, std::byte* frame, Thread* thread, Runtime*, Word, float,
                                                      double) {
  thread->at = {pc + 1, frame};
  return stop;
}

/// Attends to the runtime and goes on with the instruction at `pc`.
HOT_CONVENTION Stop Attend(Pc pc, std::byte* frame, Thread* thread, Runtime* runtime, Word, float, double);

/// What a handler works on; the compiler dissolves it. Functions that give a `bool` give false after choosing a detour.
struct Cpu {
  Pc pc;  ///< At the next operand.
  std::byte* frame;
  Thread* thread;
  Runtime* runtime;
  Word word;
  float single;
  double real;
  Entry detour;

  template <class T>
  HOT_INLINE T Take() {
    pc += sizeof(T);
    return Read<T>(pc - sizeof(T));
  }
  HOT_INLINE std::byte* TakeRegister() { return frame + Take<Slot>(); }
  template <class T>
  HOT_INLINE T TakeValue() {
    return Read<T>(TakeRegister());
  }

  template <class T>
  HOT_INLINE T Accumulator() const {
    if constexpr (std::is_same_v<T, float>) return single;
    else if constexpr (std::is_same_v<T, double>) return real;
    else return static_cast<T>(word);
  }
  template <class T>
  HOT_INLINE void Yield(std::byte* result, T value) {
    Write(result, value);
    if constexpr (std::is_same_v<T, float>) single = value;
    else if constexpr (std::is_same_v<T, double>) real = value;
    else word = value;
  }

  HOT_INLINE bool Detour(Entry handler) {
    detour = handler;
    return false;
  }
  template <Stop stop>
  HOT_INLINE bool Fail() {
    pc -= 1;
    return Detour(&Halt<stop>);
  }

  HOT_INLINE bool IsWanted() const { return runtime->attention.load(std::memory_order_relaxed); }
  HOT_INLINE bool Jump(Pc target) {
    pc = target;
    if (IsWanted()) [[unlikely]]
      return Detour(&Attend);
    return true;
  }
  /// Back to the caller. Gives the place of the result.
  HOT_INLINE std::byte* Leave() {
    pc = CallerOf(frame).pc;
    frame = CallerOf(frame).frame;
    return frame + Read<Slot>(pc - sizeof(Slot));
  }

  HOT_INLINE void Note() const { thread->at = {pc, frame}; }
  HOT_INLINE void Expose(std::byte* top) const {
    Note();
    thread->top = top;
  }
  /// Spares the compiler keeping the accumulators across a call of C++.
  HOT_INLINE void Forget() {
    word = 0;
    single = 0;
    real = 0;
  }
};

/// The handler of an instruction `I`, whose `Run` takes its operands and does its work.
template <class I>
HOT_CONVENTION [[gnu::visibility("hidden"), clang::no_sanitize("undefined")]] Stop Handle(
    Pc pc, std::byte* frame, Thread* thread, Runtime* runtime, Word word, float single, double real) {
  Cpu cpu{pc + sizeof(Entry), frame, thread, runtime, word, single, real, nullptr};
  if (I::Run(cpu)) [[likely]] {
    [[clang::musttail]] return Read<Entry>(cpu.pc)(cpu.pc, cpu.frame, thread, runtime, cpu.word, cpu.single, cpu.real);
  }
  // Said apart, the common checks cost one branch each and prepare nothing.
  if (cpu.detour == &Halt<Stop::NullReference>) {
    [[clang::musttail]] return Halt<Stop::NullReference>(pc, frame, thread, runtime, word, single, real);
  }
  if (cpu.detour == &Halt<Stop::IndexOutOfRange>) {
    [[clang::musttail]] return Halt<Stop::IndexOutOfRange>(pc, frame, thread, runtime, word, single, real);
  }
  [[clang::musttail]] return cpu.detour(cpu.pc, cpu.frame, thread, runtime, cpu.word, cpu.single, cpu.real);
}

/// Runs hot code from the instruction at `from` until it returns to the frame `boundary`, ends the filter of that frame,
/// or has an exception that no frame above catches. Throws only `Aborted`.
Stop Execute(Thread& thread, Position from, Word word, std::byte* boundary);
/// Whether too little of the C++ stack is left for another `Execute`.
bool IsNativeStackFull();

}  // namespace Engine::Hot::Threaded
