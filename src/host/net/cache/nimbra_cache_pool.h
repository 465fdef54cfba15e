#pragma once

#include <unordered_map>

#include "host/net/cache/nimbra_cache_item.h"

namespace Lumora::Nimbra::Caching {

class INimbraCacheItemFactory {
  REFLECT()
 public:
  virtual ~INimbraCacheItemFactory() = default;
  /// For pools: the item looks at the disk only when its pool takes it in.
  virtual NimbraCacheItemPtr Create(const NimbraCachePoolPtr& pool, const Engine::Text& url,
                                    const Engine::Text& filePath, Engine::TimeSpan expireDuration,
                                    const Engine::Text& externalChecksum) = 0;
};

/// A folder of copies with a capacity, an expiry and a checksum of its own, all of which outlast the run.
///
///     auto pool = NimbraCaching::GetPool("covers", catalogVersion);
///     pool->SetMaxCapacityInMB(50);
///     co_await pool->CleanPoolAsync(false);
///
/// Only cleaning enforces the capacity: at the start, and whenever somebody asks for it.
class NimbraCachePool : public std::enable_shared_from_this<NimbraCachePool> {
  REFLECT()
 public:
  /// For `NimbraCaching`. A folder whose meta is missing or damaged is emptied.
  HIDDEN static NimbraCachePoolPtr Open(Engine::Text name, INimbraCacheQueuePtr queue);

  PROPERTY Engine::Text Name() const { return _name; }
  PROPERTY Engine::Text Checksum() const { return _checksum; }
  PROPERTY int32_t MaxCapacityInMB() const { return _maxCapacity; }  ///< Of 1,000,000 bytes.
  void SetMaxCapacityInMB(int32_t value);
  PROPERTY Engine::TimeSpan DefaultExpireDuration() const { return _defaultExpire; }  ///< For new items, as the queue.
  void SetDefaultExpireDuration(Engine::TimeSpan value);
  PROPERTY INimbraCacheQueuePtr DefaultQueue() const { return _defaultQueue; }
  void SetDefaultQueue(INimbraCacheQueuePtr value) { _defaultQueue = std::move(value); }

  Engine::Text GetFilePath(const Engine::Text& url) const;
  /// The same item for the same text, until it is disposed. One that was asked for before and has no copy starts
  /// caching, whatever `startNow` says.
  NimbraCacheItemPtr CacheFile(const Engine::Text& url, const Engine::Text& checksum = nullptr, bool startNow = true,
                               Engine::CancelToken token = {});

  /// Another one than the pool has, letter case aside, empties it. A blank one changes nothing.
  void UpdateChecksum(const Engine::Text& checksum);
  Engine::Task<> UpdateChecksumAsync(Engine::Text checksum);

  /// Deletes all copies, or those that were used longest ago until the rest fits. Does nothing while another cleaning
  /// runs. The asynchronous form takes a few files every 100 ms.
  void CleanPool(bool clearAll = false);
  Engine::Task<> CleanPoolAsync(bool clearAll = false) { return CleanPoolInternal(clearAll, true); }
  Engine::Task<> CleanPoolInternal(bool clearAll, bool async);

  // The two halves of `CacheFile`. `Reuse` gives none for a URL that has no item.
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
