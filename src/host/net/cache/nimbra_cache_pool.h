#pragma once

#include <unordered_map>

#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

class INimbraCacheItemFactory {
  REFLECT()
 public:
  virtual ~INimbraCacheItemFactory() = default;
  /// Makes an item for a pool. The item doesn't look at the disk before the pool has added it.
  virtual NimbraCacheItemPtr Create(const NimbraCachePoolPtr& pool, const Engine::Text& url,
                                    const Engine::Text& filePath, Engine::TimeSpan expireDuration,
                                    const Engine::Text& externalChecksum) = 0;
};

/// A folder of copies. Its capacity, its expiry time and its checksum are kept from one run to the next.
///
///     auto pool = NimbraCaching::GetPool("covers", catalogVersion);
///     pool->SetMaxCapacityInMB(50);
///     co_await pool->CleanPoolAsync(false);
///
/// A pool may grow beyond its capacity. Old copies are only deleted at the app's start and by `CleanPool`.
class NimbraCachePool : public std::enable_shared_from_this<NimbraCachePool> {
  REFLECT()
 public:
  /// For `NimbraCaching`. A folder whose meta is missing or damaged is emptied.
  HIDDEN static NimbraCachePoolPtr Open(Engine::Text name, INimbraCacheQueuePtr queue);

  PROPERTY Engine::Text Name() const { return _name; }
  PROPERTY Engine::Text Checksum() const { return _checksum; }
  PROPERTY int32_t MaxCapacityInMB() const { return _maxCapacity; }  ///< The capacity in megabytes of 1,000,000 bytes.
  void SetMaxCapacityInMB(int32_t value);
  /// The expiry time for new items. `DefaultQueue` is the queue for them.
  PROPERTY Engine::TimeSpan DefaultExpireDuration() const { return _defaultExpire; }
  void SetDefaultExpireDuration(Engine::TimeSpan value);
  PROPERTY INimbraCacheQueuePtr DefaultQueue() const { return _defaultQueue; }
  void SetDefaultQueue(INimbraCacheQueuePtr value) { _defaultQueue = std::move(value); }

  Engine::Text GetFilePath(const Engine::Text& url) const;
  /// Gives the item for a URL. The same text gives the same item, until that is disposed. When the item exists already
  /// and has no copy, it starts fetching one, whatever `startNow` says.
  NimbraCacheItemPtr CacheFile(const Engine::Text& url, const Engine::Text& checksum = nullptr, bool startNow = true,
                               Engine::CancelToken token = {});

  /// Setting a different checksum (ignoring case) deletes all copies in the pool. A blank one changes nothing.
  void UpdateChecksum(const Engine::Text& checksum);
  Engine::Task<> UpdateChecksumAsync(Engine::Text checksum);

  /// Deletes the copies that have expired, if there is a network to fetch them again, and those that were used longest ago
  /// until the rest fits into the capacity or, with `clearAll`, all of them. Does nothing while another cleaning runs.
  /// `CleanPoolAsync` deletes a few files every 100 ms.
  void CleanPool(bool clearAll = false);
  Engine::Task<> CleanPoolAsync(bool clearAll = false) { return CleanPoolInternal(clearAll, true); }
  Engine::Task<> CleanPoolInternal(bool clearAll, bool async);

  // `CacheFile` is made of these two. `Reuse` gives none for a URL that has no item yet.
  HIDDEN NimbraCacheItemPtr Reuse(const Engine::Text& url, const Engine::Text& checksum, Engine::CancelToken token);
  HIDDEN NimbraCacheItemPtr Add(const Engine::Text& url, const Engine::Text& checksum, bool startsNext);
  HIDDEN void CloseFile(const NimbraCacheItem& item);

 private:
  HIDDEN NimbraCachePool(Engine::Text name, INimbraCacheQueuePtr queue);
  HIDDEN Engine::Task<> ChangeChecksum(Engine::Text checksum, bool async);
  HIDDEN Engine::Text MetaFile() const;
  HIDDEN bool ReadMetaData();
  HIDDEN void UpdateMetaData() const;

  Engine::Text _name;
  Engine::Text _poolPath;
  Engine::Text _checksum;
  int32_t _maxCapacity = 1000;
  Engine::TimeSpan _defaultExpire{30 * Engine::TimeSpan::kTicksPerDay};
  bool _isCleaning = false;
  INimbraCacheQueuePtr _defaultQueue;
  HIDDEN std::unordered_map<Engine::Text, NimbraCacheItemPtr> _instances;
};

}  // namespace Lumora::Nimbra::Caching
