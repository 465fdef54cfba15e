/*
 * Turns a `Stop`, or the C++ error being handled, into an exception object that hot code can
 * catch, with the thread's stack noted in it. Both ways go through `Surely`, which replaces a
 * failure during the making by an exception that can still be given. The objects for that case and
 * the constructors already found live in `Faults`, one per runtime. `PrepareForFaults` has to run
 * before the heap is full, since the last resort is allocated there.
 */
#include "engine/hot/machine/faults.h"

#include "engine/hot/natives/natives.h"

namespace Engine::Hot {
namespace {

using Threaded::Stop;

// In the order of `Stop` from `NullReference` on, because `ExceptionFor` indexes it by the
// distance from there. `StackOverflow` comes after the last entry and has no place here.
constexpr std::string_view kFaultClasses[] = {
    "System.NullReferenceException", "System.IndexOutOfRangeException", "System.DivideByZeroException",
    "System.OverflowException",      "System.ArithmeticException",      "System.ArrayTypeMismatchException"};

void SetMessage(Runtime& runtime, Object& exception, std::string_view message) {
  const uint32_t offset = runtime.loader->Known().exception.FindField("_message")->offset;
  runtime.heap->Store(*exception.At<Object*>(offset), ToString(*runtime.heap, message));
}

/// Runs no constructor, for which there may be no room.
Object& NewBare(Runtime& runtime, std::string_view className, std::string_view message) {
  Object& exception = *runtime.heap->New(runtime.loader->Library(className));
  SetMessage(runtime, exception, message);
  return exception;
}

Object& Construct(Thread& thread, Method& constructor, Class& type) {
  Object* exception = thread.runtime.heap->New(type);
  Invoke(thread, constructor, exception);
  return *exception;
}

struct Faults {
  explicit Faults(Runtime& runtime)
      : outOfMemory(NewBare(
            runtime, "System.OutOfMemoryException", "Insufficient memory to continue the execution of the program.")) {
    // Nothing but this C++ reference may point to the object for long stretches, so the heap is
    // told to keep it.
    runtime.heap->Keep(outOfMemory);
  }

  Object& outOfMemory;
  std::array<Method*, std::size(kFaultClasses)> constructors{};
};

// There is one such object for all threads of the runtime, so each use overwrites the stack noted
// by the one before.
Object& OutOfMemory(Thread& thread) {
  Object& exception = thread.runtime.Part<Faults>().outOfMemory;
  Threaded::NoteStack(thread, exception);
  return exception;
}

// `Aborted` isn't caught here and so passes through to the caller.
template <class Make>
Object& Surely(Thread& thread, Make make) try {
  Object& exception = make();
  // An exception that already carries a stack, such as one that `ExceptionForCurrentError` passes
  // on, keeps it.
  Threaded::NoteStack(thread, exception, true);
  return exception;
} catch (const Thrown& thrown) {
  // Making the exception ran hot code that threw, so what it threw takes the place of the one
  // wanted.
  return *thrown.exception;
} catch (const OutOfMemoryException&) {
  return OutOfMemory(thread);
} catch (const std::bad_alloc&) {
  return OutOfMemory(thread);
}

}  // namespace

Object& Threaded::ExceptionFor(Thread& thread, Stop stop) {
  Runtime& runtime = thread.runtime;
  return Surely(thread, [&]() -> Object& {
    // Must come before the index is worked out, which would be 6 for a table of six. It also
    // avoids a constructor call, which needs stack.
    if (stop == Stop::StackOverflow)
      return NewBare(runtime, "System.StackOverflowException", "Operation caused a stack overflow.");
    // `DivideByZero` is two after `NullReference`, so it gives 2, the entry of
    // `System.DivideByZeroException`.
    const size_t index = static_cast<size_t>(stop) - static_cast<size_t>(Stop::NullReference);
    Method*& constructor = runtime.Part<Faults>().constructors[index];
    if (!constructor) constructor = runtime.loader->Library(kFaultClasses[index]).FindMethod(".ctor", 0);
    return Construct(thread, *constructor, *constructor->owner);
  });
}

Object& Threaded::ExceptionForCurrentError(Thread& thread) {
  return Surely(thread, [&]() -> Object& {
    try {
      // Throws the current error again just to sort it by type, so this may only be called while
      // one is being handled.
      throw;
    } catch (const Thrown& thrown) {
      return *thrown.exception;
    } catch (const Aborted&) {
      throw;
    } catch (const std::bad_alloc&) {
      return OutOfMemory(thread);
    } catch (const std::length_error&) {
      // Standard containers throw this for a size beyond their limit, which here counts as a lack
      // of memory.
      return OutOfMemory(thread);
    } catch (...) {
      return *thread.runtime.border->ToHot(thread, CurrentError());
    }
  });
}

void Threaded::PrepareForFaults(Runtime& runtime) { runtime.Part<Faults>(); }

std::string Threaded::CastMessage(const Class& actual, const Class& wanted) {
  return fmt::format("Unable to cast object of type '{}' to type '{}'.", actual.fullName, wanted.fullName);
}

Object* NewException(Thread& thread, std::string_view className, std::string_view message) {
  Class& type = thread.runtime.loader->Library(className);
  Object& exception = Construct(thread, *type.FindMethod(".ctor", 0), type);
  // Set after the constructor has run, so it replaces a message that the constructor stored.
  SetMessage(thread.runtime, exception, message);
  return &exception;
}

void Throw(Thread& thread, Object& exception) {
  Threaded::NoteStack(thread, exception);
  throw Thrown{thread.exception = &exception};
}

}  // namespace Engine::Hot
