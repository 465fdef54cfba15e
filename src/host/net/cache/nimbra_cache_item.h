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

/// Decides when an item may transfer. `Complete` is also called for items that have no place in the queue.
class INimbraCacheQueue {
  REFLECT()
 public:
  virtual ~INimbraCacheQueue() = default;
  virtual Engine::Task<> Wait(const NimbraCacheItemPtr& item, Engine::CancelToken token) = 0;
  virtual void Complete(const NimbraCacheItemPtr& item) = 0;
};
using INimbraCacheQueuePtr = std::shared_ptr<INimbraCacheQueue>;

/// The local copy of one URL in one pool. An item knows where the copy is and how long it may be kept, and fetches it,
/// once at a time. The classes in `items` do that for each kind of URL.
///
///     auto item = pool->CacheFile(url);
///     Text json = co_await item->ReadAllText();
///
/// Beside each copy lies a small file with the item's settings. Changes that are made during a transfer are written to
/// it once, at the transfer's end.
class NimbraCacheItem : public Corla::IDestroyable, public std::enable_shared_from_this<NimbraCacheItem> {
  REFLECT()
 public:
  /// For factories.
  NimbraCacheItem(NimbraCachePoolPtr pool, Engine::Text url, Engine::Text filePath, Engine::TimeSpan expireDuration,
                  Engine::Text externalChecksum);

  bool Destroyed() const override { return _destroyed; }
  /// Removes the item from its pool. The copy stays on the disk. A transfer that is running ends with an error; one
  /// that waits in the queue does so when its turn comes.
  void Dispose() override;

  PROPERTY Engine::Text Url() const { return _url; }
  /// The path of the copy, whether it exists or not. Reading this counts as using the copy.
  PROPERTY virtual Engine::Text FilePath() const;
  PROPERTY virtual bool IsCached() const;
  /// How long a copy is kept after its last use. It is deleted when its item is next made, unless there is no network then.
  PROPERTY Engine::TimeSpan ExpireDuration() const { return _expireDuration; }
  void SetExpireDuration(Engine::TimeSpan value);
  /// The queue in which transfers wait for their turn. Without a queue they start at once.
  PROPERTY INimbraCacheQueuePtr Queue() const { return _queue; }
  void SetQueue(INimbraCacheQueuePtr value) { _queue = std::move(value); }

  /// Starts fetching the copy. When there is one already, the operation is done at once. Calls during a transfer share
  /// it, and their tokens are ignored.
  virtual NimbraCacheOperationPtr StartCache(Engine::CancelToken token = {});

  /// Opens the copy. Nobody else can open it until the caller closes the stream; others wait for that. With `autoCache`
  /// a missing copy is fetched first. Waiting and fetching are tried a hundred times in all. When cancelled, `OpenRead`
  /// returns none; `ReadAllText` and `ReadAllBytes` throw.
  Engine::Task<Engine::StreamPtr> OpenRead(bool autoCache = true, Engine::CancelToken token = {});
  Engine::Task<Engine::Text> ReadAllText(bool autoCache = true, Engine::CancelToken token = {});
  Engine::Task<Engine::Bytes> ReadAllBytes(bool autoCache = true, Engine::CancelToken token = {});

  /// Setting a different checksum (ignoring case) stops a running transfer and deletes the copy. A blank one changes
  /// nothing.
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
    INimbraCacheQueuePtr queue;  ///< The queue in which the attempt waits or has a place.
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
