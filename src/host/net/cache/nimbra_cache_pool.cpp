/*
 * Hands out the items of one folder and keeps its copies within an expiry time and a capacity.
 * `CacheFile` asks `Reuse` for an item that `_instances` knows already, and otherwise has `Add`
 * make, load and register one. A cleaning lists the files by use, picks the surplus and deletes
 * it, in one go or in batches with pauses, and `_isCleaning` lets one run at a time. Changed
 * settings go straight to the pool's meta, from which `Open` reads them back.
 */
#include "host/net/cache/nimbra_cache_pool.h"

#include <ranges>

#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "host/net/cache/cache_files.h"
#include "host/net/cache/cache_support.h"
#include "host/net/cache/nimbra_caching.h"

namespace Lumora::Nimbra::Caching {

using namespace Engine;

namespace {

constexpr int64_t kMegabyte = 1'000'000;
constexpr double kCleaningPause = 0.1;

struct StoredFile {
  Text path;
  int64_t size;
  // As it was when the folder was listed. `WasUsedSince` compares it with the present one.
  DateTime lastAccess;
};

/// All files except the metas, the most recently used first.
std::vector<StoredFile> ListByUse(const Text& folder) {
  std::vector<StoredFile> files;
  if (!Files::DirectoryExists(folder)) return files;
  for (const auto& [path, isDirectory] : Files::List(folder, true)) {
    if (isDirectory || path.View().ends_with(".meta")) continue;
    try {
      files.push_back({path, Files::Size(path), Files::LastAccessTime(path)});
    } catch (const FileNotFoundException&) {  // a download that has just ended
    }
  }
  std::ranges::stable_sort(files, std::greater(), &StoredFile::lastAccess);
  return files;
}

/// An expiry time for when there is no network. What is deleted then can't be fetched again.
constexpr TimeSpan kNever{std::numeric_limits<int64_t>::max()};

/// Whether nobody has used a copy for as long as its meta allows. Metas are read only of copies that are unused for longer
/// than is usual in the pool. A marker goes with its copy.
bool IsExpired(const StoredFile& file, TimeSpan usual) {
  constexpr std::string_view kMarker = ".chk";
  const std::string_view path = file.path;
  // "a.png.chk" stays as long as "a.png" exists, however old the marker is.
  if (path.ends_with(kMarker)) return !Files::FileExists(path.substr(0, path.size() - kMarker.size()));
  const TimeSpan unused = DateTime::UtcNow() - file.lastAccess;
  // With `kNever` as the usual time this holds for every copy, so without a network none expires.
  if (unused <= usual) return false;
  // If the usual time is 30 days, a copy unused for 40 stays when its meta allows 60, and goes
  // when that allows 35 or can't be read.
  const auto meta = ReadMeta<CacheItemMeta>(MetaPath(file.path), "fileName:" + file.path);
  return !meta || unused > meta->expire;
}

/// The files that must be deleted, in that order: those that have expired, and others until the rest fits into the limit.
/// With a limit below zero these are all files.
std::vector<StoredFile> Surplus(const Text& folder, int64_t limit, TimeSpan usualExpiry) {
  std::vector<StoredFile> files = ListByUse(folder);
  int64_t total = 0;
  for (const StoredFile& file : files) total += file.size;
  std::vector<StoredFile> surplus;
  for (const StoredFile& file : files | std::views::reverse) {
    // The walk starts at the file used longest ago. With a limit of 100 and sizes of 50, 40 and
    // 30, newest first, the total is 120: the 30 goes, which leaves 90, and the other two go only
    // if they have expired. A limit of -1 is below even a total of 0, so empty files are chosen,
    // too.
    if (total <= limit && !IsExpired(file, usualExpiry)) continue;
    surplus.push_back(file);
    total -= file.size;
  }
  return surplus;
}

/// A cleaning in the background takes a while.
bool WasUsedSince(const StoredFile& file) {
  // A file that is gone counts as unused, so `Clean` still deletes the meta it may have left
  // behind.
  return Files::FileExists(file.path) && Files::LastAccessTime(file.path) > file.lastAccess;
}

void DeleteWithMeta(const Text& path) {
  // An `IOException` ends the work on this file alone, and the cleaning goes on with the next. The
  // copy goes first: if that fails, its meta stays with it.
  try {
    DeleteCopy(path);
    Files::DeleteFile(MetaPath(path));
    LogInfo("file deleted: " + path);
  } catch (const IOException& error) {
    LogInfo(fmt::format("IOException: {} -- {}", path, error.Message()));
  }
}

Task<> Clean(Text folder, int64_t limit, TimeSpan usualExpiry, bool async) {
  auto choose = [=] { return Surplus(folder, limit, usualExpiry); };
  // Listing and reading metas touch the disk for many files, so the async way does it on a worker.
  // The lambda has its own copies of the arguments. Without `async` nothing in this method
  // suspends.
  const std::vector<StoredFile> files = async ? co_await Workers::Run(choose) : choose();
  const auto batch = static_cast<size_t>(NimbraCaching::BATCH_PROCESS_FILE_NUM());
  for (size_t count = 0; const StoredFile& file : files) {
    if (limit < 0 || !WasUsedSince(file)) DeleteWithMeta(file.path);
    ++count;
    // Seven files in batches of three give pauses after the third, the sixth and the seventh.
    if (async && (count % batch == 0 || count == files.size())) co_await Delay(kCleaningPause);
  }
}

}  // namespace

// `_poolPath` is made from the member `_name`, as the parameter has been moved from by then. This
// needs `_name` to be declared first.
NimbraCachePool::NimbraCachePool(Text name, INimbraCacheQueuePtr queue)
    : _name(std::move(name)), _poolPath(NimbraCaching::GetPoolPath(_name)), _defaultQueue(std::move(queue)) {}

NimbraCachePoolPtr NimbraCachePool::Open(Text name, INimbraCacheQueuePtr queue) {
  NimbraCachePoolPtr pool(new NimbraCachePool(std::move(name), std::move(queue)));
  // Done here and not in the constructor, because a cleaning calls `shared_from_this`, which needs
  // an owner. The meta is written last: if the app ends during the cleaning, the next `Open` finds
  // none and empties the folder again.
  if (!pool->ReadMetaData()) {
    pool->CleanPool(true);
    pool->UpdateMetaData();
  }
  return pool;
}

void NimbraCachePool::SetMaxCapacityInMB(int32_t value) {
  if (std::exchange(_maxCapacity, value) != value) UpdateMetaData();
}

void NimbraCachePool::SetDefaultExpireDuration(TimeSpan value) {
  if (std::exchange(_defaultExpire, value) != value) UpdateMetaData();
}

Text NimbraCachePool::GetFilePath(const Text& url) const {
  return NimbraCaching::GetCacheFilePathInternal(_poolPath, url);
}

NimbraCacheItemPtr NimbraCachePool::CacheFile(const Text& url, const Text& checksum, bool startNow, CancelToken token) {
  if (NimbraCacheItemPtr known = Reuse(url, checksum, token)) return known;
  NimbraCacheItemPtr item = Add(url, checksum, startNow);
  if (startNow) item->StartCache(std::move(token));
  return item;
}

NimbraCacheItemPtr NimbraCachePool::Reuse(const Text& url, const Text& checksum, CancelToken token) {
  RequireMainThread();
  const auto known = _instances.find(url);
  if (known == _instances.end()) return nullptr;
  const NimbraCacheItemPtr item = known->second;
  // Comes before the look at the copy: a different checksum deletes that, and the next line then
  // fetches a new one.
  item->UpdateChecksum(checksum);
  if (!item->IsCached()) item->StartCache(std::move(token));
  return item;
}

NimbraCacheItemPtr NimbraCachePool::Add(const Text& url, const Text& checksum, bool startsNext) {
  NimbraCacheItemPtr item =
      NimbraCaching::Factory().Create(shared_from_this(), url, GetFilePath(url), _defaultExpire, checksum);
  if (!item) throw NullReferenceException("The cache's factory made no item for " + url);
  item->SetQueue(_defaultQueue);
  item->Load(startsNext);
  // Registered last, so when the factory or `Load` throws, `_instances` has no half-made item for
  // the URL.
  return _instances[url] = item;
}

void NimbraCachePool::CloseFile(const NimbraCacheItem& item) { _instances.erase(item.Url()); }

void NimbraCachePool::UpdateChecksum(const Text& checksum) { Forget(ChangeChecksum(checksum, false)); }
Task<> NimbraCachePool::UpdateChecksumAsync(Text checksum) { return ChangeChecksum(std::move(checksum), true); }

Task<> NimbraCachePool::ChangeChecksum(Text checksum, bool async) {
  if (checksum.IsBlank() || Unicode::EqualsIgnoreCase(checksum, _checksum)) co_return;
  LogInfo("校验码不匹配，正在删除所有文件");
  _checksum = checksum;
  UpdateMetaData();
  co_await CleanPoolInternal(true, async);
}

void NimbraCachePool::CleanPool(bool clearAll) { Forget(CleanPoolInternal(clearAll, false)); }

Task<> NimbraCachePool::CleanPoolInternal(bool clearAll, bool async) {
  RequireMainThread();
  if (std::exchange(_isCleaning, true)) co_return;
  const TimeSpan expiry = IsOffline() ? kNever : _defaultExpire;
  // The product is in 64 bits: the default capacity of 1000 gives 1,000,000,000 bytes, and the
  // largest `int32_t` fits as well.
  const Task<> cleaning = Clean(_poolPath, clearAll ? -1 : _maxCapacity * kMegabyte, expiry, async);
  // The callback holds the pool, so the flag can still be reset when nobody else keeps the pool
  // during the pauses.
  cleaning.Then([self = shared_from_this()] { self->_isCleaning = false; });
  co_await cleaning;
}

Text NimbraCachePool::MetaFile() const {
  std::string name = _name.String();
  // A slash would point into a subfolder: the pool "a/b" has its meta under the name "a_b".
  std::ranges::replace_if(name, [](char c) { return c == '/' || c == '\0'; }, '_');
  return MetaPath(_poolPath + "/" + name);
}

bool NimbraCachePool::ReadMetaData() {
  const auto meta = ReadMeta<CachePoolMeta>(MetaFile(), "poolName:" + _name);
  // Without a meta the fields keep their defaults, which `Open` then writes.
  if (meta) std::tie(_checksum, _maxCapacity, _defaultExpire) = std::tie(meta->checksum, meta->capacity, meta->expire);
  return meta != nullptr;
}

void NimbraCachePool::UpdateMetaData() const {
  // A new pool has no folder yet when `Open` writes its first meta.
  Files::CreateDirectories(_poolPath);
  WriteMeta(MetaFile(), std::make_shared<CachePoolMeta>(_checksum, _maxCapacity, _defaultExpire));
}

}  // namespace Lumora::Nimbra::Caching
