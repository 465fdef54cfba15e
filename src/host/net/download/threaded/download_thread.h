#pragma once

#include <functional>

#include "engine/web/http_client.h"
#include "host/net/download/download_tokens.h"
#include "host/net/download/wanted_range.h"

namespace Pivra::Impl::DL::Default {

/// The server has answered a GET request with a status that isn't a success.
class RefusedRequest : public Engine::ErrorOf<RefusedRequest, Engine::Exception> {
 public:
  explicit RefusedRequest(int32_t httpCode) : ErrorOf("无法获取到目标资源"), httpCode(httpCode) {}
  int32_t httpCode;
};

/// One GET request, with a thread of its own that sends it and reads the answer. So it doesn't depend on the main
/// thread.
///
///     DownloadThread thread{.http = http, .url = url, .wanted = range, .tokens = tokens, .write = write};
///     if (co_await thread.StartDownload() == DownloadThread::Body::Whole) ...
struct DownloadThread {
  enum class Asking {
    Everything,
    Rest,    ///< Asks for a range. The whole resource is accepted when the range covers all of it.
    Section  ///< Asks for a range, and accepts only a partial answer.
  };
  /// From best to worst.
  enum class Body {
    Whole,
    Short,   ///< It ended early, the connection broke, or the answer was a wrong one, which isn't read.
    TooLong  ///< Nothing was written beyond the range, but what was written can't be trusted.
  };

  /// Starts a thread with a copy of this object. It sends the request when `before` has ended. The task finishes on
  /// that thread. It fails with `RefusedRequest`, with the client's error when there is no answer, or with the error of
  /// `before`, of `write` or of a stop.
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
