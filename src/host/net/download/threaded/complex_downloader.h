#pragma once

#include "host/net/download/download_job.h"
#include "host/net/download/files/download_stream.h"
#include "host/net/download/threaded/download_thread.h"

namespace Pivra::Impl::DL::Default {

/// Downloads a resource whose length and version are known. Its tasks never fail: errors are in `Exception`. Use it on
/// the main thread only, but for `Progress` and `HttpCode`.
///
///     co_await downloader->Start(eTag, contentLength, tokens);
///     if (!downloader->Exception()) co_await downloader->TryFinishDownload();
class IComplexDownloader : public Engine::IDisposable {
 public:
  /// Ends when no more bytes will arrive. `eTag` is the entity tag as the server sent it, or what stands for one.
  virtual Engine::Task<> Start(Engine::Text eTag, int64_t contentLength, DownloadTokensPtr tokens) = 0;
  virtual void Stop() = 0;  ///< Cancels the tokens and closes the files, which stay for the next attempt.
  virtual Engine::Task<> TryFinishDownload() = 0;  ///< Checks the length and the checksum.

  virtual float Progress() const = 0;
  virtual bool IsDone() const = 0;  ///< Also before its start.
  virtual Engine::ErrorPtr Exception() const = 0;
  virtual int32_t HttpCode() const = 0;  ///< The status of a refused request; otherwise -1.
  virtual int32_t BufferSize() const = 0;
  virtual void SetBufferSize(int32_t value) = 0;
};
using IComplexDownloaderPtr = std::shared_ptr<IComplexDownloader>;

/// What both downloaders have in common: they open the files, fetch each missing range with a thread of its own, and
/// finish. The first error ends all threads. It lives in a `shared_ptr`, and is for one run.
class ComplexDownloader : public IComplexDownloader, public std::enable_shared_from_this<ComplexDownloader> {
 public:
  Engine::Task<> Start(Engine::Text eTag, int64_t contentLength, DownloadTokensPtr tokens) final;
  void Stop() final;
  void Dispose() final { Stop(); }
  Engine::Task<> TryFinishDownload() final;

  float Progress() const final;
  bool IsDone() const final { return _isDone; }
  Engine::ErrorPtr Exception() const final { return _exception; }
  int32_t HttpCode() const final { return _httpCode; }
  int32_t BufferSize() const final { return _bufferSize; }
  void SetBufferSize(int32_t value) final { _bufferSize = value; }

 protected:
  ComplexDownloader(Engine::Text url, Engine::Text destPath, DL::ComplexDownloadOptionsPtr options,
                    Engine::HttpClientPtr http, DownloadThread::Asking asking);

  virtual std::shared_ptr<DownloadStream> Open(const Engine::Text& eTag, int64_t size) const = 0;  ///< On a worker.
  /// Whether the next attempt may continue with what has arrived, when the worst body was of this kind.
  virtual bool Keeps(DownloadThread::Body worst) const = 0;
  virtual void OnWritten(int64_t bytes) = 0;  ///< On the reading threads.
  /// Called on the main thread, ten times a second while the threads run, and once after their end.
  virtual void OnPass() {}

  const Engine::Text _destPath;
  const DL::ComplexDownloadOptionsPtr _options;
  const DownloadThread::Asking _asking;

 private:
  /// How many requests run at the same time: half of the connections that one host gets. With more, requests to that
  /// host would wait for a connection, and their time limit would run out meanwhile.
  static constexpr size_t kMostRequests = 32;

  std::vector<WantedRange> OpenFiles(const Engine::Text& eTag, IChecksumVerifierPtr verifier);
  Engine::Task<> FetchAll(const std::vector<WantedRange>& gaps);
  Engine::Task<DownloadThread::Body> StartThread(const WantedRange& wanted, Engine::Task<> before);
  Engine::Task<> NoteOutcome(Engine::Task<DownloadThread::Body> thread);
  Engine::Task<> Conclude();
  void Fail(const Engine::ErrorPtr& cause);
  Engine::ErrorPtr Explain(const Engine::ErrorPtr& cause) const;

  const Engine::Text _url;
  const Engine::HttpClientPtr _http;
  int32_t _bufferSize = DL::downloadBufferSize;
  std::atomic<int64_t> _size = 0;
  DownloadTokensPtr _tokens;
  Engine::CancelSource _breakOff = nullptr;  // ends the threads: with the tokens, and at the first error

  std::shared_ptr<DownloadStream> _stream;  // for the workers and the threads
  Engine::CancelSource _stop;
  Engine::CancelToken::Registration _closing;  // of the stream, which a worker may just be opening

  std::atomic<int64_t> _downloadedBytes = 0;
  std::atomic<size_t> _unfinishedThreads = 0;

  DownloadThread::Body _worstBody = DownloadThread::Body::Whole;
  Engine::ErrorPtr _exception;
  std::atomic<int32_t> _httpCode = -1;
  bool _isDone = true;
  std::atomic<bool> _finishing = false;
};

}  // namespace Pivra::Impl::DL::Default
