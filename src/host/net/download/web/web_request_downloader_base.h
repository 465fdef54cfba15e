#pragma once

#include "engine/web/web_request.h"
#include "host/net/download/download_job.h"
#include "host/net/download/files/download_stream.h"
#include "host/net/download/web/arrivals.h"
#include "host/net/download/web/remote_file.h"

namespace Pivra::Impl::DL::Default {

/// Downloads a file whose length and version are known. Each object is for one transfer. Use it on the main thread only,
/// but for `Progress`.
///
///     co_await downloader->Start(eTag, contentLength, resumable, tokens);
///     if (downloader->Exception()) ...
class IWebRequestDownloader : public Lumora::Corla::IDestroyable {
 public:
  virtual float Progress() const = 0;
  virtual Engine::ErrorPtr Exception() const = 0;
  virtual bool IsDone() const = 0;
  virtual int32_t HttpCode() const = 0;
  /// The task fails when the tokens fire, and with unexpected errors. All other errors are in `Exception`.
  virtual Engine::Task<> Start(Engine::Text eTag, int64_t contentLength, bool resumable, DownloadTokensPtr tokens) = 0;
  /// Ends the requests and closes the files, which stay for the next attempt. It doesn't wait: a write that is running
  /// closes the files when it returns.
  virtual void Stop() = 0;
};

/// What both kinds of transfers have in common: they open the files, request the missing part of every section at the
/// same time, and finish. Derived classes decide how the sections lie on the disk.
///
/// After a failure of the network or the disk, the bytes that have arrived stay. After a wrong answer, or when a
/// section is too short in the end, everything is discarded, because continuing would only lead to the same error.
class WebRequestDownloaderBase : public IWebRequestDownloader,
                                 public std::enable_shared_from_this<WebRequestDownloaderBase> {
 public:
  WebRequestDownloaderBase(Engine::Text url, Engine::Text destPath, DL::ComplexDownloadOptionsPtr options)
      : _destPath(std::move(destPath)), _url(std::move(url)), _options(std::move(options)) {}

  float Progress() const override;  ///< The mean of the sections', whatever their lengths.
  Engine::ErrorPtr Exception() const override { return _exception; }
  bool IsDone() const override { return _stop.IsCancellationRequested(); }
  int32_t HttpCode() const override { return -1; }
  Engine::Task<> Start(Engine::Text eTag, int64_t contentLength, bool resumable, DownloadTokensPtr tokens) override;
  void Stop() override;
  bool Destroyed() const override { return false; }
  void Dispose() override { Stop(); }

 protected:
  virtual std::shared_ptr<DownloadStream> Open(const RemoteFile& file) const = 0;  ///< Called on a worker.
  virtual ErrorType TypeOfIncomplete() const = 0;
  virtual Engine::ErrorPtr StorageError(const Engine::ErrorPtr& cause) const = 0;

  struct DownloadThread {
    FileSection section;            ///< The section as it was at the start.
    Engine::WebRequestPtr request;  ///< None when nothing was missing.
  };
  using Threads = std::vector<DownloadThread>;
  Synchronized<Threads> _threads;  ///< The threads of the download, until it stops.
  const Engine::Text _destPath;

 private:
  class Handler;

  Engine::Task<> Transfer();
  std::vector<FileSection> OpenFiles(IChecksumVerifierPtr verifier);
  Engine::Task<> Fetch(std::vector<FileSection> sections);
  void ThrowFirstFailure() const;
  void EndRequests();
  Engine::Text FinishFiles(bool isSound);
  void ThrowIfBrokenOff() const;

  const Engine::Text _url;
  const DL::ComplexDownloadOptionsPtr _options;
  const int32_t _bufferSize = DL::downloadBufferSize;
  RemoteFile _file;
  std::shared_ptr<DownloadStream> _stream;  // for the workers
  DownloadTokensPtr _tokens;                // none before the start
  std::shared_ptr<Arrivals> _arrivals;
  Engine::ErrorPtr _exception;
  mutable std::atomic<float> _lastProgress = 0;

  Engine::CancelSource _stop;
  Engine::CancelToken::Registration _closing;  // of the stream, which a worker may just be opening
};

}  // namespace Pivra::Impl::DL::Default
