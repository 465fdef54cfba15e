#include "engine/web/local_url.h"

#include "engine/files/files.h"
#include "engine/files/zip_reader.h"

namespace Engine {
namespace {

constexpr std::string_view kFile = "file://";
constexpr std::string_view kPackage = "jar:file://";

/// Names stand in a URL as they are, but some callers write "#" as "%23".
std::string WithHashes(std::string_view path) {
  std::string plain(path);
  for (size_t at = 0; (at = plain.find("%23", at)) != plain.npos; ++at) plain.replace(at, 3, "#");
  return plain;
}

bool ReadFile(std::string_view path, const Receiver& receive) {
  if (!Files::FileExists(path)) return false;
  Files::Open(path, Files::Mode::Existing, Files::Access::Read)->ReadInPieces(receive);
  return true;
}

/// The path is "<package>!/<entry>". Both may hold a "!/" themselves, so the package is what exists.
bool ReadEntry(std::string_view path, const Receiver& receive) {
  for (size_t at = path.find("!/"); at != path.npos; at = path.find("!/", at + 1)) {
    if (!Files::FileExists(path.substr(0, at))) continue;
    auto package = ZipReader::Shared(path.substr(0, at));
    int64_t entry = package->Find(path.substr(at + 2));
    if (entry < 0) continue;
    package->Extract(static_cast<size_t>(entry), receive);
    return true;
  }
  return false;
}

}  // namespace

bool LocalUrl::Is(std::string_view url) { return url.starts_with(kFile) || url.starts_with(kPackage); }

void LocalUrl::Read(std::string_view url, const Receiver& receive) {
  auto read = url.starts_with(kPackage) ? &ReadEntry : &ReadFile;
  std::string_view place = url.substr(url.find(kFile) + kFile.size());
  if (!read(place, receive) && !read(WithHashes(place), receive)) {
    throw FileNotFoundException(fmt::format("There is no {}", url), url);
  }
}

}  // namespace Engine
