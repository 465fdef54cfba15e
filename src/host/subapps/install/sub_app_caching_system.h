#pragma once

#include "engine/content/bundle.h"
#include "engine/tasks/task.h"
#include "host/lifecycle/sub_app_version_info.h"

namespace App::Main {

/// Copies a bundle from the app package to the disk when it is first opened, and opens the copy from then on. When the
/// configured sub-app has another version, the copies are deleted.
class SubAppCachingSystem {
  REFLECT()
 public:
  using Text = Engine::Text;

  static constexpr const char* CACHING_FOLDER_NAME = "abcache";
  static constexpr const char* VERSION_FILE_NAME = "version.json";

  /// Starts the system. From then on the two loaders below open all bundles.
  static Engine::Task<> Initialize();

  static Text GetCachingRootPath();
  /// The path of the copy. A path outside of the package is given back unchanged.
  static Text GetCachingFilePath(const Text& path);
  static bool CachingVersionDontMatch(const SubAppVersionInfoPtr& target, const Text& folder);
  static void CreateIntegrityFile(const Text& folder);
  /// The copy appears whole or not at all; of two threads that make the same one, the later wins. From any thread.
  HIDDEN static void CopyBundle(const Text& from, const Text& to);

  // These do what `Bundle::Open` and `Bundle::OpenAsync` do, but open a bundle of the package from its copy, which is
  // made now if there is none. They throw an `ArgumentException` for a path that leads out of the package. Any thread
  // may call them.
  static std::shared_ptr<Engine::Bundle> OnAssetBundleLoader(const Text& path, uint32_t crc);
  static std::shared_ptr<Engine::BundleOperation> OnAssetBundleLoaderAsync(const Text& path, uint32_t crc);
};

}  // namespace App::Main
