#pragma once

#include "host/net/cache/nimbra_cache_pool.h"

namespace Lumora::Nimbra::Caching {

/// Keeps local copies of the files that URLs name, in pools under the persistent data folder. Use `UrlCaching` where
/// only a path is needed.
///
///     auto item = NimbraCaching::GetCacheFile(url, "covers");
///     Bytes picture = co_await item->ReadAllBytes();
///
/// Call all of this on the main thread. Slow work is done in the background.
class NimbraCaching {
  REFLECT()
 public:
  static inline const Engine::Text BASE_PATH = "cachefiles";
  static inline const Engine::Text DEFAULT_POOL_NAME = "default";
  PROPERTY static int32_t BATCH_PROCESS_FILE_NUM();  ///< How many files one step of `CleanPoolAsync` deletes.

  /// Starts the cache, once, before any other call. In the background, it deletes copies that have expired, and old ones in
  /// pools that are over their capacity.
  static void Intiailize(std::shared_ptr<INimbraCacheItemFactory> factory);

  /// Gives the pool with this name, and makes it when it is missing. A blank name stands for the default pool. When the
  /// checksum differs from the pool's, all copies in the pool are deleted.
  static NimbraCachePoolPtr GetPool(const Engine::Text& poolName = nullptr, const Engine::Text& checksum = nullptr);
  /// Gives the item for a URL. The checksum is that of the item, not of the pool.
  static NimbraCacheItemPtr GetCacheFile(const Engine::Text& url, const Engine::Text& poolName = nullptr,
                                         bool autoCache = true, Engine::CancelToken token = {},
                                         const Engine::Text& checksum = nullptr);

  /// The queue that new pools use. By default it is one `BasicCacheQueue`, so all pools share its limit.
  PROPERTY static INimbraCacheQueuePtr DefaultQueue();
  static void SetDefaultQueue(INimbraCacheQueuePtr value);

  HIDDEN static INimbraCacheItemFactory& Factory();
  HIDDEN static Engine::Text GetPoolPath(const Engine::Text& poolName);
  /// The name of the pool's folder, which can't lead out of the cache.
  HIDDEN static Engine::Text GetPoolName(const Engine::Text& name);
  HIDDEN static Engine::Text GetCacheFilePathInternal(const Engine::Text& poolPath, const Engine::Text& url);
  HIDDEN static Engine::Text GetFilePath(const Engine::Text& url);  ///< Below the pool's "objects".
};

}  // namespace Lumora::Nimbra::Caching
