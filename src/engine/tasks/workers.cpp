#include "engine/tasks/workers.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <fstream>
#include <mutex>
#include <thread>

#include <malloc.h>
#include <sched.h>
#include <sys/resource.h>
#include <unistd.h>

#include "engine/core/guarded.h"

namespace Engine::Workers {
namespace {

/// Each thread has a heap of its own, which would keep up to 64 MB of free memory once large pictures were decoded there.
/// With fixed limits, the system gets large blocks back as soon as they are free. But a heap keeps what a frame with many
/// sprites needs, or the system would have to clear that memory anew for each frame. The limits hold from the start,
/// since frames may come before the first job.
const bool memoryIsLimited = [] {
  mallopt(M_MMAP_THRESHOLD, 2 << 20);
  mallopt(M_TRIM_THRESHOLD, 12 << 20);
  return true;
}();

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
  static constexpr int kLessUrgent = 10;  // than the main thread, on a scale of 40

  void Work() {
    setpriority(PRIO_PROCESS, static_cast<id_t>(gettid()),
                getpriority(PRIO_PROCESS, static_cast<id_t>(getpid())) + kLessUrgent);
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

/// How fast each processor that this process may use can be, on a scale of the system's own.
std::vector<double> SpeedsOfCores() {
  cpu_set_t usable;
  CPU_ZERO(&usable);
  sched_getaffinity(0, sizeof usable, &usable);
  std::vector<double> speeds;
  for (int core = 0; core < CPU_SETSIZE; ++core) {
    if (!CPU_ISSET(core, &usable)) continue;
    std::ifstream file(fmt::format("/sys/devices/system/cpu/cpu{}/cpufreq/cpuinfo_max_freq", core));
    speeds.push_back(0);
    file >> speeds.back();
  }
  return speeds;
}

int64_t FastCores() {
  const std::vector<double> speeds = SpeedsOfCores();
  constexpr double kAsFast = 0.75;
  return speeds.empty() ? 1 : std::ranges::count_if(speeds, [least = kAsFast * std::ranges::max(speeds)](double speed) {
    return speed >= least;
  });
}

/// Passes a limited number of jobs on to the workers.
class Computations {
 public:
  void Post(Action<> job) {
    {
      std::lock_guard lock(_mutex);
      _jobs.push_back(std::move(job));
      if (_running == _most) return;
      ++_running;
    }
    Workers::Post([this] { Work(); });
  }

 private:
  void Work() {
    std::unique_lock lock(_mutex);
    for (; !_jobs.empty(); lock.lock()) {
      const Action<> job = std::move(_jobs.front());
      _jobs.pop_front();
      lock.unlock();
      GuardedWork(job);
    }
    --_running;
  }

  const int64_t _most = std::max(FastCores() - 1, int64_t{1});
  std::mutex _mutex;
  std::deque<Action<>> _jobs;
  int64_t _running = 0;
};

}  // namespace

void Post(Action<> job) {
  static Pool& pool = *new Pool();  // its threads run until the process ends
  pool.Post(std::move(job));
}

void PostComputation(Action<> job) {
  static Computations& computations = *new Computations();
  computations.Post(std::move(job));
}

}  // namespace Engine::Workers
