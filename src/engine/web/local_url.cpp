#include "engine/web/local_url.h"

#include "engine/files/files.h"
#include "engine/files/zip_reader.h"

namespace Engine {
namespace {

constexpr std::string_view kFile = "file://";
constexpr std::string_view kPackage = "jar:file://";

/// A file of its own, or an entry of a package.
struct Place {
  Text file;
  std::shared_ptr<const ZipReader> package;
  size_t entry = 0;
};

/// Names stand in a URL as they are, but some callers write "#" as "%23".
std::string WithHashes(std::string_view path) {
  std::string plain(path);
  for (size_t at = 0; (at = plain.find("%23", at)) != plain.npos; ++at) plain.replace(at, 3, "#");
  return plain;
}

std::optional<Place> FindFile(std::string_view path) {
  return Files::FileExists(path) ? std::optional<Place>({.file = path}) : std::nullopt;
}

/// The path is "<package>!/<entry>". Both may hold a "!/" themselves, so the package is what exists.
std::optional<Place> FindEntry(std::string_view path) {
  for (size_t at = path.find("!/"); at != path.npos; at = path.find("!/", at + 1)) {
    if (!Files::FileExists(path.substr(0, at))) continue;
    auto package = ZipReader::Shared(path.substr(0, at));
    const int64_t entry = package->Find(path.substr(at + 2));
    if (entry >= 0) return Place{.package = std::move(package), .entry = static_cast<size_t>(entry)};
  }
  return std::nullopt;
}

Place Find(std::string_view url) {
  const auto find = url.starts_with(kPackage) ? &FindEntry : &FindFile;
  const std::string_view path = url.substr(url.find(kFile) + kFile.size());
  auto found = find(path);
  if (!found) found = find(WithHashes(path));
  if (!found) throw FileNotFoundException(fmt::format("There is no {}", url), url);
  return *found;
}

StreamPtr OpenFile(const Place& place) { return Files::Open(place.file, Files::Mode::Existing, Files::Access::Read); }

}  // namespace

bool LocalUrl::Is(std::string_view url) { return url.starts_with(kFile) || url.starts_with(kPackage); }

void LocalUrl::Read(std::string_view url, const Receiver& receive) {
  const Place place = Find(url);
  if (place.package) place.package->Extract(place.entry, receive);
  else OpenFile(place)->ReadInPieces(receive);
}

StreamPtr LocalUrl::Open(std::string_view url) {
  const Place place = Find(url);
  return place.package ? place.package->Open(place.entry) : OpenFile(place);
}

}  // namespace Engine
