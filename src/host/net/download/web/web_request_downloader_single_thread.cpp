/*
 * Fetches the whole file with one request into a NormalDownloadStream.
 */
#include "host/net/download/web/web_request_downloader_single_thread.h"

#include "engine/files/files.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

int32_t WebRequestDownloaderSingleThread::HttpCode() const {
  return _threads.empty() || !_threads[0].request ? -1 : _threads[0].request->Status();
}

std::shared_ptr<DownloadStream> WebRequestDownloaderSingleThread::Open(const RemoteFile& file) {
  // What lies at the destination can't be continued in this case, so it goes before the stream
  // opens the path.
  if (!file.resumable && Files::FileExists(_destPath)) Files::DeleteFile(_destPath);
  return _stream = std::make_shared<NormalDownloadStream>(_destPath, file.version, file.length);
}

}  // namespace Pivra::Impl::DL::Default
