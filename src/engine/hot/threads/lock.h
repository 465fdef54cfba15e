#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

namespace Engine::Hot {

/// The lock of one domain, and the count of its visitors. While nobody waits, each operation is one atomic exchange at
/// most.
///
/// Its holder may run for ever, so it is shared out in turns: the first in line waits for a time slice, then raises
/// `attention`, and the holder gives way. The main thread goes to the head of the line and asks at once. Whoever lets go
/// only for a moment may take it back before those who wait: a thousand host calls must not be a thousand switches. It
/// doesn't even let go, but leaves the lock open for whoever comes by to take over.
class Lock {
 public:
  explicit Lock(std::atomic<bool>& attention) : _attention(attention) {}

  /// A visit begins by taking the lock and ends by letting go of it. False when it is closed.
  bool Enter() { return TryTake(kClosed, kVisitor) || EnterSlowly(); }
  /// True for the last to leave a closed one. For all others the lock may be gone as soon as they have left.
  bool Leave(bool comesBackSoon) { return Drop(comesBackSoon, kVisitor); }
  /// Lets nobody enter any more. True when there is no visitor.
  bool Close();

  /// During a visit. Who comes back soon wakes nobody whose turn hasn't come.
  void Release(bool comesBackSoon) {
    if (comesBackSoon && !(_state.load(std::memory_order_relaxed) & (kClosed | kDue)))
      _isOpen.store(true, std::memory_order_release);
    else Drop(comesBackSoon, 0);
  }
  /// `isUrgent` is false for a thread that has waited of its own accord.
  void Acquire(bool isUrgent) {
    if (!TakeOver() && !TryTake(0, 0)) AcquireSlowly(isUrgent);
  }

  bool IsWanted() const { return _state & kDue; }  ///< Somebody's turn has come.
  void GiveWay();  ///< Hands it to the first in line, if there is one, and waits for the next turn.

 private:
  struct Waiter;
  static constexpr uint32_t kHeld = 1, kWaiting = 2, kDue = 4, kClosed = 8, kVisitor = 16;

  bool TakeOver() { return _isOpen.exchange(false, std::memory_order_acquire); }
  bool TryTake(uint32_t obstacles, uint32_t visitors) {
    uint32_t state = _state.load(std::memory_order_relaxed);
    if (_isOpen.load(std::memory_order_relaxed) && !(state & obstacles) && TakeOver()) {
      _state += visitors;
      return true;
    }
    while (!(state & (kHeld | obstacles))) {
      if (_state.compare_exchange_weak(state, state + kHeld + visitors)) return true;
    }
    return false;
  }
  bool Drop(bool comesBackSoon, uint32_t visitors) {
    uint32_t state = _state.load(std::memory_order_relaxed);
    while (!(state & (kClosed | (comesBackSoon ? kDue : kWaiting)))) {
      if (_state.compare_exchange_weak(state, state - kHeld - visitors)) return false;
    }
    return DropSlowly(visitors);
  }

  bool EnterSlowly();
  void AcquireSlowly(bool isUrgent);
  bool DropSlowly(uint32_t visitors);
  void StandInLine(std::unique_lock<std::mutex>& guard, bool isUrgent);
  void ServeFirst();

  std::atomic<bool>& _attention;
  std::atomic<uint32_t> _state = 0;
  std::atomic<bool> _isOpen = false;  ///< It is held, by a thread that doesn't need it for now.
  std::mutex _mutex;
  std::vector<Waiter*> _line;
};

}  // namespace Engine::Hot
