#pragma once

#include "host/net/download/files/multi_file_stream.h"
#include "host/net/download/web/web_request_downloader_base.h"

namespace Pivra::Impl::DL::Default {

/// Downloads all sections at the same time, each into a part file. The checksum is computed while these are joined.
class WebRequestDownloaderMultiThread final : public WebRequestDownloaderBase {
 public:
  WebRequestDownloaderMultiThread(Engine::Text url, Engine::Text destPath, const DL::ComplexDownloadOptionsPtr& options)
      : WebRequestDownloaderBase(std::move(url), std::move(destPath), options),
        _proposedSections(std::clamp(options->ThreadCount(), 1, MFSHeadData::kMostSections)) {}

 private:
  std::shared_ptr<DownloadStream> Open(const RemoteFile& file) const override {
    return std::make_shared<MultiFileStream>(
        _destPath, MFSHeadData{_proposedSections, file.length, file.version}, true);
  }
  ErrorType TypeOfIncomplete() const override { return ErrorType::InternalError; }
  Engine::ErrorPtr StorageError(const Engine::ErrorPtr& cause) const override {
    return DownloadError(ErrorType::StorageIOError, cause->Message());
  }

  const int32_t _proposedSections;  // an interrupted download keeps its own number
};

}  // namespace Pivra::Impl::DL::Default
