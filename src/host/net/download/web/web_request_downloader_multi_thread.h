#pragma once

#include "host/net/download/files/multi_file_stream.h"
#include "host/net/download/web/web_request_downloader_base.h"

namespace Pivra::Impl::DL::Default {

/// A request for each section, side by side, into part files. The checksum is computed while they are joined.
class WebRequestDownloaderMultiThread final : public WebRequestDownloaderBase {
 public:
  /// Each takes an open file, and a process has only so many.
  static constexpr int32_t kMostSections = 256;

  WebRequestDownloaderMultiThread(Engine::Text url, Engine::Text destPath,
                                  const DL::ComplexDownloadOptionsPtr& options);

 private:
  std::shared_ptr<DownloadStream> Open(const RemoteFile& file) override;
  std::vector<FileSection> Sections() const override;
  void Write(int64_t position, std::span<const uint8_t> chunk) override { _stream->Write(position, chunk); }
  void Discard() override;
  Engine::Text Finish() override;

  ErrorType TypeOfIncomplete() const override { return ErrorType::InternalError; }
  Engine::ErrorPtr StorageError(const Engine::ErrorPtr& cause) const override {
    return DownloadError(ErrorType::StorageIOError, cause->Message());
  }

  const int32_t _proposedSections;  // an interrupted download keeps its own number
  const int64_t _bufferSize = DL::downloadBufferSize;
  std::shared_ptr<MultiFileStream> _stream;
};

}  // namespace Pivra::Impl::DL::Default
