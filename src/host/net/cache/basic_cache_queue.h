#pragma once

#include <deque>

#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

/// Lets only a few items transfer at a time, in the order in which they ask.
///
///     auto queue = std::make_shared<BasicCacheQueue>();
///     queue->SetMaxConcurrentCount(2);
///     pool->SetDefaultQueue(queue);
///
/// The queue has no timer: a new limit takes effect at the next call of `Wait` or `Complete`.
class BasicCacheQueue : public INimbraCacheQueue {
  REFLECT()
 public:
  PROPERTY int32_t MaxConcurrentCount() const { return _mcc; }
  /// Sets how many items may transfer at a time. Throws `IndexOutOfRangeException` below 1.
  void SetMaxConcurrentCount(int32_t value);
  /// How long an item may keep its place, in seconds; 0 or less sets no limit. An item that takes longer, or is
  /// cancelled, loses its place, but its transfer isn't stopped.
  PROPERTY float Timeout = 30;

  /// Waits for a place in the queue. The task never fails.
  Engine::Task<> Wait(const NimbraCacheItemPtr& item, Engine::CancelToken token) override;
  void Complete(const NimbraCacheItemPtr& item) override;

 private:
  struct WaitData {
    NimbraCacheItemPtr item;
    Engine::CancelToken token;
    double startTime = 0;  ///< By `Clock`.
    Engine::TaskSource<> tcs;
  };

  HIDDEN void Check();
  HIDDEN void DropOverdue();
  HIDDEN bool AdmitNext();

  HIDDEN std::deque<WaitData> _waitingQueue;
  HIDDEN std::vector<WaitData> _runningQueue;
  int32_t _mcc = 5;
  bool _isAdmitting = false;
};

}  // namespace Lumora::Nimbra::Caching
