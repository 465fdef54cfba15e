#include "host/net/download/threaded/complex_downloader_single_thread.h"

#include "engine/files/files.h"
#include "host/net/download/download_statistics.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

ComplexDownloaderSingleThread::ComplexDownloaderSingleThread(
    Text url, Text destPath, DL::ComplexDownloadOptionsPtr options, bool resumable, HttpClientPtr http)
    : ComplexDownloader(std::move(url), std::move(destPath), std::move(options), std::move(http),
                        resumable ? DownloadThread::Asking::Rest : DownloadThread::Asking::Everything) {}

std::shared_ptr<DownloadStream> ComplexDownloaderSingleThread::Open(const Text& eTag, int64_t size) {
  if (!IsResumable() && Files::FileExists(_destPath)) Files::DeleteFile(_destPath);
  _file = std::make_shared<NormalDownloadStream>(_destPath, eTag, size);
  return _file;
}

std::vector<ComplexDownloader::Gap> ComplexDownloaderSingleThread::Gaps() const {
  const Gap rest{_file->Length(), _file->Head().Size - 1};
  if (IsResumable() && rest.first > rest.last) return {};
  return {rest};
}

void ComplexDownloaderSingleThread::Write(int64_t, std::span<const uint8_t> block) {
  _file->Write(block);
  ReportTraffic(std::ssize(block));
}

}  // namespace Pivra::Impl::DL::Default
