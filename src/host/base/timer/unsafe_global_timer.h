#pragma once

#include <memory>

#include "engine/core/delegate.h"
#include "engine/core/value.h"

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
  REFLECT()
 public:
  class ID {
    REFLECT()
   public:
    HIDDEN explicit ID(const void* refObj) : _refObj(refObj) {}
    HIDDEN explicit ID(Engine::Value owner) : _owner(std::move(owner)) {}
    HIDDEN const void* RefObj() const { return _refObj; }
    MARK(name("RefObj")) PROPERTY const Engine::Value& Owner() const { return _owner; }  ///< None unless C# gave it.

   private:
    const void* _refObj = nullptr;
    Engine::Value _owner;
  };
  using IDPtr = std::shared_ptr<const ID>;

  /// `refObj` may be null. Only its address counts, so it can be named even while it is being destroyed.
  HIDDEN static IDPtr AddTimeout(const void* refObj, Engine::Action<> action, float timeout);
  /// With `runAtStart` the first call comes in the next turn.
  HIDDEN static IDPtr AddInterval(const void* refObj, Engine::Action<> action, float interval, bool runAtStart = false);
  /// Every frame, also while the game clock stands.
  HIDDEN static IDPtr AddFrameLoop(const void* refObj, Engine::Action<> action);

  HIDDEN static void RemoveAll(const void* refObj);  ///< Null is ignored.
  static void Remove(const IDPtr& id);
  static void Remove(const Engine::Action<>& action);  ///< All timers that call it.

  // The same for C#, where any object can be the owner. Its timers keep it.
  MARK(name("AddTimeout"))
  static IDPtr AddTimeoutOf(const Engine::Value& refObj, Engine::Action<> action, float timeout);
  MARK(name("AddInterval"))
  static IDPtr AddIntervalOf(const Engine::Value& refObj, Engine::Action<> action, float interval,
                             bool runAtStart = false);
  MARK(name("AddFrameLoop")) static IDPtr AddFrameLoopOf(const Engine::Value& refObj, Engine::Action<> action);
  MARK(name("RemoveAll")) static void RemoveAllOf(const Engine::Value& refObj);
};

}  // namespace Lumora::Corla
