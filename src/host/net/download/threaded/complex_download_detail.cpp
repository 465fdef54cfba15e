#include "host/net/download/threaded/complex_download_detail.h"

#include "engine/core/unicode.h"
#include "host/net/download/simple/http_downloader.h"
#include "host/net/download/threaded/complex_downloader_multi_thread.h"
#include "host/net/download/threaded/complex_downloader_single_thread.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

bool CanResume(const HttpHead& probed) {
  std::string units = fmt::format(",{},", Unicode::ToLower(probed.Header("Accept-Ranges")));
  std::erase(units, ' ');
  return units.find(",bytes,") != units.npos && probed.ContentLength() >= 1;
}

/// What tells this version of the resource from others.
Text VersionOf(const HttpHead& probed) {
  if (Text eTag = probed.Header("ETag"); !BareTag(eTag).empty()) return eTag;
  const Text modified = SecondsOf(probed.Header("Last-Modified"));
  return modified.IsEmpty() ? Text(std::to_string(probed.ContentLength())) : modified;
}

}  // namespace

ComplexDownloadDetail::ComplexDownloadDetail(Text url, Text destPath, DL::ComplexDownloadOptionsPtr options)
    : DownloadJob({{Listener::Waiters, Listener::Owner, Listener::Manager}}),
      _url(std::move(url)),
      _destPath(std::move(destPath)),
      _options(options ? std::move(options) : std::make_shared<DL::ComplexDownloadOptions>()),
      _http(HttpDownloader::httpFactory().For(_url)) {}

Task<> ComplexDownloadDetail::Start() { return Start(std::make_shared<DownloadTokens>(), false); }

Task<> ComplexDownloadDetail::Start(DownloadTokensPtr tokens, bool outerTokens) {
  if (!tokens) throw ArgumentNullException("tokens");
  if (_tokens) return nullptr;
  _isDone = false;
  _outerTokens = outerTokens;
  _tokens = std::move(tokens);
  return StartDownloadAsync();
}

Task<> ComplexDownloadDetail::StartDownloadAsync() {
  const auto self = Share(this);
  if (!MainThread::IsCurrent()) co_await Engine::Yield();
  ErrorPtr error;
  int32_t refusal = 0;
  try {
    const HttpHead probed = co_await Probe();
    ReportProgressToManager();
    CheckStopped();
    if (!probed.IsSuccess()) {
      refusal = probed.status;
      throw DL::DownloadErrorException(ErrorType::HttpError, "无法从服务器获取到正确的资源");
    }
    co_await Download(probed);
  } catch (...) {
    error = Explain(CurrentError());
  }
  // This may run inside `Stop`, which is to tell the listeners its own error first.
  if (!_tokens) co_await Engine::Yield();
  End(std::move(error));
  _httpCode = refusal;
}

Task<HttpHead> ComplexDownloadDetail::Probe() {
  try {
    if (!_http) throw InvalidOperationException("A download that was stopped can't be started again.");
    const HttpRequest request(HttpMethod::Head, _url);
    const HttpResponsePtr response = co_await _http->Send(request, HttpClient::Completion::WholeBody, _tokens->Token());
    co_return response->Head();
  } catch (const HttpRequestException&) {
    DownloadError(ErrorType::NetworkError, CurrentError())->Throw();
  } catch (...) {
    DownloadError(ErrorType::InternalError, CurrentError())->Throw();
  }
}

Task<> ComplexDownloadDetail::Download(HttpHead probed) {
  const bool canResume = CanResume(probed), wantsSections = _options->ThreadCount() >= 2;
  if (!canResume && (_options->Resumable() || wantsSections)) {
    throw DL::DownloadErrorException(ErrorType::OptionNotSupported, "服务端不支持断点续传和多线程下载功能");
  }
  const Text version = VersionOf(probed);
  *_options->OutputInfo() = {BareTag(version), probed.ContentLength()};
  if (const ErrorPtr error = CompareSize(*_options, probed.ContentLength())) error->Throw();

  IComplexDownloaderPtr downloader;
  if (wantsSections) downloader = std::make_shared<ComplexDownloaderMultiThread>(_url, _destPath, _options, _http);
  else downloader = std::make_shared<ComplexDownloaderSingleThread>(_url, _destPath, _options, canResume, _http);
  _downloader = downloader;
  for (const Task<> run = downloader->Start(version, probed.ContentLength(), _tokens); !run.IsCompleted();) {
    co_await NextPass(run);
    CheckStopped();
    ReportProgressToManager();
    ReportProgressToOwner();
  }
  if (!downloader->Exception()) co_await downloader->TryFinishDownload();
  CheckStopped();
}

void ComplexDownloadDetail::CheckStopped() const {
  if (!_tokens || !_http) throw OperationCanceledException();
  if (_downloader && _downloader->Exception()) _downloader->Exception()->Throw();
  _tokens->ThrowIfCancellationRequested();
}

ErrorPtr ComplexDownloadDetail::Explain(const ErrorPtr& cause) const {
  if (dynamic_cast<const DL::DownloadErrorException*>(cause.get())) return cause;
  if (!dynamic_cast<const OperationCanceledException*>(cause.get())) {
    return DownloadError(ErrorType::InternalError, cause);
  }
  if (_tokens && _tokens->IsTimedout()) return DownloadError(ErrorType::Timeout, "下载超时");
  return DownloadError(
      ErrorType::Cancelled, fmt::format("下载任务被主动或被动取消: {}\n{}", cause->Message(), cause->StackTrace()));
}

void ComplexDownloadDetail::End(ErrorPtr error) {
  _exception = std::move(error);
  Done();
  if (auto downloader = _downloader.Exchange(nullptr)) downloader->Dispose();
}

void ComplexDownloadDetail::Stop(bool manually) {
  const auto self = Share(this);
  if (!MainThread::IsCurrent()) return MainThread::Post([=] { self->Stop(manually); });
  _stopped = manually;
  _http = nullptr;
  if (auto tokens = _tokens.Exchange(nullptr)) {
    tokens->Cancel();
    if (!_outerTokens) tokens->Dispose();
  }
  End(DownloadError(ErrorType::Cancelled, "下载被主动取消"));
}

float ComplexDownloadDetail::Progress() const {
  if (IsDone()) return Exception() ? 0 : 1;
  const auto downloader = _downloader.Get();
  const auto tokens = _tokens.Get();
  return downloader && tokens && !tokens->IsCancellationRequested() ? downloader->Progress() : 0;
}

int32_t ComplexDownloadDetail::HttpCode() const {
  const auto downloader = _downloader.Get();
  return downloader ? downloader->HttpCode() : _httpCode.load();
}

}  // namespace Pivra::Impl::DL::Default
