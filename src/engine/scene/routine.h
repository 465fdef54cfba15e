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

/// Anything that goes on step by step. Hot code hands in its own.
class IRoutine {
  REFLECT(name("System.Collections.IEnumerator"))
 public:
  virtual ~IRoutine() = default;
  virtual bool MoveNext() = 0;                 ///< Goes on to the next wait; false at the end.
  PROPERTY virtual Value Current() const = 0;  ///< What it waits for.
};
using RoutinePtr = std::shared_ptr<IRoutine>;

struct WaitForSeconds {
  REFLECT(struct)
  float seconds;  ///< Of game time; at least one frame.
};
struct WaitForRealSeconds {
  REFLECT(struct)
  float seconds;  ///< Whatever the time scale; at least one frame.
};
struct WaitForFixedStep {
  REFLECT(struct)
};
struct WaitForEndOfFrame {  ///< After drawing.
  REFLECT(struct)
};

/// A wait for any condition, asked once a frame. It is a routine itself, so it can stand wherever one is expected.
class CustomWait : public IRoutine {
  REFLECT()
 public:
  PROPERTY virtual bool KeepWaiting() const = 0;
  bool MoveNext() override { return KeepWaiting(); }
  Value Current() const override { return {}; }
};

/// What a coroutine that yields waits returns. Does nothing until its first step.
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
