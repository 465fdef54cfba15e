#pragma once

#include <string>

#include "engine/core/exception.h"

namespace Engine {

/// A path as system calls take it. One with a zero byte inside would name another file there than here.
inline std::string SystemPath(std::string_view path) {
  if (path.empty()) throw ArgumentException("Empty path name is not legal.", "path");
  if (path.find('\0') != path.npos) throw ArgumentException("Illegal characters in path.", "path");
  return std::string(path);
}

/// What stands before the last part of a path, with its "/"; empty for a name alone.
inline std::string_view FolderOf(std::string_view path) { return path.substr(0, path.rfind('/') + 1); }

}  // namespace Engine
