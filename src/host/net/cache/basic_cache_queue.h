#pragma once

#include <deque>

#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

/// Lets a few items transfer at a time: first come, first served.
///
///     auto queue = std::make_shared<BasicCacheQueue>();
///     queue->SetMaxConcurrentCount(2);
///     pool->SetDefaultQueue(queue);
///
/// It has no timer: limits take effect in the next `Wait` or `Complete`.
class BasicCacheQueue : public INimbraCacheQueue {
  REFLECT()
 public:
  PROPERTY int32_t MaxConcurrentCount() const { return _mcc; }
  void SetMaxConcurrentCount(int32_t value);  ///< At least 1.
  /// In seconds; 0 or less is no limit. An item that takes longer, or is cancelled, loses its place but isn't stopped.
  PROPERTY float Timeout = 30;

  Engine::Task<> Wait(const NimbraCacheItemPtr& item, Engine::CancelToken token) override;  ///< Never fails.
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
