#pragma once

#include <map>
#include <ranges>
#include <string>
#include <vector>

#include "engine/core/text.h"

namespace Lumora::Corla::Kelvane {

/// Where each file below the asset folder lies, over all package files of an installation. Paths are normal ones, as
/// `PathUtil::NormalizeRelativePath` gives them. A file is found in any letter case, a folder only in its own.
class PackageIndex {
 public:
  struct PartInfo {
    Engine::Text fullName;
    int64_t size;
    size_t zipIndex;
  };

  /// An `InvalidOperationException` when a path is taken already, here or in another package file.
  void Add(const Engine::Text& packageFile);

  const PartInfo* Find(std::string_view path) const;
  /// All files below a folder, however deep. `folder` ends with "/" and must outlive the result.
  auto Below(std::string_view folder) const {
    // "0" follows "/", so "/a0" ends what begins with "/a/".
    std::u16string first = Fold(folder), last = first;
    ++last.back();
    return std::ranges::subrange(_parts.lower_bound(first), _parts.lower_bound(last)) | std::views::values |
           std::views::filter([folder](const PartInfo& part) { return part.fullName.View().starts_with(folder); });
  }

  Engine::Text UrlOf(const PartInfo& part) const { return _zipPaths[part.zipIndex] + part.fullName; }

 private:
  static std::u16string Fold(std::string_view path);

  std::map<std::u16string, PartInfo> _parts;
  std::vector<Engine::Text> _zipPaths;
};

}  // namespace Lumora::Corla::Kelvane
