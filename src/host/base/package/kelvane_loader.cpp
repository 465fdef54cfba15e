/*
 * Finds and reads the files inside the installed packages. `ReInitialize` lists all packages into
 * a new `Installation` and then swaps it in. Each query takes the current one through `Current`
 * and works on that snapshot, so a swap in between can't disturb it. Paths are normalized before
 * they are looked up, and contents are fetched by a web request to the URL that the index gives.
 */
#include "host/base/package/kelvane_loader.h"

#include <atomic>
#include <mutex>
#include <set>

#include <malloc.h>

#include "engine/application/app.h"
#include "engine/core/clock.h"
#include "engine/core/console.h"
#include "engine/core/numbers.h"
#include "engine/core/unicode.h"
#include "engine/files/files.h"
#include "engine/web/web_request.h"
#include "host/base/package/package_index.h"
#include "host/base/package/path_util.h"

namespace Lumora::Corla {

using namespace Engine;
using Kelvane::PackageIndex;
using Kelvane::PathUtil;

namespace {

struct Installation {
  Text root;
  PackageIndex files;
};

/// What worker threads read, and what is replaced only as a whole. In this version of the library an atomic `shared_ptr`
/// relies on an order of memory that not every processor keeps.
struct Present {
  std::mutex mutex;
  std::shared_ptr<const Installation> installation = std::make_shared<Installation>();
};
// The object is never destroyed, so threads that still run while the process exits can go on using
// it.
Present& ThePresent() {
  static auto& present = *new Present();
  return present;
}
// The lock covers only the copying of the pointer. Whoever uses entries of the index must hold the
// returned pointer for as long, or a `Replace` may free them.
std::shared_ptr<const Installation> Current() {
  std::lock_guard lock(ThePresent().mutex);
  return ThePresent().installation;
}
void Replace(std::shared_ptr<const Installation> installation) {
  std::lock_guard lock(ThePresent().mutex);
  // After the swap the parameter holds the old installation, so a large index is freed only once
  // the lock is released.
  ThePresent().installation.swap(installation);
}

std::atomic<bool> initialized{false};

std::vector<Text> PackageFiles() {
  const Text base = App::DataPath();
  std::vector<Text> packages;
  for (const Files::Entry& entry : Files::List(PathUtil::GetDirectoryName(base), false)) {
    if (!entry.isDirectory && entry.path.View().ends_with(".apk")) packages.push_back(entry.path);
  }
  return packages;
}

// With several packages the earlier root stays as long as its file is still there. Otherwise
// "base.apk" is taken, and without one the root is null.
Text ChooseRoot(const std::vector<Text>& packages, const Text& previous) {
  if (packages.size() == 1) return packages.front();
  if (std::ranges::find(packages, previous) != packages.end()) return previous;
  auto base = std::ranges::find_if(packages, [](const Text& path) { return path.View().ends_with("base.apk"); });
  return base == packages.end() ? nullptr : *base;
}

size_t MemoryInUse() {
  // `uordblks` counts what is in use on the heap, and `hblkhd` the large blocks that are mapped
  // separately.
  const struct mallinfo2 memory = mallinfo2();
  return memory.uordblks + memory.hblkhd;
}

const Text& Required(const Text& path) {
  if (path == nullptr) throw ArgumentNullException("path");
  return path;
}

/// `placeOf` gives for a file's path below the folder what to list: the path itself, or that of the folder around it.
std::vector<Text> List(const Text& path, const Text& searchPattern, SearchOption searchOption,
                       std::string_view (*placeOf)(std::string_view file)) {
  const Text folder = PathUtil::NormalizeRelativePath(Required(path), true);
  Text prefix = PathUtil::FixTrailingDirectorySeparators(path);
  // Results for "/" carry no slash in front: "a.txt" rather than "/a.txt".
  if (prefix == "/") prefix = "";
  // Pattern and names are both put in upper case, so letter case makes no difference to the match.
  const std::string pattern = Unicode::ToUpper(searchPattern.IsEmpty() ? "*" : searchPattern.View());

  const auto installation = Current();
  auto files = installation->files.Below(folder);
  // A folder exists only through the files below it. One that has files but no match gives an
  // empty list instead.
  if (files.begin() == files.end()) throw DirectoryNotFoundException();
  std::vector<Text> found;
  std::set<std::string_view> seen;
  for (const PackageIndex::PartInfo& file : files) {
    // For the file "sub/deep/a.txt", `GetFiles` has this path as its place and `GetDirectories`
    // has "sub/deep/". A file directly in the folder gives `GetDirectories` an empty place, which
    // is skipped.
    const std::string_view place = placeOf(file.fullName.View().substr(folder.Length()));
    const size_t parent = PathUtil::GetDirectoryName(place).size();
    if (place.empty() || (parent && searchOption == SearchOption::TopDirectoryOnly)) continue;
    // The name is the last segment without its slash: in "sub/deep/" `parent` is 4, and 9 - 4 - 1
    // leaves the 4 characters of "deep".
    const std::string_view name = place.substr(parent, place.size() - parent - place.ends_with('/'));
    // Several files in one folder give the same place, which must be listed once. The views in
    // `seen` point into the index, which `installation` keeps alive.
    if (!Files::Matches(Unicode::ToUpper(name), pattern) || !seen.insert(place).second) continue;
    found.push_back(PathUtil::CombineSlash(prefix, place));
  }
  return found;
}

}  // namespace

void KelvaneLoader::Initialize() {
  if (initialized || App::DataPath().IsEmpty()) return;  // a tool has no package, and still has files
  ReInitialize();
  // Set last, so that a call after a failed one tries again.
  initialized = true;
}

void KelvaneLoader::ReInitialize() {
  const double begin = Clock::Milliseconds();
  const size_t memory = MemoryInUse();
  const std::vector<Text> packages = PackageFiles();
  auto installation = std::make_shared<Installation>();
  // `Root` still answers from the earlier installation here, as the new one isn't in place yet.
  installation->root = ChooseRoot(packages, Root());
  for (const Text& package : packages) installation->files.Add(package);
  Replace(std::move(installation));

  const double elapsed = Clock::Milliseconds() - begin;
  // Both numbers are converted before the subtraction, because memory use may have fallen and an
  // unsigned difference would wrap around.
  const double growth = static_cast<double>(MemoryInUse()) - static_cast<double>(memory);
  Console::Info(fmt::format(
      "KVL initialize time: {} ms, mem usage: {} MB", Numbers::General(elapsed), Numbers::Fixed(growth / 1e6, 2)));
}

Text KelvaneLoader::Root() { return Current()->root; }

// An empty path, or one that climbs above the root, throws in `NormalizeRelativePath` instead of
// giving false.
bool KelvaneLoader::FileExists(const Text& path) {
  return Current()->files.Find(PathUtil::NormalizeRelativePath(path)) != nullptr;
}

int64_t KelvaneLoader::FileSize(const Text& path) {
  const auto installation = Current();
  const auto* file = installation->files.Find(PathUtil::NormalizeRelativePath(path));
  return file ? file->size : 0;
}

bool KelvaneLoader::DirectoryExists(const Text& path) {
  const auto installation = Current();
  const Text folder = PathUtil::NormalizeRelativePath(path, true);
  auto files = installation->files.Below(folder);
  return files.begin() != files.end();
}

ReadInfo KelvaneLoader::GetInfoOrThrow(const Text& path) {
  const auto installation = Current();
  const auto* file = installation->files.Find(PathUtil::NormalizeRelativePath(path));
  if (!file) throw FileNotFoundException("File not found", path);
  // The result holds the URL and size themselves, so it stays usable after the installation is
  // replaced.
  return {installation->files.UrlOf(*file), file->size};
}

Bytes KelvaneLoader::ReadAllBytes(const Text& path) {
  if (Required(path).IsEmpty()) throw ArgumentException("Empty path", "path");
  auto request = WebRequest::Get(GetInfoOrThrow(path).fullPath);
  request->Send()->Wait();
  if (!request->ErrorText().IsEmpty()) {
    throw FileLoadException(fmt::format("{}: {}\n{}", path, request->ErrorText(), request->Url()));
  }
  return request->Data();
}

// The whole file is in memory before the stream is returned, so a failure to read shows here and
// not at the first read.
StreamPtr KelvaneLoader::OpenRead(const Text& path) { return OpenMemory(ReadAllBytes(path)); }
std::istringstream KelvaneLoader::OpenText(const Text& path) { return std::istringstream(ReadAllText(path).String()); }
Text KelvaneLoader::ReadAllText(const Text& path) { return Unicode::Decode(ViewOf(ReadAllBytes(path))); }
std::vector<Text> KelvaneLoader::ReadAllLines(const Text& path) { return Unicode::SplitLines(ReadAllText(path)); }

std::vector<Text> KelvaneLoader::GetFiles(const Text& path, const Text& searchPattern, SearchOption searchOption) {
  return List(path, searchPattern, searchOption, [](std::string_view file) { return file; });
}

std::vector<Text> KelvaneLoader::GetDirectories(const Text& path, const Text& searchPattern,
                                                SearchOption searchOption) {
  return List(path, searchPattern, searchOption, &PathUtil::GetDirectoryName);
}

}  // namespace Lumora::Corla
