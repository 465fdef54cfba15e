/*
 * Text goes to the end of the current part, and the step to the next part is taken before writing,
 * never in the middle of a text. A part can therefore outgrow the limit by the last text it took.
 */
#include "host/diagnostics/logging/log_files.h"

#include <algorithm>

#include "engine/files/files.h"

namespace Pivra::Impl::Log::Default {

using namespace Engine;

namespace {

void Write(Stream& file, std::string_view text) {
  file.Write({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

}  // namespace

void LogFiles::Append(std::string_view text) {
  // Files that already exist count too, so a new object moves past full parts. When part 1 is over
  // the limit, part 0 is deleted and part 2 begins; a part of exactly the limit still takes more.
  for (; Files::FileExists(PathOf(_part)) && Files::Size(PathOf(_part)) > _partSize; ++_part) {
    if (_part > 0) Files::DeleteFile(PathOf(_part - 1));
  }
  Files::CreateDirectories(_folder);
  const StreamPtr file = Files::Open(PathOf(_part), Files::Mode::OpenOrCreate, Files::Access::Write);
  const int64_t before = file->Length();
  // The file opens with its old content, which writing from the start would overwrite.
  file->SetPosition(before);
  try {
    Write(*file, text);
    Write(*file, "\n");
  } catch (...) {
    file->SetLength(before);  // the text will come again
    throw;
  }
}

std::string LogFiles::SafeName(std::string name) {
  // The character must be unsigned: as negative values, the bytes of non-ASCII letters would be
  // below ' ' and be replaced.
  std::ranges::replace_if(name, [](unsigned char c) { return c == '/' || c == '\\' || c < ' ' || c == 0x7F; }, '_');
  return name;
}

void LogFiles::TrimFolder(std::string_view folder, int64_t size) {
  struct File {
    Text path;
    int64_t second;
    int64_t size;
  };
  std::vector<File> files;
  int64_t total = 0;
  for (const auto& [path, isDirectory] : Files::List(folder, true)) {
    if (isDirectory) continue;
    // Whole seconds: files written within the same second count as equally old, and the stable
    // sort keeps them in listing order.
    files.push_back({path, Files::LastWriteTime(path).Ticks() / TimeSpan::kTicksPerSecond, Files::Size(path)});
    total += files.back().size;
  }
  std::ranges::stable_sort(files, {}, &File::second);
  // With sizes 40, 30 and 50, oldest first, and a limit of 90, deleting the first brings 120 down
  // to 80 and ends the loop.
  for (auto oldest = files.begin(); total > size && oldest != files.end(); ++oldest) {
    Files::DeleteFile(oldest->path);
    total -= oldest->size;
  }
}

}  // namespace Pivra::Impl::Log::Default
