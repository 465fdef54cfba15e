#pragma once

#include "engine/core/date_time.h"
#include "engine/core/value.h"

/// What the cache keeps on the disk. Any thread may use these.
///
///     cachefiles/<pool>/<pool>.meta
///     cachefiles/<pool>/objects/3f/3f…9a.png          the copy: whole, or not there
///                                  3f…9a.png.meta
///                                  3f…9a.png.chk      empty; written when the copy was last known to be fresh
///                                  3f…9a.png.tmp      a body that is still arriving
namespace Lumora::Nimbra::Caching {

/// What can't be read in a meta has these values.
struct CachePoolMeta {
  REFLECT()
  Engine::Text checksum;
  int32_t capacity = 1000;
  Engine::TimeSpan expire{30 * Engine::TimeSpan::kTicksPerDay};
  int32_t version = 0;
};

struct CacheItemMeta {
  REFLECT()
  Engine::Text url;
  Engine::Text checksum;
  Engine::TimeSpan expire;
  int32_t version = 0;
};

inline Engine::Text MetaPath(const Engine::Text& path) { return path + ".meta"; }
inline Engine::Text MarkerPath(const Engine::Text& path) { return path + ".chk"; }
inline Engine::Text PartialPath(const Engine::Text& path) { return path + ".tmp"; }

/// None when the file is missing, and when it is damaged: that is logged, with `owner` at the line's end.
Engine::Value ReadMeta(const Engine::Text& path, const Engine::TypeInfo& type, std::string_view owner);
template <class Meta>
std::shared_ptr<Meta> ReadMeta(const Engine::Text& path, std::string_view owner) {
  return ReadMeta(path, Engine::TypeOf<Meta>(), owner).template As<std::shared_ptr<Meta>>();
}

// The folder must exist. These don't wait until the disk has written everything.
void WriteMeta(const Engine::Text& path, const Engine::Value& meta);
void WriteMarker(const Engine::Text& copyPath);

/// Deletes a file at once, if it exists. A worker frees its space, because that is slow for a large file.
void DeleteCopy(const Engine::Text& path);

}  // namespace Lumora::Nimbra::Caching
