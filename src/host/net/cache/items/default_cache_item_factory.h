#pragma once

#include "host/net/cache/nimbra_cache_pool.h"

namespace Lumora::Nimbra::Caching {

/// Chooses an item's kind by its URL: the web, the app package, or else a file of the device.
///
///     NimbraCaching::Intiailize(std::make_shared<DefaultCacheItemFactory>());
class DefaultCacheItemFactory : public INimbraCacheItemFactory {
  REFLECT()
 public:
  NimbraCacheItemPtr Create(const NimbraCachePoolPtr& pool, const Engine::Text& url, const Engine::Text& filePath,
                            Engine::TimeSpan expireDuration, const Engine::Text& externalChecksum) override;
};

}  // namespace Lumora::Nimbra::Caching
