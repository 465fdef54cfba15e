#pragma once

#include "engine/tasks/task.h"
#include "host/lifecycle/sub_app_version_info.h"

namespace App::Main {

/// Copies bundles out of the app package when they are first opened, and has them opened from there. The copies are those
/// of one version of the configured sub-app; with another one they go.
class SubAppCachingSystem {
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr const char* CACHING_FOLDER_NAME = "abcache";
  static constexpr const char* VERSION_FILE_NAME = "version.json";

  static Engine::Task<> Initialize();

  static Text GetCachingRootPath();
  static Text GetCachingFilePath(const Text& path);  ///< A path outside of the package stays as it is.
  static bool CachingVersionDontMatch(const SubAppVersionInfoPtr& target, const Text& folder);
  static void CreateIntegrityFile(const Text& folder);

  /// The path to open a bundle from: its copy, made now if there is none, when it lies in the package. `hook` names the
  /// caller in the log. From any thread; blocks while it copies.
  HIDDEN static Text Localize(const Text& path, std::string_view hook);
};

}  // namespace App::Main
