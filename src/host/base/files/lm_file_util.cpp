/*
 * Reads, writes, lists, copies, moves and deletes whole files and folders on top of the engine's
 * file functions. Operations on folder trees first check that source and target are different
 * places, then hand over to one of two recursive walks. CopyTree applies filters and drops folders
 * that end up empty, while Merge adds file by file to what is there and serves both copying and
 * moving. Both walks get their entries from List, which looks at a single level. No state is kept
 * between calls.
 */
#include "host/base/files/lm_file_util.h"

#include <algorithm>
#include <filesystem>
#include <limits>

#include "engine/core/guarded.h"
#include "engine/core/unicode.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/files/system_path.h"
#include "host/base/files/path_util.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

// Looks for the last dot in the name alone, so dots in folder names don't count. "x.tar.gz" gives
// ".gz", and "x." gives nothing because no character follows the dot. The result points into
// `path` and must not outlive it.
std::string_view ExtensionOf(std::string_view path) {
  const std::string_view name = NameOf(path);
  const size_t dot = name.rfind('.');
  return dot == name.npos || dot + 1 == name.size() ? std::string_view() : name.substr(dot);
}

// Cuts by length: "map.json" has 8 characters and its extension 5, which leaves "map". A name such
// as ".svn" is all extension and becomes empty.
std::string_view WithoutExtension(std::string_view path) {
  return path.substr(0, path.size() - ExtensionOf(path).size());
}

// Only the last extension is compared: ".gz" matches "x.tar.gz", while ".tar.gz" in the list
// matches no file.
bool Has(const LMFileUtil::Extensions& extensions, std::string_view path) {
  return std::ranges::find(extensions, Text(ExtensionOf(path))) != extensions.end();
}

bool Exists(std::string_view path) { return Files::FileExists(path) || Files::DirectoryExists(path); }

/// False when both paths lead to one place, and all is done already. What goes into itself would never come to an end.
bool LeadsElsewhere(std::string_view from, std::string_view to) {
  // Compares canonical paths, because two different spellings can lead to the same place.
  if (Files::Canonical(from) == Files::Canonical(to)) return false;
  // Copying "a" to "a/b" throws, since the walk would meet its own output. The other way, from
  // "a/b" to "a", is allowed.
  if (Files::IsInside(to, from)) throw IOException(fmt::format("{} can't go into itself, to {}", from, to));
  return true;
}

// The filter sees the whole path even when `part` keeps only the name. A missing folder gives no
// list at all, which differs from the empty list of a folder where nothing matches.
LMFileUtil::Paths List(std::string_view path, bool directories, const LMFileUtil::Filter& filter,
                       std::string_view (*part)(std::string_view)) {
  if (!Files::DirectoryExists(path)) return std::nullopt;
  std::vector<Text> found;
  for (const Files::Entry& entry : Files::List(path, false)) {
    if (entry.isDirectory == directories && (!filter || filter(entry.path))) found.push_back(part(entry.path));
  }
  return found;
}

std::string_view Whole(std::string_view path) { return path; }

// Both walks below take a folder's files before its sub-folders: so each is read before anything replaces it, also when
// the way leads up, from "a/a" into "a".

void CopyTree(std::string_view from, const Text& to, const LMFileUtil::Filter& filterFile,
              const LMFileUtil::Filter& filterDirectory, bool overwrite) {
  // Made before the walk, so that the caller one level up can list this folder even when no file
  // was copied into it.
  Files::CreateDirectories(to);
  // The list is complete before the first copy, so new files in the target can't join this loop.
  // `value()` throws if the source folder has vanished in the meantime.
  const std::vector<Text> files = LMFileUtil::GetFiles(from, filterFile).value();
  for (const Text& file : files) {
    Files::Copy(file, PathUtil::Combine(to, NameOf(file)), overwrite);
  }
  const std::vector<Text> folders = LMFileUtil::GetDirectories(from, filterDirectory).value();
  for (const Text& folder : folders) {
    if (folder.View().find(".svn") != std::string_view::npos) continue;
    const Text target = PathUtil::Combine(to, NameOf(folder));
    CopyTree(folder, target, filterFile, filterDirectory, overwrite);
    // Runs after the recursion, so emptiness travels upwards: if "b/c" gets no files, "c" is
    // deleted first, then "b" is found empty and goes too. The topmost target stays, because this
    // check covers sub-folders only.
    if (Files::List(target, false).empty()) Files::DeleteTree(target);
  }
}

// `transfer` is the last step for each file, either Files::Copy or Files::Move, so both operations
// share one walk and the same rules for existing files.
void Merge(std::string_view from, const Text& to, bool overwrite, decltype(Files::Copy)& transfer) {
  const std::vector<Text> files = LMFileUtil::GetFiles(from).value();
  for (const Text& file : files) {
    const Text target = PathUtil::Combine(to, NameOf(file));
    // Noted before the transfer, as afterwards the target may exist in either case.
    const bool replaces = Files::FileExists(target);
    if (replaces && !overwrite) continue;
    try {
      // Stands inside the loop so that a target folder is made only when a file is about to go
      // into it. Source folders without files leave no trace.
      Files::CreateDirectories(to);
      transfer(file, target, overwrite);
    } catch (...) {
      // A file that can't be replaced is logged and the walk goes on with the next. A failure with
      // a new file ends the whole merge.
      if (!replaces) throw;
      Console::Exception();
    }
  }
  const std::vector<Text> folders = LMFileUtil::GetDirectories(from).value();
  for (const Text& folder : folders) {
    Merge(folder, PathUtil::Combine(to, NameOf(folder)), overwrite, transfer);
  }
}

}  // namespace

LMFileUtil::Filter LMFileUtil::HasExtension(Extensions extensions) {
  // The filter owns its list, so it may outlive the caller's.
  return [extensions = std::move(extensions)](const Text& path) { return Has(extensions, path); };
}
LMFileUtil::Filter LMFileUtil::LacksExtension(Extensions extensions) {
  return [extensions = std::move(extensions)](const Text& path) { return !Has(extensions, path); };
}

Text LMFileUtil::LoadTextFile(std::string_view path) { return Files::FileExists(path) ? ReadAllText(path) : ""; }
Text LMFileUtil::ReadAllText(std::string_view path) { return Unicode::Decode(ViewOf(ReadAllBytes(path))); }
Bytes LMFileUtil::ReadAllBytes(std::string_view path) { return Files::ReadAll(path); }
void LMFileUtil::CreateParentDirectory(std::string_view path) { Files::CreateParent(path); }

void LMFileUtil::WriteAllText(std::string_view path, std::string_view content) {
  WriteAllBytes(path, GetBytes(content));
}

void LMFileUtil::WriteAllBytes(std::string_view path, const Bytes& bytes) {
  // An empty path is ignored without a line in the console.
  if (path.empty()) return;
  Guarded([&] {
    Files::CreateParent(path);
    Files::WriteAll(path, bytes.Span());
  });
}

int32_t LMFileUtil::GetFileSize(std::string_view path) {
  if (!Files::FileExists(path)) return 0;
  // The cut comes before the cast: 3,221,225,472 bytes give 2,147,483,647, where the cast alone
  // would give a negative size.
  return static_cast<int32_t>(std::min<int64_t>(Files::Size(path), std::numeric_limits<int32_t>::max()));
}

Text LMFileUtil::GetFullPathWithoutExtension(std::string_view path) { return WithoutExtension(path); }

// Empty input still gives a checksum, unlike StringExtensions::ToMD5, which returns an empty text
// as it is.
Text LMFileUtil::GetMD5Hash(const Bytes& bytes) {
  return Digest::Hex(Digest::Of(Digest::Kind::Md5, bytes.Span()).Span(), true);
}
Text LMFileUtil::GetMD5Hash(std::string_view text) { return GetMD5Hash(GetBytes(text)); }
Text LMFileUtil::GetMD5HashFromFile(std::string_view path) {
  return Files::FileExists(path) ? GetMD5Hash(ReadAllBytes(path)) : nullptr;
}

void LMFileUtil::Move(std::string_view src, std::string_view dest) {
  if (src == dest) return;
  if (!Exists(src)) return Console::Error(fmt::format("找不到源文件(夹):{}", src));
  if (!LeadsElsewhere(src, dest)) return;
  // Gives a move into a new folder a place to land.
  Files::CreateParent(dest);
  Files::Move(src, dest, true);
}

void LMFileUtil::Copy(std::string_view src, std::string_view dest, bool overwrite) {
  if (src == dest) return;
  // The bool as third argument picks the overload that leaves out ".meta" files.
  if (Files::DirectoryExists(src)) CopyDirectory(src, dest, overwrite);
  else if (Files::FileExists(src)) CopyFile(src, dest, overwrite);
  else Console::Error(fmt::format("找不到源文件(夹):{}", src));
}

void LMFileUtil::CopyFile(std::string_view sourceFileName, std::string_view destFileName, bool overwrite) {
  if (sourceFileName == destFileName) return;
  if (!Files::FileExists(sourceFileName)) return Console::Error(fmt::format("!IsFileExists({})", sourceFileName));
  Files::CreateParent(destFileName);
  Files::Copy(sourceFileName, destFileName, overwrite);
}

void LMFileUtil::CopyDirectory(std::string_view srcPath, std::string_view dstPath, const Filter& filterFile,
                               const Filter& filterDirectory, bool overwrite) {
  if (!Files::DirectoryExists(srcPath)) return Console::Error(fmt::format("{} 文件不存在！", srcPath));
  if (LeadsElsewhere(srcPath, dstPath)) CopyTree(srcPath, dstPath, filterFile, filterDirectory, overwrite);
}

void LMFileUtil::CopyDirectory(std::string_view srcPath, std::string_view dstPath, bool overwrite,
                               const Text& excludeExtension) {
  // The one filter serves files and folders alike, so a folder whose name ends in the excluded
  // extension is skipped with all it holds.
  const Filter filter = LacksExtension({excludeExtension});
  CopyDirectory(srcPath, dstPath, filter, filter, overwrite);
}

void LMFileUtil::RecursiveCopy(std::string_view from, std::string_view to, bool overwrite) {
  if (!Files::DirectoryExists(from)) {
    if (Files::FileExists(from)) Copy(from, to, overwrite);
  } else if (LeadsElsewhere(from, to)) {
    Merge(from, to, overwrite, Files::Copy);
  }
}

void LMFileUtil::RecursiveMove(std::string_view from, std::string_view to, bool overwrite) {
  if (!Files::DirectoryExists(from)) {
    if (Files::FileExists(from)) Move(from, to);
  } else if (LeadsElsewhere(from, to)) {
    Merge(from, to, overwrite, Files::Move);
  }
}

void LMFileUtil::DeleteFile(std::string_view path) { Files::DeleteFile(path); }

void LMFileUtil::DeleteDirectory(std::string_view path, bool recursive) {
  if (!Files::DirectoryExists(path)) return;
  if (recursive) return Files::DeleteTree(path);
  std::error_code error;
  // This call refuses a folder that still has content. It reports through `error` instead of
  // throwing, so that the failure can be raised as the engine's own error below.
  std::filesystem::remove(path, error);
  if (error) ThrowIOError(error.value(), path);
}

bool LMFileUtil::DeleteFileOrDirectory(std::string_view path) {
  // Checked first, so that the result tells whether there was anything to delete.
  if (!Exists(path)) return false;
  Files::DeleteTree(path);
  return true;
}

void LMFileUtil::CreateOrCleanDirectory(std::string_view directoryName) {
  Files::CreateDirectories(directoryName);
  // Deletes the entries one by one, so the folder itself stays.
  for (const Files::Entry& entry : Files::List(directoryName, false)) Files::DeleteTree(entry.path);
}

LMFileUtil::Paths LMFileUtil::GetFiles(std::string_view path, const Filter& filter) {
  return List(path, false, filter, &Whole);
}
LMFileUtil::Paths LMFileUtil::GetFilesName(std::string_view path, const Filter& filter) {
  return List(path, false, filter, &NameOf);
}
LMFileUtil::Paths LMFileUtil::GetFilesNameWithoutExtension(std::string_view path, const Filter& filter) {
  // Takes the name first and then cuts it: "dir/map.json" becomes "map.json", then "map".
  return List(path, false, filter, [](std::string_view file) { return WithoutExtension(NameOf(file)); });
}
LMFileUtil::Paths LMFileUtil::GetDirectories(std::string_view path, const Filter& filter) {
  return List(path, true, filter, &Whole);
}
LMFileUtil::Paths LMFileUtil::GetDirectoriesName(std::string_view path, const Filter& filter) {
  return List(path, true, filter, &NameOf);
}

}  // namespace Lumora::Corla
