#pragma once

#include "host/net/download/download_statistics.h"
#include "host/net/download/files/multi_file_stream.h"
#include "host/net/download/threaded/complex_downloader.h"

namespace Pivra::Impl::DL::Default {

/// Sections side by side, each into its part file, and joined at the end. The parts outlast stops, errors and broken
/// connections, and the next attempt asks each for its rest.
///
///     auto downloader = std::make_shared<ComplexDownloaderMultiThread>(url, path, options, http);
class ComplexDownloaderMultiThread final : public ComplexDownloader {
 public:
  ComplexDownloaderMultiThread(Engine::Text url, Engine::Text destPath, DL::ComplexDownloadOptionsPtr options,
                               Engine::HttpClientPtr http)
      : ComplexDownloader(
            std::move(url), std::move(destPath), std::move(options), std::move(http), DownloadThread::Asking::Section),
        _proposedSections(std::min(_options->ThreadCount(), MFSHeadData::kMostSections)) {}

 private:
  std::shared_ptr<DownloadStream> Open(const Engine::Text& eTag, int64_t size) const override {
    return std::make_shared<MultiFileStream>(_destPath, MFSHeadData{_proposedSections, size, eTag}, true);
  }
  bool Keeps(DownloadThread::Body worst) const override { return worst == DownloadThread::Body::Short; }
  void OnWritten(int64_t bytes) override { _unreportedBytes += bytes; }
  void OnPass() override {
    if (const int64_t bytes = _unreportedBytes.exchange(0)) ReportTraffic(bytes);
  }

  const int32_t _proposedSections;  // an interrupted download keeps its own number
  std::atomic<int64_t> _unreportedBytes = 0;
};

}  // namespace Pivra::Impl::DL::Default
