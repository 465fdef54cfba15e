#include "host/subapps/install/folder_copy.h"

#include "engine/files/files.h"
#include "host/subapps/catalog/sub_app_manage_util.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace App::Main {

using namespace Engine;
using Pivra::FiDi;

namespace {
bool IsOfDownloadedSegment(const Text& place, const Text& folder) {
  return SubAppPlaces::HasDownloadedSegmentOf(place.View().substr(1), folder);
}
}  // namespace

void CopySubAppFiles(const Text& from, const Text& to, bool withVersion) {
  const Text version = fmt::format("/{}", SubAppManageUtil::FILE_NAME_VERSION);
  const Text marker = fmt::format("/{}", SubAppManageUtil::INTEGRITY_FILE_NAME);
  // Segments that were downloaded are older than what replaces a whole sub-app, and newer than what fills a gap.
  const bool isUpdate = SubAppManageUtil::IsValid(to, false);
  try {
    Files::CreateDirectories(to);
    Files::DeleteFile(to + marker);
    for (const Text& file : SubAppManageUtil::GetFiles(from)) {
      const Text place = file.View().substr(from.Length());
      if (place == version || place == marker || (!isUpdate && IsOfDownloadedSegment(place, to))) continue;
      FiDi::CopyAsync(file, to + place).Wait();
    }
    if (withVersion) CopySubAppVersion(from, to);
  } catch (...) {
    DeleteSubAppFiles(from, to);
    throw;
  }
}

void DeleteSubAppFiles(const Text& from, const Text& to) {
  if (!SubAppManageUtil::HasMarker(to)) return FiDi::Delete(to);
  for (const Text& file : SubAppManageUtil::GetFiles(from)) {
    const Text place = file.View().substr(from.Length());
    if (!IsOfDownloadedSegment(place, to)) FiDi::Delete(to + place);
  }
}

void CopySubAppVersion(const Text& from, const Text& to) {
  const Text version = fmt::format("/{}", SubAppManageUtil::FILE_NAME_VERSION);
  Files::SyncTree(to);  // the other files must be safe from a power cut before the version is written
  if (SubAppManageUtil::FileExists(from + version)) FiDi::CopyAsync(from + version, to + version).Wait();
}

}  // namespace App::Main
