#include "host/net/download/threaded/complex_downloader.h"

#include "host/net/download/files/on_disk.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;
using Body = DownloadThread::Body;

ComplexDownloader::ComplexDownloader(Text url, Text destPath, DL::ComplexDownloadOptionsPtr options, HttpClientPtr http,
                                     DownloadThread::Asking asking)
    : _destPath(std::move(destPath)),
      _options(std::move(options)),
      _asking(asking),
      _url(std::move(url)),
      _http(std::move(http)) {}

Task<> ComplexDownloader::Start(Text eTag, int64_t contentLength, DownloadTokensPtr tokens) {
  const auto self = shared_from_this();
  _isDone = false;
  _size = contentLength;
  _tokens = std::move(tokens);
  _stop = CancelSource::Linked({_tokens->Token()});
  try {
    auto verifier = ChecksumVerifyRegistry::GetVerifier(_options->ChecksumType());
    const auto gaps = co_await OnDisk(_destPath, [&] { return OpenFiles(eTag, std::move(verifier)); }, _stop.Token());
    _unfinishedFetches = gaps.size();
    std::vector<Task<>> fetches;
    for (auto [first, last] : gaps) fetches.push_back(Fetch({first, last, _size, eTag}));
    const Task<> all = WhenAll(std::move(fetches));
    do {
      co_await NextPass(all);
      OnPass();
    } while (!all.IsCompleted());
  } catch (...) {
    Fail(CurrentError());
  }
  if (_exception) Stop();
}

std::vector<ComplexDownloader::Gap> ComplexDownloader::OpenFiles(const Text& eTag, IChecksumVerifierPtr verifier) {
  const auto stream = Open(BareTag(eTag), _size);
  {
    std::lock_guard lock(_streamMutex);
    _stream = stream;
  }
  if (_stop.IsCancellationRequested()) {  // `Stop` may have found nothing to close
    stream->Dispose();
    throw OperationCanceledException();
  }
  stream->SetChecksumVerifier(std::move(verifier));
  std::vector<Gap> gaps = Gaps();
  int64_t present = _size;
  for (auto [first, last] : gaps) present -= last - first + 1;
  _downloadedBytes = present;
  return gaps;
}

Task<> ComplexDownloader::Fetch(WantedRange wanted) {
  const auto self = shared_from_this();
  auto write = [self](int64_t position, std::span<const uint8_t> block) {
    self->Write(position, block);
    self->_downloadedBytes += std::ssize(block);
  };
  Task<Body> reading;
  try {
    reading = DownloadThread{_http, _url, wanted, _asking, _tokens, _stop.Token(), _bufferSize, write}.StartDownload();
    // From the last thread's end on nothing is awaited from the server, however long the main thread or the disk take.
    reading.Then([self] {
      if (--self->_unfinishedFetches == 0) self->_tokens->ResetTimeout(DownloadTokens::kNoHurry);
    });
    const Body body = co_await reading;
    _worstBody = std::max(_worstBody, body);
  } catch (...) {
    Fail(reading ? CurrentError() : DownloadError(ErrorType::InternalError, "下载任务被意外中止"));
  }
}

Task<> ComplexDownloader::TryFinishDownload() {
  if (_isDone) co_return;
  const auto self = shared_from_this();
  _finishing = true;
  try {
    co_await Conclude();
  } catch (...) {
    Fail(CurrentError());
    Stop();
  }
  _isDone = true;
}

Task<> ComplexDownloader::Conclude() {
  _tokens->ThrowIfCancellationRequested();
  if (_worstBody != Body::Whole) {
    co_await OnDisk(_destPath, [this] { Abandon(_worstBody); }, _stop.Token());
    throw DL::DownloadErrorException(ErrorType::InternalError, "下载的文件不完整");
  }
  const Text checksum = co_await OnDisk(_destPath, [this] { return Finish(); }, _stop.Token());
  if (const ErrorPtr mismatch = CompareChecksum(*_options, checksum)) mismatch->Throw();
}

void ComplexDownloader::Stop() {
  _isDone = true;
  _finishing = false;
  if (_tokens) _tokens->Cancel();
  _stop.Cancel();  // tokens that their giver has disposed don't fire any more
  std::lock_guard lock(_streamMutex);
  if (_stream) _stream->Dispose();
}

float ComplexDownloader::Progress() const {
  if (_finishing) return 1;
  return _size > 0 ? static_cast<float>(static_cast<double>(_downloadedBytes) / static_cast<double>(_size)) : 0;
}

void ComplexDownloader::Fail(const ErrorPtr& cause) {
  if (_exception) return;
  _exception = Explain(cause);
  if (auto* refused = dynamic_cast<const RefusedRequest*>(cause.get())) _httpCode = refused->httpCode;
  _stop.Cancel();
}

ErrorPtr ComplexDownloader::Explain(const ErrorPtr& cause) const {
  auto cancellation = [this] {
    return _tokens->IsTimedout() ? DownloadError(ErrorType::Timeout, "请求超时")
                                 : DownloadError(ErrorType::Cancelled, "下载被取消");
  };
  try {
    cause->Throw();
  } catch (const DL::DownloadErrorException&) {
    return cause;
  } catch (const RefusedRequest&) {
    return DownloadError(ErrorType::HttpError, cause->Message());
  } catch (const HttpRequestException&) {
    return DownloadError(ErrorType::NetworkError, "网络不稳定: " + cause->Message());
  } catch (const OperationCanceledException&) {
    return cancellation();
  } catch (const ObjectDisposedException&) {
    if (_tokens->IsCancellationRequested()) return cancellation();  // which has ended a blocked read
    return DownloadError(
        ErrorType::Cancelled, fmt::format("当前下载任务被主动或被动取消: {}\n{}{}", cause->Message(),
                                          _asking == DownloadThread::Asking::Section ? " " : "", cause->StackTrace()));
  } catch (...) {
    return StorageOrInternalError(cause);
  }
}

}  // namespace Pivra::Impl::DL::Default
