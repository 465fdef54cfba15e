/*
 * Keeps the records of installed sub-apps in memory, keyed by the path of the record file, and
 * reads and writes them as JSON. GetCache fills the map and starts the timer, and CleanCache drops
 * old entries and stops the timer once the map is empty. Both ways of saving write the complete
 * new file first, commit it, and then refresh the entry in memory through Remember. No lock is
 * taken around the map, so the worker job in SaveCacheAsync touches only the file.
 */
#include "host/subapps/catalog/sub_app_cache_info_center.h"

#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "host/base/json/lm_json.h"
#include "host/base/timer/unsafe_global_timer.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/lifetime.h"
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using namespace Lumora::Corla;
using Pivra::Log;

using SubAppModel = BundleSubAppDataModel::SubAppModel;
using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;

namespace {

constexpr float kCleanInterval = 10;

struct CacheInfo {
  Lifetime lifetime{SubAppCacheInfoCenter::EXPIRE_SECONDS};
  SubAppModelPtr data;
};

struct Cache {
  Dictionary<Text, std::shared_ptr<CacheInfo>> byPath;
  UnsafeGlobalTimer::IDPtr timer;  ///< While there may be records.

  void StopTimer() {
    // The field is cleared before the removal, so a second call does nothing and GetCache sees
    // that it has to start a new timer.
    if (auto running = std::exchange(timer, nullptr)) UnsafeGlobalTimer::Remove(running);
  }
};

Cache& TheCache() {
  // Never deleted, so the timer callback can't meet a destroyed cache while the process exits.
  static auto& cache = *new Cache();
  return cache;
}

Text PathOf(const Text& folder) { return fmt::format("{}/{}", folder, SubAppDataHelper::CACHE_FILE_NAME); }

SubAppModelPtr EmptyRecord(const Text& id) {
  auto record = std::make_shared<SubAppModel>();
  record->Id = id;
  return record;
}

// A missing file, JSON that yields no record and an exception all end in an empty record with the
// id filled in. Only the exception is logged.
SubAppModelPtr Read(const Text& id, const Text& path) {
  try {
    if (!SubAppManageUtil::FileExists(path)) return EmptyRecord(id);
    const LMJsonObjectPtr json = LMJson::Deserialize(SubAppManageUtil::ReadAllText(path));
    const Value record = json ? json->To(TypeOf<SubAppModel>()) : Value();
    if (record) return record.As<SubAppModelPtr>();
  } catch (...) {
    Log::Exception();
  }
  return EmptyRecord(id);
}

Bytes ContentOf(const SubAppModelPtr& record) { return BytesOf(LMJson::Serialize(Value(record)) + "\n"); }

/// The content is on the disk, and takes its place at the path with `Commit`.
std::shared_ptr<AtomicFile> Written(const Text& path, const Bytes& content) {
  Files::CreateParent(path);
  auto file = std::make_shared<AtomicFile>(path);
  file->Content().Write(content.Span());
  file->Content().Flush();
  return file;
}

}  // namespace

SubAppModelPtr SubAppCacheInfoCenter::GetCache(const Text& id, const Text& folder) {
  Cache& cache = TheCache();
  const Text path = PathOf(folder);
  if (const auto stored = cache.byPath.Get(path)) {
    // An entry counts only while the folder has some marker. Without one it is dropped, and the
    // empty record given instead is not kept. A hit doesn't renew the lifetime.
    if (SubAppManageUtil::HasMarker(folder)) return stored->data;
    cache.byPath.Remove(path);
    return EmptyRecord(id);
  }
  if (!cache.timer) cache.timer = UnsafeGlobalTimer::AddInterval(&cache, &CleanCache, kCleanInterval);
  auto info = std::make_shared<CacheInfo>();
  info->data = Read(id, path);
  cache.byPath.Set(path, info);
  return info->data;
}

void SubAppCacheInfoCenter::SaveCache(const Text& folder, const SubAppModelPtr& record) {
  const Text path = PathOf(folder);
  try {
    Written(path, ContentOf(record))->Commit();
  } catch (const IOException& error) {
    if (IsDiskFull(error)) Log::Error(fmt::format("{}\n{}", error.Message(), error.StackTrace()));
    else Log::Exception(error.Share());
  }
  // Also reached after an IOException was logged, so memory then holds the new record while the
  // disk may still hold the old one. Other exceptions leave before this.
  Remember(path, record);
}

Task<> SubAppCacheInfoCenter::SaveCacheAsync(Text id, Text folder, SubAppModelPtr record, Action<> beforeThat) {
  record->Id = id;  // records of copies from the app package have another id
  const Text path = PathOf(folder);
  // The record is turned into bytes here, before the worker starts, so the worker never reads an
  // object that others share.
  const auto file = co_await Workers::Run([path, content = ContentOf(record)] { return Written(path, content); });
  // If writing failed, the exception has already left the coroutine: the callback hasn't run, and
  // the old record is still in place.
  if (beforeThat) beforeThat();
  file->Commit();
  Remember(path, record);
  const auto answers = std::dynamic_pointer_cast<ISubAppInfoCaching>(SubAppSystem::Manager());
  if (answers) answers->InvalidateCache(id);
}

Task<> SubAppCacheInfoCenter::SaveWithoutAsync(Text id, Text folder, SubAppModelPtr record,
                                               SubAppModel::Resources replaced, Action<> deleteMarkers) {
  // With no record there is nothing to shorten, so only the markers go. Unlike SaveCacheAsync,
  // this path calls the callback without checking for none.
  if (!SubAppManageUtil::FileExists(PathOf(folder))) co_return deleteMarkers();
  co_await SaveCacheAsync(id, folder, record->Without(replaced), deleteMarkers);
}

// Only refreshes an entry that exists. A folder nobody has asked for isn't added, and its next
// GetCache reads the file.
void SubAppCacheInfoCenter::Remember(const Text& path, const SubAppModelPtr& record) {
  if (const auto stored = TheCache().byPath.Get(path)) {
    stored->data = record;
    stored->lifetime = Lifetime(EXPIRE_SECONDS);
  }
}

// GetCache doesn't look at the age, so an overdue record is still handed out until this pass
// removes it.
void SubAppCacheInfoCenter::CleanCache() {
  Cache& cache = TheCache();
  for (const Text& path : cache.byPath.Keys()) {
    const auto stored = cache.byPath.Get(path);
    if (!stored || stored->lifetime.IsOver()) cache.byPath.Remove(path);
  }
  if (cache.byPath.IsEmpty()) cache.StopTimer();
}

void SubAppCacheInfoCenter::Purge() {
  TheCache().byPath.Clear();
  TheCache().StopTimer();
}

// Looks for the id inside the records, since the keys are paths, and removes the first match from
// memory only. It returns straight after the removal because the loop can't go on over a changed
// map. The key is copied because the original belongs to the entry that goes away.
void SubAppCacheInfoCenter::Expire(const Text& id) {
  if (id.IsBlank()) return;
  for (const auto& [path, info] : TheCache().byPath) {
    if (info->data->Id != id) continue;
    TheCache().byPath.Remove(Text(path));
    return;
  }
}

}  // namespace App::Main
