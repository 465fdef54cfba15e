/*
 * Runs one request as a coroutine over state that the `WebRequest` and the workers share. The body
 * comes from the device or from an `HttpTransfer`, and goes through `Begin`, `Receive` and `End`
 * of a handler, which collects it in memory or writes a file. Handler calls hold one lock and
 * first check for a stop, which an abort, a disposal or the deadline can cause. Failures are
 * stored rather than thrown to the waiting caller, and error and data are handed out only once the
 * operation is done.
 */
#include "engine/web/web_request.h"

#include <mutex>

#include "engine/files/atomic_file.h"
#include "engine/tasks/workers.h"
#include "engine/web/http_transfer.h"
#include "engine/web/local_url.h"

namespace Engine {
namespace {

// Collects apart from the result and hands it over in `End`, so a body that breaks off leaves no
// partial data.
class MemoryHandler final : public DownloadHandler {
 public:
  MemoryHandler(Bytes& result, size_t longest) : _result(result), _longest(longest) {}

  void Receive(std::span<const uint8_t> chunk) override {
    if (_body.size() + chunk.size() > _longest) throw BodyTooLarge();
    _body.insert(_body.end(), chunk.begin(), chunk.end());
  }
  void End() override { _result = Bytes(std::span<const uint8_t>(_body)); }

 private:
  Bytes& _result;
  const size_t _longest;
  std::vector<uint8_t> _body;
};

class FileHandler final : public DownloadHandler {
 public:
  explicit FileHandler(Text path) : _path(std::move(path)) {}

  // The file is opened only here, and `Begin` isn't called for an answer with an error status, so
  // such an answer never touches the path.
  void Begin(const HttpHead&) override { _file.emplace(_path); }
  void Receive(std::span<const uint8_t> chunk) override { _file->Content().Write(chunk); }
  void End() override { _file->Commit(); }

 private:
  Text _path;
  std::optional<AtomicFile> _file;
};

}  // namespace

/// The request as its owner and the workers share it.
class WebRequest::Fetch {
 public:
  explicit Fetch(HttpRequest what) : request(std::move(what)) {}

  // The coroutine holds its own share of the state, which keeps the request going after its owner
  // has let go.
  static Task<> Run(std::shared_ptr<Fetch> self) {
    if (self->timeout > 0) self->_deadline.CancelAfter(self->timeout);
    try {
      Task<> fetching = LocalUrl::Is(self->request.url) ? self->FromDevice() : self->FromWeb();
      co_await fetching.OnAnyThread();
    } catch (...) {
      self->error = CurrentError();
    }
    if (self->error) co_await Workers::Enter{};  // it may have come on any thread, and a handler may be slow to go
    self->_deadline.Dispose();
    // Drops the handler before the task finishes, and with it a file that was not committed.
    self->handler = nullptr;
  }

  void Abort() { _stop.Cancel(); }

  // The stop comes before the lock: a handler call that gets the lock later sees it and throws, so
  // nothing can fill `data` again.
  void Dispose() {
    Abort();
    std::lock_guard callHasReturned(_handling);
    data = nullptr;
  }

  // Set before it runs.
  HttpRequest request;
  std::shared_ptr<DownloadHandler> handler;
  size_t largestChunk = SIZE_MAX;
  double timeout = 0;

  std::atomic<int64_t> received = 0;
  // Set after `head` is written, which then no longer changes. Other threads may read `head` only
  // once this is true.
  std::atomic<bool> hasHead = false;
  HttpHead head;

  // Read after it has run.
  ErrorPtr error;
  Bytes data;

 private:
  Task<> FromDevice() {
    co_await Workers::Enter{};
    LocalUrl::Read(request.url, [this](std::span<const uint8_t> piece) {
      if (!hasHead) Begin({200});
      Receive(piece);
    });
    // An empty file may bring no piece, yet the handler still needs its `Begin` before `End`.
    if (!hasHead) Begin({200});
    CallHandler(&DownloadHandler::End);
  }

  Task<> FromWeb() {
    HttpTransfer transfer(request);
    // Declared after the transfer that its callback uses, so it is destroyed first.
    auto registration = _stop.Token().Register([&] { transfer.Abort(WhyStopped()); });
    HttpHead answer = co_await transfer.Head().OnAnyThread();
    co_await Workers::Enter{};
    Begin(std::move(answer));
    for (HttpTransfer::Piece piece;;) {
      // Pieces that are already there are taken without leaving the worker. After a real wait the
      // code may be on the network's thread, where a handler must not block.
      if (Task<> ready = transfer.Ready(); !ready.IsCompleted()) {
        co_await ready.OnAnyThread();
        co_await Workers::Enter{};
      }
      if (!transfer.Take(piece)) break;
      Receive(piece);
    }
    CallHandler(&DownloadHandler::End);
  }

  // The head is published before its status is checked, so after a 404 `Status` can tell it,
  // though the handler sees nothing.
  void Begin(HttpHead answer) {
    head = std::move(answer);
    hasHead = true;
    head.ThrowUnlessSuccess();
    CallHandler(&DownloadHandler::Begin, head);
  }

  void Receive(std::span<const uint8_t> piece) {
    // With a largest chunk of 81920, a piece of 200000 bytes arrives as 81920, 81920 and 36160. A
    // limit of 0 would loop forever, so `DownloadTo` refuses it.
    while (!piece.empty()) {
      const size_t count = std::min(piece.size(), largestChunk);
      CallHandler(&DownloadHandler::Receive, piece.first(count));
      received += static_cast<int64_t>(count);
      piece = piece.subspan(count);
    }
  }

  void CallHandler(auto method, const auto&... arguments) {
    std::lock_guard lock(_handling);
    if (_stop.IsCancellationRequested()) WhyStopped()->Throw();
    (*handler.*method)(arguments...);
  }

  ErrorPtr WhyStopped() const {
    // The deadline also triggers `_stop`, so it has to be asked first to tell a timeout from an
    // abort.
    if (_deadline.IsCancellationRequested()) return std::make_shared<TimeoutException>("Request timeout");
    return std::make_shared<OperationCanceledException>(CancelToken(), "Request aborted");
  }

  CancelSource _deadline;
  // Initialized from `_deadline`, so it must stay declared below it.
  CancelSource _stop = CancelSource::Linked({_deadline.Token()});
  std::recursive_mutex _handling;  // a handler may dispose its own request
};

WebRequestPtr WebRequest::Get(Text url) { return For({HttpMethod::Get, std::move(url)}); }

WebRequestPtr WebRequest::For(HttpRequest request) {
  return WebRequestPtr(new WebRequest(std::make_shared<Fetch>(std::move(request))));
}

void WebRequest::CheckNotSent() const {
  if (_operation) throw InvalidOperationException("The request has been sent.");
}

void WebRequest::DownloadTo(Text path) { DownloadTo(std::make_shared<FileHandler>(std::move(path)), SIZE_MAX); }

void WebRequest::DownloadTo(std::shared_ptr<DownloadHandler> handler, size_t largestChunk) {
  CheckNotSent();
  if (largestChunk == 0) throw ArgumentOutOfRangeException("largestChunk");
  _fetch->handler = std::move(handler);
  _fetch->largestChunk = largestChunk;
}

void WebRequest::SetTimeout(double seconds) {
  CheckNotSent();
  _fetch->timeout = seconds;
}

std::shared_ptr<AsyncOperation> WebRequest::Send() {
  CheckNotSent();
  const size_t longest = LocalUrl::Is(Url().View()) ? SIZE_MAX : kLargestBodyInMemory;  // the device's own files do end
  if (!_fetch->handler) _fetch->handler = std::make_shared<MemoryHandler>(_fetch->data, longest);
  return _operation = std::make_shared<AsyncOperation>(Fetch::Run(_fetch));
}

void WebRequest::Abort() { _fetch->Abort(); }
void WebRequest::Dispose() { _fetch->Dispose(); }

const HttpHead& WebRequest::Head() const {
  static const HttpHead& none = *new HttpHead();
  return _fetch->hasHead ? _fetch->head : none;
}

float WebRequest::Progress() const {
  if (IsDone()) return 1;
  const auto length = static_cast<double>(Head().ContentLength());
  return length > 0 ? static_cast<float>(std::min(static_cast<double>(DownloadedBytes()) / length, 1.0)) : 0;
}

Text WebRequest::Url() const { return _fetch->request.url; }
bool WebRequest::IsDone() const { return _operation && _operation->IsDone(); }
ErrorPtr WebRequest::Error() const { return IsDone() ? _fetch->error : nullptr; }
Text WebRequest::ErrorText() const { return Error() ? Error()->Message() : nullptr; }
// Status 0 means that no head came. A timeout or a handler's failure after a 200 counts as a
// network error.
bool WebRequest::IsResponseError() const { return Error() && Status() != 0 && !Head().IsSuccess(); }
bool WebRequest::IsNetworkError() const { return Error() && !IsResponseError(); }
int32_t WebRequest::Status() const { return Head().status; }
int64_t WebRequest::DownloadedBytes() const { return _fetch->received; }
// A worker writes the data without a lock that this takes, so it isn't touched before the end.
Bytes WebRequest::Data() const { return IsDone() ? _fetch->data : nullptr; }

}  // namespace Engine
