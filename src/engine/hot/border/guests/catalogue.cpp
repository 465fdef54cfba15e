/*
 * Keeps a process-wide store of type entries, grouped by the digest of their assembly, and lends
 * each group to one domain at a time. Bind ties entries to the classes of the domain that holds
 * the lease, and Return unties them for the next domain with the same bytes. The mutex guards the
 * store, the leases and the holders, but not the ties.
 */
#include "engine/hot/border/guests/catalogue.h"

#include "engine/hot/runtime.h"

namespace Engine::Hot {
namespace {

struct Catalogues {
  std::mutex mutex;
  std::unordered_multimap<std::string, std::unique_ptr<Catalogue>> byDigest;
};

Catalogues& AllCatalogues() {
  static auto& all = *new Catalogues;
  return all;
}

/// The `context` of every catalogue's assembly.
constexpr char kIsCatalogue = 0;

}  // namespace

Catalogue& Catalogue::Lease(const std::string& digest, std::string_view name, Runtime& runtime) {
  Catalogues& all = AllCatalogues();
  std::lock_guard lock(all.mutex);
  // Two domains can run the same assembly at once: the second finds the first catalogue leased and
  // gets another under the same digest.
  auto [found, end] = all.byDigest.equal_range(digest);
  while (found != end && found->second->_isLeased) ++found;
  if (found == end) {
    found = all.byDigest.emplace(digest, std::make_unique<Catalogue>());
    Catalogue& made = *found->second;
    made._name = name;
    made._assembly = {.name = made._name, .fullName = made._name, .context = &kIsCatalogue};
  }
  Catalogue& catalogue = *found->second;
  catalogue._isLeased = true;
  catalogue._holder = runtime.weak_from_this();
  return catalogue;
}

void Catalogue::Return() {
  // Untied before the lease ends, or the next domain could take the catalogue while its entries
  // still look bound.
  for (auto& [name, description] : _descriptions) description->type = nullptr;
  std::lock_guard lock(AllCatalogues().mutex);
  _holder.reset();
  _isLeased = false;
}

std::shared_ptr<Runtime> Catalogue::Holder() {
  std::unique_lock lock(AllCatalogues().mutex);
  auto holder = _holder.lock();
  lock.unlock();
  if (!holder) throw ObjectDisposedException("The domain has been disposed.");
  return holder;
}

Description& Catalogue::Bind(Class& type) {
  // An assembly may name a class of its own like one of the library, so a name can stand for several.
  const std::string key = fmt::format("{} {}", static_cast<int>(type.origin), type.fullName);
  auto [found, end] = _descriptions.equal_range(key);
  while (found != end && found->second->type) ++found;
  if (found == end) {
    found = _descriptions.emplace(key, std::make_unique<Description>(Description{this, {}, type.fullName}));
    Description& made = *found->second;
    made.info.fullName = made.fullName;
    made.info.assembly = &_assembly;
    made.info.context = &made;
  }
  found->second->type = &type;
  // Members from an earlier domain stay, but Describe has to run again to reach the classes that
  // they name in this one.
  found->second->isAskedFor = false;
  return *found->second;
}

Description* DescriptionOf(const TypeInfo& type) {
  // The address of the mark tells a catalogue's assembly from others; its value doesn't matter.
  if (!type.assembly || type.assembly->context != &kIsCatalogue) return nullptr;
  return static_cast<Description*>(const_cast<void*>(type.context));
}

}  // namespace Engine::Hot
