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
/// An error of a callback is logged, and a time-out that has thrown is called again after the same time. A timer that is
/// added by a callback may be called in the same frame. Any thread may add and remove timers, whose callbacks come on the
/// main thread.
class UnsafeGlobalTimer {
  REFLECT()
 public:
  class ID {
    REFLECT()
   public:
    HIDDEN explicit ID(const void* refObj);
    HIDDEN explicit ID(Engine::Value owner);
    HIDDEN bool BelongsTo(const void* refObj) const { return refObj && _refObj == refObj; }
    HIDDEN bool BelongsTo(const Engine::Value& owner) const;  ///< Also while the owner is being destroyed.
    HIDDEN size_t Key() const { return _key; }                ///< The same for all timers of an owner.
    /// The object that the timer belongs to. It is none unless C# has given it.
    MARK(name("RefObj")) PROPERTY const Engine::Value& Owner() const { return _owner; }

   private:
    const void* _refObj = nullptr;
    Engine::Value _owner;
    size_t _key;
  };
  using IDPtr = std::shared_ptr<const ID>;

  /// Calls `action` once, after `timeout` seconds. `refObj` is the owner; it may be null. Only its address is used, so
  /// it may even be an object that is being destroyed.
  HIDDEN static IDPtr AddTimeout(const void* refObj, Engine::Action<> action, float timeout);
  /// Calls `action` every `interval` seconds. With `runAtStart` the first call comes in the next frame.
  HIDDEN static IDPtr AddInterval(const void* refObj, Engine::Action<> action, float interval, bool runAtStart = false);
  /// Calls `action` in every frame, even while the game clock stands still.
  HIDDEN static IDPtr AddFrameLoop(const void* refObj, Engine::Action<> action);

  HIDDEN static void RemoveAll(const void* refObj);  ///< Removes all timers of an owner. Does nothing for null.
  static void Remove(const IDPtr& id);
  static void Remove(const Engine::Action<>& action);  ///< Removes all timers that call `action`.

  // These are for C#, where any object can be the owner. The timers keep their owner in memory.
  MARK(name("AddTimeout"))
  static IDPtr AddTimeoutOf(const Engine::Value& refObj, Engine::Action<> action, float timeout);
  MARK(name("AddInterval"))
  static IDPtr AddIntervalOf(const Engine::Value& refObj, Engine::Action<> action, float interval,
                             bool runAtStart = false);
  MARK(name("AddFrameLoop")) static IDPtr AddFrameLoopOf(const Engine::Value& refObj, Engine::Action<> action);
  MARK(name("RemoveAll")) static void RemoveAllOf(const Engine::Value& refObj);
};

}  // namespace Lumora::Corla
