#pragma once

#include <mutex>
#include <string>
#include <vector>

#include <fmt/format.h>

namespace Packer {

/// What is wrong in an author's folder, and what might be better, collected so that all of it can be told at once. Any
/// thread may call this.
class Mistakes {
 public:
  explicit Mistakes(std::string folder) : _folder(std::move(folder)) {}

  /// `file` as seen from the folder, or its whole path; a `line` of 0 is the file as a whole.
  void Add(const std::string& file, int64_t line, std::string_view message) {
    std::lock_guard lock(_mutex);
    _all.push_back({file, line, std::string(message)});
  }

  /// Adds something that works, but not well.
  void Warn(const std::string& file, std::string_view message) {
    std::lock_guard lock(_mutex);
    _warnings.push_back(fmt::format("{}/{}: {}", _folder, file, message));
  }

  /// "FOLDER/scenes/street.scene:12: message", sorted, each once.
  std::vector<std::string> Lines() const;
  const std::vector<std::string>& Warnings() const { return _warnings; }  ///< "FOLDER/photos/sea.png: message".

 private:
  struct Mistake {
    std::string file;
    int64_t line;
    std::string message;
    friend auto operator<=>(const Mistake&, const Mistake&) = default;
  };
  std::string _folder;
  std::mutex _mutex;
  std::vector<Mistake> _all;
  std::vector<std::string> _warnings;
};

}  // namespace Packer
