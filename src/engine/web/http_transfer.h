#pragma once

#include "engine/tasks/task.h"
#include "engine/web/http.h"

namespace Engine {

/// One request on the wire: what `HttpClient` and `WebRequest` are made of.
///
///     HttpTransfer transfer(request);
///     HttpHead head = co_await transfer.Head();
///     for (HttpTransfer::Piece piece; co_await transfer.Ready(), transfer.Take(piece);) Use(piece);
///
/// All transfers share one thread, and the connections that it keeps open to each host. Only http and https are spoken;
/// certificates are checked; redirects are followed, never from https to http, and their bodies are dropped. Bodies
/// arrive as they were sent, without decoding, and no faster than they are taken.
///
/// Its tasks finish on the network's thread, where nothing may block. Any thread may use it, one at a time; `Abort` is
/// safe beside the others.
class HttpTransfer {
 public:
  using Piece = std::vector<uint8_t>;

  explicit HttpTransfer(const HttpRequest& request);  ///< Starts it. What is wrong with the request comes from `Head`.
  HttpTransfer(const HttpTransfer&) = delete;
  ~HttpTransfer();  ///< Ends it.

  Task<HttpHead> Head() const;
  Task<> Ready();  ///< Finishes when `Take` has something to say.
  /// Replaces `piece` by all of the body that has come since the last call. False at the end. A failure is thrown after
  /// the last byte that came before it.
  bool Take(Piece& piece);
  /// Ends it at once: whoever waits or takes gets this error. The first one counts.
  void Abort(ErrorPtr reason);

  /// For tests: later transfers trust the certificates in this file in place of the system's. None for those again.
  static void TrustOnly(Text certificatesPath);

 private:
  std::shared_ptr<class Exchange> _exchange;
};

}  // namespace Engine
