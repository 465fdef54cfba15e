#include "engine/tasks/timers.h"

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "engine/core/guarded.h"

namespace Engine::Timers {
namespace {

using Time = std::chrono::steady_clock::time_point;

class Schedule {
 public:
  Schedule() {
    std::thread([this] { Run(); }).detach();
  }

  uint64_t Start(Time time, Action<> callback) {
    std::lock_guard lock(_mutex);
    uint64_t id = ++_lastId;
    auto entry = _pending.emplace(std::pair(time, id), std::move(callback)).first;
    _times.emplace(id, time);
    if (entry == _pending.begin()) _changed.notify_one();
    return id;
  }

  void Stop(uint64_t id) {
    Action<> dropped;  // goes after the lock: whatever it holds may come back here
    std::lock_guard lock(_mutex);
    auto time = _times.find(id);
    if (time == _times.end()) return;
    auto entry = _pending.find(std::pair(time->second, id));
    dropped = std::move(entry->second);
    _pending.erase(entry);
    _times.erase(time);
  }

 private:
  void Run() {
    std::unique_lock lock(_mutex);
    while (true) {
      if (_pending.empty()) {
        _changed.wait(lock);
        continue;
      }
      auto next = _pending.begin();
      Time time = next->first.first;
      if (std::chrono::steady_clock::now() < time) {
        _changed.wait_until(lock, time);
        continue;
      }
      Action<> callback = std::move(next->second);
      _times.erase(next->first.second);
      _pending.erase(next);
      lock.unlock();
      GuardedWork(callback);
      callback = nullptr;
      lock.lock();
    }
  }

  std::mutex _mutex;
  std::condition_variable _changed;
  std::map<std::pair<Time, uint64_t>, Action<>> _pending;
  std::map<uint64_t, Time> _times;
  uint64_t _lastId = 0;
};

Schedule& Instance() {
  static Schedule& schedule = *new Schedule();  // its thread runs until the process ends
  return schedule;
}

}  // namespace

uint64_t Start(double seconds, Action<> callback) {
  constexpr double kCentury = 3e9;
  double bounded = seconds > 0 ? std::min(seconds, kCentury) : 0;
  auto delay = std::chrono::duration_cast<std::chrono::steady_clock::duration>(std::chrono::duration<double>(bounded));
  return Instance().Start(std::chrono::steady_clock::now() + delay, std::move(callback));
}

void Stop(uint64_t timer) { Instance().Stop(timer); }

}  // namespace Engine::Timers
