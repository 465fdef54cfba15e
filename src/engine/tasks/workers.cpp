#include "engine/tasks/workers.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/guarded.h"

namespace Engine::Workers {
namespace {

/// Threads go after a while without work, and come when a job would have to wait.
class Pool {
 public:
  void Post(Action<> job) {
    std::unique_lock lock(_mutex);
    _jobs.push_back(std::move(job));
    if (_jobs.size() <= _idle) {
      lock.unlock();  // or the woken thread would fall asleep again at the lock
      _filled.notify_one();
    } else if (_threads < kMostThreads) {
      ++_threads;
      std::thread([this] { Work(); }).detach();
    }
  }

 private:
  static constexpr size_t kMostThreads = 64;
  static constexpr std::chrono::seconds kPatience{10};

  void Work() {
    std::unique_lock lock(_mutex);
    while (true) {
      ++_idle;
      bool more = _filled.wait_for(lock, kPatience, [this] { return !_jobs.empty(); });
      --_idle;
      if (!more) break;
      Action<> job = std::move(_jobs.front());
      _jobs.pop_front();
      lock.unlock();
      GuardedWork(job);
      job = nullptr;
      lock.lock();
    }
    --_threads;
  }

  std::mutex _mutex;
  std::condition_variable _filled;
  std::deque<Action<>> _jobs;
  size_t _threads = 0;
  size_t _idle = 0;
};

}  // namespace

void Post(Action<> job) {
  static Pool& pool = *new Pool();  // its threads run until the process ends
  pool.Post(std::move(job));
}

}  // namespace Engine::Workers
