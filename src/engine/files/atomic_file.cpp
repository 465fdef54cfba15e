#include "engine/files/atomic_file.h"

#include <cerrno>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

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

std::string PathOf(int descriptor) { return fmt::format("/proc/self/fd/{}", descriptor); }

/// A file that has no name yet, and so is gone when the process is killed. None where the file system has no such.
StreamPtr OpenUnnamed(const Text& path) {
  const std::string_view folder = FolderOf(path);
  const int file = open(folder.empty() ? "." : SystemPath(folder).c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666);
  if (file < 0) return nullptr;
  StreamPtr stream;
  try {
    stream = std::make_shared<FileStream>(PathOf(file), Files::Mode::Existing, Files::Access::ReadWrite, path);
  } catch (const Exception&) {
  }
  close(file);
  return stream;
}

}  // namespace

Text TemporaryBeside(std::string_view path) {
  return fmt::format("{}.new-{}", FolderOf(path), Digest::Hex(Cipher::RandomBytes(8)));
}

AtomicFile::AtomicFile(std::string_view path)
    : _path(Followed(path)), _temporary(TemporaryBeside(_path)), _content(OpenUnnamed(_path)), _isNamed(!_content) {
  if (_isNamed) {
    _content = std::make_shared<FileStream>(_temporary, Files::Mode::Create, Files::Access::ReadWrite, _path);
  }
}

AtomicFile::~AtomicFile() {
  _content->Close();
  std::error_code none;
  std::filesystem::remove(_temporary.View(), none);
}

void AtomicFile::Commit(bool overwrite) {
  if (!_isNamed) {
    const std::string content = PathOf(static_cast<FileStream&>(*_content).Descriptor());
    auto name = [&](const Text& path) {
      return linkat(AT_FDCWD, content.c_str(), AT_FDCWD, path.CString(), AT_SYMLINK_FOLLOW) == 0;
    };
    if (name(_path)) return _content->Close();
    // A name can't be given over another file's: that takes a second step.
    if (errno != EEXIST || !name(_temporary)) ThrowIOError(errno, _path);
  }
  _content->Close();
  Files::Move(_temporary, _path, overwrite);
}

}  // namespace Engine
