#include "host/net/download/threaded/complex_downloader_multi_thread.h"

#include <limits>

#include "host/net/download/download_statistics.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

ComplexDownloaderMultiThread::ComplexDownloaderMultiThread(Text url, Text destPath,
                                                           DL::ComplexDownloadOptionsPtr options, HttpClientPtr http)
    : ComplexDownloader(
          std::move(url), std::move(destPath), std::move(options), std::move(http), DownloadThread::Asking::Section),
      _threadCount(_options->ThreadCount()) {}

std::shared_ptr<DownloadStream> ComplexDownloaderMultiThread::Open(const Text& eTag, int64_t size) {
  _parts = std::make_shared<MultiFileStream>(_destPath, MFSHeadData{_threadCount, size, eTag}, true);
  return _parts;
}

std::vector<ComplexDownloader::Gap> ComplexDownloaderMultiThread::Gaps() const {
  std::vector<Gap> gaps;
  for (int32_t i = 0; i < _parts->SectionCount(); ++i) {
    const MFSPartData section = _parts->GetSectionHeadData(i);
    const Gap rest{_parts->GetSectionPosition(i, false), section.Start + section.Length - 1};
    if (rest.first <= rest.last) gaps.push_back(rest);
  }
  return gaps;
}

Text ComplexDownloaderMultiThread::Finish() {
  const int64_t bufferSize = int64_t{BufferSize()} * _parts->SectionCount();
  return _parts->ExportToDisk(
      true, true, static_cast<int32_t>(std::clamp<int64_t>(bufferSize, 1, std::numeric_limits<int32_t>::max())));
}

void ComplexDownloaderMultiThread::Abandon(DownloadThread::Body worst) {
  if (worst != DownloadThread::Body::TooLong) return;
  _parts->Dispose();
  MultiFileStream::Delete(_destPath);
}

void ComplexDownloaderMultiThread::Write(int64_t position, std::span<const uint8_t> block) {
  _parts->Write(position, block);
  _unreportedBytes += std::ssize(block);
}

void ComplexDownloaderMultiThread::OnPass() {
  if (const int64_t bytes = _unreportedBytes.exchange(0)) ReportTraffic(bytes);
}

}  // namespace Pivra::Impl::DL::Default
