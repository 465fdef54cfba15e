#include "host/net/download/web/web_request_download_detail.h"

#include "engine/web/local_url.h"
#include "host/net/download/web/web_request_downloader_multi_thread.h"
#include "host/net/download/web/web_request_downloader_single_thread.h"
#include "host/services/log/log.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

Task<> EndOf(std::shared_ptr<AsyncOperation> operation) { co_await *operation; }

}  // namespace

WebRequestDownloadDetail::WebRequestDownloadDetail(Text url, Text destPath, DL::ComplexDownloadOptionsPtr options)
    : DownloadJob({.order = {Listener::Waiters, Listener::Owner, Listener::Manager}, .needsOwner = false}),
      _url(std::move(url)),
      _destPath(std::move(destPath)),
      _options(std::move(options)) {}

void WebRequestDownloadDetail::Start(const CancelSource& source) {
  if (_tokens || _stopped) return;
  _tokens = std::make_shared<DownloadTokens>(source.Token());
  Forget(Run());
}

float WebRequestDownloadDetail::Progress() const {
  if (IsDone()) return _exception ? 0 : 1;
  const auto downloader = _downloader.Get();
  return downloader ? downloader->Progress() : 0;
}

void WebRequestDownloadDetail::Stop() {
  auto self = Share(this);
  if (!MainThread::IsCurrent()) return MainThread::Post([self] { self->Stop(); });
  _stopped = true;
  if (_tokens) _tokens->Cancel();
  Release();
  Error(ErrorType::Cancelled, "下载被取消");
}

Task<> WebRequestDownloadDetail::Run() {
  auto self = Share(this);
  ErrorPtr failure;
  try {
    failure = co_await Download();
  } catch (const OperationCanceledException& cancellation) {
    if (!_stopped) failure = WhyBrokenOff(cancellation);
  } catch (...) {
    failure = DownloadError(ErrorType::InternalError, CurrentError());
  }
  if (!_stopped) Release();
  if (_stopped) co_return;  // a listener of the traffic may have stopped it in `Release`
  _exception = std::move(failure);
  Done();
}

Task<ErrorPtr> WebRequestDownloadDetail::Download() {
  const WebRequestPtr probe = WebRequest::For({HttpMethod::Head, _url});
  const auto answered = LocalUrl::Is(_url) ? nullptr : probe->Send();
  co_await Engine::Yield();  // so that it never ends inside `Start`
  if (!answered) co_return DownloadError(ErrorType::NetworkError, fmt::format("Not a URL of the web: {}", _url));
  co_await UnlessBrokenOff(EndOf(answered));
  if (probe->Error()) co_return FailureOf(*probe);
  ReportProgressToManager();
  _tokens->ThrowIfCancellationRequested();

  const RemoteFile file = RemoteFile::Of(probe->Head());
  const auto downloader = DownloaderFor(file);
  _downloader = downloader;
  _options->OutputInfo()->ETag = file.version;
  _options->OutputInfo()->ContentLength = file.length;
  if (ErrorPtr error = CompareSize(*_options, file.length)) co_return error;
  const Task<> transfer = downloader->Start(file.version, file.length, file.resumable, _tokens);
  do {
    co_await UnlessBrokenOff(NextPass(transfer));
    if (downloader->Exception()) break;
    ReportProgressToManager();
    ReportProgressToOwner();
  } while (!transfer.IsCompleted());
  co_await UnlessBrokenOff(transfer);
  co_return downloader->Exception();
}

ErrorPtr WebRequestDownloadDetail::FailureOf(const WebRequest& probe) {
  if (probe.IsNetworkError()) return DownloadError(ErrorType::NetworkError, probe.ErrorText());
  _httpCode = probe.Status();
  return DownloadError(ErrorType::HttpError, probe.ErrorText());
}

std::shared_ptr<IWebRequestDownloader> WebRequestDownloadDetail::DownloaderFor(const RemoteFile& file) const {
  if (!_options) throw ArgumentNullException("options");
  if (_destPath.IsBlank()) throw ArgumentException("The download has no destination.", "destPath");
  const bool wantsSections = _options->ThreadCount() >= 2;
  if (file.resumable && wantsSections) {
    return std::make_shared<WebRequestDownloaderMultiThread>(_url, _destPath, _options);
  }
  if (!file.resumable && (wantsSections || _options->Resumable())) {
    Log::Warning(Text("服务端不支持断点续传和多线程下载功能 for: " + _url));
  }
  return std::make_shared<WebRequestDownloaderSingleThread>(_url, _destPath, _options);
}

/// Waits for the work, but not longer than until the tokens fire. Then it throws a cancellation.
Task<> WebRequestDownloadDetail::UnlessBrokenOff(Task<> work) {
  TaskSource<> fired;
  auto registration = _tokens->Token().Register([fired] { fired.SetResult(); });
  co_await WhenAny({work, fired.Get()});
  _tokens->ThrowIfCancellationRequested();
  co_await work;
}

ErrorPtr WebRequestDownloadDetail::WhyBrokenOff(const Engine::Exception& cancellation) const {
  if (_downloader && _downloader->Exception()) return DownloadError(ErrorType::Cancelled, _downloader->Exception());
  if (_tokens->IsTimedout()) return DownloadError(ErrorType::Timeout, "下载超时");
  return DownloadError(
      ErrorType::Cancelled,
      fmt::format("下载任务被主动或被动取消： {}\n{}", cancellation.Message(), cancellation.StackTrace()));
}

/// Called before the listeners are told of the end, so that the files are closed and all traffic is reported by then.
void WebRequestDownloadDetail::Release() {
  if (auto downloader = _downloader.Get()) downloader->Dispose();
  _downloader = nullptr;
  if (_tokens) _tokens->Dispose();
}

}  // namespace Pivra::Impl::DL::Default
