#pragma once

#include "host/net/cache/items/fetched_item.h"

namespace Lumora::Nimbra::Caching {

/// What a GET brings. The server's validator is its checksum, and `RemoteChecksumJobRunner` asks for that again when a
/// copy hasn't been checked for 60 days.
///
/// The server's, the network's and the disk's failures are a `DL::DownloadErrorException` of that type, and aren't
/// tried again. An attempt that takes too long is, and after the last one the error is a cancellation. A cancelled run
/// uses up its attempts at once, without a request.
class HttpCacheItem final : public FetchedItem {
  REFLECT()
 public:
  struct CacheSettings {
    REFLECT()
    float timeOut = 10;      ///< Seconds for a whole attempt.
    int32_t retryTimes = 1;  ///< Attempts in all. There is always one.
  };

  using FetchedItem::FetchedItem;

  /// Read when a transfer begins. None stands for the defaults.
  PROPERTY std::shared_ptr<CacheSettings> Settings = std::make_shared<CacheSettings>();

  /// The first of "ETag", "Last-Modified" and "Content-Length" that the answer has; else "*".
  static Engine::Text GetChecksum(const Engine::WebRequest& request);

 protected:
  void OnLoaded() override;
  void UpdateMetaData() override;
  Engine::Task<> Fetch(Engine::CancelToken token) override;

 private:
  HIDDEN Engine::Task<> Attempt(float timeOut, Engine::CancelToken token);
};

}  // namespace Lumora::Nimbra::Caching
