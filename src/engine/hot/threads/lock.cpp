#include "engine/hot/threads/lock.h"

#include <chrono>
#include <condition_variable>
#include <optional>

#include "engine/tasks/main_thread.h"

namespace Engine::Hot {
namespace {

using namespace std::chrono_literals;
using Time = std::chrono::steady_clock::time_point;

constexpr auto kSlice = 1000us;
/// What the main thread leaves to others when it has given way: they get on, and its frame hardly suffers.
constexpr auto kSliceBesideMain = 250us;
/// A thread that leaves the lock open wakes nobody, so the first in line looks at the lock again after this time.
constexpr auto kLook = 200us;

}  // namespace

struct Lock::Waiter {
  const bool isMain = MainThread::IsCurrent();
  bool isServed = false;
  std::optional<Time> turn;  ///< Counts from when it is the first.
  std::condition_variable changed;
};

bool Lock::EnterSlowly() {
  std::unique_lock guard(_mutex);
  if (_state & kClosed) return false;
  _state += kVisitor;
  StandInLine(guard, true);
  return true;
}

void Lock::AcquireSlowly(bool isUrgent) {
  std::unique_lock guard(_mutex);
  StandInLine(guard, isUrgent);
}

bool Lock::DropSlowly(uint32_t visitors) {
  std::lock_guard guard(_mutex);
  if (!_line.empty() && _line.front()->isMain) {
    ServeFirst();
  } else {
    _state -= kHeld;
    if (!_line.empty()) _line.front()->changed.notify_one();
  }
  const uint32_t state = _state -= visitors;
  return (state & kClosed) && state < kVisitor;
}

bool Lock::Close() {
  std::lock_guard guard(_mutex);
  return _state.fetch_or(kClosed) < kVisitor;
}

void Lock::GiveWay() {
  std::unique_lock guard(_mutex);
  if (_line.empty()) return;
  ServeFirst();
  StandInLine(guard, false);
}

void Lock::StandInLine(std::unique_lock<std::mutex>& guard, bool isUrgent) {
  Waiter self;
  if (self.isMain && !_line.empty()) {
    _line.front()->turn.reset();
    _state &= ~kDue;
  }
  _line.insert(self.isMain ? _line.begin() : _line.end(), &self);
  _state |= kWaiting;

  while (!self.isServed) {
    if (_line.front() != &self) {
      self.changed.wait(guard);
    } else if (TryTake(0, 0)) {
      ServeFirst();
    } else if (IsWanted()) {
      self.changed.wait_for(guard, kLook);
    } else {
      const Time now = std::chrono::steady_clock::now();
      if (!self.turn) self.turn = now + (!self.isMain ? kSlice : isUrgent ? 0us : kSliceBesideMain);
      if (now < *self.turn) {
        self.changed.wait_until(guard, Time(*self.turn));
      } else {
        _state |= kDue;
        _attention = true;
      }
    }
  }
}

/// The lock is held, and passes to the first in line.
void Lock::ServeFirst() {
  _line.front()->isServed = true;
  _line.front()->changed.notify_one();
  _line.erase(_line.begin());
  _state &= ~(_line.empty() ? kDue | kWaiting : kDue);
  if (!_line.empty()) _line.front()->changed.notify_one();
}

}  // namespace Engine::Hot
