#pragma once

#include <string_view>

#include "engine/core/text.h"

/// Paths inside the app package, relative to its asset folder.
namespace Lumora::Corla::Kelvane {

class PathUtil {
 public:
  static bool IsDirectorySeparator(char c) { return c == '/' || c == '\\'; }
  static bool IsValidCharacter(char c);

  /// The one form in which the package keeps a path: "/a/c.txt" for "a/./b/..\\c.txt". Quotes around it are dropped. An
  /// `IOException` for what no file of the package can be called, and for ".." above the asset folder.
  static Engine::Text NormalizeRelativePath(const Engine::Text& relative, bool forceTrailingSlash = false);

  /// The path up to its last "/", which is included. A "/" at the very end doesn't count. Empty when there is no other.
  static std::string_view GetDirectoryName(std::string_view path);
  static std::string FixTrailingDirectorySeparators(std::string_view path);  ///< "a//" gives "a/", and so does "a\/".
  static Engine::Text CombineSlash(const Engine::Text& a, const Engine::Text& b);
};

}  // namespace Lumora::Corla::Kelvane
