#pragma once

#include "engine/core/array.h"
#include "engine/tasks/async_operation.h"

namespace Engine {

/// Fetches what a URL names: "http(s)://…", "file://…", or an entry of a package, "jar:file:///…/base.apk!/assets/…".
///
///     auto request = WebRequest::Get(url);
///     co_await *request->Send();
///     if (request->ErrorText().IsEmpty()) Use(request->Data());
///
/// It goes on by itself, also while the main thread is blocked.
class WebRequest {
  REFLECT()
 public:
  static std::shared_ptr<WebRequest> Get(Text url);

  /// Writes the answer straight to the disk instead of memory. The file takes its place when it is complete; a failed
  /// request changes nothing there.
  void DownloadTo(Text path);
  std::shared_ptr<AsyncOperation> Send();  ///< Once.
  void Dispose();                          ///< Ends it when it still runs, and lets go of the data.

  PROPERTY Text Url() const;
  PROPERTY bool IsDone() const;
  PROPERTY Text ErrorText() const;        ///< Empty when all went well.
  PROPERTY bool IsNetworkError() const;   ///< No complete answer came, or it couldn't be written.
  PROPERTY bool IsResponseError() const;  ///< The answer's status isn't a success.
  PROPERTY int32_t Status() const;        ///< 200 for files and packages; 0 without a complete answer.
  PROPERTY int64_t DownloadedBytes() const;
  Bytes Data() const;  ///< None while it runs, after a failure, and with `DownloadTo`.

 private:
  struct Transfer;
  HIDDEN explicit WebRequest(std::shared_ptr<Transfer> transfer) : _transfer(std::move(transfer)) {}
  HIDDEN std::shared_ptr<Transfer> _transfer;
};

}  // namespace Engine
