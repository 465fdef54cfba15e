#include "host/net/download/simple/web_request_downloader.h"

#include "engine/core/unicode.h"
#include "engine/tasks/workers.h"
#include "host/net/download/download_statistics.h"

namespace Pivra::Impl::DL::Default {

using namespace Engine;

namespace {

Value Decode(const Bytes& body, DLType type) {
  if (type == DLType::String) return Text(Unicode::Decode(ViewOf(body)));
  if (type == DLType::Texture) return Texture::Decode(body);
  return AudioClip::Decode(body);
}

Task<Value> Fetch(WebRequestPtr request, DLType type) {
  const auto sending = request->Send();
  co_await Engine::Yield();
  co_await *sending;
  if (request->IsResponseError()) throw DL::DownloadErrorException(ErrorType::HttpError, "http请求错误");
  const Bytes body = request->Data();
  if (!body) throw DL::DownloadErrorException(ErrorType::NetworkError, "网络不通畅", request->Error());
  if (type == DLType::Bytes) co_return body;

  Value result = co_await Workers::Compute([body, type] { return Decode(body, type); });
  if (!result) throw DL::DownloadErrorException(ErrorType::InternalError, "The downloaded file can't be decoded.");
  co_return result;
}

}  // namespace

WebRequestDownloader::WebRequestDownloader(Text url, DLType type)
    : DownloadJob({.order = {Listener::Manager, Listener::Owner, Listener::Waiters}}),
      _url(std::move(url)),
      _type(type) {}

void WebRequestDownloader::Start() { Forget(Await(Share(this), Send())); }

Task<DL::IDownloadDetailResultPtr> WebRequestDownloader::StartAsync() {
  const Ptr self = Share(this);
  co_await Await(self, Send());
  co_return self;
}

RoutinePtr WebRequestDownloader::StartInSteps() { return Step(Share(this)); }

Task<Value> WebRequestDownloader::Send() {
  if (_request && !_exception) throw InvalidOperationException("The download has been started.");
  _isDone = _stopped = false;
  _exception = nullptr;
  _result = nullptr;
  const auto request = WebRequest::Get(_url);
  _request = request;
  return _fetch = Fetch(request, _type);
}

Task<> WebRequestDownloader::Await(Ptr self, Task<Value> fetch) {
  co_await WhenAny({fetch});  // without its error
  self->OnDownloadComplete(fetch);
}

Routine WebRequestDownloader::Step(Ptr self) {
  const Task<Value> fetch = self->Send();
  while (fetch == self->_fetch && !fetch.IsCompleted()) {
    self->ReportProgressToManager();
    co_yield nullptr;
  }
  self->OnDownloadComplete(fetch);
}

void WebRequestDownloader::OnDownloadComplete(const Task<Value>& fetch) {
  if (fetch != _fetch) return;  // it was stopped
  _fetch = nullptr;
  if (ErrorPtr error = fetch.Error()) {
    const bool isOwn = dynamic_cast<const DL::DownloadErrorException*>(error.get());
    _exception = isOwn ? error : DownloadError(ErrorType::InternalError, error);
  } else {
    _result = fetch.Result();
    ReportTraffic(_request->DownloadedBytes());
  }
  Done();
}

void WebRequestDownloader::Stop(bool manually) {
  const Ptr self = Share(this);
  if (!MainThread::IsCurrent()) return MainThread::Post([=] { self->Stop(manually); });
  _stopped = manually;
  _fetch = nullptr;
  if (auto request = _request.Exchange(nullptr)) request->Dispose();
  _exception = DownloadError(ErrorType::Cancelled, "用户主动取消了本次下载操作。");

  if (std::exchange(_isStopping, true)) return;  // a listener may dispose the download that it is told of
  if (IsDone()) ReportDoneToManager();
  else Done();
  _isStopping = false;
}

float WebRequestDownloader::Progress() const {
  const auto request = _request.Get();
  return request ? std::min(request->Progress() + 0.01f, 1.0f) : -1;
}

int32_t WebRequestDownloader::HttpCode() const {
  const auto request = _request.Get();
  return request ? request->Status() : 0;
}

}  // namespace Pivra::Impl::DL::Default
