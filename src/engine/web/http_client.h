#pragma once

#include <mutex>

#include "engine/tasks/cancellation.h"
#include "engine/web/http_transfer.h"

namespace Engine {

/// An answer, whatever its status.
class HttpResponse {
 public:
  const HttpHead& Head() const { return _head; }

  /// Blocks until more of the body is there, and gives how much; 0 at its end. Throws `HttpRequestException` when the
  /// connection broke, and `ObjectDisposedException` after `Dispose`. For one thread at a time.
  size_t Read(std::span<uint8_t> into);
  Bytes ReadBytes();  ///< All that is left, up to `kLargestBodyInMemory`.
  /// The same as a text: by its byte-order mark, else by the charset that it declares, else as UTF-8. It is unpacked when
  /// the server has compressed it, though no request asks for that.
  Text ReadText();

  /// Drops the connection when the body hasn't ended. From any thread: a blocked read ends with it.
  void Dispose();

 private:
  friend class HttpClient;
  explicit HttpResponse(const HttpRequest& request) : _transfer(request) {}
  bool TakeMore();  ///< Adds what has come to what is unread. False at the end.

  HttpTransfer _transfer;
  HttpHead _head;
  HttpTransfer::Piece _unread;
  size_t _position = 0;  // the first byte of `_unread` that is still to be read
  std::atomic<bool> _isDisposed = false;
};
using HttpResponsePtr = std::shared_ptr<HttpResponse>;

/// Sends requests, from any thread, and never needs the main loop.
///
///     auto response = co_await clients.For(url)->Send({HttpMethod::Get, url});
///     if (response->Head().IsSuccess()) Show(response->ReadText());
class HttpClient {
 public:
  enum class Completion { WholeBody, Headers };

  explicit HttpClient(double timeLimit = 100) : _timeLimit(timeLimit) {}  ///< In seconds.

  /// After `WholeBody` no read blocks. The token and the time limit count until the task has finished, not for reads
  /// after it; both end it with an `OperationCanceledException`. Without an answer it fails with an
  /// `HttpRequestException`.
  ///
  /// It finishes on the network's thread. A coroutine that doesn't return to the main thread by itself leaves that by
  /// `Workers::Enter` before it does anything slow or calls foreign code.
  Task<HttpResponsePtr> Send(const HttpRequest& request, Completion completion = Completion::WholeBody,
                             const CancelToken& token = {}) const;

 private:
  static Task<HttpResponsePtr> Receive(HttpResponsePtr response, Completion completion, CancelSource stop);

  double _timeLimit;
};
using HttpClientPtr = std::shared_ptr<HttpClient>;

/// One client for each host. Thread-safe.
class HttpClientFactory {
 public:
  HttpClientPtr For(std::string_view url);  ///< Also for a text that is no address: sending to it fails.

 private:
  std::mutex _mutex;
  Dictionary<Text, HttpClientPtr> _clients;
};

}  // namespace Engine
