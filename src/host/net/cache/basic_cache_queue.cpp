#include "host/net/cache/basic_cache_queue.h"

#include "engine/core/clock.h"
#include "host/net/cache/cache_support.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;

void BasicCacheQueue::SetMaxConcurrentCount(int32_t value) {
  if (value < 1) throw IndexOutOfRangeException("value");
  _mcc = value;
}

Task<> BasicCacheQueue::Wait(const NimbraCacheItemPtr& item, CancelToken token) {
  if (!item) throw ArgumentNullException("item");
  const Task<> admission = _waitingQueue.emplace_back(item, std::move(token)).tcs.Get();
  Check();
  // When this is called inside an admission, `Check` admits nobody. A free place is still given at once: nobody awaits
  // this admission yet, so the calls don't nest.
  if (_waitingQueue.size() == 1) AdmitNext();
  return admission;
}

void BasicCacheQueue::Complete(const NimbraCacheItemPtr& item) {
  const auto place = std::ranges::find(_runningQueue.rbegin(), _runningQueue.rend(), item, &WaitData::item);
  if (place != _runningQueue.rend()) _runningQueue.erase(std::prev(place.base()));
  Check();
}

void BasicCacheQueue::Check() {
  DropOverdue();
  // An item may end inside its admission and call this again, and so may thousands after it. Only the outermost call
  // admits them, or the stack would overflow.
  if (std::exchange(_isAdmitting, true)) return;
  while (AdmitNext()) {
  }
  _isAdmitting = false;
}

void BasicCacheQueue::DropOverdue() {
  const double now = Clock::Seconds();
  for (auto place = _runningQueue.end(); place != _runningQueue.begin();) {
    --place;
    const bool isLate = Timeout > 0 && now - place->startTime > Timeout;
    if (!isLate && !place->token.IsCancellationRequested()) continue;
    LogError("下载超时或取消：" + place->item->Url());
    place = _runningQueue.erase(place);
  }
}

bool BasicCacheQueue::AdmitNext() {
  if (_waitingQueue.empty() || std::ssize(_runningQueue) >= _mcc) return false;
  WaitData next = std::move(_waitingQueue.front());
  _waitingQueue.pop_front();
  next.startTime = Clock::Seconds();
  _runningQueue.push_back(next);
  next.tcs.SetResult();
  return true;
}

}  // namespace Lumora::Nimbra::Caching
