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
    if (!_sleepers.empty()) {
      const Bell bell = std::move(_sleepers.back());  // its caches are the warmest, and the others can go
      _sleepers.pop_back();
      lock.unlock();  // or the woken thread would fall asleep again at the lock
      bell->notify_one();
    } else if (_threads < kMostThreads) {
      ++_threads;
      std::thread([this] { Work(); }).detach();
    }
  }

 private:
  /// Each thread has its own: whoever signals one that many share has to wait for those that were woken before.
  using Bell = std::shared_ptr<std::condition_variable>;

  static constexpr size_t kMostThreads = 64;
  static constexpr std::chrono::seconds kPatience{10};

  void Work() {
    const Bell bell = std::make_shared<std::condition_variable>();
    std::unique_lock lock(_mutex);
    while (AwaitJob(bell, lock)) {
      Action<> job = std::move(_jobs.front());
      _jobs.pop_front();
      lock.unlock();
      GuardedWork(job);
      job = nullptr;
      lock.lock();
    }
    --_threads;
  }

  /// False when none has come for long.
  bool AwaitJob(const Bell& bell, std::unique_lock<std::mutex>& lock) {
    while (_jobs.empty()) {
      _sleepers.push_back(bell);
      const bool isLate = bell->wait_for(lock, kPatience) == std::cv_status::timeout;
      const bool isUncalled = std::erase(_sleepers, bell) > 0;
      if (isLate && isUncalled) return false;
    }
    return true;
  }

  std::mutex _mutex;
  std::deque<Action<>> _jobs;
  std::vector<Bell> _sleepers;
  size_t _threads = 0;
};

}  // namespace

void Post(Action<> job) {
  static Pool& pool = *new Pool();  // its threads run until the process ends
  pool.Post(std::move(job));
}

}  // namespace Engine::Workers
