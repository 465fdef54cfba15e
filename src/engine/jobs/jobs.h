#pragma once

#include <functional>
#include <memory>

#include "engine/core/reflect.h"

namespace Engine {

/// One scheduled job. Copies stand for the same one; an unused handle is complete.
class JobHandle {
  REFLECT(struct)
 public:
  JobHandle() noexcept = default;
  PROPERTY bool IsCompleted() const;
  /// Takes part in the work, and returns when all of it is done. Throws the first error of the job, or of one that it
  /// came after. An error that nobody gets to see is reported as unhandled.
  void Complete() const;

 private:
  friend class Jobs;
  HIDDEN std::shared_ptr<struct JobState> _state;
};

/// Calculations on all processors. For work that waits for files or servers there are `Workers`.
///
///     JobHandle impacts = Jobs::Schedule([&] { AddImpacts(points); });
///     JobHandle waves = Jobs::ScheduleEach(points.Length(), width, [&](int32_t i) { Move(points[i]); }, impacts);
///     waves.Complete();
///
/// A job starts at once, or as soon as the one `after` which it comes has ended, on any thread. It leaves scene objects
/// alone, and until its handle is complete nothing else may touch what it changes.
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
