/*
 * Puts new content into a temporary file and lets `Files::Move` bring it to the real path. The
 * constructor settles the target first, then a random name for the temporary file, and opens that.
 * `Commit` closes and moves it; the destructor removes what was not committed.
 */
#include "engine/files/atomic_file.h"

#include <cerrno>
#include <filesystem>

#include "engine/files/cipher.h"
#include "engine/files/digest.h"
#include "engine/files/file_stream.h"
#include "engine/files/system_path.h"

namespace Engine {
namespace {

std::string& WorkFolder() {  // ends with "/"; empty until it is set
  static auto& folder = *new std::string();
  return folder;
}

/// A link stays one: what it names is replaced.
Text Followed(std::string_view path) {
  std::error_code none;
  return std::filesystem::is_symlink(SystemPath(path), none) ? Files::Canonical(path) : Text(path);
}

/// The work folder's files are on the same disk as those around it.
std::string_view WorkFolderFor(std::string_view path) {
  // For the work folder "/data/work/", `around` is "/data/": "/data/save/a" gets the work folder,
  // while "/etc/a" keeps to its own.
  const std::string_view folder = WorkFolder(), around = folder.substr(0, folder.rfind('/', folder.size() - 2) + 1);
  return !folder.empty() && path.starts_with(around) ? folder : FolderOf(path);
}

}  // namespace

Text TemporaryFor(std::string_view path) {
  return fmt::format("{}.new-{}", WorkFolderFor(path), Digest::Hex(Cipher::RandomBytes(8)));
}

AtomicFile::AtomicFile(std::string_view path) : _path(Followed(path)), _temporary(TemporaryFor(_path)) {
  const std::string_view folder = FolderOf(_path);
  // Opening the temporary file wouldn't show this, as the work folder can exist without the
  // target's folder.
  if (!folder.empty() && !Files::DirectoryExists(folder)) ThrowIOError(ENOTDIR, _path);
  _content = std::make_shared<FileStream>(_temporary, Files::Mode::Create, Files::Access::ReadWrite, _path);
}

AtomicFile::~AtomicFile() {
  // After a commit the stream is closed and nothing has the temporary name, so both steps do
  // nothing.
  _content->Close();
  std::error_code none;
  std::filesystem::remove(_temporary.View(), none);
}

void AtomicFile::Commit(bool overwrite) {
  _content->Close();
  Files::Move(_temporary, _path, overwrite);
}

void AtomicFile::SetWorkFolder(std::string_view folder) {
  Files::DeleteTree(folder);
  Files::CreateDirectories(folder);
  WorkFolder() = std::string(folder) + "/";
}

}  // namespace Engine
