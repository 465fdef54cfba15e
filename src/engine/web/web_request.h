#pragma once

#include "engine/tasks/async_operation.h"
#include "engine/web/http.h"

namespace Engine {

/// Takes the body of a successful answer in place of memory. Those of failures and redirects never get here.
///
/// It is called on a worker, one call at a time, so that writing and digesting cost the frames nothing. What it throws
/// ends the request, and is its `Error`.
class DownloadHandler {
 public:
  virtual ~DownloadHandler() = default;
  virtual void Begin(const HttpHead&) {}
  virtual void Receive(std::span<const uint8_t> chunk) = 0;
  virtual void End() {}  ///< Only after a whole body.
};

/// Fetches what a URL names: "http(s)://…", "file://…", or an entry of a package, "jar:file:///…/base.apk!/assets/…".
///
///     auto request = WebRequest::Get(url);
///     co_await *request->Send();
///     if (request->ErrorText().IsEmpty()) Use(request->Data());
///
/// It goes on by itself, also while the main thread is blocked, and when nobody holds it any more.
class WebRequest {
  REFLECT()
 public:
  static std::shared_ptr<WebRequest> Get(Text url);
  HIDDEN static std::shared_ptr<WebRequest> For(HttpRequest request);  ///< With another method, headers or content.

  /// Writes the answer straight to the disk instead of memory. The file takes its place when it is complete; a failed
  /// request changes nothing there.
  void DownloadTo(Text path);
  HIDDEN void DownloadTo(std::shared_ptr<DownloadHandler> handler, size_t largestChunk = 81920);
  /// Counted from `Send`; then it fails with the text "Request timeout". 0, as at first, is no limit.
  void SetTimeout(double seconds);

  std::shared_ptr<AsyncOperation> Send();  ///< Once.
  HIDDEN void Abort();  ///< Ends it when it still runs. A call of the handler that is just running goes on.
  /// Aborts it, waits for such a call, and lets go of the data. There is no call after it.
  void Dispose();

  PROPERTY Text Url() const;
  PROPERTY bool IsDone() const;
  HIDDEN ErrorPtr Error() const;          ///< None while it runs, and when all went well.
  PROPERTY Text ErrorText() const;        ///< Its message.
  PROPERTY bool IsResponseError() const;  ///< It failed because the answer's status isn't a success.
  PROPERTY bool IsNetworkError() const;   ///< It failed in any other way.
  HIDDEN const HttpHead& Head() const;    ///< Empty until the answer begins.
  PROPERTY int32_t Status() const;        ///< Of that; 200 for files and packages.
  PROPERTY int64_t DownloadedBytes() const;
  PROPERTY float Progress() const;  ///< 0 to 1. It stays 0 while the length isn't known, and is 1 at any end.
  Bytes Data() const;               ///< None while it runs, after a failure, and with `DownloadTo`.

 private:
  class Fetch;
  explicit WebRequest(std::shared_ptr<Fetch> fetch) : _fetch(std::move(fetch)) {}
  void CheckNotSent() const;

  std::shared_ptr<Fetch> _fetch;
  std::shared_ptr<AsyncOperation> _operation;
};
using WebRequestPtr = std::shared_ptr<WebRequest>;

}  // namespace Engine
