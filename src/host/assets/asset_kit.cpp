/*
 * Loads assets and scenes by key and keeps the assets in two tables, one for running loads and one
 * for finished ones, both keyed by name and type. A load tries the candidate names of its key in
 * order: it looks among the finished assets, finds a location, copies the bundle if need be, joins
 * or begins a load, waits, and moves the asset from the first table to the second. Scenes pass
 * through similar steps but enter neither table. `Initialize` has to run before changes of the
 * active scene unload anything, and `ClearUp` empties both tables.
 */
#include "host/assets/asset_kit.h"

#include <algorithm>

#include "engine/content/hot_classes.h"
#include "host/assets/asset_log.h"
#include "host/assets/bundle_copies.h"
#include "host/assets/content_catalogs.h"
#include "host/services/task_util/task_util.h"

namespace Lumora::Nimbra::Assets {

using namespace Engine;
using Pivra::TaskUtil;

namespace {

/// Base classes don't count, but for those that stand for a class of hot code.
bool IsListedAs(const ResourceLocation& location, const TypeInfo& type) {
  return location.resourceType == &HotClasses::HostTypeOf(type);
}

/// `Value` stands for any type.
bool IsExactly(const ResourceLocation& location, const TypeInfo& type) {
  return &type == &TypeOf<Value>() || IsListedAs(location, type);
}

// An empty list can mean that the name is unknown or that there is no current content.
std::vector<ResourceLocationPtr> Locate(const Text& name) {
  const auto content = ContentCatalogs::Current();
  return content ? content->Locate(name) : std::vector<ResourceLocationPtr>();
}

// Searches from the back, so the last match wins: of a texture, a sprite and another texture under
// one name, a request for a texture gets the third. `ContentCatalogs` is asked only when nothing
// here matches, and the result can still be null.
ResourceLocationPtr LoadResourceLocation(const Text& name, const TypeInfo& type) {
  const auto all = Locate(name);
  const auto last = std::find_if(all.rbegin(), all.rend(), [&](const auto& found) { return IsExactly(*found, type); });
  return last == all.rend() ? ContentCatalogs::LoadResourceLocation(name, type) : *last;
}

ErrorPtr NoKey() { return std::make_shared<ArgumentNullException>("abPath"); }

Text ActiveScenePath() { return Scene::Active()->Path(); }

/// Gives the first location with all others as its dependencies.
ResourceLocationPtr Composed(const std::vector<ResourceLocationPtr>& locations) {
  // A copy, so that the caller's location keeps its own name and dependencies. From A, B and C it
  // makes an A that depends on B and C, whatever A listed before. The list must not be empty,
  // which callers check first.
  auto composed = std::make_shared<ResourceLocation>(*locations.front());
  composed->name = composed->internalId;
  composed->dependencies.assign(locations.begin() + 1, locations.end());
  return composed;
}

// Logs why a preload can't go ahead. The asynchronous preload asks twice, because the content can
// go away while files are copied.
bool CanPreload(const std::vector<ResourceLocationPtr>& locations) {
  if (locations.empty()) kAssetLog.Error("[PreloadAssetBundles]预加载失败：资源列表不能为空");
  else if (!ContentCatalogs::Current()) kAssetLog.Error("[PreloadAssetBundles]预加载失败：原因未知");
  else return true;
  return false;
}

ResourceLocationPtr LocateScene(const Text& name) {
  auto location = ContentCatalogs::LoadResourceLocation(name, TypeOf<Scene>());
  if (!location) kAssetLog.Error("[LoadSceneAsync] 无效的Key： {}", name);
  return location;
}

const char* NameOf(LoadType type) { return type == LoadType::Manual ? "Manual" : "Follow"; }

/// An asset that was loaded to stay does so, whatever later callers ask for.
void InspectLoadType(IAsset& asset, LoadType asked) {
  // Only the step from `Follow` to `Manual` is taken. A `Follow` request for a `Manual` asset
  // leaves it as it is and logs a warning.
  const LoadType known = asset.loadType();
  if (known == asked) return;
  if (asked == LoadType::Manual) {
    kAssetLog.Warning("[LoadAssetAsync] 资源加载方式改变，旧：{}，新：{}", NameOf(known), NameOf(asked));
    asset.SetloadType(asked);
  } else {
    kAssetLog.Warning("[LoadAssetAsync] 资源加载方式不允许改变，旧：{}，新：{}", NameOf(known), NameOf(asked));
  }
}

/// Takes those that `goes` approves of out of the table, and lets go of what they hold.
template <class Table, class Goes>
void Unload(Table& table, Goes goes) {
  // The assets are collected first and cleaned up after the loop, so no iterator into the table is
  // in use while `Cleanup` runs. The list also keeps them alive once their entries are erased.
  std::vector<BundleAssetPtr> gone;
  for (auto entry = table.begin(); entry != table.end();) {
    if (goes(*entry)) {
      gone.push_back(entry->second);
      entry = table.erase(entry);
    } else {
      ++entry;
    }
  }
  for (const BundleAssetPtr& asset : gone) asset->Cleanup();
}

}  // namespace

// The subscription refers to this object, so it must end before the object does, also when
// `ClearUp` was not called.
AssetKit::~AssetKit() { Scene::ActiveChanged() -= {this, &AssetKit::OnActiveSceneChanged}; }

void AssetKit::Initialize() {
  Scene::ActiveChanged() += {this, &AssetKit::OnActiveSceneChanged};
  // Remembered so that the first scene change knows whose assets to unload.
  _activeScenePath = ActiveScenePath();
}

void AssetKit::ClearUp() {
  UnloadAll();
  Scene::ActiveChanged() -= {this, &AssetKit::OnActiveSceneChanged};
}

// Goes by the remembered path, not by the scene passed as the earlier one. On a change from "a" to
// "b", the `Follow` assets marked "a" are unloaded first, and only then is "b" remembered; the
// other way round, the assets of the new scene would be unloaded.
void AssetKit::OnActiveSceneChanged(Ref<Scene>, Ref<Scene> now) {
  UnloadFollowSceneAssets(_activeScenePath);
  _activeScenePath = now->Path();
}

bool AssetKit::HasAsset(const TypeInfo& type, const Text& key) const {
  if (key.IsBlank()) return false;
  for (const Text& name : _languages.FormatBundleName(key)) {
    if (_finishedBundles.contains({name, &type})) return true;
    const auto all = Locate(name);
    // The first candidate name with any location decides. If that name is listed only as a
    // texture, a request for a sprite gives false, and later candidates are not tried.
    if (!all.empty()) return std::ranges::any_of(all, [&](const auto& found) { return IsExactly(*found, type); });
  }
  return false;
}

Task<bool> AssetKit::HasAssetAsync(const TypeInfo& type, Text key) const {
  // Keeps the kit alive while the coroutine is suspended, as its members are used again
  // afterwards.
  const auto self = shared_from_this();
  if (key.IsBlank()) co_return false;
  for (const Text& name : _languages.FormatBundleName(key)) {
    // Unlike `HasAsset`, this also counts a load that is still running, although that load may yet
    // fail.
    if (_finishedBundles.contains({name, &type}) || _loadingBundles.contains({name, &type})) co_return true;
    const auto all = Locate(name);
    co_await TaskUtil::PostLateUpdate();
    if (!all.empty()) co_return std::ranges::any_of(all, [&](const auto& found) { return IsExactly(*found, type); });
  }
  co_return false;
}

/// A key means the asset of the running game, with that game's code in it. So the kit forgets what earlier games have
/// loaded by the same keys. Whoever still holds such an asset keeps it.
void AssetKit::ForgetEarlierGames() {
  const auto content = ContentCatalogs::Current();
  if (!content) return;
  std::erase_if(_finishedBundles, [&content](const auto& entry) {
    const auto& [name, type] = entry.first;
    BundleAsset& asset = *entry.second;
    // An asset stays if it came from the current content, or if the current content has nothing
    // for its name and type. When the earlier content is gone, `lock` gives null, which never
    // equals `content` here.
    if (asset._content.lock() == content || !LoadResourceLocation(name, *type)) return false;
    // Cuts the old asset off from the kit. Its `Release` then cleans up only itself; otherwise it
    // would call `UnloadAsset` by name and could unload the new game's asset of the same name.
    asset._assetKit.reset();
    return true;
  });
}

BundleAssetPtr AssetKit::LoadFromCache(const Key& key, LoadType loadType) {
  ForgetEarlierGames();
  const auto found = _finishedBundles.find(key);
  if (found == _finishedBundles.end()) return nullptr;
  const BundleAssetPtr asset = found->second;
  InspectLoadType(*asset, loadType);
  // A finished entry that no longer holds its operation is of no use, so it is dropped and the
  // caller loads afresh.
  if (!asset->HoldsOperation()) {
    _finishedBundles.erase(found);
    return nullptr;
  }
  kAssetLog.Info("[FindInFinished] 从缓存中加载: {}", key.first);
  return asset;
}

/// Begins to load an asset, or gives the load that is already running for the same key.
BundleAssetPtr AssetKit::BeginLoad(const Key& key, const ResourceLocationPtr& location, LoadType loadType) {
  // Looks again although callers have just done so: during the asynchronous copy, another caller
  // may have finished loading the same key.
  if (auto finished = LoadFromCache(key, loadType)) return finished;
  if (const auto found = _loadingBundles.find(key); found != _loadingBundles.end()) {
    InspectLoadType(*found->second, loadType);
    return found->second;
  }
  const auto content = ContentCatalogs::Current();
  if (!content) return nullptr;
  const auto asset = std::make_shared<BundleAsset>(weak_from_this());
  // A class of hot code is passed on as the type that was asked for, because the location lists
  // only its host type. When the location isn't listed as that type, its own type is used: a
  // request for `Value` on a texture location loads a texture.
  asset->_handle =
      content->LoadAsync(location, IsListedAs(*location, *key.second) ? *key.second : *location->resourceType);
  // `ForgetEarlierGames` compares this with the current content to tell whose asset it is.
  asset->_content = content;
  asset->_abName = key.first;
  // While the load runs, it belongs to the scene that was active at its start, so leaving that
  // scene can end it. `CompleteLoadAsset` sets the path anew.
  asset->_scenePath = ActiveScenePath();
  asset->_loadType = loadType;
  _loadingBundles[key] = asset;
  return asset;
}

// Each caller that shares a load gets here. The first moves the entry to the finished table, and
// the others find `_isDone` set and get the same handle. An asset that `BeginLoad` took from the
// finished table passes through in the same way.
BundleAssetPtr AssetKit::CompleteLoadAsset(const Key& key, const BundleAssetPtr& asset) {
  if (std::exchange(asset->_isDone, true)) return asset;  // somebody who shares the load was here before
  _loadingBundles.erase(key);
  asset->_scenePath = ActiveScenePath();
  _finishedBundles[key] = asset;
  return asset;
}

void AssetKit::DropFailed(const Key& key, const BundleAssetPtr& asset) {
  const auto loading = _loadingBundles.find(key);
  // Callers that share a failed load each come here. By the second time a new load may run under
  // the same key, so the entry is erased only if it is still this asset.
  if (loading != _loadingBundles.end() && loading->second == asset) _loadingBundles.erase(loading);
  asset->Cleanup();
}

// Goes on to the next candidate name when one has no location or fails to load. If "$title.png"
// stands for "en_title.png" and a second name, and the first fails, the second is tried. When none
// succeeds, the caller gets an empty handle with the key as its name, not an exception.
Task<BundleAssetPtr> AssetKit::LoadAssetAsync(const TypeInfo& type, Text key, LoadType loadType) {
  const auto self = shared_from_this();
  if (key.IsBlank()) {
    kAssetLog.Error("[LoadAssetAsync] Param assetName is null");
    co_return BundleAsset::Empty(self, "", NoKey());
  }
  for (const Text& name : _languages.FormatBundleName(key)) {
    const Key place(name, &type);
    if (auto cached = LoadFromCache(place, loadType)) co_return cached;
    const ResourceLocationPtr location = LoadResourceLocation(name, type);
    if (!location) {
      kAssetLog.Error("[LoadAssetAsync] 无效的Key： {}", name);
      continue;
    }
    co_await BundleCopies::CopyIfInStreamingAssetsAsync(location, true);
    // From here on the load is in the table, where other callers can join it and unloading can
    // find it.
    const BundleAssetPtr asset = BeginLoad(place, location, loadType);
    if (!asset) break;  // the game has ended during the copy
    // The coroutine holds the operation itself, so it can still ask for the outcome whatever
    // happens to the asset during the waits.
    const ContentOperationPtr operation = asset->_handle;
    co_await operation->WhenDone();
    co_await TaskUtil::PostLateUpdate();
    if (!operation->Succeeded()) {
      DropFailed(place, asset);
      LogForLoadFailed(fmt::format("加载{}失败", name), key, operation->Error(), false);
      continue;
    }
    // The asset may have been unloaded during the waits. The loop then ends instead of trying
    // another language, since the load didn't fail but was called off.
    if (asset->isReleased()) {
      kAssetLog.Warning("[LoadAssetAsync] 异步记录中未找到，直接释放： {}", key);
      break;
    }
    _languages.SeekBackLanguage(key, name);
    co_return CompleteLoadAsset(place, asset);
  }
  co_return BundleAsset::Empty(self, key);
}

// Takes the same steps as `LoadAssetAsync` but blocks in `Wait`. Code that runs during the load
// can still change the scene or unload assets, hence the two checks after it.
BundleAssetPtr AssetKit::LoadAsset(const TypeInfo& type, const Text& key, LoadType loadType) {
  if (key.IsBlank()) {
    kAssetLog.Error("[LoadAsset] Param assetName is null");
    return BundleAsset::Empty(weak_from_this(), "", NoKey());
  }
  const Text scene = ActiveScenePath();
  for (const Text& name : _languages.FormatBundleName(key)) {
    const Key place(name, &type);
    if (auto cached = LoadFromCache(place, loadType)) return cached;
    const ResourceLocationPtr location = LoadResourceLocation(name, type);
    if (!location) {
      kAssetLog.Error("[LoadAsset] 无效的Key： {}", name);
      continue;
    }
    BundleCopies::CopyIfInStreamingAssets(location, true);
    const BundleAssetPtr asset = BeginLoad(place, location, loadType);
    asset->_handle->Wait();
    if (!asset->_handle->Succeeded()) {
      DropFailed(place, asset);
      LogForLoadFailed(fmt::format("加载{}失败", name), key, asset->_handle->Error(), false);
      continue;
    }
    _languages.SeekBackLanguage(key, name);
    // If "a" was active at the start and "b" is now, the asset is dropped with a warning, so that
    // it isn't filed under a scene that didn't ask for it.
    if (const Text now = ActiveScenePath(); now != scene) {
      const auto message =
          fmt::format("[LoadAsset] {} 加载过程中场景已经切换。加载时场景为{}，当前场景为{}", name, scene, now);
      LogForLoadFailed(message, key, nullptr, true);
      DropFailed(place, asset);
      continue;
    }
    if (asset->isReleased()) break;  // unloaded by what the load has called
    return CompleteLoadAsset(place, asset);
  }
  return BundleAsset::Empty(weak_from_this(), key);
}

// Appends the key and the error to the message when there are any. The message names the candidate
// that was tried, such as "en_title.png", while the key is what the caller asked for,
// "$title.png". Nothing is logged while `_languages` is back-seeking.
void AssetKit::LogForLoadFailed(const Text& message, const Text& key, const ErrorPtr& error, bool warning) const {
  if (_languages.IsBackSeeking()) return;
  std::string line = message.String();
  if (!key.IsEmpty()) line += "  AB路径：" + key.String();
  if (error) line += "  异常日志：" + error->ToText().String();
  // The line is passed as an argument, not as the format, so braces in a key or an error text
  // aren't taken for placeholders.
  if (warning) kAssetLog.Warning("{}", line);
  else kAssetLog.Error("{}", line);
}

// Each call begins a new load, as scenes are not cached. A candidate without a location is skipped
// silently here because `LocateScene` has already logged it.
SceneAssetPtr AssetKit::LoadScene(const Text& key, bool activateOnLoad, bool additive, LoadType loadType) {
  if (key.IsBlank()) {
    kAssetLog.Error("[LoadScene] Param assetName is null");
    return SceneAsset::Empty("", NoKey());
  }
  for (const Text& name : _languages.FormatBundleName(key)) {
    const ResourceLocationPtr location = LocateScene(name);
    if (!location) continue;
    BundleCopies::CopyIfInStreamingAssets(location, true);
    const SceneAssetPtr asset = BeginScene(location, activateOnLoad, additive, loadType);
    asset->_handle->Wait();
    if (CompleteSceneLoad(*asset, key, name)) return asset;
  }
  kAssetLog.Error("加载错误： {}", key);
  return SceneAsset::Empty(key);
}

Task<SceneAssetPtr> AssetKit::LoadSceneAsync(Text key, bool activateOnLoad, bool additive, LoadType loadType) {
  const auto self = shared_from_this();
  if (key.IsBlank()) {
    kAssetLog.Error("[LoadAssetAsync] Param assetName is null");
    co_return SceneAsset::Empty("", NoKey());
  }
  for (const Text& name : _languages.FormatBundleName(key)) {
    const ResourceLocationPtr location = LocateScene(name);
    if (!location) continue;
    co_await BundleCopies::CopyIfInStreamingAssetsAsync(location, true);
    // `BeginScene` uses the current content without a check, so it has to be asked for again after
    // the copy.
    if (!ContentCatalogs::Current()) break;  // the game has ended during the copy
    const SceneAssetPtr asset = BeginScene(location, activateOnLoad, additive, loadType);
    co_await asset->_handle->WhenDone();
    co_await TaskUtil::PostLateUpdate();
    if (CompleteSceneLoad(*asset, key, name)) co_return asset;
  }
  kAssetLog.Error("加载错误： {}", key);
  co_return SceneAsset::Empty(key);
}

SceneAssetPtr AssetKit::BeginScene(const ResourceLocationPtr& location, bool activateOnLoad, bool additive,
                                   LoadType loadType) {
  auto asset = std::make_shared<SceneAsset>();
  asset->_activateOnLoad = activateOnLoad;
  asset->_additive = additive;
  asset->_loadType = loadType;
  const LoadSceneMode mode = additive ? LoadSceneMode::Additive : LoadSceneMode::Single;
  asset->_handle = ContentCatalogs::Current()->LoadSceneAsync(location, mode, activateOnLoad);
  return asset;
}

// Returns whether the load succeeded, not whether the scene is there. After a load that succeeded
// but left no scene, the callers stop trying names and return a handle that isn't done.
bool AssetKit::CompleteSceneLoad(SceneAsset& asset, const Text& key, const Text& name) {
  if (!asset._handle->Succeeded()) {
    LogForLoadFailed(fmt::format("加载{}失败", name), key, asset._handle->Error(), false);
    return false;
  }
  _languages.SeekBackLanguage(key, name);
  asset._abName = name;
  // Set before `GetScene` is called, then corrected by what that gives.
  asset._isDone = true;
  const Ref<Scene> scene = asset.GetScene();
  asset._isDone = scene != nullptr;  // another scene may have taken its place, and the game may have ended
  if (scene) asset._scenePath = scene->Path();
  return true;
}

// Unloads each candidate name of the key in all types, so a texture and a sprite from one file go
// together, whoever else holds them. An empty key does nothing, which makes a repeated `Release`
// harmless, as `Cleanup` empties the name.
void AssetKit::UnloadAsset(const Text& key) {
  if (key.IsEmpty()) return;
  for (const Text& name : _languages.FormatBundleName(key)) {
    Unload(_finishedBundles, [&](const auto& entry) { return entry.first.first == name; });
  }
}

void AssetKit::UnloadManualAssets() {
  Unload(_finishedBundles, [](const auto& entry) { return entry.second->loadType() == LoadType::Manual; });
}

void AssetKit::UnloadFollowSceneAssets(const Text& scenePath) {
  const auto follows = [&](const auto& entry) {
    const BundleAsset& asset = *entry.second;
    return asset.loadType() == LoadType::Follow && (scenePath == nullptr || asset.scenePath() == scenePath);
  };
  // Running loads go too, or an asset of the scene that was left could still turn up as finished.
  Unload(_loadingBundles, follows);
  Unload(_finishedBundles, follows);
}

// Takes `Manual` assets as well. Preloaded bundles are not in these tables and stay open.
void AssetKit::UnloadAll() {
  const auto all = [](const auto&) { return true; };
  Unload(_loadingBundles, all);
  Unload(_finishedBundles, all);
}

bool AssetKit::PreloadBundles(const Locations& locations) {
  if (!CanPreload(locations)) return false;
  const ResourceLocationPtr bundle = Composed(locations);
  BundleCopies::CopyIfInStreamingAssets(bundle, false);
  const ContentOperationPtr operation = ContentCatalogs::Current()->LoadBundlesAsync(bundle);
  operation->Wait();
  return CompletePreload(operation, HotCode::Calling());
}

Task<bool> AssetKit::PreloadBundlesAsync(Locations locations) {
  const auto self = shared_from_this();
  // Asked before the first wait, while the caller is still running. After a resumption, the
  // calling game could no longer be told.
  const auto game = HotCode::Calling();
  if (!CanPreload(locations)) co_return false;
  const ResourceLocationPtr bundle = Composed(locations);
  co_await BundleCopies::CopyIfInStreamingAssetsAsync(bundle, false);
  // The list can't have become empty, so this second check is about the current content, which the
  // next step uses.
  if (!CanPreload(locations)) co_return false;
  const ContentOperationPtr operation = ContentCatalogs::Current()->LoadBundlesAsync(bundle);
  co_await operation->WhenDone();
  co_await TaskUtil::PostLateUpdate();
  co_return CompletePreload(operation, game);
}

bool AssetKit::CompletePreload(const ContentOperationPtr& operation, const std::shared_ptr<HotCode>& game) {
  if (operation->Succeeded()) {
    // The callback holds the operation until the game ends and then releases it. Without a game,
    // `_preloads` holds it as long as the kit lives.
    if (game) game->AtEnd([operation] { operation->Release(); });
    else _preloads.push_back(operation);
    return true;
  }
  kAssetLog.Error("[PreloadAssetBundles]预加载失败： {}", operation->Error()->ToText());
  return false;
}

Task<> AssetKit::CopyBundlesToCachingAsync(Locations locations) {
  // `Composed` reads the first element, so an empty list has to stop here. Current content isn't
  // needed, since files are only copied and no bundle is opened.
  if (locations.empty()) {
    kAssetLog.Error("[CopyBundlesToCachingAsync]异步拷贝AssetBundle：资源列表不能为空");
    co_return;
  }
  const ResourceLocationPtr bundle = Composed(locations);
  co_await BundleCopies::CopyResourceLocationAsync(bundle);
  co_await BundleCopies::CopyIfInStreamingAssetsAsync(bundle, false);
}

}  // namespace Lumora::Nimbra::Assets
