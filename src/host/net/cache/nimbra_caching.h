#pragma once

#include "host/net/cache/nimbra_cache_pool.h"

namespace Lumora::Nimbra::Caching {

/// Keeps local copies of what URLs name, in pools under the persistent data folder. Loaders that only want a path use
/// `UrlCaching`.
///
///     auto item = NimbraCaching::GetCacheFile(url, "covers");
///     Bytes picture = co_await item->ReadAllBytes();
///
/// All of the cache is for the main thread; what takes time it does beside it.
class NimbraCaching {
  REFLECT()
 public:
  static inline const Engine::Text BASE_PATH = "cachefiles";
  static inline const Engine::Text DEFAULT_POOL_NAME = "default";
  PROPERTY static int32_t BATCH_PROCESS_FILE_NUM();  ///< Files that a step of asynchronous cleaning deletes.

  /// Once, before everything else. Trims the pools on the disk to their capacities.
  static void Intiailize(std::shared_ptr<INimbraCacheItemFactory> factory);

  /// Made when it is missing; a blank name is the default pool's. Another checksum than the pool has empties it.
  static NimbraCachePoolPtr GetPool(const Engine::Text& poolName = nullptr, const Engine::Text& checksum = nullptr);
  /// The checksum is the item's, not the pool's.
  static NimbraCacheItemPtr GetCacheFile(const Engine::Text& url, const Engine::Text& poolName = nullptr,
                                         bool autoCache = true, Engine::CancelToken token = {},
                                         const Engine::Text& checksum = nullptr);

  /// What new pools get. At first a `BasicCacheQueue`, whose limit so counts for all of them together.
  PROPERTY static INimbraCacheQueuePtr DefaultQueue();
  static void SetDefaultQueue(INimbraCacheQueuePtr value);

  HIDDEN static INimbraCacheItemFactory& Factory();
  HIDDEN static Engine::Text GetPoolPath(const Engine::Text& poolName);
  HIDDEN static Engine::Text GetPoolName(const Engine::Text& name);  ///< Of its folder, which never lies elsewhere.
  HIDDEN static Engine::Text GetCacheFilePathInternal(const Engine::Text& poolPath, const Engine::Text& url);
  HIDDEN static Engine::Text GetFilePath(const Engine::Text& url);  ///< Below the pool's "objects".
};

}  // namespace Lumora::Nimbra::Caching
