#pragma once

#include <cerrno>
#include <filesystem>
#include <string>

namespace Packer {

/// A folder for one piece of work, gone with everything in it afterwards.
class Temporary {
 public:
  Temporary() : _path((std::filesystem::temp_directory_path() / "nimbra-pack-XXXXXX").string()) {
    if (!mkdtemp(_path.data())) {
      throw std::filesystem::filesystem_error("mkdtemp", std::error_code(errno, std::generic_category()));
    }
  }
  Temporary(const Temporary&) = delete;
  ~Temporary() {
    std::error_code ignored;
    std::filesystem::remove_all(_path, ignored);
  }

  std::string operator/(const std::string& name) const { return _path + "/" + name; }

 private:
  std::string _path;
};

}  // namespace Packer
