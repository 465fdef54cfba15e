#pragma once

#include <deque>

#include "engine/core/disposable.h"
#include "host/assets/loaders/loader_base.h"

namespace Lumora::Nimbra::Loaders {

/// Lets only a few loaders run at a time, in the order in which they ask.
///
///     auto queue = std::make_shared<BasicLoaderQueue>();
///     for (const auto& loader : loaders) loader->Queue = queue;
///
/// A new limit takes effect when the next loader asks or ends.
class BasicLoaderQueue
    : public ILoaderQueue,
      public Engine::IDisposable,
      public std::enable_shared_from_this<BasicLoaderQueue> {
  REFLECT()
 public:
  PROPERTY int32_t MaxConcurrentCount = 1;  ///< How many loaders may run at a time. Less than 1 counts as 1.
  PROPERTY float LoadTimeout() const override { return _loadTimeout; }  ///< In seconds. The queue doesn't apply it.
  void SetLoadTimeout(float value) override { _loadTimeout = value; }

  Engine::Task<> EnqueueAsync(const Engine::Ref<LoaderBase>& loader) override;
  void Dispose() override;  ///< Cancels all waiting loaders, and resets those that run.

 private:
  struct QueueItem {
    Engine::Ref<LoaderBase> loader;
    Engine::TaskSource<> waitSource;
  };
  using QueueItemPtr = std::shared_ptr<QueueItem>;

  HIDDEN void Leave(const QueueItemPtr& item);
  HIDDEN void Pass();
  HIDDEN void StartNext();

  HIDDEN std::deque<QueueItemPtr> _waiting;
  HIDDEN std::vector<QueueItemPtr> _executing;
  float _loadTimeout = 10;
  HIDDEN int32_t _duePasses = 0;
};

/// Gives its queue to all loaders on its object and below, as they are when the container is created.
class LoaderQueueContainer : public Engine::Component {
  REFLECT()
 public:
  bool operateChildrenLoaders = false;
  PROPERTY virtual ILoaderQueuePtr QueueInstance() const = 0;

 protected:
  void OnCreate() override;
  virtual void OnAwake() {}  ///< Called before the loaders get the queue.
};

class BasicLoaderQueueContainer : public LoaderQueueContainer {
  REFLECT()
 public:
  int32_t maxConcurrentCount = 5;
  PROPERTY ILoaderQueuePtr QueueInstance() const override { return _queue; }

 protected:
  void OnAwake() override;

 private:
  std::shared_ptr<BasicLoaderQueue> _queue;
};

}  // namespace Lumora::Nimbra::Loaders
