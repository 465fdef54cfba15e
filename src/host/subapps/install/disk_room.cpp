/*
 * Compares the bytes that an installation needs with the free space on its disk, and carries the
 * number over to later attempts in a small file. Expect sets that file's path and a first estimate
 * in `_needed`, Check replaces the estimate, and Free writes down whatever `_needed` holds by
 * then.
 */
#include "host/subapps/install/disk_room.h"

#include <filesystem>

#include "engine/core/guarded.h"
#include "engine/core/numbers.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "engine/tasks/workers.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;

void DiskRoom::Expect(const BundleSubAppDataModel::SubAppModel::Resources& archives) {
  std::string hashes;
  _needed = 0;
  for (const auto& archive : archives) {
    hashes += archive->FileHash.View();
    _needed += std::max<int64_t>(archive->FileSize, 0);
  }
  const Bytes name = Digest::Of(Digest::Kind::Md5, BytesOf(hashes).Span());
  _note = fmt::format("{}.{}.needed", _archivesFolder, Digest::Hex(name.Span()));
  if (!Files::FileExists(_note)) return;
  _needed = Numbers::TryInt64(ViewOf(Files::ReadAll(_note))).value_or(0);
  Require(_needed);
  Files::DeleteFile(_note);
}

Task<> DiskRoom::Check(Archives::Ptr archives) {
  const int64_t files = co_await archives->RoomFor(_folder);
  // The note gets the sum because Free deletes the archives: 30 MB of them and 50 MB of files need
  // 80 next time. Now only the 50 are still to be written.
  _needed = archives->Size() + files;
  Require(files);
}

void DiskRoom::Require(int64_t bytes) const {
  std::error_code none;
  // If the space can't be read, `available` is the largest number there is, and the check passes.
  const auto disk = std::filesystem::space(FolderOf(_folder), none);
  if (static_cast<uint64_t>(bytes) > disk.available) ThrowIOError(ENOSPC, _folder);
}

Task<> DiskRoom::Free() {
  co_await Pivra::FiDi::DeleteAsync(_archivesFolder);
  co_await SubAppManageUtil::DeleteIncomplete(_folder);
  if (_note.IsEmpty()) co_return;
  co_await Workers::Run([note = _note, needed = fmt::to_string(_needed)] {
    Guarded([&] { Files::WriteAll(note, BytesOf(needed).Span()); });
  });
}

}  // namespace App::Main
