/*
 * Fetches an asset by its key from a resource manager and shows it below the loader.
 * `LoadResource` takes the manager that was set, or else the one that `ResManagerCache` finds by
 * reflection in the running sub-app. It then awaits the asset's handle, checks it, and hands the
 * content to `LoaderUtil::LoadIntoContainer`. The handle stays in `_res` until `Reset`, which
 * disposes of it only when `disposeAssetOnDestroy` is set.
 */
#include "host/assets/loaders/catalog_asset_loader.h"

#include "engine/content/data_asset.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/services/log/log.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;
using App::Main::SubAppSystem;
using Pivra::Log;
using Pivra::Res;
using LoadType = LoaderUtil::LoadType;

namespace {

const TypeInfo& AssetTypeOf(LoadType loadType, bool loadAsBinary) {
  // Prefabs are tested first, so `loadAsBinary` has no effect on them.
  if (loadType == LoadType::Prefab || loadType == LoadType::UIPrefab) return TypeOf<SceneObject>();
  if (loadAsBinary) return TypeOf<TextAsset>();
  return loadType == LoadType::Texture ? TypeOf<Texture>() : TypeOf<Sprite>();
}

std::shared_ptr<Texture> PictureIn(const TextAsset& file) {
  auto texture = std::make_shared<Texture>(2, 2, PixelFormat::RGBA8, true);
  texture->LoadImage(file.GetBytes());
  return texture;
}

}  // namespace

Text CatalogAssetLoader::ToString() const { return LoaderBase::ToString() + ", Location: " + locationString; }

Task<Ref<SceneObject>> CatalogAssetLoader::LoadResource(CancelToken token) {
  // This relies on the order of the enum: Audio, Video and VideoAlpha come after Sprite and are
  // refused.
  if (loadType > LoadType::Sprite) ThrowNotSupported();
  Res::IResourceManagerPtr manager = resManager;
  if (!manager && useHotfixResManager) manager = ResManagerCache::GetHotfixResMan();
  if (!manager) throw NullReferenceException("无法找到资源加载器");

  // These fields are public and may change during the wait, but the result must be read as the
  // type that was asked for.
  const LoadType type = loadType;
  const bool isBinary = loadAsBinary;
  const Text key = locationString;
  const Res::IResPtr asset =
      co_await manager->LoadAsync(AssetTypeOf(type, isBinary), key, Res::ReleasePolicy::OnSceneChange);
  token.ThrowIfCancellationRequested();  // and leaves the asset alone, since all who load it share its handle
  // Kept before the checks below, so that `Reset` also gets hold of a handle whose load has
  // failed.
  _res = asset;
  if (!asset || !asset->IsLoaded()) {
    if (asset && asset->Exception()) asset->Exception()->Throw();
    throw LoaderException(fmt::format("There is no asset {} of the type {}.", key, AssetTypeOf(type, isBinary).Name()));
  }

  const Value loaded = asset->Result();
  if (type == LoadType::Prefab || type == LoadType::UIPrefab) {
    const auto prefab = loaded.As<Ref<SceneObject>>();
    co_return LoaderUtil::LoadIntoContainer(GetTransform(), prefab, type == LoadType::UIPrefab, options);
  }
  // No picture means that the asset already has the wanted type. Otherwise both branches below use
  // the decoded texture.
  const std::shared_ptr<Texture> picture = isBinary ? PictureIn(*loaded.As<Ref<TextAsset>>()) : nullptr;
  if (type == LoadType::Texture) {
    const auto texture = picture ? picture : loaded.As<std::shared_ptr<Texture>>();
    co_return LoaderUtil::LoadIntoContainer(GetTransform(), texture, options);
  }
  const auto sprite = picture ? Sprite::Create(picture) : loaded.As<std::shared_ptr<Sprite>>();
  co_return LoaderUtil::LoadIntoContainer(GetTransform(), sprite, options);
}

void CatalogAssetLoader::Reset() {
  LoaderBase::Reset();
  // Emptied first, so a second `Reset`, such as the one from `OnDestroy`, finds nothing to dispose
  // of again.
  const Res::IResPtr asset = std::exchange(_res, nullptr);
  if (asset && disposeAssetOnDestroy) asset->Dispose();
}

Res::IResourceManagerPtr ResManagerCache::GetHotfixResMan() {
  // Weak pointers, so the cache keeps neither the domain nor its manager alive.
  struct CacheData {
    std::weak_ptr<Brannock::IDomainShell> domain;
    std::weak_ptr<Res::IResourceManager> resMan;
  };
  static CacheData cache;

  const App::Main::SubAppPtr subApp = SubAppSystem::Running();
  if (!subApp) {
    Log::Error("无法获取有效的SubApp,因此无法获取Res对象");
    return nullptr;
  }
  // A sub-app whose code couldn't be loaded has no domain.
  const Brannock::IDomainShellPtr domain = subApp->Domain() ? subApp->Domain()->ILDomain() : nullptr;
  // Without the test of `domain`, a missing domain would equal an expired one, and the old
  // sub-app's manager would be returned.
  if (const auto known = cache.resMan.lock(); known && domain && cache.domain.lock() == domain) return known;

  const Brannock::ITypeShellPtr core = domain ? domain->GetType("Hotfix.AppCore") : nullptr;
  if (!core) {
    Log::Error("无法获AppCore,因此无法获取Res对象");
    return nullptr;
  }
  const PropertyInfo* const property = Brannock::ILReflectCache::GetProperty(core, "Res", true);
  if (!property) {
    Log::Error("无法获取AppCore.Res,因此无法获取Res对象");
    return nullptr;
  }
  const Value value = property->Get({});
  // A value of another type counts as no manager. Caching none makes the next call look again.
  const auto found = value.Is<Res::IResourceManagerPtr>() ? value.As<Res::IResourceManagerPtr>() : nullptr;
  cache = {domain, found};
  return found;
}

}  // namespace Lumora::Nimbra::Loaders
