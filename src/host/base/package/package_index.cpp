/*
 * Collects the asset files of several packages in one map, ordered by folded path. `Add` fills it,
 * and `Find` folds its argument the same way, so both must go through `Fold`.
 */
#include "host/base/package/package_index.h"

#include "engine/core/exception.h"
#include "engine/core/unicode.h"
#include "engine/files/zip_reader.h"

namespace Lumora::Corla::Kelvane {

using namespace Engine;

namespace {

constexpr std::string_view kAssets = "assets";
constexpr std::string_view kEngineData = "assets/bin/";

/// No normal path leads to "/a/../b" or "/a//b".
bool IsNormal(std::string_view path) {
  // The leading slash is dropped first, or its empty segment would make every path fail.
  return std::ranges::none_of(std::views::split(path.substr(1), '/'), [](auto segment) {
    std::string_view name(segment.begin(), segment.end());
    return name.empty() || name == "." || name == "..";
  });
}

}  // namespace

std::u16string PackageIndex::Fold(std::string_view path) { return Unicode::ToUtf16(Unicode::ToUpper(path)); }

void PackageIndex::Add(const Text& packageFile) {
  const size_t zipIndex = _zipPaths.size();
  _zipPaths.push_back("jar:file://" + packageFile + "!/assets");
  const ZipReader package(packageFile);
  for (const auto& [name, isDirectory, size] : package.Entries()) {
    if (isDirectory || !name.View().starts_with("assets/") || name.View().starts_with(kEngineData)) continue;
    // The slash stays: "assets/cfg/a.json" becomes "/cfg/a.json", which `UrlOf` can append to
    // "!/assets" as it is.
    const Text fullName = name.View().substr(kAssets.size());
    if (!IsNormal(fullName)) continue;
    // Paths that differ only in letter case collide as well. What was added before the exception
    // stays in the map.
    if (!_parts.try_emplace(Fold(fullName), PartInfo{fullName, size, zipIndex}).second) {
      throw InvalidOperationException("Paths duplicate! " + fullName);
    }
  }
}

const PackageIndex::PartInfo* PackageIndex::Find(std::string_view path) const {
  auto found = _parts.find(Fold(path));
  return found == _parts.end() ? nullptr : &found->second;
}

}  // namespace Lumora::Corla::Kelvane
