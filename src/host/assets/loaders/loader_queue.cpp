/*
 * Hands out a limited number of places to loaders, first come, first served. `EnqueueAsync` lines
 * a loader up and returns a task, `StartNext` completes that task when a place is free, and the
 * loader's own end calls `Leave`, which frees the place and asks for the next pass. The containers
 * make such a queue and give it to the loaders below them.
 */
#include "host/assets/loaders/loader_queue.h"

#include "engine/tasks/cancellation.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;

Task<> BasicLoaderQueue::EnqueueAsync(const Ref<LoaderBase>& loader) {
  if (!loader) return Task<>::Failed(ArgumentNullException("loader").Share());
  const auto waits = std::ranges::find(_waiting, loader, [](const QueueItemPtr& each) { return each->loader; });
  if (waits != _waiting.end()) return (*waits)->waitSource.Get();

  const auto item = std::make_shared<QueueItem>(QueueItem{.loader = loader, .waitSource = {}});
  _waiting.push_back(item);
  // Registered before `Pass`, which may start the loader and see it end at once. The weak pointer
  // keeps a loader from holding the queue alive.
  loader->CallAtEnd([queue = weak_from_this(), item] {
    if (const auto self = queue.lock()) self->Leave(item);
  });
  Pass();
  return item->waitSource.Get();
}

/// The loader's run has ended, or will never begin.
void BasicLoaderQueue::Leave(const QueueItemPtr& item) {
  std::erase(_executing, item);
  // A loader that ends while still waiting must have its task failed, or its run would hang in the
  // queue.
  if (std::erase(_waiting, item)) item->waitSource.SetError(OperationCanceledException().Share());
  Pass();
}

void BasicLoaderQueue::Pass() {
  // Starting a loader can end it at once, which asks for the next pass. They run one after another, so that a long queue
  // of such loaders needs no deep stack.
  if (_duePasses++ > 0) return;
  const auto self = shared_from_this();
  // Two passes asked for during the first raise the counter to 3, so `StartNext` runs three times
  // in this one loop.
  do StartNext();
  while (--_duePasses > 0);
}

void BasicLoaderQueue::StartNext() {
  std::erase_if(_executing, [](const QueueItemPtr& item) {
    if (item->loader && !item->loader->CheckIsDone()) return false;
    Pivra::Log::Info("目标loader已经被释放");
    return true;
  });
  if (std::ssize(_executing) >= std::max(1, MaxConcurrentCount)) return;
  while (!_waiting.empty()) {
    const QueueItemPtr item = _waiting.front();
    _waiting.pop_front();
    if (item->loader) {
      // Listed before its task completes, since the loader may resume and end inside `SetResult`,
      // and `Leave` must find it here.
      _executing.push_back(item);
      item->waitSource.SetResult();
      return;
    }
    item->waitSource.SetError(OperationCanceledException().Share());
  }
}

void BasicLoaderQueue::Dispose() {
  // Both lists are emptied first, so the `Leave` calls that follow find no waiting loader to
  // start.
  const auto waiting = std::exchange(_waiting, {});
  const auto executing = std::exchange(_executing, {});
  for (const auto& item : waiting) item->waitSource.SetError(OperationCanceledException().Share());
  for (const auto& item : executing) {
    if (item->loader) item->loader->Reset();
  }
}

void LoaderQueueContainer::OnCreate() {
  OnAwake();
  if (!operateChildrenLoaders) return;
  for (const auto& loader : Owner()->GetComponentsInChildren<LoaderBase>(true)) loader->Queue = QueueInstance();
}

void BasicLoaderQueueContainer::OnAwake() {
  _queue = std::make_shared<BasicLoaderQueue>();
  _queue->MaxConcurrentCount = maxConcurrentCount;
}

}  // namespace Lumora::Nimbra::Loaders
