#pragma once

#include "host/net/download/download_statistics.h"
#include "host/net/download/files/normal_download_stream.h"
#include "host/net/download/threaded/complex_downloader.h"

namespace Pivra::Impl::DL::Default {

/// One request, written straight into the destination. A stop or an error leaves what has come for the next attempt; a
/// body that merely ends too soon doesn't.
///
///     auto downloader = std::make_shared<ComplexDownloaderSingleThread>(url, path, options, serverCanResume, http);
class ComplexDownloaderSingleThread final : public ComplexDownloader {
 public:
  ComplexDownloaderSingleThread(Engine::Text url, Engine::Text destPath, DL::ComplexDownloadOptionsPtr options,
                                bool resumable, Engine::HttpClientPtr http)
      : ComplexDownloader(std::move(url), std::move(destPath), std::move(options), std::move(http),
                          resumable ? DownloadThread::Asking::Rest : DownloadThread::Asking::Everything) {}

 private:
  std::shared_ptr<DownloadStream> Open(const Engine::Text& eTag, int64_t size) const override {
    return std::make_shared<NormalDownloadStream>(_destPath, eTag, size, _asking == DownloadThread::Asking::Rest);
  }
  bool Keeps(DownloadThread::Body) const override { return false; }
  void OnWritten(int64_t bytes) override { ReportTraffic(bytes); }
};

}  // namespace Pivra::Impl::DL::Default
