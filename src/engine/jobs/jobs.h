#pragma once

#include <functional>
#include <memory>

#include "engine/core/reflect.h"

namespace Engine {

/// Stands for one scheduled job. Copies stand for the same job. A handle that was never given a job counts as complete.
class JobHandle {
  REFLECT(struct)
 public:
  JobHandle() noexcept = default;
  PROPERTY bool IsCompleted() const;
  /// Helps with the work and returns when all of it is done. Throws the first error of the job or of one that it waited
  /// for. If nobody calls this, an error is reported as unhandled.
  void Complete() const;

 private:
  friend class Jobs;
  HIDDEN std::shared_ptr<struct JobState> _state;
};

/// Runs calculations on all processors. Use `Workers` for work that waits for files or servers.
///
///     JobHandle impacts = Jobs::Schedule([&] { AddImpacts(points); });
///     JobHandle waves = Jobs::ScheduleEach(points.Length(), width, [&](int32_t i) { Move(points[i]); }, impacts);
///     waves.Complete();
///
/// A job runs on any thread. It starts at once, or when the job given as `after` has ended. A job must not use scene
/// objects, and nothing else may use the data that it changes until its handle is complete.
class Jobs {
 public:
  template <class F>
  static JobHandle Schedule(F job, const JobHandle& after = {}) {
    return ScheduleBatches(1, 1, [job = std::move(job)](int32_t, int32_t) { job(); }, after);
  }

  /// Calls `job` with each index from 0 up to `count`. One thread does a whole batch of them.
  template <class F>
  static JobHandle ScheduleEach(int32_t count, int32_t batch, F job, const JobHandle& after = {}) {
    auto work = [job = std::move(job)](int32_t first, int32_t end) {
      for (int32_t index = first; index < end; ++index) job(index);
    };
    return ScheduleBatches(count, batch, std::move(work), after);
  }

  /// Calls `work` with the first index of each batch and the one after its last.
  static JobHandle ScheduleBatches(int32_t count, int32_t batch, std::function<void(int32_t, int32_t)> work,
                                   const JobHandle& after = {});
};

}  // namespace Engine
