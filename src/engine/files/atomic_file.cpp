#include "engine/files/atomic_file.h"

#include <filesystem>

#include "engine/files/cipher.h"
#include "engine/files/digest.h"
#include "engine/files/file_stream.h"
#include "engine/files/system_path.h"

namespace Engine {
namespace {

/// A link stays one: what it names is replaced.
Text Followed(std::string_view path) {
  std::error_code none;
  return std::filesystem::is_symlink(SystemPath(path), none) ? Files::Canonical(path) : Text(path);
}

}  // namespace

Text TemporaryBeside(std::string_view path) {
  return fmt::format("{}.new-{}", FolderOf(path), Digest::Hex(Cipher::RandomBytes(8), false));
}

AtomicFile::AtomicFile(std::string_view path)
    : _path(Followed(path)),
      _temporary(TemporaryBeside(_path)),
      _content(std::make_shared<FileStream>(_temporary, Files::Mode::Create, Files::Access::ReadWrite, _path)) {}

AtomicFile::~AtomicFile() {
  _content->Close();
  std::error_code none;
  std::filesystem::remove(_temporary.View(), none);
}

void AtomicFile::Commit(bool overwrite) {
  _content->Flush();
  _content->Close();
  Files::Move(_temporary, _path, overwrite);
}

}  // namespace Engine
