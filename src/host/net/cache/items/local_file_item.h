#pragma once

#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

/// A file that is on the device already, named by its path or by "file://…". It is used in its own place, so nothing is
/// copied into the pool.
class LocalFileItem : public NimbraCacheItem {
  REFLECT()
 public:
  using NimbraCacheItem::NimbraCacheItem;

  Engine::Text FilePath() const override;
  bool IsCached() const override;

 protected:
  void BeginCacheOperation(NimbraCacheOperationPtr op, Engine::CancelToken token) override;
  void StopCache() override {}
  void UpdateMetaData() override {}
};

}  // namespace Lumora::Nimbra::Caching
