/*
 * Opens bundle files and keeps one table of the open ones for the whole process, so that a second
 * `Open` of the same file fails. `Open` reserves the file's key under the mutex, reads the archive
 * without holding it, then fills the entry in or gives the key back. The archive serves lookups
 * and loads until `Unload` closes it and frees the key. `ShareFile` frees the key sooner, while
 * the archive goes on working.
 */
#include "engine/content/bundle.h"

#include <algorithm>

#include <fmt/format.h>
#include <sys/stat.h>

#include "engine/content/asset_archive.h"
#include "engine/core/console.h"
#include "engine/files/digest.h"
#include "engine/files/files.h"
#include "engine/scene/scene_object.h"
#include "engine/tasks/frame_share.h"
#include "engine/tasks/workers.h"

namespace Engine {
namespace {

struct OpenBundles {
  std::mutex mutex;
  std::map<std::string, std::weak_ptr<Bundle>> byKey;  // none while a file is being opened
};

// The table is never destroyed, so a bundle that dies while the program exits can still release
// its key.
OpenBundles& TheOpenBundles() {
  static OpenBundles& open = *new OpenBundles();
  return open;
}

void Release(const std::string& key) {
  std::lock_guard lock(TheOpenBundles().mutex);
  TheOpenBundles().byKey.erase(key);
}

AssetArchivePtr OpenArchive(const Text& path, uint32_t crc) {
  if (crc != 0) {
    const Text digest =
        Digest::Hex(Digest::Of(Digest::Kind::Crc32, *Files::Open(path, Files::Mode::Existing, Files::Access::Read)));
    // The number is padded to eight digits to match the digest: a `crc` of 7 is compared as
    // "00000007".
    if (digest != fmt::format("{:08x}", crc)) throw InvalidDataException(fmt::format("Its checksum is {}.", digest));
  }
  return std::make_shared<AssetArchive>(std::make_shared<ZipReader>(path));
}

}  // namespace

Bundle::Bundle(Text path, std::string key, AssetArchivePtr archive)
    : _path(std::move(path)), _key(std::move(key)), _archive(std::move(archive)) {
  AssetArchives::Open(_archive);
}
Bundle::~Bundle() { Unload(false); }

std::string Bundle::KeyOf(const Text& path) {
  struct stat file;
  if (stat(path.String().c_str(), &file) != 0) return path.String();  // there is none, or it lies in the app package
  return fmt::format("{}:{}", file.st_dev, file.st_ino);
}

std::shared_ptr<Bundle> Bundle::Open(const Text& path, uint32_t crc) {
  const std::string key = KeyOf(path);
  {
    std::lock_guard lock(TheOpenBundles().mutex);
    // The empty entry reserves the file before the slow part, so a second caller is turned away
    // even while the first is still opening it.
    if (!TheOpenBundles().byKey.try_emplace(key).second) {
      Console::Error(fmt::format("{} is open already.", path));
      return nullptr;
    }
  }
  try {
    std::shared_ptr<Bundle> bundle(new Bundle(Files::Canonical(path), key, OpenArchive(path, crc)));
    std::lock_guard lock(TheOpenBundles().mutex);
    TheOpenBundles().byKey[key] = bundle;
    return bundle;
  } catch (const Exception& error) {
    Release(key);
    Console::Error(fmt::format("The bundle {} can't be opened. {}", path, error.Message()));
    return nullptr;
  }
}

std::shared_ptr<BundleOperation> Bundle::OpenAsync(const Text& path, uint32_t crc) {
  return std::make_shared<BundleOperation>(Workers::Run([path, crc] { return Open(path, crc); }));
}

// `~Bundle` takes the same mutex through `Release`, so no bundle may die while it is held. The
// pointers move into `open`, which outlives the lock.
std::vector<std::shared_ptr<Bundle>> Bundle::AllOpen() {
  std::vector<std::shared_ptr<Bundle>> open;
  std::lock_guard lock(TheOpenBundles().mutex);
  for (const auto& [key, bundle] : TheOpenBundles().byKey) {
    // An entry that is only reserved gives none here and is skipped.
    if (auto shared = bundle.lock()) open.push_back(std::move(shared));
  }
  return open;
}

std::vector<Text> Bundle::AssetNames() const { return _archive ? _archive->Files() : std::vector<Text>(); }

bool Bundle::Contains(std::string_view name) const {
  return _archive && _archive->FindFile(name, TypeOf<Object>()) != nullptr;
}

Value Bundle::Load(const TypeInfo& type, const Text& name) {
  if (!_archive) throw InvalidOperationException(fmt::format("The bundle {} is closed.", _path));
  return AssetLoad(_archive, name, type).Load(name, type, _path);
}

Task<Value> Bundle::LoadAsync(const TypeInfo& type, Text name) {
  if (!_archive) throw InvalidOperationException(fmt::format("The bundle {} is closed.", _path));
  auto load = std::make_shared<AssetLoad>(_archive, name, type);
  // From the first wait on, the coroutine uses only its own copies and never the bundle, which may
  // be closed or gone by then. `type` stays a reference and must outlive the task.
  const Text path = _path;
  co_await Workers::Compute([load] { load->Prepare(); });
  co_await FrameShare::Run([load] { return load->FinishNext(); });
  co_return load->Load(name, type, path);
}

void Bundle::Unload(bool destroysAssets) {
  // Taking the archive out first makes any later call return at once, such as the one from the
  // destructor. The local pointer keeps it alive for `TakeLoaded` below.
  const AssetArchivePtr archive = std::exchange(_archive, nullptr);
  if (!archive) return;
  AssetArchives::Close(archive);
  ShareFile();
  if (!destroysAssets) return;
  for (const Value& asset : archive->TakeLoaded()) Destroy(asset.As<Ref<Object>>());
}

void Bundle::ShareFile() {
  // The key is taken away with the release. Otherwise a later `Unload` would erase the entry of
  // another bundle that has opened the file since.
  if (!_key.empty()) Release(std::exchange(_key, ""));
}

void Bundle::End(bool now) {
  Unload(false);
  Object::End(now);
}

std::vector<Text> BundleManifest::AllBundles() const {
  std::vector<Text> names;
  if (bundles) {
    for (const auto& [name, needed] : *bundles) names.push_back(name);
  }
  return names;
}

std::vector<Text> BundleManifest::DirectDependencies(const Text& bundle) const {
  const std::vector<Text>* needed = bundles ? bundles->Find(bundle) : nullptr;
  return needed ? *needed : std::vector<Text>();
}

std::vector<Text> BundleManifest::AllDependencies(const Text& bundle) const {
  std::vector<Text> all = DirectDependencies(bundle);
  // `all` is both the result and the queue, and grows while it is walked, hence the index. If a
  // needs b, and b needs c and a, it goes from [b] to [b, c]: a is left out as the bundle that was
  // asked about.
  for (size_t i = 0; i < all.size(); ++i) {
    for (Text& next : DirectDependencies(all[i])) {
      if (next != bundle && std::ranges::find(all, next) == all.end()) all.push_back(std::move(next));
    }
  }
  return all;
}

}  // namespace Engine
