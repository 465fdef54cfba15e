#pragma once

#include "host/services/dl/dl.h"

namespace Pivra::Impl::DL::Default {

/// Its events tell of every download of the app. Its list has only the downloads that somebody has added. Use it on the
/// main thread only.
///
///     manager->Add(DL::DownloadFile(url, path));
///     manager->Clean(DL::CleanMode::DoneAndStopped);
class DownloadManager : public DL::IDownloadManager {
  REFLECT()
 public:
  DL::DownloadEvent& OnProgress() override { return _onProgress; }
  DL::DownloadEvent& OnDone() override { return _onDone; }
  const std::vector<DL::IDownloadDetailPtr>& All() const override { return _details; }
  DL::IDownloadDetailPtr GetByKey(const Engine::Text& key) const override;
  void Clean(DL::CleanMode mode) override;

  void Add(DL::IDownloadDetailPtr detail);

 private:
  DL::DownloadEvent _onProgress;
  DL::DownloadEvent _onDone;
  std::vector<DL::IDownloadDetailPtr> _details;
};

}  // namespace Pivra::Impl::DL::Default
