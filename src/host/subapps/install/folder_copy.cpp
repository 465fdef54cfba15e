#include "host/subapps/install/folder_copy.h"

#include "engine/files/files.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using Pivra::FiDi;

void CopySubAppFiles(const Text& from, const Text& to, bool withVersion) {
  const Text version = fmt::format("/{}", SubAppManageUtil::FILE_NAME_VERSION);
  const Text marker = fmt::format("/{}", SubAppManageUtil::INTEGRITY_FILE_NAME);
  try {
    Files::CreateDirectories(to);
    Files::DeleteFile(to + marker);
    for (const Text& file : SubAppManageUtil::GetFiles(from)) {
      const Text place = file.View().substr(from.Length());
      if (place != version && place != marker) FiDi::CopyAsync(file, to + place).Wait();
    }
    if (withVersion) CopySubAppVersion(from, to);
  } catch (...) {
    DeleteSubAppFiles(from, to);
    throw;
  }
}

void DeleteSubAppFiles(const Text& from, const Text& to) {
  if (!SubAppManageUtil::HasMarker(to)) return FiDi::Delete(to);
  for (const Text& file : SubAppManageUtil::GetFiles(from)) FiDi::Delete(to + file.View().substr(from.Length()));
}

void CopySubAppVersion(const Text& from, const Text& to) {
  const Text version = fmt::format("/{}", SubAppManageUtil::FILE_NAME_VERSION);
  Files::SyncTree(to);  // the other files must be safe from a power cut before the version is written
  if (SubAppManageUtil::FileExists(from + version)) FiDi::CopyAsync(from + version, to + version).Wait();
}

}  // namespace App::Main
