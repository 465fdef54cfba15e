/*
 * Works on paths as plain text, without touching the disk. `NormalizeRelativePath` brings what
 * callers write into the single form that the index uses, and relies on `GetDirectoryName` to go
 * up a folder.
 */
#include "host/base/package/path_util.h"

#include <algorithm>

#include "engine/core/unicode.h"
#include "engine/files/io_exception.h"

namespace Lumora::Corla::Kelvane {

using namespace Engine;

bool PathUtil::IsValidCharacter(char c) {
  // Without the cast, bytes of non-ASCII characters would be negative where `char` is signed, and
  // be refused as control characters.
  return static_cast<unsigned char>(c) >= 32 && std::string_view("\"<>|:*?").find(c) == std::string_view::npos;
}

Text PathUtil::NormalizeRelativePath(const Text& relative, bool forceTrailingSlash) {
  if (relative.IsEmpty()) throw ArgumentException("Empty or null", "relative");
  const std::string_view path = relative;
  const bool isQuoted = path.size() >= 3 && path.front() == '"' && path.back() == '"';
  const size_t last = path.size() - isQuoted;

  std::string normal = "/";
  // For "a//b/../c" the text grows to "/a/", skips the empty segment, becomes "/a/b/", returns to
  // "/a/" and ends as "/a/c".
  for (size_t begin = isQuoted, end; begin <= last; begin = end + 1) {
    end = begin;
    while (end < last && !IsDirectorySeparator(path[end])) ++end;
    const std::string_view segment = path.substr(begin, end - begin);
    if (segment.empty() || segment == ".") continue;
    if (segment == "..") {
      if (normal == "/") {
        throw IOException(fmt::format(
            "Invalid path: double dot error (before {}):{}", Unicode::Utf16Length(path.substr(0, end)), path));
      }
      normal.resize(GetDirectoryName(normal).size());
      continue;
    }
    if (!std::ranges::all_of(segment, IsValidCharacter)) throw IOException("Invalid characters:" + relative);
    normal += segment;
    if (end < last || forceTrailingSlash) normal += '/';
  }
  return normal;
}

std::string_view PathUtil::GetDirectoryName(std::string_view path) {
  // A slash at the end belongs to the name: "/a/b/" gives "/a/". Without any other slash `rfind`
  // gives `npos`, and adding 1 makes the length 0.
  return path.substr(0, path.substr(0, path.size() - path.ends_with('/')).rfind('/') + 1);
}

std::string PathUtil::FixTrailingDirectorySeparators(std::string_view path) {
  size_t end = path.size();
  while (end > 0 && IsDirectorySeparator(path[end - 1])) --end;
  std::string fixed(path.substr(0, end));
  // Of several separators the last one stays: "cfg//" becomes "cfg/".
  if (end < path.size()) fixed += path.back();
  return fixed;
}

Text PathUtil::CombineSlash(const Text& a, const Text& b) {
  if (a == nullptr) throw ArgumentNullException("a");
  if (b == nullptr) throw ArgumentNullException("b");
  if (b.IsEmpty()) return a;
  // A `b` that begins with "/" counts as a full path and replaces `a`.
  if (a.IsEmpty() || b.View().starts_with('/')) return b;
  return IsDirectorySeparator(a.View().back()) ? a + b : a + "/" + b;
}

}  // namespace Lumora::Corla::Kelvane
