#pragma once

#include "engine/core/text.h"

namespace Pivra::Impl::Log::Default {

/// The local files of one run: "<name>[part-0]", "<name>[part-1]", ... It keeps the current one and the one before.
/// One thread at a time may use it.
class LogFiles {
 public:
  LogFiles(Engine::Text folder, Engine::Text name, int64_t partSize)
      : _folder(std::move(folder)), _name(std::move(name)), _partSize(partSize) {}

  /// Adds the text and a line break: all of it, or nothing and throws.
  void Append(std::string_view text);

  /// Replaces each character that could lead out of the folder, or that can't be typed, by "_".
  static std::string SafeName(std::string name);
  /// Deletes the oldest files in and below the folder until the rest is no larger than `size`.
  static void TrimFolder(std::string_view folder, int64_t size);

 private:
  std::string PathOf(int32_t part) const { return fmt::format("{}/{}[part-{}]", _folder, _name, part); }

  Engine::Text _folder;
  Engine::Text _name;
  int64_t _partSize;
  int32_t _part = 0;
};

}  // namespace Pivra::Impl::Log::Default
