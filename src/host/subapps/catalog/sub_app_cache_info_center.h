#pragma once

#include "engine/tasks/task.h"
#include "host/subapps/catalog/bundle_sub_app_data_model.h"

namespace App::Main {

/// The record of what is installed in a sub-app's folder, its "download_cache.dat". Records that were used lately are
/// kept for about a minute, and everybody gets the same object.
///
///     auto installed = SubAppCacheInfoCenter::GetCache(id, folder);
///     offered->GetDownloadFiles(language, installed, false);
///     SubAppCacheInfoCenter::SaveCache(folder, installed);
class SubAppCacheInfoCenter {
  REFLECT()
 public:
  using SubAppModelPtr = BundleSubAppDataModel::SubAppModelPtr;
  static constexpr int32_t EXPIRE_SECONDS = 60;

  /// The record of a folder. It is never none: when it is missing or can't be read, an empty record is given.
  static SubAppModelPtr GetCache(const Engine::Text& id, const Engine::Text& folder);
  /// Writes the record of a folder. The old one stays until the new one is complete. When it can't be written, that is
  /// logged.
  static void SaveCache(const Engine::Text& folder, const SubAppModelPtr& record);
  /// Saves the cache on a worker, so that no frame waits for the disk.
  HIDDEN static Engine::Task<> SaveCacheAsync(Engine::Text folder, SubAppModelPtr record);

  static void CleanCache();  ///< Removes the records that are too old from memory.
  static void Purge();
  static void Expire(const Engine::Text& id);

 private:
  HIDDEN static void Finish(const Engine::Text& path, const SubAppModelPtr& record, const Engine::ErrorPtr& error);
};

}  // namespace App::Main
