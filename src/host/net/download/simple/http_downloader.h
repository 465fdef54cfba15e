#pragma once

#include "engine/web/http_client.h"

namespace Pivra::Impl::DL::Default {

/// Fetches sizes and small bodies with the HTTP client. Without an answer these functions give an empty result and
/// don't throw. A body may take as long as it needs, while bytes keep arriving.
///
///     int64_t size = co_await HttpDownloader::HeadSizeAsync(url);
class HttpDownloader {
  REFLECT()
 public:
  HIDDEN static Engine::HttpClientFactory& httpFactory();  ///< The threaded downloads use these clients, too.

  static int64_t HeadSize(const Engine::Text& url);  ///< Blocks. -1 unless the status is 200 and a length is declared.
  /// 0 when no length is declared, for a status above 400, and after any failure.
  static Engine::Task<int64_t> HeadSizeAsync(Engine::Text url, Engine::CancelToken token);
  static Engine::Task<int64_t> HeadSizeAsync(Engine::Text url);  ///< Gives up after `DL::defaultRequestTimeout`.

  /// Blocks. None unless the status is 200; a failure without an answer is logged.
  static Engine::Bytes Get(const Engine::Text& url);
  /// None after a failure, which is logged. The token can only keep it from starting.
  static Engine::Task<Engine::Bytes> GetAsync(Engine::Text url, Engine::CancelToken token);
  static Engine::Task<Engine::Bytes> GetAsync(Engine::Text url);
};

}  // namespace Pivra::Impl::DL::Default
