#pragma once

#include "engine/core/date_time.h"
#include "engine/core/value.h"

/// What the cache keeps on the disk. Any thread may use these.
///
///     cachefiles/<pool>/<pool>.meta
///     cachefiles/<pool>/objects/3f/3f…9a.png          the copy: whole, or not there
///                                  3f…9a.png.meta
///                                  3f…9a.png.chk      empty; written when the copy was last known to be fresh
///                                  3f…9a.png.tmp      a body on its way
namespace Lumora::Nimbra::Caching {

struct CachePoolMeta {
  REFLECT()
  Engine::Text checksum;
  int32_t capacity = 0;
  Engine::TimeSpan expire;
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

// Their folder must exist. Neither waits for the disk.
void WriteMeta(const Engine::Text& path, const Engine::Value& meta);
void WriteMarker(const Engine::Text& copyPath);

/// The file is gone at once, and a worker waits for its room to be given back. Harmless when there is none.
void DeleteCopy(const Engine::Text& path);

}  // namespace Lumora::Nimbra::Caching
