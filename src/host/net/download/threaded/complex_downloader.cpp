#include "host/net/download/threaded/complex_downloader.h"

#include "host/net/download/files/on_disk.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;
using Asking = DownloadThread::Asking;
using Body = DownloadThread::Body;

ComplexDownloader::ComplexDownloader(Text url, Text destPath, DL::ComplexDownloadOptionsPtr options, HttpClientPtr http,
                                     Asking asking)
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
  _breakOff = CancelSource::Linked({_tokens->Token()});
  try {
    auto verifier = ChecksumVerifyRegistry::GetVerifier(_options->ChecksumType());
    const auto gaps =
        co_await OnDisk(_destPath, [&] { return OpenFiles(eTag, std::move(verifier)); }, _breakOff.Token());
    const Task<> all = FetchAll(gaps);
    do {
      co_await NextPass(all);
      OnPass();
    } while (!all.IsCompleted());
  } catch (...) {
    Fail(CurrentError());
  }
  if (_exception) Stop();
}

/// Gives the ranges that the files lack.
std::vector<WantedRange> ComplexDownloader::OpenFiles(const Text& eTag, IChecksumVerifierPtr verifier) {
  _stream = Open(BareTag(eTag), _size);
  _closing = _stop.Token().Register([this] { CloseInTurn(_destPath, _stream); });
  _stream->SetChecksumVerifier(std::move(verifier));
  std::vector<WantedRange> gaps;
  for (const FileSection& section : _stream->Sections()) {
    _downloadedBytes += section.downloaded;
    if (section.Missing() > 0 || _asking == Asking::Everything) {
      gaps.push_back({section.Next(), section.Last(), _size, eTag});
    }
  }
  return gaps;
}

Task<> ComplexDownloader::FetchAll(const std::vector<WantedRange>& gaps) {
  _unfinishedThreads = gaps.size();
  std::vector<Task<Body>> threads;
  std::vector<Task<>> outcomes;
  for (size_t i = 0; i < gaps.size(); ++i) {
    const Task<> before = i < kMostRequests ? Task<>::Completed() : threads[i - kMostRequests];
    threads.push_back(StartThread(gaps[i], before));
    outcomes.push_back(NoteOutcome(threads.back()));
  }
  return WhenAll(std::move(outcomes));
}

Task<Body> ComplexDownloader::StartThread(const WantedRange& wanted, Task<> before) {
  auto write = [self = shared_from_this()](int64_t position, std::span<const uint8_t> block) {
    self->_stream->Append(position, block);
    self->_downloadedBytes += std::ssize(block);
    self->OnWritten(std::ssize(block));
  };
  try {
    const DownloadThread thread{_http, _url, wanted, _asking, _tokens, _breakOff.Token(), _bufferSize, write};
    return thread.StartDownload(std::move(before));
  } catch (...) {
    return Task<Body>::Failed(DownloadError(ErrorType::InternalError, "下载任务被意外中止"));
  }
}

Task<> ComplexDownloader::NoteOutcome(Task<Body> thread) {
  const auto self = shared_from_this();
  // After the last thread's end nothing more comes from the server, so the download mustn't time out any more, however
  // long the main thread or the disk take.
  thread.Then([self] {
    if (--self->_unfinishedThreads == 0) self->_tokens->ResetTimeout(DownloadTokens::kNoHurry);
  });
  try {
    const Body body = co_await thread;
    _worstBody = std::max(_worstBody, body);
  } catch (...) {
    Fail(CurrentError());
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
    if (!Keeps(_worstBody)) co_await OnDisk(_destPath, [this] { _stream->Discard(); }, _breakOff.Token());
    throw DL::DownloadErrorException(ErrorType::InternalError, "下载的文件不完整");
  }
  auto finish = [this, bufferSize = _bufferSize] { return _stream->FinishWithBuffers(bufferSize); };
  const Text checksum = co_await OnDisk(_destPath, finish, _breakOff.Token());
  if (const ErrorPtr mismatch = CompareChecksum(*_options, checksum)) mismatch->Throw();
}

void ComplexDownloader::Stop() {
  _isDone = true;
  _finishing = false;
  if (_tokens) _tokens->Cancel();
  _breakOff.Cancel();  // tokens that their giver has disposed don't fire any more
  _stop.Cancel();
}

float ComplexDownloader::Progress() const {
  if (_finishing) return 1;
  return _size > 0 ? static_cast<float>(static_cast<double>(_downloadedBytes) / static_cast<double>(_size)) : 0;
}

void ComplexDownloader::Fail(const ErrorPtr& cause) {
  if (_exception) return;
  _exception = Explain(cause);
  if (auto* refused = dynamic_cast<const RefusedRequest*>(cause.get())) _httpCode = refused->httpCode;
  _breakOff.Cancel();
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
    return DownloadError(ErrorType::Cancelled, fmt::format("当前下载任务被主动或被动取消: {}\n{}{}", cause->Message(),
                                                           _asking == Asking::Section ? " " : "", cause->StackTrace()));
  } catch (...) {
    return StorageOrInternalError(cause);
  }
}

}  // namespace Pivra::Impl::DL::Default
