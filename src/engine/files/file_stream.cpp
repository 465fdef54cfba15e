/*
 * Reads and writes a file at a position that the stream itself keeps, and holds off a second
 * opening in this process when either side writes. The constructor opens the file, registers it in
 * `OpenFiles` and only then may empty it; `Close` takes both steps back. Work on the file or its
 * position goes through `Descriptor`, which throws once the stream is closed.
 */
#include "engine/files/file_stream.h"

#include <cerrno>
#include <map>
#include <mutex>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/files/system_path.h"

namespace Engine {
namespace {

/// The files that this process holds open.
class OpenFiles {
 public:
  static OpenFiles& Instance() {
    static OpenFiles& files = *new OpenFiles();  // threads close files until the very end
    return files;
  }

  // Lets in many readers or a single writer. The first reader makes the count 1 and the second 2.
  // A writer leaves it at 0, which turns away whoever comes next.
  bool Add(FileStream::Identity file, bool onlyReads) {
    std::lock_guard lock(_mutex);
    auto [entry, isFirst] = _readers.try_emplace(file, 0);
    if (!isFirst && (!onlyReads || entry->second == 0)) return false;
    if (onlyReads) ++entry->second;
    return true;
  }
  void Remove(FileStream::Identity file) {
    std::lock_guard lock(_mutex);
    auto entry = _readers.find(file);
    // A last reader has the count 1 and a writer 0. The entry must exist, so this may follow only
    // an `Add` that returned true.
    if (entry->second <= 1) _readers.erase(entry);
    else --entry->second;
  }

 private:
  std::mutex _mutex;
  std::map<FileStream::Identity, size_t> _readers;  // 0 for a file that somebody writes
};

int Flags(Files::Mode mode, Files::Access access) {
  int flags = access == Files::Access::Read ? O_RDONLY : access == Files::Access::Write ? O_WRONLY : O_RDWR;
  // There is no O_TRUNC here: the constructor empties the file itself, once it is registered.
  // O_CLOEXEC keeps the descriptor out of programs that this process starts.
  return flags | O_CLOEXEC | (mode == Files::Mode::Existing ? 0 : O_CREAT);
}

}  // namespace

FileStream::FileStream(std::string_view path, Files::Mode mode, Files::Access access, Text shownPath)
    : _path(shownPath != nullptr ? std::move(shownPath) : Text(path)),
      _access(access),
      _descriptor(open(SystemPath(path).c_str(), Flags(mode, access), 0666)) {
  if (_descriptor < 0) ThrowIOError(errno, _path);
  struct stat file = {};
  // The system opens a folder for reading without complaint, so it has to be caught here.
  int error = fstat(_descriptor, &file) != 0 ? errno : S_ISDIR(file.st_mode) ? EISDIR : 0;
  _identity = {file.st_dev, file.st_ino};
  if (!error && !OpenFiles::Instance().Add(_identity, access == Files::Access::Read)) error = EBUSY;
  if (error) {
    // Not `Close`, which would take another stream's entry out of the list. The destructor doesn't
    // run when a constructor throws.
    close(_descriptor);
    ThrowIOError(error, _path);
  }
  // Only now: until here the content may have been somebody else's.
  if (mode == Files::Mode::Create && ftruncate(_descriptor, 0) != 0) {
    // Kept before closing, which may change `errno`. The file is registered by now, so `Close` is
    // the right way back.
    error = errno;
    Close();
    ThrowIOError(error, _path);
  }
}

FileStream::~FileStream() { Close(); }

int FileStream::Descriptor() const {
  if (!IsOpen()) throw ObjectDisposedException();
  return _descriptor;
}

size_t FileStream::Read(std::span<uint8_t> into) {
  int descriptor = Descriptor();
  if (!CanRead()) throw NotSupportedException("The stream does not support reading.");
  // This may give fewer bytes than there is room for, and gives 0 at the end of the file.
  ssize_t count = pread(descriptor, into.data(), into.size(), _position);
  if (count < 0) ThrowIOError(errno, _path);
  _position += count;
  return static_cast<size_t>(count);
}

void FileStream::Write(std::span<const uint8_t> data) {
  int descriptor = Descriptor();
  if (!CanWrite()) throw NotSupportedException("The stream does not support writing.");
  // The system may take just a part at a time. When a later part fails, the position is behind
  // what did get written.
  while (!data.empty()) {
    ssize_t count = pwrite(descriptor, data.data(), data.size(), _position);
    if (count < 0) ThrowIOError(errno, _path);
    _position += count;
    data = data.subspan(static_cast<size_t>(count));
  }
}

int64_t FileStream::Position() const {
  // Called for its exception when the stream is closed.
  Descriptor();
  return _position;
}

void FileStream::SetPosition(int64_t position) {
  Descriptor();
  if (position < 0) throw ArgumentOutOfRangeException("position");
  // This may lie behind the end. A write there makes the file longer, and the gap reads as zeros.
  _position = position;
}

int64_t FileStream::Length() const {
  struct stat file;
  if (fstat(Descriptor(), &file) != 0) ThrowIOError(errno, _path);
  return file.st_size;
}

void FileStream::SetLength(int64_t length) {
  int descriptor = Descriptor();
  if (!CanWrite()) throw NotSupportedException("The stream does not support writing.");
  if (length < 0) throw ArgumentOutOfRangeException("length");
  if (ftruncate(descriptor, length) != 0) ThrowIOError(errno, _path);
  // Cutting a file to 5 bytes moves a position of 8 to 5. Making it longer adds zeros and leaves
  // the position.
  _position = std::min(_position, length);
}

void FileStream::Flush() {
  if (fdatasync(Descriptor()) != 0 && errno != EINVAL) ThrowIOError(errno, _path);  // a device has nothing to flush
}

void FileStream::Close() {
  // The destructor calls this again after an explicit `Close`, and then there is no entry left to
  // remove.
  if (!IsOpen()) return;
  OpenFiles::Instance().Remove(_identity);  // while the file is open, no other one gets its number
  close(_descriptor);
  _descriptor = -1;
}

}  // namespace Engine
