/*
 * Keeps the sections of a download in a MultiFileStream and joins them at the end. Open creates
 * the stream that the other methods use, so it has to come first.
 */
#include "host/net/download/web/web_request_downloader_multi_thread.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

WebRequestDownloaderMultiThread::WebRequestDownloaderMultiThread(Text url, Text destPath,
                                                                 const DL::ComplexDownloadOptionsPtr& options)
    : WebRequestDownloaderBase(std::move(url), std::move(destPath), options),
      _proposedSections(std::clamp(options->ThreadCount(), 1, kMostSections)) {}

std::shared_ptr<DownloadStream> WebRequestDownloaderMultiThread::Open(const RemoteFile& file) {
  const MFSHeadData proposal{_proposedSections, file.length, file.version};
  return _stream = std::make_shared<MultiFileStream>(_destPath, proposal, true);
}

// Asks the stream for the number of sections, since an interrupted download may have another one
// than was proposed.
std::vector<FileSection> WebRequestDownloaderMultiThread::Sections() const {
  std::vector<FileSection> sections;
  for (int32_t i = 0; i < _stream->SectionCount(); ++i) {
    const MFSPartData part = _stream->GetSectionHeadData(i);
    sections.push_back({part.Start, part.Length, _stream->GetSectionPosition(i, true)});
  }
  return sections;
}

void WebRequestDownloaderMultiThread::Discard() {
  // Disposed first, so that the stream is done with the part files before they are deleted.
  _stream->Dispose();
  MultiFileStream::Delete(_destPath);
}

Text WebRequestDownloaderMultiThread::Finish() {
  constexpr int64_t kLargestBuffer = 8 << 20;
  // Grows with the sections up to 8 MiB: at 1 MiB each, 4 sections give 4 MiB and 16 give 8. The
  // cap also keeps the value within int32_t.
  const int64_t bufferSize = std::clamp<int64_t>(_bufferSize * _stream->SectionCount(), 1, kLargestBuffer);
  return _stream->ExportToDisk(true, true, static_cast<int32_t>(bufferSize));
}

}  // namespace Pivra::Impl::DL::Default
