#pragma once

#include <string>

#include "engine/core/exception.h"

namespace Engine {

/// Converts a path for system calls. It throws for a path with a zero byte in it, because a system call would take the
/// part before that for the whole path.
inline std::string SystemPath(std::string_view path) {
  if (path.empty()) throw ArgumentException("Empty path name is not legal.", "path");
  if (path.find('\0') != path.npos) throw ArgumentException("Illegal characters in path.", "path");
  return std::string(path);
}

/// The path up to its last "/", which is included. Empty when there is none.
inline std::string_view FolderOf(std::string_view path) { return path.substr(0, path.rfind('/') + 1); }

/// The part of a path or an address behind its last "/".
inline std::string_view NameOf(std::string_view path) { return path.substr(path.rfind('/') + 1); }

}  // namespace Engine
