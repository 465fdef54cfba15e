#pragma once

#include "engine/core/value.h"

namespace Brannock {

/// What a routine of hot code yields to wait.
///
///     IEnumerator Blink() {
///       while (true) {
///         lamp.Toggle();
///         yield return Coro.Wait(0.5f);
///       }
///     }
///     SWorld.RootTime.GetCoroutineManager().Add(this, Blink());
///
/// The routines of components wait for these, too. `yield return null` waits for the next step, an `AsyncOperation` until
/// it is done, and another routine until it ends.
class Coro {
  REFLECT()
 public:
  struct CoroWaiter {
    REFLECT(struct)
    PROPERTY float WaitTime = 0;
    PROPERTY bool UseEngineTime = false;
    PROPERTY bool EngineUnscaledTime = false;
    PROPERTY static CoroWaiter Empty() { return {}; }
    friend bool operator==(const CoroWaiter&, const CoroWaiter&) = default;
  };

  static CoroWaiter Wait(float time) { return {time, false, false}; }           ///< Seconds of the routine's clock.
  static CoroWaiter WaitEngineTime(float time) { return {time, true, false}; }  ///< Seconds of the game.
  /// Waits for this time, whatever the time scale is.
  static CoroWaiter WaitEngineUnscaledTime(float time) { return {time, true, true}; }
};

}  // namespace Brannock
