#pragma once

#include "host/net/download/download_job.h"
#include "host/net/download/download_tokens.h"

namespace Pivra::Impl::DL::Default {

/// Files that are downloaded one after another into one folder. The first that fails ends it, with its own error.
///
///     auto queue = std::make_shared<DownloadQueue>(items, folder, nullptr);
///     co_await queue->Start();
///
/// `Progress` weighs the files by their sizes when the server tells all of them. It has the value of the last report,
/// so it may stay below 1. The download of each item is disposed after its end, and reads as cancelled from then on.
/// Ask the queue for the outcome, or listen to `DL::Manager` for those of the items.
class DownloadQueue : public DownloadJob<DL::IDownloadQueue> {
  REFLECT()
 public:
  DownloadQueue(Engine::Array<DL::QueueItemPtr> items, Engine::Text destDirectory,
                DL::ComplexDownloadOptionsPtr defaultOptions);

  /// Starts the queue. Call it once. The task never fails, and the queue is done when it ends.
  Engine::Task<> Start();
  void Stop() override { Stop(true); }
  void Dispose() override { Stop(false); }
  void Stop(bool manually);  ///< Leaves a cancellation as the error, also when it had finished.

  Engine::Array<DL::QueueItemPtr> Items() const override { return _items; }
  int32_t CurrentIndex() const override { return _currentIndex; }
  DL::IDownloadDetailPtr CurrentDetail() const override { return _currentDetail; }
  Engine::Text Url() const override { return _items.Length() > 0 && _items[0] ? _items[0]->Url() : nullptr; }
  Engine::Text DestinationPath() const override { return _destDir; }
  DL::ComplexDownloadOptionsPtr Options() const override { return _defaultOptions; }
  float Progress() const override { return _progress; }
  int32_t HttpCode() const override {
    const auto detail = _currentDetail.Get();
    return detail ? detail->HttpCode() : 0;
  }

 private:
  HIDDEN Engine::Task<> DownloadAll();
  HIDDEN Engine::Task<> ProbeSizes();
  HIDDEN Engine::Task<Engine::ErrorPtr> Download(DL::QueueItemPtr item);
  HIDDEN void UpdateProgress(float ofCurrent);

  Engine::Array<DL::QueueItemPtr> _items;
  Engine::Text _destDir;
  DL::ComplexDownloadOptionsPtr _defaultOptions;
  HIDDEN DownloadTokensPtr _tokens;
  HIDDEN std::vector<double> _offsets;  // the bytes before each item, and then all; empty when a size is unknown
  std::atomic<int32_t> _currentIndex = -1;
  Synchronized<DL::IDownloadDetailPtr> _currentDetail;
  std::atomic<float> _progress = 0;
};

}  // namespace Pivra::Impl::DL::Default
