/*
 * Opens asset bundles that lie in the app package from copies in a folder on the device.
 * Initialize registers two openers with the content system and empties that folder when its
 * version differs from that of the default sub-app. Both openers go through Open, which gives null
 * for a segment or language file that isn't there. Otherwise Localize turns a path in the package
 * into that of its copy, which is made first if need be, and leaves other paths as they are.
 */
#include "host/subapps/install/sub_app_caching_system.h"

#include "engine/content/content_system.h"
#include "engine/files/atomic_file.h"
#include "engine/files/files.h"
#include "engine/tasks/workers.h"
#include "host/base/config/corla_cfg.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace App::Main {

using namespace Engine;
using namespace Pivra;
using Lumora::Corla::CorlaCfg;

namespace {

constexpr std::string_view kInPackage = "!/assets/";

void Note(const Value& line) {
  static const auto logger = Log::GetLogger("SubAppCachingSystem");
  if (logger) logger->Info(line);
}

/// The version that the copies are of. A file that can't be read stands for none, so that the copies are deleted.
SubAppVersionInfoPtr VersionOfCopies(const Text& folder) {
  try {
    return SubAppManageUtil::LoadVersionQuick(folder, SubAppCachingSystem::VERSION_FILE_NAME);
  } catch (...) {
    Log::Exception();
    return std::make_shared<SubAppVersionInfo>();
  }
}

/// Where the package's part of the path begins, or -1.
int64_t PlaceInPackage(const Text& path) {
  const size_t place = path.View().find(kInPackage);
  // A match at the very start doesn't count, since no package is named before it.
  return place == std::string_view::npos || place == 0 ? -1 : static_cast<int64_t>(place);
}

/// The path to open a bundle from. `hook` names the caller in the log.
Text Localize(const Text& path, std::string_view hook) {
  const int64_t place = PlaceInPackage(path);
  const Text copy = SubAppCachingSystem::GetCachingFilePath(path);
  if (place >= 0) {
    // With `..` in it, the path could name a place outside the folder of copies. This has to be
    // checked before CopyBundle creates folders and replaces files there.
    if (!Files::IsInside(copy, SubAppCachingSystem::GetCachingRootPath())) {
      throw ArgumentException(path + " leads out of the package.", "path");
    }
    // Sizes are compared, not contents. New content of the same size is left to Initialize, which
    // clears the folder when the version changes.
    if (!Files::FileExists(copy) || Files::Size(copy) != FiDi::GetFileSize(path)) {
      Note(fmt::format("[{}] Copy file from {} to {}", hook, path, copy));
      try {
        SubAppCachingSystem::CopyBundle(path, copy);
      } catch (...) {
        Log::Exception();  // opening the copy fails next, and the caller gets that error
      }
    }
  }
  Note(fmt::format("[{}] Bundle.Open {}, {}", hook, copy, place));
  return copy;
}

/// Segments and languages needn't be on the device. A game finds that out by loading them, so it's no error.
bool IsLeftOut(const Text& path) {
  const auto isIn = [&](std::string_view folder) { return path.View().find(folder) != std::string_view::npos; };
  // Only for these two kinds is a missing file answered with null. Other paths go on to Localize
  // and Bundle::Open.
  return (isIn(SubAppPlaces::SEGMENT_FOLDER) || isIn(SubAppManageUtil::LANGUAGE_FOLDER)) &&
         !FiDi::Exists(path).IsFile();
}

std::shared_ptr<Bundle> Open(const Text& path, uint32_t crc, std::string_view hook) {
  return IsLeftOut(path) ? nullptr : Bundle::Open(Localize(path, hook), crc);
}

}  // namespace

Task<> SubAppCachingSystem::Initialize() {
  // The openers are set before the version is looked at, so they stay in place when a later step
  // throws or there is nothing to clear.
  ContentSystem::SetBundleOpeners(&OnAssetBundleLoader, &OnAssetBundleLoaderAsync);
  const Text project = CorlaCfg::App()["project_code"], id = CorlaCfg::App()["code_name"];
  const Text folder = SubAppSystem::RequireManager()->GetSubAppResourceRoot(id);
  Note(fmt::format("projectCode:{}, defaultSubAppId: {}, resRoot: {}", project, id, folder));
  const auto target = SubAppManageUtil::LoadVersion(folder);
  const Text root = GetCachingRootPath();
  if (!CachingVersionDontMatch(target, root)) co_return;
  Note(fmt::format("ClearDirectory {} {}", CACHING_FOLDER_NAME, "PersistantPath"));
  FiDi::ClearDirectory(CACHING_FOLDER_NAME, FiDi::PathType::PersistantPath);
  // This must follow the clearing, which would otherwise delete the new version file, and the next
  // start would throw away the copies again.
  SubAppManageUtil::WriteVersion(target, fmt::format("{}/{}", root, VERSION_FILE_NAME));
  CreateIntegrityFile(root);
}

Text SubAppCachingSystem::GetCachingRootPath() {
  return fmt::format("{}/{}", SubAppManageUtil::PersistantDataPath, CACHING_FOLDER_NAME);
}

Text SubAppCachingSystem::GetCachingFilePath(const Text& path) {
  const int64_t place = PlaceInPackage(path);
  if (place < 0) return path;
  // "/data/base.apk!/assets/ui/a.ab" has its mark at 14, and the mark is 9 long, so "ui/a.ab" from
  // 23 on is put under the root.
  return fmt::format("{}/{}", GetCachingRootPath(), path.View().substr(static_cast<size_t>(place) + kInPackage.size()));
}

bool SubAppCachingSystem::CachingVersionDontMatch(const SubAppVersionInfoPtr& target, const Text& folder) {
  Note("[CachingVersionDontMatch] " + folder);
  const auto cached = VersionOfCopies(folder);
  // Any difference counts, not just a newer target: 1.4.0(7) against 1.4.0(8) clears the copies,
  // and so does going back to 1.3.0.
  const bool differs = cached->Version() != target->Version() || cached->Revision() != target->Revision();
  Note(fmt::format("loaded version: {}({}), caching version: {}({}), dontMatch: {}", target->Version(),
                   target->Revision(), cached->Version(), cached->Revision(), differs ? "True" : "False"));
  return differs;
}

void SubAppCachingSystem::CreateIntegrityFile(const Text& folder) {
  const Text path = fmt::format("{}/{}", folder, SubAppManageUtil::INTEGRITY_FILE_NAME);
  Note("[CreateIntegrityFile] filePath: " + path);
  // A marker that is already there keeps its old time.
  if (SubAppManageUtil::FileExists(path)) return Note("[CreateIntegrityFile] integrity exist: " + path);
  FiDi::WriteAllText(path, DateTime::Now().Format("yyyy-MM-dd HH:mm"));
  Note("[CreateIntegrityFile] create integrity file: " + path);
}

// The bundle is written under a temporary name and moved only when it is whole. A copy that breaks
// off thus never stands under the name that Localize looks for.
void SubAppCachingSystem::CopyBundle(const Text& from, const Text& to) {
  Files::CreateParent(to);
  const Text temporary = TemporaryFor(to);
  try {
    // This may run on the main thread. The copying must not need that thread, since it waits here.
    Workers::Run([=] { FiDi::CopyAsync(from, temporary).Wait(); }).Wait();
    Files::Move(temporary, to, true);
  } catch (...) {
    Files::DeleteFile(temporary);
    throw;
  }
}

std::shared_ptr<Bundle> SubAppCachingSystem::OnAssetBundleLoader(const Text& path, uint32_t crc) {
  return Open(path, crc, "OnAssetBundleLoader");
}

std::shared_ptr<BundleOperation> SubAppCachingSystem::OnAssetBundleLoaderAsync(const Text& path, uint32_t crc) {
  // The file checks and any copying run on a worker too, not just the opening. `path` is captured
  // by value because the work can outlast this call.
  return std::make_shared<BundleOperation>(
      Workers::Run([path, crc] { return Open(path, crc, "OnAssetBundleLoaderAsync"); }));
}

}  // namespace App::Main
