#pragma once

#include "host/base/json/lm_json_object.h"
#include "host/lifecycle/sub_app_version_info.h"
#include "host/services/fidi/fidi.h"

namespace App::Main {

/// How a sub-app lies on the disk. Its folder counts as installed from the moment when its marker is written, which is
/// the last thing that an installation does.
///
///     if (SubAppManageUtil::IsValid(folder, false)) version = SubAppManageUtil::LoadVersion(folder);
///
/// Paths are absolute. Those inside the app package work, too: what is there is complete without a marker, and nothing
/// changes it.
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
  static void CheckInit();  ///< Sets these two. It comes before everything else here.

  /// Whether a name that came from outside may become part of a path: one name, and none that leads elsewhere.
  HIDDEN static bool IsSafeName(std::string_view name);
  /// `ArgumentException` otherwise.
  HIDDEN static void RequireSafeName(const Text& name, const char* parameter);

  static bool IsValid(const Text& folder, bool quick);  ///< `quick` looks only for the folder and its marker.
  static bool CheckIntegrity(const Text& folder, const Text& segment = nullptr);
  static void WriteIntegrityFile(const Text& folder, const Text& segment = nullptr);
  static void RemoveIntegrityFile(const Text& folder, const Text& segment = nullptr);
  static Text GetIntegrityFileName(const Text& folder, const Text& segment = nullptr);

  /// "0.0.0" unless the folder is valid.
  static SubAppVersionInfoPtr LoadVersion(const Text& folder, const Text& fileName = nullptr);
  static SubAppVersionInfoPtr LoadVersionQuick(const Text& folder, const Text& fileName = nullptr);
  static void WriteVersion(const SubAppVersionInfoPtr& version, const Text& path);

  /// None when the folder has none.
  static std::shared_ptr<Lumora::Corla::LMJsonDictionary> ReadLaunchOptions(const Text& folder);
  /// Without a language, the device's counts.
  static Text GetVideoRootPath(const Text& id, const Text& language = nullptr);
  /// How the interpreter should run the sub-app that is being started.
  static int32_t GetCurrentSubAppJitFlags();

  static bool FileExists(const Text& path);
  static bool DirectoryExists(const Text& path);
  static Text ReadAllText(const Text& path);
  static Engine::StreamPtr OpenRead(const Text& path);
  static Pivra::FiDi::Texts GetFiles(const Text& path);  ///< With all below it.

 private:
  HIDDEN static bool IsInPackage(const Text& folder);
  HIDDEN static SubAppVersionInfoPtr LoadVersion(const Text& folder, const Text& fileName, bool quick);
  HIDDEN static Text GetVideoOwner(const Text& id);
};

}  // namespace App::Main
