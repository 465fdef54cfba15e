/*
 * Joins path parts purely as text, without looking at the disk. Build passes its parts through
 * Combine from left to right and then evens out the slashes.
 */
#include "host/base/files/path_util.h"

#include <algorithm>

namespace Lumora::Corla {

using namespace Engine;

Text PathUtil::Combine(const Text& path1, const Text& path2) {
  if (path1 == nullptr) throw ArgumentNullException("path1");
  if (path2 == nullptr) throw ArgumentNullException("path2");
  if (path1.IsEmpty()) return path2;
  if (path2.IsEmpty()) return path1;
  auto isIllegal = [](std::string_view path) { return path.find('\0') != path.npos; };
  if (isIllegal(path1)) throw ArgumentException("Illegal characters in path1.");
  if (isIllegal(path2)) throw ArgumentException("Illegal characters in path2.");
  if (path2.View().starts_with('/')) return path2;
  // "a" and "a/" joined with "b" both give "a/b".
  return path1.View().ends_with('/') ? path1 + path2 : path1 + "/" + path2;
}

Text PathUtil::Build(const Text& path, const Array<Text>& paths) {
  if (path == nullptr) throw ArgumentNullException("path");
  if (paths == nullptr) throw ArgumentNullException("paths");
  if (paths.Length() == 0) return path;
  Text joined = path;
  for (const Text& part : paths) joined = Combine(joined, part);
  std::string result = joined.String();
  // Comes after the joins, so a leading backslash doesn't make a part replace what stands before
  // it. "a" with "b\c" gives "a/b/c".
  std::ranges::replace(result, '\\', '/');
  return result;
}

}  // namespace Lumora::Corla
