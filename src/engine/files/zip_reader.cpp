#include "engine/files/zip_reader.h"

#include <array>
#include <cerrno>
#include <deque>
#include <limits>
#include <mutex>
#include <unordered_map>

#include <sys/stat.h>
#include <zip.h>

#include "engine/core/handle.h"
#include "engine/files/file_stream.h"
#include "engine/files/io_exception.h"
#include "engine/files/system_path.h"

namespace Engine {

using ZipHandle = Handle<zip_t, zip_discard>;

/// The library reads an archive from one thread at a time, so every reading thread borrows a handle of its own. All
/// lead to the file that was opened first, whatever its path names by now.
struct ZipReader::Archive {
  explicit Archive(Text archivePath)
      : path(std::move(archivePath)), file(path, Files::Mode::Existing, Files::Access::Read) {
    // To the library, an empty file is an archive without entries; to us it is a download that broke off.
    if (file.Length() == 0) throw InvalidDataException(fmt::format("{}: The archive is empty.", path));
  }

  ZipHandle Borrow() {
    {
      std::lock_guard lock(mutex);
      if (!idle.empty()) {
        ZipHandle handle = std::move(idle.back());
        idle.pop_back();
        return handle;
      }
    }
    int code = 0;
    ZipHandle handle(zip_open(fmt::format("/proc/self/fd/{}", file.Descriptor()).c_str(), ZIP_RDONLY, &code));
    if (!handle) {
      zip_error_t error;
      zip_error_init_with_code(&error, code);
      Text reason = zip_error_strerror(&error);
      zip_error_fini(&error);
      throw InvalidDataException(fmt::format("{}: {}", path, reason));
    }
    return handle;
  }
  void Return(ZipHandle handle) {
    std::lock_guard lock(mutex);
    idle.push_back(std::move(handle));
  }

  Text path;
  FileStream file;
  std::unordered_map<std::string_view, size_t> places;  // the names are those of the entries
  std::mutex mutex;
  std::vector<ZipHandle> idle;
};

class ZipReader::EntryStream final : public Stream {
 public:
  EntryStream(std::shared_ptr<Archive> archive, size_t index, int64_t length)
      : _archive(std::move(archive)),
        _handle(_archive->Borrow()),
        _content(zip_fopen_index(_handle.get(), index, 0)),
        _length(length) {
    if (!_content) throw InvalidDataException(fmt::format("{}: {}", _archive->path, zip_strerror(_handle.get())));
  }
  ~EntryStream() override { Close(); }

  bool CanRead() const override { return _content != nullptr; }
  bool CanWrite() const override { return false; }
  bool CanSeek() const override { return _content != nullptr; }

  size_t Read(std::span<uint8_t> into) override {
    const zip_int64_t count = zip_fread(Content(), into.data(), into.size());
    if (count < 0) throw InvalidDataException(fmt::format("{}: {}", _archive->path, zip_file_strerror(Content())));
    return static_cast<size_t>(count);
  }
  int64_t Position() const override { return zip_ftell(Content()); }
  void SetPosition(int64_t position) override {
    if (zip_fseek(Content(), position, SEEK_SET) != 0) throw ArgumentOutOfRangeException("position");
  }
  int64_t Length() const override { return _length; }
  void Write(std::span<const uint8_t>) override { Refuse(); }
  void SetLength(int64_t) override { Refuse(); }
  void Flush() override {}
  void Close() override {
    _content.reset();
    if (_handle) _archive->Return(std::move(_handle));
  }

 private:
  [[noreturn]] static void Refuse() { throw NotSupportedException("The stream does not support writing."); }
  zip_file_t* Content() const {
    if (!_content) throw ObjectDisposedException();
    return _content.get();
  }

  std::shared_ptr<Archive> _archive;
  ZipHandle _handle;
  Handle<zip_file_t, zip_fclose> _content;
  int64_t _length;
};

ZipReader::ZipReader(Text path) : _archive(std::make_shared<Archive>(std::move(path))) {
  ZipHandle archive = _archive->Borrow();
  auto count = static_cast<size_t>(zip_get_num_entries(archive.get(), 0));
  _entries.reserve(count);
  for (size_t i = 0; i < count; ++i) {
    zip_stat_t status;
    if (zip_stat_index(archive.get(), i, ZIP_FL_ENC_RAW, &status) != 0) {
      throw InvalidDataException(fmt::format("{}: {}", _archive->path, zip_strerror(archive.get())));
    }
    uint64_t size = std::min<uint64_t>(status.size, std::numeric_limits<int64_t>::max());
    Text name = status.name;
    _entries.push_back({name, name.View().ends_with('/'), static_cast<int64_t>(size)});
    _archive->places.emplace(name.View(), i);
  }
  _archive->Return(std::move(archive));
}

ZipReader::~ZipReader() = default;

std::shared_ptr<const ZipReader> ZipReader::Shared(const Text& path) {
  constexpr size_t kMost = 8;
  struct Opened {
    Text path;
    std::array<int64_t, 4> state;
    std::shared_ptr<const ZipReader> reader;
  };
  static std::mutex& opening = *new std::mutex();
  static std::deque<Opened>& lately = *new std::deque<Opened>();

  struct stat file;
  if (stat(SystemPath(path).c_str(), &file) != 0) ThrowIOError(errno, path);
  std::array<int64_t, 4> state{static_cast<int64_t>(file.st_dev), static_cast<int64_t>(file.st_ino), file.st_size,
                               file.st_mtim.tv_sec * 1'000'000'000 + file.st_mtim.tv_nsec};
  std::lock_guard lock(opening);
  auto known = std::ranges::find(lately, path, &Opened::path);
  Opened opened = known != lately.end() ? *known : Opened{path, {}, nullptr};
  if (known != lately.end()) lately.erase(known);
  if (opened.state != state) opened = {path, state, std::make_shared<const ZipReader>(path)};
  lately.push_back(opened);
  if (lately.size() > kMost) lately.pop_front();
  return opened.reader;
}

int64_t ZipReader::Find(std::string_view name) const {
  auto place = _archive->places.find(name);
  return place == _archive->places.end() ? -1 : static_cast<int64_t>(place->second);
}

Bytes ZipReader::Read(size_t index) const {
  StreamPtr content = OpenMemory();
  Extract(index, [&](std::span<const uint8_t> piece) { content->Write(piece); });
  content->SetPosition(0);
  return content->ReadToEnd();
}

void ZipReader::Extract(size_t index, const Receiver& receive) const {
  if (index >= _entries.size()) throw IndexOutOfRangeException();
  const Entry& entry = _entries[index];
  auto fail = [&](std::string_view reason) {
    throw InvalidDataException(fmt::format("{} in {}: {}", entry.name, _archive->path, reason));
  };

  ZipHandle archive = _archive->Borrow();
  Handle<zip_file_t, zip_fclose> content(zip_fopen_index(archive.get(), index, 0));
  if (!content) fail(zip_strerror(archive.get()));
  std::vector<uint8_t> chunk(1 << 16);
  int64_t missing = entry.size;
  while (zip_int64_t count = zip_fread(content.get(), chunk.data(), chunk.size())) {
    if (count < 0) fail(zip_file_strerror(content.get()));
    missing -= count;
    if (missing < 0) break;
    receive(std::span(chunk).first(static_cast<size_t>(count)));
  }
  if (missing != 0) fail("The size is not the stated one.");
  content.reset();
  _archive->Return(std::move(archive));
}

StreamPtr ZipReader::Open(size_t index) const {
  if (index >= _entries.size()) throw IndexOutOfRangeException();
  ZipHandle archive = _archive->Borrow();
  zip_stat_t status;
  const bool isPlain = zip_stat_index(archive.get(), index, 0, &status) == 0 && (status.valid & ZIP_STAT_COMP_METHOD) &&
                       status.comp_method == ZIP_CM_STORE && status.encryption_method == ZIP_EM_NONE;
  _archive->Return(std::move(archive));
  return isPlain ? std::make_shared<EntryStream>(_archive, index, _entries[index].size) : nullptr;
}

}  // namespace Engine
