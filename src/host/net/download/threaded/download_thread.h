#pragma once

#include <functional>

#include "engine/web/http_client.h"
#include "host/net/download/download_tokens.h"
#include "host/net/download/wanted_range.h"

namespace Pivra::Impl::DL::Default {

/// The server's answer to a GET has a status that is of no use.
class RefusedRequest : public Engine::ErrorOf<RefusedRequest, Engine::Exception> {
 public:
  explicit RefusedRequest(int32_t httpCode) : ErrorOf("无法获取到目标资源"), httpCode(httpCode) {}
  int32_t httpCode;
};

/// One GET, sent and read by a thread of its own, so that it goes on whatever the main thread does.
///
///     DownloadThread thread{.http = http, .url = url, .wanted = range, .tokens = tokens, .write = write};
///     if (co_await thread.StartDownload() == DownloadThread::Body::Whole) ...
struct DownloadThread {
  enum class Asking {
    Everything,
    Rest,    ///< By a range; the whole resource will do when that is the same.
    Section  ///< By a range, and only a partial answer will do.
  };
  /// From best to worst.
  enum class Body {
    Whole,
    Short,   ///< It ended early, the connection broke, or it wasn't what was asked for and so was left unread.
    TooLong  ///< Nothing was written beyond the range, but what was written can't be trusted.
  };

  /// Starts a thread with a copy of this, which asks once `before` has ended. The task finishes on it, as its last act;
  /// it fails with `RefusedRequest`, with the client's error when no answer comes, or with that of `before`, of `write`
  /// or of a stop.
  Engine::Task<Body> StartDownload(Engine::Task<> before = Engine::Task<>::Completed()) const;

  Engine::HttpClientPtr http;
  Engine::Text url;
  WantedRange wanted;
  Asking asking = Asking::Everything;
  DownloadTokensPtr tokens;  ///< Their time-out starts again with the answer, and with every block.
  Engine::CancelToken stop;  ///< Ends the wait for either.
  int32_t bufferSize = 1;
  std::function<void(int64_t position, std::span<const uint8_t> block)> write;
};

}  // namespace Pivra::Impl::DL::Default
