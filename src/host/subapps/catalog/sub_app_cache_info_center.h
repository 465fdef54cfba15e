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

  /// These two are for installations. They write on a worker, so that no frame waits for the disk, and fail when the
  /// record can't be written. The sub-app manager forgets what it knew of the sub-app and its segments.
  /// `beforeThat` is called when the record is on the disk, right before it takes the place of the old one.
  HIDDEN static Engine::Task<> SaveCacheAsync(Engine::Text id, Engine::Text folder, SubAppModelPtr record,
                                              Engine::Action<> beforeThat = nullptr);
  /// Writes the record, if the folder has one, without the archives that are about to be replaced. This comes before the
  /// first file changes. When the installation is broken off after that, no archive counts as installed whose files may
  /// be of two versions, whichever markers are left. With a marker, but without its archives on record, a sub-app that is
  /// whole would count as not installed, so `deleteMarkers` is called at the same moment.
  HIDDEN static Engine::Task<> SaveWithoutAsync(Engine::Text id, Engine::Text folder, SubAppModelPtr record,
                                                BundleSubAppDataModel::SubAppModel::Resources replaced,
                                                Engine::Action<> deleteMarkers);

  static void CleanCache();  ///< Removes the records that are too old from memory.
  static void Purge();
  static void Expire(const Engine::Text& id);

 private:
  HIDDEN static void Remember(const Engine::Text& path, const SubAppModelPtr& record);
};

}  // namespace App::Main
