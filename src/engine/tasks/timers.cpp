/*
 * Keeps pending callbacks sorted by due time and runs them one after another on a single detached
 * thread. `_pending` gives that thread the next callback, while `_times` leads from an id to its
 * key there, so both maps change together under the mutex. The thread sleeps on `_changed` until
 * the earliest time, and tells `CatchUp` through `_caughtUp` when nothing is due.
 */
#include "engine/tasks/timers.h"

#include <cmath>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "engine/core/clock.h"
#include "engine/core/guarded.h"

namespace Engine::Timers {
namespace {

using Time = std::chrono::nanoseconds;  // as `Clock::Elapsed` counts it

class Schedule {
 public:
  Schedule() {
    std::thread([this] { Run(); }).detach();
  }

  uint64_t Start(Time delay, Action<> callback) {
    std::lock_guard lock(_mutex);
    const Time time = Clock::Elapsed() + delay;
    uint64_t id = ++_lastId;
    // The id in the key keeps timers with equal times apart and lets them fire in the order of
    // their start.
    auto entry = _pending.emplace(std::pair(time, id), std::move(callback)).first;
    _times.emplace(id, time);
    // Only a new earliest timer shortens the sleep: with one due at 5 s, another at 8 s wakes
    // nobody, but one at 3 s does.
    if (entry == _pending.begin()) _changed.notify_one();
    return id;
  }

  void Stop(uint64_t id) {
    Action<> dropped;  // goes after the lock: whatever it holds may come back here
    std::lock_guard lock(_mutex);
    auto time = _times.find(id);
    // A timer leaves both maps before its callback runs, so stopping it during the call neither
    // prevents nor awaits the call.
    if (time == _times.end()) return;
    auto entry = _pending.find(std::pair(time->second, id));
    dropped = std::move(entry->second);
    _pending.erase(entry);
    _times.erase(time);
  }

  void CatchUp() {
    std::unique_lock lock(_mutex);
    // While the clock is held, the thread sleeps without a time-out and would not notice that the
    // time has changed.
    _changed.notify_one();
    _caughtUp.wait(lock, [this] { return !_isCalling && TimeLeft() > Time(0); });
  }

 private:
  Time TimeLeft() const { return _pending.empty() ? Time::max() : _pending.begin()->first.first - Clock::Elapsed(); }

  void Run() {
    std::unique_lock lock(_mutex);
    while (true) {
      if (const Time left = TimeLeft(); left > Time(0)) {
        _caughtUp.notify_all();
        // An empty schedule has `Time::max()` left, which is no usable time-out.
        if (_pending.empty() || Clock::IsHeld()) _changed.wait(lock);
        else _changed.wait_for(lock, left);
        continue;
      }
      auto next = _pending.begin();
      Action<> callback = std::move(next->second);
      _times.erase(next->first.second);
      _pending.erase(next);
      _isCalling = true;
      // The callback runs and is destroyed without the lock, so it and whatever it holds may start
      // or stop timers.
      lock.unlock();
      GuardedWork(callback);
      callback = nullptr;
      lock.lock();
      _isCalling = false;
    }
  }

  std::mutex _mutex;
  std::condition_variable _changed;
  std::condition_variable _caughtUp;
  bool _isCalling = false;
  std::map<std::pair<Time, uint64_t>, Action<>> _pending;
  std::map<uint64_t, Time> _times;
  uint64_t _lastId = 0;
};

Schedule& Instance() {
  static Schedule& schedule = *new Schedule();  // its thread runs until the process ends
  return schedule;
}

}  // namespace

uint64_t Start(double seconds, Action<> callback) { return Instance().Start(DurationOf(seconds), std::move(callback)); }

void Stop(uint64_t timer) { Instance().Stop(timer); }

void CatchUp() { Instance().CatchUp(); }

std::chrono::nanoseconds DurationOf(double seconds) {
  constexpr double kCentury = 3e9;
  // Written this way, the test also turns NaN into zero.
  if (!(seconds > 0)) return {};
  // The limit of 3e9 seconds is 3e18 nanoseconds, which fits 64 bits. 0.1f is about 0.1000000015
  // and becomes 100000 microseconds; tiny positive delays become 1.
  return std::chrono::microseconds(std::max(1LL, std::llround(std::min(seconds, kCentury) * 1e6)));
}

}  // namespace Engine::Timers
