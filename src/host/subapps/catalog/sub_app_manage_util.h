#pragma once

#include "host/base/json/lm_json_object.h"
#include "host/lifecycle/sub_app_version_info.h"
#include "host/services/fidi/fidi.h"

namespace App::Main {

/// Reads and changes the folder of a sub-app. The folder counts as installed once it has its marker file, which an
/// installation writes last.
///
///     if (SubAppManageUtil::IsValid(folder, false)) version = SubAppManageUtil::LoadVersion(folder);
///
/// Paths are absolute. They may lead into the app package, whose folders need no marker and can't be changed.
class SubAppManageUtil {
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr const char* MAIN_SUBAPP_FOLDER_NAME = "app-launch";
  static constexpr const char* SUB_APP_FOLDER_NAME = "subapp";
  static constexpr const char* INTEGRITY_FILE_NAME = ".integrity";
  static constexpr const char* FILE_NAME_VERSION = "app.version.json";
  static constexpr const char* FILE_NAME_ENTRIES = "entries.json";
  static constexpr const char* FILE_NAME_CATALOG = "catalog.json";
  static constexpr const char* FILE_SUB_CATALOG = ".catalog.json";
  static constexpr const char* FILE_NAME_DLL = "hotfix.dll.bytes";
  static constexpr const char* FILE_NAME_LAUNCH_OPTIONS = "launchOptions.json";
  static constexpr const char* ALL_SEGMENTS = "___all-segments___";  ///< The segment whose marker stands for all.

  static inline Text PersistantDataPath;
  static inline Text StreamingAssetDataPath;
  static void CheckInit();  ///< Sets these two folders. Call it before all other functions.

  /// Whether a name from outside may become part of a path: it must name one file or folder, and not lead elsewhere.
  HIDDEN static bool IsSafeName(std::string_view name);
  /// `ArgumentException` otherwise.
  HIDDEN static void RequireSafeName(const Text& name, const char* parameter);

  /// Whether a folder holds a complete sub-app. `quick` only looks for the folder and its marker.
  static bool IsValid(const Text& folder, bool quick);
  /// Whether none of the files that a sub-app starts with is empty or zeroed, as a worn memory leaves them. Reads a little
  /// of each.
  HIDDEN static bool IsIntact(const Text& folder);
  static bool CheckIntegrity(const Text& folder, const Text& segment = nullptr);
  static void WriteIntegrityFile(const Text& folder, const Text& segment = nullptr);
  static void RemoveIntegrityFile(const Text& folder, const Text& segment = nullptr);
  static Text GetIntegrityFileName(const Text& folder, const Text& segment = nullptr);
  /// Whether anything is installed in a folder, be it only a segment of a sub-app that is read from the app package.
  HIDDEN static bool HasMarker(const Text& folder);
  HIDDEN static void RemoveMarkers(const Text& folder);  ///< Afterwards neither the sub-app nor a segment is installed.
  /// Deletes a folder without any marker. It holds what an installation has left that was broken off.
  HIDDEN static Engine::Task<> DeleteIncomplete(Text folder);

  /// The folder into which the archives of a sub-app are downloaded. Without an id, that of all sub-apps.
  HIDDEN static Text ArchivesFolder(std::string_view id = "");

  /// The version in a folder. It is "0.0.0" when the folder isn't valid.
  static SubAppVersionInfoPtr LoadVersion(const Text& folder, const Text& fileName = nullptr);
  static SubAppVersionInfoPtr LoadVersionQuick(const Text& folder, const Text& fileName = nullptr);
  static void WriteVersion(const SubAppVersionInfoPtr& version, const Text& path);

  /// The launch options in a folder, or none.
  static std::shared_ptr<Lumora::Corla::LMJsonDictionary> ReadLaunchOptions(const Text& folder);
  /// The version that is written in a folder, even when the folder is incomplete; "0.0.0" without the file.
  HIDDEN static SubAppVersionInfoPtr ReadVersion(const Text& folder);
  /// The names of the folders that may hold the files of a language. Two kinds of Chinese share one, and the files of
  /// Indonesian may still lie under its older code.
  HIDDEN static std::vector<std::string> LanguageFolders(std::string_view language);
  HIDDEN static constexpr const char* LANGUAGE_FOLDER = "res#lang_";  ///< How these names begin.
  /// The folder of a sub-app's videos. Without a language, that of the device is used.
  static Text GetVideoRootPath(const Text& id, const Text& language = nullptr);
  /// The settings with which the interpreter runs the sub-app that is being started.
  static int32_t GetCurrentSubAppJitFlags();

  static bool FileExists(const Text& path);
  static bool DirectoryExists(const Text& path);
  static Text ReadAllText(const Text& path);
  static Engine::StreamPtr OpenRead(const Text& path);
  static Pivra::FiDi::Texts GetFiles(const Text& path);  ///< All files in a folder and below it.

 private:
  HIDDEN static bool IsInPackage(const Text& folder);
  HIDDEN static SubAppVersionInfoPtr LoadVersion(const Text& folder, const Text& fileName, bool quick);
  HIDDEN static Text GetVideoOwner(const Text& id);
};

}  // namespace App::Main
