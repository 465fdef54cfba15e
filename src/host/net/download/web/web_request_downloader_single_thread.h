#pragma once

#include "host/net/download/files/normal_download_stream.h"
#include "host/net/download/web/web_request_downloader_base.h"

namespace Pivra::Impl::DL::Default {

/// Downloads the file with one request, straight into the destination. The checksum is computed while it is written.
class WebRequestDownloaderSingleThread final : public WebRequestDownloaderBase {
 public:
  using WebRequestDownloaderBase::WebRequestDownloaderBase;

  /// The status of the answer, or -1 when there is no request.
  int32_t HttpCode() const override {
    const Threads threads = _threads;
    return threads.empty() || !threads[0].request ? -1 : threads[0].request->Status();
  }

 private:
  std::shared_ptr<DownloadStream> Open(const RemoteFile& file) const override {
    return std::make_shared<NormalDownloadStream>(_destPath, file.version, file.length, file.resumable);
  }
  ErrorType TypeOfIncomplete() const override { return ErrorType::ContentIncomplete; }
  Engine::ErrorPtr StorageError(const Engine::ErrorPtr& cause) const override {
    return DownloadError(ErrorType::StorageIOError, cause);
  }
};

}  // namespace Pivra::Impl::DL::Default
