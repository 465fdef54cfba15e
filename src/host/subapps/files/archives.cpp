/*
 * Takes archives from their URLs to unpacked files in a sub-app's folder. The free functions
 * choose a path for each archive, tell whether it is there already, download it and clear away
 * leftovers. `Archives` then keeps a reader open for each one and checks the names of all entries
 * once, on opening, so that its other methods can join them with a folder as they are. File work
 * runs on workers, which keep the object alive through `shared_from_this`.
 */
#include "host/subapps/files/archives.h"

#include <filesystem>

#include "engine/core/unicode.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "engine/tasks/workers.h"
#include "engine/web/url.h"
#include "host/subapps/catalog/sub_app_data_helper.h"
#include "host/subapps/catalog/sub_app_manage_util.h"

namespace App::Main {

using namespace Engine;
using Pivra::DL;

namespace {

/// The last name in the path of a URL, decoded.
std::string NameIn(std::string_view url) {
  url = url.substr(0, url.find_first_of("?#"));
  const size_t host = url.find("://");
  // The search starts behind the three characters of "://". A URL with nothing after its host ends
  // up empty, because `npos` is cut to the size.
  if (host != url.npos) url.remove_prefix(std::min(url.find('/', host + 3), url.size()));
  const std::string path = Url::Unescape(url);
  return std::string(NameOf(path));
}

/// Whether the name is a relative path that doesn't lead out of the folder that it is joined with.
bool IsSafePath(std::string_view name) {
  // The length 2 is needed: without it the literal would end at its null character, and only the
  // backslash would be looked for.
  if (name.empty() || name.starts_with('/') || name.find_first_of(std::string_view("\\\0", 2)) != name.npos) {
    return false;
  }
  while (!name.empty()) {
    const size_t end = std::min(name.find('/'), name.size());
    // Only a whole part counts, so "a/../b" is refused and "a..b" passes.
    if (name.substr(0, end) == "..") return false;
    name.remove_prefix(std::min(end + 1, name.size()));
  }
  return true;
}

/// The name without what means nothing in a path, as in "./a//b".
std::string PlainName(const ZipReader::Entry& entry) {
  return std::filesystem::path(entry.name.View()).lexically_normal().string();
}

/// Whether the entry is a marker or the record of what is installed. These are never unpacked: only an installation may
/// write them.
bool TellsOfInstallation(const ZipReader::Entry& entry) {
  const std::string name = PlainName(entry);
  // Markers are matched by how they begin, so endings don't matter, but the record must match in
  // full. The plain name is compared because "./x" would be written to the same file as "x".
  return name.starts_with(SubAppManageUtil::INTEGRITY_FILE_NAME) || name == SubAppDataHelper::CACHE_FILE_NAME;
}

bool IsUnpacked(const ZipReader::Entry& entry) { return !entry.isDirectory && !TellsOfInstallation(entry); }

void CheckNames(const ZipReader& archive, const Text& path) {
  for (const ZipReader::Entry& entry : archive.Entries()) {
    if (!IsSafePath(entry.name)) {
      throw InvalidDataException(fmt::format("{}: \"{}\" is no name for a file of a sub-app.", path, entry.name));
    }
  }
}

/// Makes the folder `place` below `root`. Where the old version has a file, that goes.
void MakeFolder(const Text& root, std::string_view place) {
  const Text folder = fmt::format("{}/{}", root, place);
  try {
    return Files::CreateDirectories(folder);
  } catch (const IOException&) {
  }
  // `UnpackHere` passes folders with a slash at the end. For "a/b/" the loop therefore looks at
  // "a" and then at "a/b", so a file in the place of the last folder goes as well.
  for (size_t end = place.find('/'); end != place.npos; end = place.find('/', end + 1)) {
    const Text parent = fmt::format("{}/{}", root, place.substr(0, end));
    if (Files::FileExists(parent)) Files::DeleteFile(parent);
  }
  Files::CreateDirectories(folder);
}

void Write(const ZipReader& archive, size_t index, const Text& target, const CancelToken& token) {
  if (Files::DirectoryExists(target)) Files::DeleteTree(target);  // the old version has a folder of this name
  else Files::DeleteFile(target);
  const StreamPtr file = Files::Open(target, Files::Mode::Create, Files::Access::Write);
  // The token is asked before each piece, so that a large file doesn't hold up a cancellation. The
  // target is then left incomplete.
  archive.Extract(index, [&](std::span<const uint8_t> piece) {
    token.ThrowIfCancellationRequested();
    file->Write(piece);
  });
  file->Close();
}

}  // namespace

Text ArchivePath(const Text& folder, const Text& url, const std::vector<Text>& taken) {
  std::string name = NameIn(url);
  // An empty name and "." would both mean the folder itself, so they get a name of their own.
  if (!IsSafePath(name) || name == ".") name = "archive";
  Text path = fmt::format("{}/{}", folder, name);
  // The count starts at the length of the list. If `taken` has two paths and one is "f/a.zip", the
  // next is "f/2-a.zip", then "f/3-a.zip" if that is taken too. The number stands in front because
  // `KeepArchives` looks for the whole name within the entry's name.
  for (size_t number = taken.size(); std::ranges::find(taken, path) != taken.end(); ++number) {
    path = fmt::format("{}/{}-{}", folder, number, name);
  }
  return path;
}

Task<bool> HasArrived(Text path, int64_t size, Text md5) {
  // The cheap checks come first, so that only a file of the right size is read in full. Without a
  // checksum nothing proves what the file is, so it counts as not arrived.
  if (md5.IsEmpty() || !Files::FileExists(path) || Files::Size(path) != size) return Task<bool>::Completed(false);
  return Workers::Run([path = std::move(path), md5 = std::move(md5)] {
    try {
      const StreamPtr archive = Files::Open(path, Files::Mode::Existing, Files::Access::Read);
      return Unicode::EqualsIgnoreCase(Digest::Hex(Digest::Of(Digest::Kind::Md5, *archive).Span()), md5);
    } catch (const Exception&) {
      return false;  // what can't be read is downloaded again
    }
  });
}

Task<> KeepArchives(Text folder, std::vector<Text> urls) {
  return Workers::Run([=] {
    if (!Files::DirectoryExists(folder)) return;
    for (const Files::Entry& entry : Files::List(folder, false)) {
      // The download service adds endings to the names, and `ArchivePath` numbers.
      const auto isNamedLike = [&](const Text& url) {
        return NameOf(entry.path).find(NameIn(url)) != std::string::npos;
      };
      // With an empty list of URLs nothing matches, and the whole content of the folder goes.
      if (std::ranges::none_of(urls, isNamedLike)) Files::DeleteTree(entry.path);
    }
  });
}

DL::IDownloadDetailPtr DownloadArchive(const Text& url, const Text& path, int64_t size, const Text& checksumType,
                                       const Text& checksum) {
  const auto options = std::make_shared<DL::ComplexDownloadOptions>(checksumType, checksum, true);
  options->SetRequestTimeout(10);
  options->SetLargestSize(size);
  if (const auto download = DL::DownloadFile(url, path, options)) return download;
  throw NullReferenceException("There is no download service.");
}

Task<> DeleteIfSpoilt(Text path, ErrorPtr error) {
  // A null error gives a null pointer here as well, so a download that went well keeps its
  // archive.
  const auto* own = dynamic_cast<const DL::DownloadErrorException*>(error.get());
  if (!own || own->ErrorType() != DL::ErrorType::ChecksumMismatch) return Task<>::Completed();
  return Workers::Run([path = std::move(path)] { Files::DeleteFile(path); });
}

Task<bool> MayHoldCode(Text path) {
  return Workers::Run([path = std::move(path)] {
    try {
      return std::ranges::any_of(ZipReader(path).Entries(), [](const ZipReader::Entry& entry) {
        return PlainName(entry).ends_with(".dll.bytes");
      });
    } catch (const InvalidDataException&) {
      // An archive that can't be read can't be shown to be free of code, so the answer is the
      // cautious one.
      return true;
    }
  });
}

Archives::Archives(const std::vector<Text>& paths) {
  for (const Text& path : paths) {
    // The check belongs here, before anyone can get the object: `Unpack`, `RoomFor` and
    // `DeleteFiles` build paths from these names without looking at them again.
    CheckNames(*_readers.emplace_back(std::make_unique<ZipReader>(path)), path);
    _size += Files::Size(path);
  }
}

Task<Archives::Ptr> Archives::Open(std::vector<Text> paths) {
  return Workers::Run([paths = std::move(paths)]() -> Ptr { return std::make_shared<Archives>(paths); });
}

int32_t Archives::FileCount() const {
  int64_t count = 0;
  for (const auto& archive : _readers) count += std::ranges::count_if(archive->Entries(), &IsUnpacked);
  return static_cast<int32_t>(count);
}

Task<int64_t> Archives::RoomFor(Text folder) const {
  return Workers::Run([self = shared_from_this(), folder] {
    constexpr int64_t kBlock = 4096;
    // Rounds up to whole blocks: 0 bytes take none, 1 and 4096 take one, 4097 take two.
    const auto blocksOf = [](int64_t size) { return (size + kBlock - 1) / kBlock; };
    // The old files go one after the other, as the new ones come.
    int64_t needed = 0, most = 0;
    for (const auto& archive : self->_readers) {
      for (const ZipReader::Entry& entry : archive->Entries()) {
        if (!IsUnpacked(entry)) continue;
        const Text target = fmt::format("{}/{}", folder, entry.name);
        needed += blocksOf(entry.size) - (Files::FileExists(target) ? blocksOf(Files::Size(target)) : 0);
        // The peak counts, not the final sum. If the first file needs 5 new blocks and the second
        // takes 1 but replaces 4, `needed` goes from 5 to 2, yet 5 blocks must be free at one
        // time: 20480 bytes. As `most` starts at 0, the result is never negative.
        most = std::max(most, needed);
      }
    }
    return most * kBlock;
  });
}

Task<> Archives::Unpack(size_t index, Text folder, CancelToken token, Action<> onFile) const {
  return Workers::Run([self = shared_from_this(), index, folder, token, onFile] {
    try {
      self->UnpackHere(index, folder, token, onFile);
    } catch (const IOException& error) {
      // The error is thrown on after the deletion, so the caller still learns why the run has
      // ended.
      if (IsDiskFull(error)) self->DeleteFiles(folder);
      throw;
    }
  });
}

void Archives::UnpackHere(size_t index, const Text& folder, const CancelToken& token, const Action<>& onFile) const {
  const ZipReader& archive = *_readers.at(index);
  std::string_view madeFolder;
  for (size_t i = 0; i < archive.Entries().size(); ++i) {
    token.ThrowIfCancellationRequested();
    const ZipReader::Entry& entry = archive.Entries()[i];
    const std::string_view name = entry.name;
    // Keeps the slash at the end. For a name without a slash, `npos + 1` is 0 and the folder is
    // empty, which means the root itself.
    const std::string_view itsFolder = name.substr(0, name.rfind('/') + 1);
    // Entries of one folder mostly follow each other, so it is made only when it changes. The
    // first entry needs the extra test, because an empty folder name equals the initial
    // `madeFolder` and the root would not be made. Since this comes before the skip below, folders
    // without files are made too.
    if (i == 0 || itsFolder != madeFolder) MakeFolder(folder, itsFolder);
    madeFolder = itsFolder;
    if (!IsUnpacked(entry)) continue;
    Write(archive, i, fmt::format("{}/{}", folder, name), token);
    if (onFile) MainThread::Post(onFile);
  }
}

void Archives::DeleteFiles(const Text& folder) const {
  for (const auto& archive : _readers) {
    for (const ZipReader::Entry& entry : archive->Entries()) {
      // This covers archives that haven't been unpacked yet, so files of the old version with
      // these names go as well.
      if (IsUnpacked(entry)) Files::DeleteFile(fmt::format("{}/{}", folder, entry.name));
    }
  }
}

Task<> CheckFileCount(Text folder, int64_t atLeast) {
  return Workers::Run([=] {
    const auto entries = Files::List(folder, true);
    // Counts the entries whose `isDirectory` is false. The sync comes after the check, so a folder
    // with too few files fails without that work.
    if (std::ranges::count(entries, false, &Files::Entry::isDirectory) < atLeast) {
      throw DL::DownloadErrorException(DL::ErrorType::FileNumberMismatch, "解压后文件数量不匹配");
    }
    Files::SyncTree(folder);
  });
}

}  // namespace App::Main
