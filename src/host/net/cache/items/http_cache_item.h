#pragma once

#include "host/net/cache/items/fetched_item.h"

namespace Lumora::Nimbra::Caching {

/// A file that is fetched from a web server. Its checksum is what the server gives to tell versions apart, such as an
/// entity tag. When a copy hasn't been checked for 60 days, `RemoteChecksumJobRunner` asks the server for that value
/// again.
///
/// A failure of the server, the network or the disk is a `DL::DownloadErrorException` of that type, and isn't tried
/// again. An attempt that takes too long is repeated; after the last one the error is a cancellation. A cancelled run
/// ends without a further request.
class HttpCacheItem final : public FetchedItem {
  REFLECT()
 public:
  struct CacheSettings {
    REFLECT()
    float timeOut = 10;      ///< The time limit for a whole attempt, in seconds.
    int32_t retryTimes = 1;  ///< How many attempts are made in all, at least one.
  };

  using FetchedItem::FetchedItem;

  /// The settings, which are read when a transfer begins. None stands for the defaults.
  PROPERTY std::shared_ptr<CacheSettings> Settings = std::make_shared<CacheSettings>();

  /// The value of the first of the headers "ETag", "Last-Modified" and "Content-Length" that the answer has, or "*".
  static Engine::Text GetChecksum(const Engine::WebRequest& request);

 protected:
  void OnLoaded() override;
  void UpdateMetaData() override;
  Engine::Task<> Fetch(Engine::CancelToken token) override;

 private:
  HIDDEN Engine::Task<> Attempt(float timeOut, Engine::CancelToken token);
};

}  // namespace Lumora::Nimbra::Caching
