/*
 * Turns texts into checksums and file paths into URLs, with no state between calls.
 */
#include "host/base/files/string_extensions.h"

#include <filesystem>

#include "engine/files/digest.h"

using namespace Engine;

namespace {

Text DigestOf(Digest::Kind kind, const Text& str, bool upper) {
  return str.IsEmpty() ? str : Digest::Hex(Digest::Of(kind, BytesOf(str).Span()).Span(), upper);
}

}  // namespace

Text StringExtensions::ToMD5(const Text& str, bool upper) { return DigestOf(Digest::Kind::Md5, str, upper); }
Text StringExtensions::ToSHA1(const Text& str, bool upper) { return DigestOf(Digest::Kind::Sha1, str, upper); }

Text StringExtensions::ToUWRUrl(const Text& filePath) {
  if (filePath.IsEmpty()) throw ArgumentNullException("filePath");
  std::string path = filePath.String();
  // A bare "#" would begin the URL's fragment and cut the path short. The replacement contains no
  // "#", so the search moves on.
  for (size_t at = 0; (at = path.find('#', at)) != path.npos;) path.replace(at, 1, "%23");
  if (path.starts_with("jar:") || path.starts_with("file://")) return path;
  return "file://" + std::filesystem::absolute(path).lexically_normal().string();
}
