#pragma once

#include "engine/tasks/task.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/main_sub_app_folder.h"

namespace App::Main {

/// Keeps the main sub-app current. It ships in the app package and runs from a copy on the device, which the server can
/// update:
///
///     co_await MainSubAppCtrl::Initialize();     // at every start, before the main sub-app is read
///     MainSubAppCtrl::CheckUpdate();             // downloads what the next start will put in place
///
/// | folder | |
/// |---|---|
/// | app-launch | the copy |
/// | app-launch.new | an update from the server, complete once it has its marker |
/// | app-launch.old | while an update is put in place: the next version, then the last one. Earlier apps kept a backup here |
class MainSubAppCtrl {
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr const char* FOLDER_NAME = MainSubAppFolder::FOLDER_NAME;
  static constexpr const char* UPDATE_FOLDER_NAME = "app-launch.new";
  static constexpr const char* BACKUP_FOLDER_NAME = "app-launch.old";
  static constexpr const char* SUBAPP_ID = MainSubAppFolder::SUBAPP_ID;

  static Engine::Task<> Initialize();

  PROPERTY static Text ResourceRoot() { return MainSubAppFolder::ResourceRoot(); }
  PROPERTY static bool UseStreamingAssetsPath() { return MainSubAppFolder::IsBuiltIn(); }
  PROPERTY static SubAppVersionInfoPtr Version() { return MainSubAppFolder::Version(); }
  /// Whether this run has put an update in place or copied files from the package.
  PROPERTY static bool Updated() { return _updated; }
  static void SetUpdated(bool value) { _updated = value; }

  static Text ResourceRootFromPersistantData(const Text& folder);
  static Text ResourceRootFromStreamingAssets(const Text& folder);

  static void CheckUpdate();
  static void ForceCheckUpdate();  ///< Downloads the main sub-app even when the server has nothing newer.
  static Engine::Task<> CheckUpdateFromServer(bool force);

  static Engine::Task<> TryCopyFromUpdateFolder();  ///< Puts a downloaded update in place.
  /// Copies the main sub-app from the app package, if need be. It never fails: after an error the package's own folder
  /// is used.
  static Engine::Task<> CopyFromStreamingAssets();
  /// Copies the main sub-app and all others that ship with the app, except where something newer is installed.
  static Engine::Task<> TryCopyFromStreamingAssetsFolder();

 private:
  static inline bool _updated = false;
};

}  // namespace App::Main
