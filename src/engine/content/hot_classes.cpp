/*
 * Keeps one process-wide list of lookup functions, each tagged with an owner, and asks them for a
 * class by name, newest first. A mutex guards the list, while lookups run on a copy.
 */
#include "engine/content/hot_classes.h"

#include <mutex>
#include <vector>

#include "engine/core/types.h"

namespace Engine::HotClasses {
namespace {

struct Sources {
  std::mutex mutex;
  std::vector<std::pair<const void*, Source>> all;
};

Sources& TheSources() {
  // Never destroyed, so calls during static destruction still find a live mutex.
  static Sources& sources = *new Sources();
  return sources;
}

}  // namespace

void Add(const void* owner, Source source) {
  std::lock_guard lock(TheSources().mutex);
  TheSources().all.emplace_back(owner, std::move(source));
}

void Remove(const void* owner) {
  std::lock_guard lock(TheSources().mutex);
  std::erase_if(TheSources().all, [owner](const auto& source) { return source.first == owner; });
}

const TypeInfo* Find(std::string_view fullName) {
  std::unique_lock lock(TheSources().mutex);
  const auto sources = TheSources().all;  // hot code may be loaded or go meanwhile
  lock.unlock();
  for (size_t i = sources.size(); i-- > 0;) {
    if (const TypeInfo* type = sources[i].second(fullName)) return type;
  }
  return nullptr;
}

const TypeInfo& HostTypeOf(const TypeInfo& type) {
  const TypeInfo* found = &type;
  // Compares addresses, since a hot class may share its name with a table entry.
  while (Types::Find(found->FullName()) != found) {
    if (found->bases.empty()) return type;
    found = found->bases[0].type;
  }
  return *found;
}

}  // namespace Engine::HotClasses
