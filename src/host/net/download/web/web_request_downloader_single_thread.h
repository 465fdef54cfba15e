#pragma once

#include "host/net/download/files/normal_download_stream.h"
#include "host/net/download/web/web_request_downloader_base.h"

namespace Pivra::Impl::DL::Default {

/// One request, straight into the destination. The checksum is computed while it is written.
class WebRequestDownloaderSingleThread final : public WebRequestDownloaderBase {
 public:
  using WebRequestDownloaderBase::WebRequestDownloaderBase;

  int32_t HttpCode() const override;  ///< Of the request while there is one.

 private:
  std::shared_ptr<DownloadStream> Open(const RemoteFile& file) override;
  std::vector<FileSection> Sections() const override { return {{0, _stream->Head().Size, _stream->Length()}}; }
  void Write(int64_t, std::span<const uint8_t> chunk) override { _stream->Write(chunk); }
  void Discard() override { _stream->SetLength(0); }
  Engine::Text Finish() override { return _stream->Finish(); }

  ErrorType TypeOfIncomplete() const override { return ErrorType::ContentIncomplete; }
  Engine::ErrorPtr StorageError(const Engine::ErrorPtr& cause) const override {
    return DownloadError(ErrorType::StorageIOError, cause);
  }

  std::shared_ptr<NormalDownloadStream> _stream;
};

}  // namespace Pivra::Impl::DL::Default
