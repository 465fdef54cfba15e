#pragma once

#include <memory>

#include "engine/core/delegate.h"

namespace Lumora::Corla {

/// Timers on the game clock for code that has no component of its own.
///
///     _timer = UnsafeGlobalTimer::AddInterval(this, {this, &Panel::Blink}, 0.5f);
///     UnsafeGlobalTimer::Remove(_timer);
///     UnsafeGlobalTimer::RemoveAll(this);    // everything that belongs to `this`
///
/// Unsafe, because nothing guards the callbacks: one that throws ends the turn of all timers after it, and a timeout that
/// threw comes again. A timer that is added during a turn takes part in it at once.
class UnsafeGlobalTimer {
 public:
  class ID {
   public:
    explicit ID(const void* refObj) : _refObj(refObj) {}
    const void* RefObj() const { return _refObj; }

   private:
    const void* _refObj;
  };
  using IDPtr = std::shared_ptr<const ID>;

  /// `refObj` may be null. Only its address counts, so it can be named even while it is being destroyed.
  static IDPtr AddTimeout(const void* refObj, Engine::Action<> action, float timeout);
  /// With `runAtStart` the first call comes in the next turn.
  static IDPtr AddInterval(const void* refObj, Engine::Action<> action, float interval, bool runAtStart = false);
  /// Every frame, also while the game clock stands.
  static IDPtr AddFrameLoop(const void* refObj, Engine::Action<> action);

  static void RemoveAll(const void* refObj);  ///< Null is ignored.
  static void Remove(const IDPtr& id);
  static void Remove(const Engine::Action<>& action);  ///< All timers that call it.
};

}  // namespace Lumora::Corla
