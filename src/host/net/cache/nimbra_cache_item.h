#pragma once

#include <optional>

#include "engine/files/stream.h"
#include "engine/tasks/cancellation.h"
#include "host/base/callbacks/destroyable.h"
#include "host/net/cache/cache_files.h"
#include "host/net/cache/nimbra_cache_operation.h"

namespace Lumora::Nimbra::Caching {

class NimbraCacheItem;
using NimbraCacheItemPtr = std::shared_ptr<NimbraCacheItem>;
class NimbraCachePool;
using NimbraCachePoolPtr = std::shared_ptr<NimbraCachePool>;

/// Decides when an item may transfer. `Complete` also comes for items that have no place.
class INimbraCacheQueue {
  REFLECT()
 public:
  virtual ~INimbraCacheQueue() = default;
  virtual Engine::Task<> Wait(const NimbraCacheItemPtr& item, Engine::CancelToken token) = 0;
  virtual void Complete(const NimbraCacheItemPtr& item) = 0;
};
using INimbraCacheQueuePtr = std::shared_ptr<INimbraCacheQueue>;

/// One URL in one pool: where its copy lies, how old that may get, and one run at a time to fetch it. The kinds in
/// `items` know how.
///
///     auto item = pool->CacheFile(url);
///     Text json = co_await item->ReadAllText();
///
/// A meta is read only beside a copy. So while a run is under way, changes to it are written once, at the run's end.
class NimbraCacheItem : public Corla::IDestroyable, public std::enable_shared_from_this<NimbraCacheItem> {
  REFLECT()
 public:
  /// For factories.
  NimbraCacheItem(NimbraCachePoolPtr pool, Engine::Text url, Engine::Text filePath, Engine::TimeSpan expireDuration,
                  Engine::Text externalChecksum);

  bool Destroyed() const override { return _destroyed; }
  /// The pool forgets the item; the copy stays. A run ends with an error afterwards, one in the queue in its turn.
  void Dispose() override;

  PROPERTY Engine::Text Url() const { return _url; }
  PROPERTY virtual Engine::Text FilePath() const;  ///< Asking for it counts as a use of the copy.
  PROPERTY virtual bool IsCached() const;
  /// A copy that wasn't used for longer is deleted when its item is made.
  PROPERTY Engine::TimeSpan ExpireDuration() const { return _expireDuration; }
  void SetExpireDuration(Engine::TimeSpan value);
  PROPERTY INimbraCacheQueuePtr Queue() const { return _queue; }  ///< Without one, runs start at once.
  void SetQueue(INimbraCacheQueuePtr value) { _queue = std::move(value); }

  /// Done already when there is a copy. Those who come during a run share it, and their tokens don't count.
  virtual NimbraCacheOperationPtr StartCache(Engine::CancelToken token = {});

  /// The caller has the file alone until it closes the stream; others wait for that. Waiting and, with `autoCache`,
  /// fetching are tried a hundred times in all. Cancelled, it gives none, and the other two throw.
  Engine::Task<Engine::StreamPtr> OpenRead(bool autoCache = true, Engine::CancelToken token = {});
  Engine::Task<Engine::Text> ReadAllText(bool autoCache = true, Engine::CancelToken token = {});
  Engine::Task<Engine::Bytes> ReadAllBytes(bool autoCache = true, Engine::CancelToken token = {});

  /// Another one than the item has, letter case aside, stops a transfer and deletes the copy. A blank one does nothing.
  void UpdateChecksum(const Engine::Text& checksum);
  void DeleteCache();

  /// The pool's step after the constructor, in which the kind's overrides count: looks at what is on the disk.
  HIDDEN void Load(bool startsNext);

 protected:
  virtual Engine::Task<> StartCacheTask(Engine::CancelToken token);
  virtual void BeginCacheOperation(NimbraCacheOperationPtr op, Engine::CancelToken token) = 0;  ///< Must end `op`.
  virtual void StopCache() = 0;
  virtual void UpdateMetaData();
  virtual void OnDispose() {}
  virtual void OnLoaded() {}

  void UpdateChecksum(const Engine::Text& checksum, bool deleteCacheIfNotMatch);

  HIDDEN const Engine::Text& CopyPath() const { return _filePath; }
  HIDDEN CacheItemMeta Meta() const { return {_url, _checksum, _expireDuration}; }
  HIDDEN void TakeOverMeta(const CacheItemMeta& written);  ///< The one that a transfer has put beside its copy.

 private:
  struct Run {
    NimbraCacheOperationPtr operation;
    Engine::CancelToken token;
    INimbraCacheQueuePtr queue;  ///< In which it waits, or has a place.
    bool isTransferring = false;
  };

  HIDDEN void CheckNotDestroyed() const;
  HIDDEN void LoadMeta();
  HIDDEN void MetaChanged();
  HIDDEN void EndRun();
  HIDDEN void SettleFiles(const Run& run);

  NimbraCachePoolPtr _pool;
  Engine::Text _url;
  Engine::Text _filePath;
  Engine::Text _checksum;
  Engine::TimeSpan _expireDuration;
  INimbraCacheQueuePtr _queue;
  bool _destroyed = false;

  HIDDEN CacheItemMeta _wanted;  // until `Load`
  HIDDEN std::optional<Run> _run;
  HIDDEN bool _awaitsCopy = false;  // there is none, and a run is under way or about to start
  HIDDEN bool _isMetaDue = false;
  HIDDEN mutable double _nextUseMark = 0;  // by `Clock`
};

}  // namespace Lumora::Nimbra::Caching
