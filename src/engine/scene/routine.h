#pragma once

#include <coroutine>
#include <memory>

#include "engine/core/value.h"

/// Work in steps, spread over frames.
///
///     Routine Blink(Ref<Lamp> lamp) {
///       while (lamp) {
///         lamp->Toggle();
///         co_yield WaitForSeconds{0.5f};
///       }
///     }
///     lamp->StartRoutine(Blink(lamp));
///
/// `co_yield nullptr` waits for the next frame. A routine may also yield any of the waits below, an engine's
/// `AsyncOperation`, or another routine: one that runs already is waited for, any other runs to its end first.
namespace Engine {

/// Something that runs step by step. C# iterators are routines, too.
class IRoutine {
  REFLECT(name("System.Collections.IEnumerator"))
 public:
  virtual ~IRoutine() = default;
  virtual bool MoveNext() = 0;                 ///< Runs to the next wait. Returns false when the routine has ended.
  PROPERTY virtual Value Current() const = 0;  ///< What the routine is waiting for.
};
using RoutinePtr = std::shared_ptr<IRoutine>;

struct WaitForSeconds {  ///< Waits for this time on the game clock, and at least until the next frame.
  REFLECT(struct)
  float seconds;
};
struct WaitForRealSeconds {  ///< Waits for this real time, whatever the time scale, and at least until the next frame.
  REFLECT(struct)
  float seconds;
};
struct WaitForFixedStep {  ///< Waits for the next step of the physics.
  REFLECT(struct)
};
struct WaitForEndOfFrame {  ///< Waits until this frame has been drawn.
  REFLECT(struct)
};

/// Waits as long as `KeepWaiting` returns true; it is asked once a frame. A custom wait is also a routine, so it can be
/// used wherever a routine is expected.
class CustomWait : public IRoutine {
  REFLECT()
 public:
  PROPERTY virtual bool KeepWaiting() const = 0;
  bool MoveNext() override { return KeepWaiting(); }
  Value Current() const override { return {}; }
};

/// The result type of a coroutine that yields waits. The coroutine does nothing before its first step.
class Routine {
 public:
  struct promise_type {
    promise_type() = default;  // without it, a routine's only argument would be taken for `current`
    Routine get_return_object();
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    std::suspend_always yield_value(Value wait) noexcept {
      current = std::move(wait);
      return {};
    }
    std::suspend_always yield_value(Routine inner) noexcept { return yield_value(Value(inner._routine)); }
    void return_void() const noexcept {}
    [[noreturn]] void unhandled_exception() const { throw; }
    Value current;
  };

  operator RoutinePtr() const { return _routine; }

 private:
  explicit Routine(RoutinePtr routine) : _routine(std::move(routine)) {}
  RoutinePtr _routine;
};

}  // namespace Engine
