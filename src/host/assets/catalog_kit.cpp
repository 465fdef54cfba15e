/*
 * Keeps the catalogs and folders of each sub-app, and turns marked bundle ids into file paths. The
 * loaders check their arguments, refuse duplicates and reserve a place before they share
 * `DoLoadCatalogAsync`, which records locator and folders once the load succeeds. `IdTransformer`
 * reads those folders whenever `CatalogIdTransformer` asks it for a path. Removal also takes the
 * locators out of the current content system. All of this goes through one `Registry`.
 */
#include "host/assets/catalog_kit.h"

#include <algorithm>

#include "engine/application/app.h"
#include "engine/core/slow_assert.h"
#include "engine/files/files.h"
#include "host/assets/content_catalogs.h"
#include "host/assets/quiet_log.h"
#include "host/assets/replaced.h"
#include "host/services/fidi/fidi.h"
#include "host/services/request/request.h"
#include "host/subapps/catalog/sub_app_places.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;
using namespace Pivra;

namespace {

constexpr QuietLog kLog("CatalogKit");

/// Appends the value unless it is there already.
template <class T>
void AddNew(std::vector<T>& values, const T& value) {
  if (std::ranges::find(values, value) == values.end()) values.push_back(value);
}

// An entry in `catalogs` may be an empty list, for instance after a further catalog failed to
// load. `roots` gets its entry only with the first successful load.
struct Registry {
  Dictionary<Text, std::vector<ContentLocatorPtr>> catalogs;
  Dictionary<Text, std::vector<Text>> roots;
  std::vector<std::pair<Text, Text>> loading;  // sub-app and identifier; that of main catalogs is absent
};
Registry& TheRegistry() {
  // Nothing here takes a lock, so the single way to the registry checks the thread.
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  static Registry& registry = *new Registry();
  return registry;
}

/// Keeps a catalog from being loaded a second time while it is on its way.
class Reservation {
 public:
  static bool Exists(const Text& subAppId, const Text& identifier) {
    return std::ranges::find(TheRegistry().loading, std::pair(subAppId, identifier)) != TheRegistry().loading.end();
  }
  Reservation(Text subAppId, Text identifier) : _place(std::move(subAppId), std::move(identifier)) {
    TheRegistry().loading.push_back(_place);
  }
  // The destructor of a copy would free the place while the load still runs.
  Reservation(const Reservation&) = delete;
  ~Reservation() { std::erase(TheRegistry().loading, _place); }

 private:
  std::pair<Text, Text> _place;
};

void CheckRoots(const CatalogKit::Roots& roots) {
  if (roots.Span().empty()) throw ArgumentException("资源根目录不能为空！");
}

// Gives a copy, so `RemoveSubCatalog` can erase from the registry's list while it walks this one.
// Without an identifier it gives all catalogs of the sub-app.
std::vector<ContentLocatorPtr> LocatorsOf(const Text& subAppId, const Text& identifier) {
  std::vector<ContentLocatorPtr> locators = TheRegistry().catalogs.Get(subAppId);
  if (!identifier.IsEmpty()) std::erase_if(locators, [&](const auto& locator) { return locator->Id() != identifier; });
  return locators;
}

// Loaded catalogs are compared by the id in their file, those on their way by the identifier that
// the caller gave.
bool IsLoadedOrLoading(const Text& subAppId, const Text& identifier) {
  const auto& locators = TheRegistry().catalogs.Get(subAppId);
  return Reservation::Exists(subAppId, identifier) ||
         std::ranges::any_of(locators, [&](const auto& locator) { return locator->Id() == identifier; });
}

std::shared_ptr<BundleRequestOptions> OptionsOf(const ResourceLocation& location) {
  using Options = std::shared_ptr<BundleRequestOptions>;
  // Data of another type, or none, means that the location isn't a bundle.
  return location.data.Is<Options>() ? location.data.As<Options>() : nullptr;
}

/// Catalogs are downloaded, so a path in one could lead anywhere.
bool LeadsOut(const std::string& path, const Text& root) {
  // Two dots are only a first sign, since a name like "a..b.bundle" has them too. The folder tests
  // then decide.
  return path.find("..") != path.npos && !Files::IsInside(path, root) &&
         !Files::IsInside(path, Engine::App::StreamingAssetsPath());
}

}  // namespace

const Dictionary<Text, std::vector<ContentLocatorPtr>>& CatalogKit::CatalogDic() { return TheRegistry().catalogs; }

const std::shared_ptr<CatalogKit::IdTransformer>& CatalogKit::DefaultTransformer() {
  static const auto& transformer = *new std::shared_ptr<IdTransformer>(std::make_shared<IdTransformer>());
  return transformer;
}

void CatalogKit::StartUp() {
  kLog.Info("StartUp AddTransformer DefaultTransformer");
  CatalogIdTransformer::AddTransformer(DefaultTransformer());
  const auto reply = Request::OpenProtocol("util/supportBundle");
  const bool isEnabled = reply.success && reply.data && reply.data->AsBool();
  kLog.Info("GoogleBundleEnabled: {}", isEnabled ? "True" : "False");
}

Task<CatalogKit::Locator> CatalogKit::LoadCatalogAsync(Text catalogPath, Text subAppId, Roots resRoots) {
  if (catalogPath.IsEmpty()) co_return nullptr;
  CheckRoots(resRoots);
  // Even an empty entry counts, so the main catalog has to be loaded before further ones, or after
  // `RemoveCatalog`.
  if (TheRegistry().catalogs.Has(subAppId) || Reservation::Exists(subAppId, nullptr)) {
    kLog.Error("添加重复的SubAppId: {}", subAppId);
    co_return nullptr;
  }
  // Lives in the coroutine's frame, so the place is freed when the load ends, also by an
  // exception. The catalog is in the registry by then, which leaves no gap for a second load.
  const Reservation reservation(subAppId, nullptr);
  co_return co_await DoLoadCatalogAsync(catalogPath, subAppId, resRoots);
}

Task<CatalogKit::Locator> CatalogKit::LoadSubCatalogAsync(Text catalogPath, Text subAppId, Text identifier,
                                                          Roots resRoots) {
  if (catalogPath.IsEmpty()) co_return nullptr;
  CheckRoots(resRoots);
  if (!TheRegistry().catalogs.Has(subAppId)) {
    kLog.Error("请先加载子包{}的主Catalog.  identifier: {}", subAppId, identifier);
    co_return nullptr;
  }
  co_return co_await LoadSubCatalogForHouseAsync(catalogPath, subAppId, identifier, resRoots);
}

Task<CatalogKit::Locator> CatalogKit::LoadSubCatalogForHouseAsync(Text catalogPath, Text subAppId, Text identifier,
                                                                  Roots resRoots) {
  if (catalogPath.IsEmpty()) co_return nullptr;
  CheckRoots(resRoots);
  // An absent identifier marks the main catalog among the reservations, so a further catalog must
  // not keep one.
  if (identifier == nullptr) identifier = "";
  TheRegistry().catalogs[subAppId];  // an empty entry keeps the place of the main catalog
  if (IsLoadedOrLoading(subAppId, identifier)) {
    kLog.Error("添加重复的SubAppId: {}  identifier: {}", subAppId, identifier);
    co_return nullptr;
  }
  const Reservation reservation(subAppId, identifier);
  co_return co_await DoLoadCatalogAsync(catalogPath, subAppId, resRoots);
}

Task<CatalogKit::Locator> CatalogKit::DoLoadCatalogAsync(Text catalogPath, Text subAppId, Roots resRoots) {
  kLog.Info("DoLoadCatalogAsync subAppId: {} catalogPath: {}", subAppId, catalogPath);
  const auto operation = ContentCatalogs::LoadContentCatalogWithoutHashAsync(catalogPath);
  co_await operation->WhenDone();
  // Error and locator are taken out before `Release`, which has to happen on both ways.
  const ErrorPtr error = operation->Error();
  const Locator locator = error ? nullptr : operation->Result().As<Locator>();
  operation->Release();
  if (error) {
    kLog.Exception(error);
    co_return nullptr;
  }
  // The entries are looked up only after the wait, since the registry may have changed meanwhile.
  AddNew(TheRegistry().catalogs[subAppId], locator);
  // New folders go behind the known ones, and the order decides which file is found. A and B,
  // followed by a catalog with B and C, give A, B, C.
  for (const Text& root : resRoots) AddNew(TheRegistry().roots[subAppId], root);
  co_return locator;
}

bool CatalogKit::RemoveCatalog(const Text& subAppId) {
  auto& registry = TheRegistry();
  if (!registry.catalogs.Has(subAppId)) return false;
  for (const Locator& locator : registry.catalogs.Get(subAppId)) {
    kLog.Info("RemoveCatalog: {}  => {}", subAppId, locator->Id());
    // When no content system runs, only the registry's entries go.
    if (const auto content = ContentCatalogs::Current()) content->RemoveLocator(locator);
  }
  registry.catalogs.Remove(subAppId);
  registry.roots.Remove(subAppId);
  return true;
}

// True means that an identifier was given and the sub-app has an entry, even if no catalog
// matched. The folders stay, because they aren't recorded by catalog.
bool CatalogKit::RemoveSubCatalog(const Text& subAppId, const Text& identifier) {
  auto* locators = TheRegistry().catalogs.Find(subAppId);
  if (identifier.IsEmpty() || !locators) return false;
  for (const Locator& locator : LocatorsOf(subAppId, identifier)) {
    kLog.Info("RemoveSubCatalog: {}  => {}", subAppId, locator->Id());
    if (const auto content = ContentCatalogs::Current()) content->RemoveLocator(locator);
    std::erase(*locators, locator);
  }
  return true;
}

// Walks the keys up to the first text that doesn't end in ".bundle". The keys "a.bundle",
// "b.bundle", "hero" give the locations of the first two. Keys that aren't text are skipped, and a
// location that several keys share is listed once.
std::vector<ResourceLocationPtr> CatalogKit::GetAssetBundleLocations(const Text& subAppId, const Text& identifier) {
  std::vector<ResourceLocationPtr> locations;
  for (const Locator& locator : LocatorsOf(subAppId, identifier)) {
    for (const Value& key : locator->Keys()) {
      if (!key.Is<Text>()) continue;
      if (!key.As<Text>().View().ends_with(".bundle")) break;  // bundles come first
      if (const auto found = locator->Locate(key); !found.empty()) AddNew(locations, found.front());
    }
  }
  return locations;
}

Text CatalogKit::IdTransformer::Transform(const ResourceLocationPtr& location) {
  if (!OptionsOf(*location)) return nullptr;
  const std::string_view id = location->internalId;
  // In "#island#/pictures.bundle" `end` is 7, so the name is the 6 characters from 1, "island",
  // and the file starts at 9, after the slash.
  const size_t end = id.starts_with('#') ? id.find('#', 2) : id.npos;  // the name has one character at least
  if (end == id.npos) return nullptr;
  const std::vector<Text>* known = TheRegistry().roots.Find(id.substr(1, end - 1));
  if (!known) return nullptr;
  // An id that ends with its mark, such as "#island#", has 8 characters, and `substr` would throw
  // at 9.
  const std::string_view file = id.substr(std::min(end + 2, id.size()));
  // A copy, so that sorting for this file leaves the registry's order alone. The partition is
  // stable: of A, B, C with a download only in C it makes C, A, B.
  std::vector<Text> roots = *known;
  std::ranges::stable_partition(
      roots, [&](const Text& root) { return ::App::Main::SubAppPlaces::HasDownloadedSegmentOf(file, root); });

  // Stays the bare id when each folder is empty or refused.
  std::string path(id);
  for (const Text& root : roots) {
    if (root.IsEmpty()) continue;
    std::string candidate = Replaced(id, id.substr(0, end + 1), root);
    if (LeadsOut(candidate, root)) {
      kLog.Error("{} leads out of {}.", id, root);
      continue;
    }
    // Without a file under the first name, the second spelling is tried in the same folder before
    // the next folder's turn.
    if (!FiDi::Exists(candidate).IsFile()) candidate = Replaced(candidate, ID_STR, IN_STR);
    // Kept even when the file is missing, so if no folder has it the result is the last path
    // tried.
    path = candidate;
    if (FiDi::Exists(path).IsFile()) break;
  }
  return PostProcessResult(location, path);
}

Text CatalogKit::IdTransformer::PostProcessResult(const ResourceLocationPtr& location, const Text& result) {
  const auto options = OptionsOf(*location);
  // In a URL a bare "#" starts the fragment and would cut the path short: "a#b.bundle" has to be
  // "a%23b.bundle".
  return options && options->useWebRequestForLocalBundles ? Text(Replaced(result, "#", "%23")) : result;
}

}  // namespace Lumora::Nimbra::Assets
