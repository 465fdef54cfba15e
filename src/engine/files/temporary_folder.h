#pragma once

#include <cstdlib>
#include <filesystem>

#include "engine/core/text.h"

namespace Engine {

/// A new folder that is deleted with everything in it when this object ends.
///
///     TemporaryFolder folder;
///     Files::WriteAll(folder / "a.txt", content);
class TemporaryFolder {
 public:
  TemporaryFolder() : _path((std::filesystem::temp_directory_path() / "nimbra-XXXXXX").string()) {
    if (!mkdtemp(_path.data()))
      throw std::filesystem::filesystem_error("mkdtemp", std::error_code(errno, std::generic_category()));
  }
  TemporaryFolder(const TemporaryFolder&) = delete;
  ~TemporaryFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(_path, ignored);
  }

  Text Path() const { return _path; }
  Text operator/(std::string_view name) const { return fmt::format("{}/{}", _path, name); }

 private:
  std::string _path;
};

}  // namespace Engine
