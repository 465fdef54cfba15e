#pragma once

#include "host/net/download/queue/download_queue.h"

namespace Pivra::Impl::DL::Default {

/// What stands behind `DL::QueueFiles`.
class DownloadProviderQueue : public DL::IDownloadProviderQueue {
  REFLECT()
 public:
  DL::IDownloadQueuePtr Queue(const Engine::Array<DL::QueueItemPtr>& items, const Engine::Text& defaultDir,
                              const DL::ComplexDownloadOptionsPtr& defaultOptions = nullptr) override {
    auto queue = std::make_shared<DownloadQueue>(items, defaultDir, defaultOptions);
    Engine::Forget(queue->Start());
    return queue;
  }
};

}  // namespace Pivra::Impl::DL::Default
