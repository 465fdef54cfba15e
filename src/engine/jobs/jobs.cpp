#include "engine/jobs/jobs.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <thread>

#include <tbb/task_arena.h>

#include "engine/core/guarded.h"

namespace Engine {

using JobPtr = std::shared_ptr<JobState>;

struct JobState {
  JobState(int32_t indices, int32_t indicesInBatch, std::function<void(int32_t, int32_t)> does)
      : count(std::max(indices, 0)),
        batch(std::max(indicesInBatch, 1)),
        left((count + batch - 1) / batch),
        work(std::move(does)) {}
  ~JobState() {
    if (error && !isErrorTold) ReportUnhandled(error);
  }

  const int64_t count, batch;
  std::atomic<int64_t> next = 0;  // the first index that no thread has taken
  std::atomic<int64_t> left;      // batches that aren't done
  std::function<void(int32_t, int32_t)> work;
  std::atomic<bool> hasFailed = false;
  std::atomic<bool> isCompleted = false;

  std::mutex mutex;  // of what follows; held while taking that of a follower, never of the job before
  JobPtr before;     // until that has ended
  std::vector<JobPtr> followers;
  ErrorPtr error;
  bool isErrorTold = false;
};

namespace {

void Start(const JobPtr& job);

void Fail(JobState& job, const ErrorPtr& error) {
  std::lock_guard lock(job.mutex);
  if (!job.error) job.error = error;
  job.hasFailed = true;
}

void End(JobState& job) {
  job.work = nullptr;  // what it holds must not outlive the wait for it
  std::vector<JobPtr> followers;
  {
    std::lock_guard lock(job.mutex);
    followers.swap(job.followers);
    if (job.error) {
      for (const JobPtr& follower : followers) Fail(*follower, job.error);
      job.isErrorTold = !followers.empty();
    }
    job.isCompleted = true;
  }
  job.isCompleted.notify_all();
  for (const JobPtr& follower : followers) Start(follower);
}

/// Does batches until none is left to take. Any number of threads may.
void TakePart(JobState& job) {
  for (int64_t first; (first = job.next.fetch_add(job.batch)) < job.count;) {
    try {
      if (!job.hasFailed) {
        job.work(static_cast<int32_t>(first), static_cast<int32_t>(std::min(first + job.batch, job.count)));
      }
    } catch (...) {
      Fail(job, CurrentError());
    }
    if (--job.left == 0) End(job);
  }
}

/// The threads are the library's. Jobs pass to them through a queue of ours, whose lock the thread sanitizer sees.
class Helpers {
 public:
  static void Call(const JobPtr& job) {
    static Helpers& helpers = *new Helpers();  // threads may be at work until the very end
    const auto count = std::min<int64_t>(job->left, std::max(std::thread::hardware_concurrency(), 1u));
    {
      std::lock_guard lock(helpers._mutex);
      helpers._jobs.insert(helpers._jobs.end(), static_cast<size_t>(count), job);
    }
    for (int64_t i = 0; i < count; ++i) helpers._threads.enqueue([] { helpers.Help(); });
  }

 private:
  void Help() {
    std::unique_lock lock(_mutex);
    const JobPtr job = std::move(_jobs.front());
    _jobs.pop_front();
    lock.unlock();
    TakePart(*job);
  }

  tbb::task_arena _threads;
  std::mutex _mutex;
  std::deque<JobPtr> _jobs;
};

void Start(const JobPtr& job) {
  {
    std::lock_guard lock(job->mutex);
    job->before = nullptr;
  }
  if (job->count == 0) End(*job);
  else Helpers::Call(job);
}

void Finish(JobState& job) {
  std::unique_lock lock(job.mutex);
  const JobPtr before = job.before;
  lock.unlock();
  if (before) Finish(*before);
  TakePart(job);
  job.isCompleted.wait(false);
}

}  // namespace

bool JobHandle::IsCompleted() const { return !_state || _state->isCompleted; }

void JobHandle::Complete() const {
  if (!_state) return;
  Finish(*_state);
  std::unique_lock lock(_state->mutex);
  const ErrorPtr error = _state->error;
  _state->isErrorTold = true;
  lock.unlock();
  if (error) error->Throw();
}

JobHandle Jobs::ScheduleBatches(int32_t count, int32_t batch, std::function<void(int32_t, int32_t)> work,
                                const JobHandle& after) {
  JobHandle scheduled;
  const JobPtr job = scheduled._state = std::make_shared<JobState>(count, batch, std::move(work));
  if (const JobPtr& before = after._state) {
    std::lock_guard lock(before->mutex);
    if (!before->isCompleted) {
      job->before = before;
      before->followers.push_back(job);
      return scheduled;
    }
    if (before->error) {
      Fail(*job, before->error);
      before->isErrorTold = true;
    }
  }
  Start(job);
  return scheduled;
}

}  // namespace Engine
