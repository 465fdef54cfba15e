#pragma once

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
                               Engine::HttpClientPtr http);

 private:
  std::shared_ptr<DownloadStream> Open(const Engine::Text& eTag, int64_t size) override;
  std::vector<Gap> Gaps() const override;
  Engine::Text Finish() override;
  void Abandon(DownloadThread::Body worst) override;
  void Write(int64_t position, std::span<const uint8_t> block) override;
  void OnPass() override;

  const int32_t _threadCount;
  std::shared_ptr<MultiFileStream> _parts;
  std::atomic<int64_t> _unreportedBytes = 0;
};

}  // namespace Pivra::Impl::DL::Default
