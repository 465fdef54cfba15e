#pragma once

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
                                bool resumable, Engine::HttpClientPtr http);

 private:
  bool IsResumable() const { return _asking == DownloadThread::Asking::Rest; }

  std::shared_ptr<DownloadStream> Open(const Engine::Text& eTag, int64_t size) override;
  std::vector<Gap> Gaps() const override;
  Engine::Text Finish() override { return _file->Finish(); }
  void Abandon(DownloadThread::Body) override { _file->SetLength(0); }
  void Write(int64_t position, std::span<const uint8_t> block) override;

  std::shared_ptr<NormalDownloadStream> _file;
};

}  // namespace Pivra::Impl::DL::Default
