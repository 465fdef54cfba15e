/*
 * Finds, decodes and makes assets from zip archives, and remembers them per archive so that later
 * loads share them. A load turns each wanted key and type into one item, decodes its file, and
 * queues whatever that file refers to. Finishing an item runs its decoder's closure, which may
 * come back through `Load` for references and so finish other items first. The list of open
 * archives is shared by the whole process and has a mutex of its own.
 */
#include "engine/content/asset_archive.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/console.h"
#include "engine/core/guarded.h"
#include "engine/files/io_exception.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

constexpr std::string_view kSettings = ".settings";

struct Archives {
  std::mutex mutex;
  std::vector<AssetArchivePtr> open;
  Text package;
  AssetArchivePtr builtIn;
};

Archives& TheArchives() {
  // Never deleted, so the list can still be used while static objects are being destroyed.
  static Archives& archives = *new Archives();
  return archives;
}

/// Everything that a type accepts was loaded as it, and a more special one, too. What a game has destroyed is loaded anew.
bool Fits(const Value& asset, const TypeInfo& type) {
  if (asset.IsNone() || !type.Accepts(*asset.Type())) return false;
  const auto* object = static_cast<const Object*>(asset.Type()->Cast(asset.Instance(), TypeOf<Object>()));
  return !object || !object->IsDestroyed();
}

/// References don't own what they lead to. But whoever refers to a template, or to a component on its first object, may
/// still copy it.
bool IsReferredTo(const Value& asset) {
  if (!Fits(asset, TypeOf<SceneObject>())) return false;
  const Ref<SceneObject> stored = asset.As<Ref<SceneObject>>();
  const auto isShared = [](const auto& reference) {
    constexpr int kOwn = 2;  // its object has one, and `reference` is the other
    return reference.Handle().use_count() > kOwn;
  };
  return stored && (isShared(stored) || std::ranges::any_of(stored->GetComponents<Component>(), isShared));
}

}  // namespace

AssetArchive::AssetArchive(std::shared_ptr<const ZipReader> archive, Text folder) : _archive(std::move(archive)) {
  // Names are kept without the folder: with "assets/builtin/", the entry "assets/builtin/sea.png"
  // becomes "sea.png". The folder therefore needs its final slash.
  const auto& entries = _archive->Entries();
  for (size_t i = 0; i < entries.size(); ++i) {
    const std::string_view name = entries[i].name.View();
    if (!entries[i].isDirectory && name.starts_with(folder.View()))
      _files.emplace(name.substr(folder.View().size()), i);
  }
}

Text AssetArchive::FindFile(std::string_view key, const TypeInfo& type) const {
  // Without a "[" the position is cut to the key's length, so that `key.substr(part)` below gives
  // an empty text instead of throwing.
  const size_t part = std::min(key.find('['), key.size());
  const std::string_view file = key.substr(0, part);
  // A file of exactly this name settles the matter: if no format reads it as a `type`, no other
  // ending is tried.
  if (_files.contains(file)) return AssetFormat::Find(key, type) ? Text(key) : nullptr;
  // Without its ending: the first file of the name that can be a `type`.
  const std::string stem = std::string(file) + ".";
  // The map is sorted, so all names that begin with the stem are neighbours. For "sea[2]" as a
  // `SceneObject`, the walk may pass "sea.png" and give "sea.template[2]". Settings files are
  // skipped because the text format would accept them.
  for (auto found = _files.lower_bound(stem); found != _files.end() && found->first.starts_with(stem); ++found) {
    if (found->first.ends_with(kSettings)) continue;
    const std::string whole = found->first + std::string(key.substr(part));
    if (AssetFormat::Find(whole, type)) return whole;
  }
  return nullptr;
}

std::vector<Text> AssetArchive::Files() const {
  std::vector<Text> files;
  for (const auto& [name, index] : _files) {
    if (!name.ends_with(kSettings)) files.emplace_back(name);
  }
  return files;
}

AssetFormat::File AssetArchive::Read(const Text& key) const {
  const std::string file(key.View().substr(0, key.View().find('[')));
  // A part shares the settings of its file: "sea.png[2]" reads "sea.png" and "sea.png.settings".
  // The key must have its ending, as `FindFile` gives it, or `at` throws.
  const auto settings = _files.find(file + std::string(kSettings));
  return {key, _archive->Read(_files.at(file)), settings == _files.end() ? nullptr : _archive->Read(settings->second)};
}

Value AssetArchive::FindLoaded(const Text& key, const TypeInfo& type) const {
  std::lock_guard lock(_mutex);
  // Starting from a null type reaches the first entry of the key, whatever type it was kept under.
  for (auto found = _loaded.lower_bound({key.String(), nullptr}); found != _loaded.end(); ++found) {
    if (found->first.first != key.View()) break;
    if (Fits(found->second, type)) return found->second;
  }
  return {};
}

void AssetArchive::Keep(const Text& key, const TypeInfo& type, const Value& asset) {
  std::lock_guard lock(_mutex);
  _loaded[{key.String(), &type}] = asset;
}

std::vector<Value> AssetArchive::TakeLoaded() {
  std::lock_guard lock(_mutex);
  std::vector<Value> taken;
  for (auto& [key, asset] : std::exchange(_loaded, {})) taken.push_back(std::move(asset));
  return taken;
}

void AssetArchive::DropUnused() {
  std::lock_guard lock(_mutex);
  // Two hold what is unused: this table, and the look at it.
  std::erase_if(_loaded, [](const auto& entry) {
    return entry.second.IsNone() || (entry.second.Shared().use_count() <= 2 && !IsReferredTo(entry.second));
  });
}

void AssetArchives::Open(AssetArchivePtr archive) {
  std::lock_guard lock(TheArchives().mutex);
  TheArchives().open.push_back(std::move(archive));
}
void AssetArchives::Close(const AssetArchivePtr& archive) {
  std::lock_guard lock(TheArchives().mutex);
  std::erase(TheArchives().open, archive);
}
std::vector<AssetArchivePtr> AssetArchives::All() {
  // Must come before the lock, since `BuiltIn` takes the same mutex, which isn't recursive.
  const AssetArchivePtr builtIn = BuiltIn();
  std::lock_guard lock(TheArchives().mutex);
  std::vector<AssetArchivePtr> all = TheArchives().open;
  if (builtIn) all.insert(all.begin(), builtIn);
  return all;
}

void AssetArchives::SetPackage(Text path) {
  std::lock_guard lock(TheArchives().mutex);
  TheArchives().package = std::move(path);
  TheArchives().builtIn = nullptr;
}
AssetArchivePtr AssetArchives::BuiltIn() {
  Archives& archives = TheArchives();
  std::lock_guard lock(archives.mutex);
  // When opening fails, `builtIn` stays null and the next call tries again.
  if (!archives.builtIn && !archives.package.IsEmpty()) {
    Guarded([&] {
      archives.builtIn = std::make_shared<AssetArchive>(ZipReader::Shared(archives.package), "assets/builtin/");
    });
  }
  return archives.builtIn;
}

// After `PrepareOne`, either `asset` is there because it was already loaded, or `decoded` waits to
// be finished, or `error` says why there is neither.
struct AssetLoad::Item {
  Text key;
  const TypeInfo* type;
  AssetArchivePtr archive;
  Value asset;
  AssetFormat::Decoded decoded;
  ErrorPtr error;
  bool isBeingMade = false;
};

AssetLoad::AssetLoad(AssetArchivePtr archive, Text key, const TypeInfo& type, std::vector<AssetArchivePtr> needed)
    : _archive(std::move(archive)), _key(std::move(key)), _type(type), _needed(std::move(needed)) {}
AssetLoad::~AssetLoad() = default;

// Gives the one item for a key and type, made at the first request. The caller holds `_mutex`.
// Items are held by pointer, so references to them stay valid while the map grows.
AssetLoad::Item& AssetLoad::PrepareOne(const Text& key, const TypeInfo& type, const AssetArchivePtr& preferred) const {
  auto& item = _items[{key.String(), &type}];
  if (item) return *item;
  item = std::make_unique<Item>();
  item->type = &type;
  std::vector<AssetArchivePtr> archives{preferred, AssetArchives::BuiltIn()};
  for (const auto& more : {_needed, AssetArchives::All()}) archives.insert(archives.end(), more.begin(), more.end());
  for (const AssetArchivePtr& archive : archives) {
    // The first archive that has the file wins, even if decoding then fails. Archives that occur
    // twice in the list do no harm.
    if (!archive || (item->key = archive->FindFile(key, type)) == nullptr) continue;
    item->archive = archive;
    item->asset = archive->FindLoaded(item->key, type);
    if (!item->asset.IsNone()) return *item;
    try {
      item->decoded = AssetFormat::Find(item->key, type)->decode(archive->Read(item->key));
    } catch (...) {
      // Kept rather than thrown, so that `Prepare` goes on with the other assets and the error
      // appears when this one is finished.
      item->error = CurrentError();
    }
    return *item;
  }
  item->error = std::make_shared<FileNotFoundException>(fmt::format("There is no {} {}.", type.FullName(), key));
  return *item;
}

void AssetLoad::Prepare() {
  const std::lock_guard lock(_mutex);
  std::vector<std::pair<AssetFormat::Need, AssetArchivePtr>> needed{{{_key, &_type}, _archive}};
  while (!needed.empty()) {
    const auto [need, archive] = std::move(needed.back());
    needed.pop_back();
    // Stops at assets already seen, so shared and circular references end here.
    if (_items.contains({need.key.String(), need.type})) continue;
    Item& item = PrepareOne(need.key, *need.type, archive);
    // An item goes in before its needs, and `FinishNext` takes from the back. If A needs B and C,
    // the list becomes A, C, B, and A is made last.
    _unmade.push_back(&item);
    for (const AssetFormat::Need& next : item.decoded.needs) needed.emplace_back(next, item.archive);
  }
}

bool AssetLoad::FinishNext() {
  const std::lock_guard lock(_mutex);
  if (_unmade.empty()) return false;
  Item& item = *_unmade.back();
  if (!item.error) Guarded([&] { FinishOne(item); });
  // An item stays at the back while `sendPart` returns true. The next call then gets its asset
  // from `FinishOne` at once and sends another part.
  if (item.error || !item.decoded.sendPart || !item.decoded.sendPart()) _unmade.pop_back();
  return !_unmade.empty();
}

Value AssetLoad::FinishOne(Item& item) const {
  if (!item.asset.IsNone()) return item.asset;
  if (item.error) item.error->Throw();
  // `finish` can lead back here through `Load`. An asset that is reached again while still being
  // made would otherwise recurse without end.
  if (item.isBeingMade) throw InvalidOperationException(fmt::format("{} needs itself.", item.key));
  item.asset = item.archive->FindLoaded(item.key, *item.type);  // another load may have made it meanwhile
  if (!item.asset.IsNone()) return item.asset;
  item.isBeingMade = true;
  // While `finish` runs, `Load` looks first in this asset's archive. The calls nest, so the
  // previous archive is put back afterwards, also on failure, which is why the error is caught
  // before it is thrown on.
  const AssetArchivePtr around = std::exchange(_making, item.archive);
  try {
    item.asset = item.decoded.finish(*this);
  } catch (...) {
    item.error = CurrentError();
  }
  _making = around;
  if (item.error) item.error->Throw();
  // Lets go of the file content or document that `finish` holds, but keeps `sendPart` for
  // `FinishNext`.
  item.decoded = {.sendPart = std::move(item.decoded.sendPart)};
  item.archive->Keep(item.key, *item.type, item.asset);
  return item.asset;
}

Value AssetLoad::Finish() {
  const std::lock_guard lock(_mutex);
  return FinishOne(PrepareOne(_key, _type, _archive));
}

Value AssetLoad::Load(std::string_view key, const TypeInfo& type, std::string_view place) const {
  const std::lock_guard lock(_mutex);
  try {
    // Outside of any `finish`, `_making` is null and the load's own archive comes first.
    return FinishOne(PrepareOne(key, type, _making ? _making : _archive));
  } catch (const Exception& error) {
    Console::Error(fmt::format("{}: {}", place, error.Message()));
    return {};
  }
}

}  // namespace Engine
