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
  virtual void End() {}  ///< Called when the whole body has arrived. After a failure it isn't called.
};

/// Fetches what a URL names: "http(s)://…", "file://…", or an entry of a package, "jar:file:///…/base.apk!/assets/…".
///
///     auto request = WebRequest::Get(url);
///     co_await *request->Send();
///     if (request->ErrorText().IsEmpty()) Use(request->Data());
///
/// A request goes on even while the main thread is blocked, and when nobody refers to it any more.
class WebRequest {
  REFLECT()
 public:
  static std::shared_ptr<WebRequest> Get(Text url);
  HIDDEN static std::shared_ptr<WebRequest> For(HttpRequest request);  ///< With another method, headers or content.

  /// Writes the answer straight to the disk instead of memory. The file takes its place when it is complete; a failed
  /// request changes nothing there.
  void DownloadTo(Text path);
  HIDDEN void DownloadTo(std::shared_ptr<DownloadHandler> handler, size_t largestChunk = 81920);
  /// Limits the time from `Send` on. A request that takes longer fails with the text "Request timeout". 0, the default,
  /// sets no limit.
  void SetTimeout(double seconds);

  std::shared_ptr<AsyncOperation> Send();  ///< Sends the request. A request can be sent only once.
  /// Ends the request if it is still running. A call of the handler that is running at that moment goes on.
  HIDDEN void Abort();
  /// Ends the request and frees the data. It waits for a running call of the handler, and no call comes after it.
  void Dispose();

  PROPERTY Text Url() const;
  PROPERTY bool IsDone() const;
  HIDDEN ErrorPtr Error() const;    ///< The request's error, or none while it runs and after a success.
  PROPERTY Text ErrorText() const;  ///< The error's message, or none without an error.
  /// Whether the request failed because the server answered with an error status.
  PROPERTY bool IsResponseError() const;
  PROPERTY bool IsNetworkError() const;  ///< Whether the request failed for any other reason.
  HIDDEN const HttpHead& Head() const;   ///< Empty until the answer begins.
  PROPERTY int32_t Status() const;       ///< The answer's HTTP status. For files and packages it is 200.
  PROPERTY int64_t DownloadedBytes() const;
  /// The progress from 0 to 1. It stays 0 while the length isn't known, and is 1 when the request has ended, even by a
  /// failure.
  PROPERTY float Progress() const;
  Bytes Data() const;  ///< The answer's body. None while the request runs, after a failure, and with `DownloadTo`.

 private:
  class Fetch;
  explicit WebRequest(std::shared_ptr<Fetch> fetch) : _fetch(std::move(fetch)) {}
  void CheckNotSent() const;

  std::shared_ptr<Fetch> _fetch;
  std::shared_ptr<AsyncOperation> _operation;
};
using WebRequestPtr = std::shared_ptr<WebRequest>;

}  // namespace Engine
