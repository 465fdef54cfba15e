/*
 * Manages one cached file: its meta, its expiry, its transfer and its readers. `StartCache` opens
 * a run, `StartCacheTask` waits for the queue and hands over to the subclass's
 * `BeginCacheOperation`, and finishing the operation leads to `EndRun`, which settles the files
 * and gives the place back. While `_awaitsCopy` is set, a file on the disk doesn't count as cached
 * and meta changes are only noted. This state has no lock and belongs to the main thread.
 */
#include "host/net/cache/nimbra_cache_item.h"

#include "engine/core/clock.h"
#include "engine/core/guarded.h"
#include "engine/core/stand_in.h"
#include "engine/core/unicode.h"
#include "engine/files/closing.h"
#include "engine/tasks/workers.h"
#include "host/net/cache/cache_support.h"
#include "host/net/cache/nimbra_cache_pool.h"
#include "host/services/fidi/fidi.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;
using namespace Pivra;

namespace {

constexpr int kMostOpenAttempts = 100;
constexpr double kOpenPause = 0.1;
constexpr double kUseMarkInterval = 1;  // each is a write to the disk

/// None while somebody else has the file.
StreamPtr TryOpen(const Text& path) {
  try {
    if (StreamPtr file = FiDi::Open(path, false)) return file;
    throw InvalidOperationException("There is no file service to open " + path);
  } catch (const IOException& error) {
    if (!IsSharingViolation(error)) throw;
    return nullptr;
  }
}

template <class Read, class T = std::invoke_result_t<Read, Stream&>>
Task<T> ReadWhole(Task<StreamPtr> opening, CancelToken token, Read read) {
  const StreamPtr file = co_await opening;
  // `OpenRead` gives none only after a cancellation, and the readers' results have no value for
  // that.
  if (!file) throw OperationCanceledException(token);
  co_return co_await Workers::Run([file, read] { return read(*Closing(file.get())); });
}

}  // namespace

NimbraCacheItem::NimbraCacheItem(NimbraCachePoolPtr pool, Text url, Text filePath, TimeSpan expireDuration,
                                 Text externalChecksum)
    : _pool(std::move(pool)),
      _url(std::move(url)),
      _filePath(std::move(filePath)),
      _wanted{.checksum = std::move(externalChecksum), .expire = expireDuration} {
  if (!_pool) throw ArgumentNullException("pool");
}

void NimbraCacheItem::Load(bool startsNext) {
  if (Files::FileExists(_filePath)) LoadMeta();
  else _awaitsCopy = startsNext;
  // Zero keeps the stored or default duration.
  if (_wanted.expire != TimeSpan()) SetExpireDuration(_wanted.expire);
  OnLoaded();
}

void NimbraCacheItem::LoadMeta() {
  const auto meta = ReadMeta<CacheItemMeta>(MetaPath(_filePath), "fileName:" + _filePath);
  if (!meta) return;
  _checksum = meta->checksum;
  _expireDuration = meta->expire;
  // Age counts from the last use, which `FilePath` records. With 30 days allowed, a copy last used
  // 31 days ago is deleted, but kept while offline, when it couldn't be fetched again.
  const bool hasExpired = DateTime::UtcNow() - Files::LastAccessTime(_filePath) > _expireDuration;
  if (hasExpired && !IsOffline()) DeleteCache();
  else UpdateChecksum(_wanted.checksum, true);
}

void NimbraCacheItem::Dispose() {
  if (_destroyed) return;
  RequireMainThread();
  const auto self = shared_from_this();
  ErrorPtr error;
  try {
    StopCache();
    OnDispose();
  } catch (...) {
    // Held back until the pool has closed the file and the item is marked as destroyed.
    error = CurrentError();
  }
  _pool->CloseFile(*this);
  _destroyed = true;
  if (error) error->Throw();
}

void NimbraCacheItem::CheckNotDestroyed() const {
  if (_destroyed) throw ObjectDisposedException(_url);
}

Text NimbraCacheItem::FilePath() const {
  // Calls at 10.0, 10.4 and 11.0 seconds mark the first and the third. During a run nothing is
  // marked.
  if (const double now = Clock::Seconds(); !_run && now >= _nextUseMark) {
    _nextUseMark = now + kUseMarkInterval;
    Files::MarkAccessed(_filePath);
  }
  return _filePath;
}

// A worker puts the copy into its place before the run has ended, but it counts only from the end on.
bool NimbraCacheItem::IsCached() const { return !_awaitsCopy && Files::FileExists(_filePath); }

void NimbraCacheItem::SetExpireDuration(TimeSpan value) {
  if (std::exchange(_expireDuration, value) != value) MetaChanged();
}

NimbraCacheOperationPtr NimbraCacheItem::StartCache(CancelToken token) {
  RequireMainThread();
  CheckNotDestroyed();
  // Later callers join the run, which keeps the token of the first.
  if (_run) return _run->operation;
  auto operation = std::make_shared<NimbraCacheOperation>();
  if (IsCached()) {
    operation->SetIsDone();
    return operation;
  }

  _run = Run{operation, token};
  _awaitsCopy = true;
  // This listener comes before all others, because they may start the next run.
  operation->AddComplete([self = shared_from_this(), own = operation.get()] {
    // `UpdateChecksum` may have ended this run early and a new one may have begun, which a late
    // finish must not end.
    if (self->_run && self->_run->operation.get() == own) self->EndRun();
  });
  const Task<> starting = StartCacheTask(std::move(token));
  starting.Then([starting, operation] {
    // Only a failure is passed on. Success here means just that the transfer has begun.
    if (starting.Error()) operation->Finish(starting.Error());
  });
  return operation;
}

Task<> NimbraCacheItem::StartCacheTask(CancelToken token) {
  const auto self = shared_from_this();
  const NimbraCacheOperationPtr operation = _run.value().operation;
  if (!IsAlive(_queue)) _queue = nullptr;  // it was a game's, which has ended
  // The run remembers its queue, so the place goes back to the one that gave it even if `_queue`
  // changes.
  if (const auto queue = _run->queue = _queue) {
    co_await queue->Wait(self, token);
    if (!_run || _run->operation != operation) co_return queue->Complete(self);  // a caller has ended it meanwhile
  }
  CheckNotDestroyed();
  // Set beforehand, because `BeginCacheOperation` may finish at once, and then `_run` is already
  // empty.
  _run->isTransferring = true;
  BeginCacheOperation(operation, token);
}

void NimbraCacheItem::EndRun() {
  // Emptied first, so that whatever is called from here on finds no active run. `_awaitsCopy` must
  // be cleared before the files are settled, or a due meta would only be put off again.
  const Run run = *std::exchange(_run, std::nullopt);
  _awaitsCopy = false;
  if (!_destroyed) Guarded([&] { SettleFiles(run); });  // otherwise the files may belong to a newer item
  if (run.queue && IsAlive(run.queue)) run.queue->Complete(shared_from_this());
}

void NimbraCacheItem::SettleFiles(const Run& run) {
  // A worker may have written the copy just before the cancellation.
  if (run.operation->Exception() && Files::FileExists(_filePath)) DeleteCopy(_filePath);
  // Not after a cancellation, since thousands of runs may be cancelled at once.
  if (_isMetaDue && !run.token.IsCancellationRequested()) MetaChanged();
}

Task<StreamPtr> NimbraCacheItem::OpenRead(bool autoCache, CancelToken token) {
  RequireMainThread();
  const auto self = shared_from_this();
  // A file that stays in use is tried 100 times, 0.1 seconds apart, so for about 10 seconds. After
  // a fetch the loop goes round again, since the new copy may be gone or in use by then.
  for (int attempt = 0; attempt < kMostOpenAttempts; ++attempt) {
    CheckNotDestroyed();
    if (IsCached()) {
      if (StreamPtr file = TryOpen(FilePath())) co_return file;
      co_await Delay(kOpenPause);
    } else {
      if (!autoCache) throw InvalidOperationException("文件并未缓存");
      co_await StartCache(token);
    }
    if (token.IsCancellationRequested()) co_return nullptr;
  }
  throw IOException("无法加载缓存文件，目标文件可能被占用了");
}

Task<Text> NimbraCacheItem::ReadAllText(bool autoCache, CancelToken token) {
  return ReadWhole(OpenRead(autoCache, token), token,
                   [](Stream& file) -> Text { return Unicode::Decode(ViewOf(file.ReadToEnd())); });
}

Task<Bytes> NimbraCacheItem::ReadAllBytes(bool autoCache, CancelToken token) {
  return ReadWhole(OpenRead(autoCache, token), token, [](Stream& file) { return file.ReadToEnd(); });
}

void NimbraCacheItem::UpdateChecksum(const Text& checksum) {
  RequireMainThread();
  if (!_destroyed) UpdateChecksum(checksum, true);
}

void NimbraCacheItem::UpdateChecksum(const Text& checksum, bool deleteCacheIfNotMatch) {
  // A blank checksum means that nothing is known, so the copy stays.
  if (checksum.IsBlank() || Unicode::EqualsIgnoreCase(checksum, _checksum)) return;
  _checksum = checksum;
  if (!deleteCacheIfNotMatch) return MetaChanged();
  // The transfer is stopped before the deletion, so that it can't put a copy back afterwards. A
  // run that still waits in the queue goes on and fetches under the new checksum.
  StopCache();
  DeleteCache();
  if (_run && _run->isTransferring) EndRun();  // the run can only fail now, so nobody else may join it
}

void NimbraCacheItem::DeleteCache() {
  if (_destroyed) return;
  // A meta that was still due would describe the deleted copy.
  _isMetaDue = false;
  try {
    // If the copy can't be deleted, the exception skips the next line and its meta stays with it.
    DeleteCopy(_filePath);
    Files::DeleteFile(MetaPath(_filePath));
  } catch (const IOException& error) {
    LogInfo(fmt::format("Delete Cache Failed with IOException: {} -- {}", _filePath, error.Message()));
  }
}

void NimbraCacheItem::MetaChanged() {
  // During a run this is only a note; `SettleFiles` calls again once the run is over.
  _isMetaDue = _awaitsCopy;
  if (!_awaitsCopy) UpdateMetaData();
}

void NimbraCacheItem::UpdateMetaData() {
  Files::CreateParent(_filePath);
  WriteMeta(MetaPath(_filePath), std::make_shared<CacheItemMeta>(Meta()));
}

void NimbraCacheItem::TakeOverMeta(const CacheItemMeta& written) {
  _checksum = written.checksum;
  // The worker wrote the expiry from the start of the transfer. If it was 30 days and has become 7
  // meanwhile, the meta must be written again.
  _isMetaDue = written.expire != _expireDuration;
  _nextUseMark = Clock::Seconds() + kUseMarkInterval;
}

}  // namespace Lumora::Nimbra::Caching
