/*
 * Turns a URL into something shown in the loader's own object. `LoadResource` gets a cached file
 * from `UrlCaching`, and `LoadFromCache` waits for its turn at that file and chooses the steps by
 * `loadType`. Bundles and textures are first looked up with `Reuse`, and recorded with `WriteRef`
 * when they had to be made. The table behind both is shared by the loaders and keyed by cache
 * path. `DropRef` takes a loader's id out again, and `RemoveUnused` destroys later what nobody has
 * claimed by then.
 */
#include "host/assets/loaders/url_loader.h"

#include <set>

#include "engine/content/bundle.h"
#include "engine/gpu/screen.h"
#include "engine/tasks/frame_share.h"
#include "engine/tasks/main_thread.h"
#include "engine/tasks/workers.h"
#include "host/net/cache/url_caching.h"
#include "host/services/fidi/fidi.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;
using Caching::UrlCaching;
using LoadType = LoaderUtil::LoadType;

namespace {

/// Pictures with fewer pixels, such as 2048 by 2048, are shown as they are, however small the screen is.
constexpr int32_t kUsualPixels = 1 << 22;

/// Whether somebody has cancelled the transfer. A time-out is a cancellation, too, but no token has fired then.
bool WasCancelled(const ErrorPtr& error) {
  const auto* cancellation = dynamic_cast<const OperationCanceledException*>(error.get());
  return cancellation && cancellation->Token().IsCancellationRequested();
}

}  // namespace

struct UrlLoader::Shared {
  std::set<Text> occupied;  ///< The files of which a loader is just making something.
  // An entry may have no ids for a short while, between `DropRef` and the posted `RemoveUnused`.
  // What a pool holds is not entered here by `WriteRef`.
  Dictionary<Text, RefData> made;
};
UrlLoader::Shared& UrlLoader::TheShared() {
  // Never deleted, so a loader that is destroyed while the program exits still finds the table.
  static Shared& shared = *new Shared();
  return shared;
}

// Marks a file as occupied for as long as the object lives. As a local of a coroutine it also
// frees the path when a step throws. A copy would free it twice, the first time too early, so
// copying is deleted.
class UrlLoader::Occupation {
 public:
  explicit Occupation(Text path) : _path(std::move(path)) { TheShared().occupied.insert(_path); }
  Occupation(const Occupation&) = delete;
  ~Occupation() { TheShared().occupied.erase(_path); }

 private:
  const Text _path;
};

UrlLoader::~UrlLoader() { DropRef(); }  // one that was never active has no `OnDestroy`

Text UrlLoader::ToString() const { return LoaderBase::ToString() + ", Url:" + url; }

Task<Ref<SceneObject>> UrlLoader::LoadResource(CancelToken token) {
  if (url.IsEmpty()) throw NullReferenceException("url");
  for (;;) {
    const Caching::UrlCachingDetailPtr file = UrlCaching::GetFile(url, token);
    co_await file;
    // A cancel of this loader ends here, so a cancellation found further down came from elsewhere
    // and is worth another try.
    token.ThrowIfCancellationRequested();
    if (!file->Exception()) {
      // Set before anything is recorded, because `DropRef` finds this loader's entry by this path.
      _cachePath = file->FilePath();
      co_return co_await LoadFromCache(_cachePath, token);
    }
    // Loaders of the same URL share one transfer, which ends when the loader that began it is reset. The others try
    // again.
    if (!WasCancelled(file->Exception())) file->Exception()->Throw();
    // Gives way before each new try, or a transfer that comes back cancelled at once would keep
    // this loop spinning.
    co_await Yield();
  }
}

Task<Ref<SceneObject>> UrlLoader::LoadFromCache(Text cachePath, CancelToken token) {
  while (TheShared().occupied.contains(cachePath)) co_await Delay(0.1, token);
  token.ThrowIfCancellationRequested();
  // Nothing suspends between the last test of `occupied` and this line, so two waiting loaders
  // can't both get through. The second one enters after the first has recorded its result, and
  // then finds it with `Reuse`.
  const Occupation occupation(cachePath);
  switch (loadType) {
    case LoadType::Prefab:
    case LoadType::UIPrefab: co_return co_await LoadPrefab(cachePath, token);
    case LoadType::Texture:
    case LoadType::Sprite: {
      const std::shared_ptr<Texture> texture = co_await LoadTexture(cachePath, token);
      // `LoadTexture` has already reported the error.
      if (!texture) co_return nullptr;
      if (loadType == LoadType::Texture) co_return LoaderUtil::LoadIntoContainer(GetTransform(), texture, options);
      // Only the texture is shared. Each loader makes its own sprite around it, so texture and
      // sprite loaders can use the same entry.
      co_return LoaderUtil::LoadIntoContainer(GetTransform(), Sprite::Create(texture), options);
    }
    case LoadType::Video:
    case LoadType::VideoAlpha: co_return LoadVideo(cachePath);
    default: ThrowNotSupported();
  }
}

Task<Ref<SceneObject>> UrlLoader::LoadPrefab(Text cachePath, CancelToken token) {
  if (locationString.IsEmpty()) throw NullReferenceException("locationString");
  auto bundle = std::dynamic_pointer_cast<Bundle>(Reuse(cachePath));
  if (!bundle) {
    const std::shared_ptr<BundleOperation> opening = Bundle::OpenAsync(cachePath);
    co_await *opening;
    bundle = opening->GetBundle();
    // The opening takes no token, so a cancel shows only now. The bundle isn't in the table yet,
    // so nobody else would destroy it.
    if (token.IsCancellationRequested()) {
      Destroy(bundle.get());  // which closes the file
      throw OperationCanceledException(token);
    }
    if (!bundle) {
      RefuseFile("目标文件可能不是一个有效的AssetBundle:" + cachePath);
      co_return nullptr;
    }
    // Recorded before the template is loaded: if that is cancelled or fails, the id is in the
    // table and `DropRef` can release the bundle.
    WriteRef(cachePath, bundle);
  }
  const Value loaded = co_await bundle->LoadAsync(TypeOf<SceneObject>(), locationString);
  token.ThrowIfCancellationRequested();
  const auto prefab = loaded.As<std::shared_ptr<SceneObject>>();
  if (!prefab) {
    // The file did open as a bundle and only lacks this name, so the cached copy is kept, unlike
    // with `RefuseFile`.
    SetIsDone("无法从目标AssetBundle中找到名为:" + locationString + "的Prefab");
    co_return nullptr;
  }
  co_return LoaderUtil::LoadIntoContainer(GetTransform(), prefab.get(), loadType == LoadType::UIPrefab, options);
}

Task<std::shared_ptr<Texture>> UrlLoader::LoadTexture(Text cachePath, CancelToken token) {
  if (auto shared = std::dynamic_pointer_cast<Texture>(Reuse(cachePath))) co_return shared;
  const Bytes file = co_await Pivra::FiDi::ReadAllBytesAsync(cachePath);
  token.ThrowIfCancellationRequested();
  // A screen of 1920 by 1080 gives 4147200, which is less than `kUsualPixels`, so 4194304 applies.
  // One of 2560 by 1440 gives 7372800, which is used.
  const int32_t mostPixels = std::max(2 * Screen::Width() * Screen::Height(), kUsualPixels);
  // The lambda copies the bytes and the limit, so the worker touches no member of the loader,
  // which may be reset meanwhile.
  const auto texture = co_await Workers::Compute([=] { return Texture::Decode(file, true, mostPixels); });
  if (texture) co_await FrameShare::Run([texture] { return texture->SendStrip(); });
  token.ThrowIfCancellationRequested();
  if (!texture) {
    RefuseFile("缓存下载错误或文件不是受支持的图片");
    co_return nullptr;
  }
  texture->SetName(cachePath);
  WriteRef(cachePath, texture);
  co_return texture;
}

// A player made here isn't passed to `WriteRef`, so the next loader of the same file makes its
// own.
Ref<SceneObject> UrlLoader::LoadVideo(const Text& cachePath) {
  const auto shared = std::dynamic_pointer_cast<SceneObject>(Reuse(cachePath));
  const Ref<SceneObject> shown = shared ? Ref(shared.get()) : SceneObject::Create("MediaPlayer");
  if (!shared) {
    shown->AddComponent<UiTransform>();
    shown->AddComponent<MediaDisplay>()->SetPlayer(shown->AddComponent<MediaPlayer>());
  }
  const Ref<MediaDisplay> display = shown->GetComponent<MediaDisplay>();
  const Ref<MediaPlayer> player = display->Player();
  if (loadType == LoadType::VideoAlpha) {
    const auto joining = std::make_shared<Material>(Shader::Find("Video/PackedAlpha"));
    joining->SetName("VideoAlpha");
    display->SetMaterial(joining);
    player->fallbackHints = {MediaTransparency::Transparent, AlphaPacking::LeftRight, StereoPacking::None};
  }
  if (player->Open(cachePath, false)) return LoaderUtil::LoadIntoContainer(GetTransform(), display, options);
  // Only an object made by this call may go; one from `Reuse` can have other users.
  if (!shared) Destroy(shown);
  RefuseFile("无法加载视频at path: " + cachePath);
  return nullptr;
}

void UrlLoader::RefuseFile(const Text& message) {
  UrlCaching::Discard(url);
  SetIsDone(message);
}

/// What another loader has made of the file, or none. This loader counts as a user from now on, unless its pool has it.
std::shared_ptr<Object> UrlLoader::Reuse(const Text& cachePath) {
  if (CachePool) {
    // No id is noted for a pooled object, so `DropRef` finds nothing to release and leaves it to
    // the pool.
    if (auto pooled = CachePool->Get(cachePath)) return pooled;
  }
  RefData* const data = TheShared().made.Find(cachePath);
  if (!data || data->loadedData->IsDestroyed()) return nullptr;
  const std::shared_ptr<Object> made = data->loadedData;
  if (CachePool && data->refIds.empty()) {  // its last user has just let it go
    // The entry moves to the pool as a whole. The `RemoveUnused` that is still posted then finds
    // no entry and destroys nothing.
    TheShared().made.Remove(cachePath);
    CachePool->Add(cachePath, made);
  } else {
    // This also happens with a pool while others use the object: their ids decide when it is
    // destroyed, so this loader has to be among them.
    data->refIds.push_back(InstanceId());
  }
  return made;
}

void UrlLoader::WriteRef(const Text& cachePath, const std::shared_ptr<Object>& made) {
  if (CachePool) return CachePool->Add(cachePath, made);
  RefData& data = TheShared().made[cachePath];
  // The entry is new, or its object was destroyed elsewhere. A living object stays, since other
  // ids in the list count on it.
  if (!data.loadedData || data.loadedData->IsDestroyed()) data.loadedData = made;
  data.refIds.push_back(InstanceId());
}

// May be called repeatedly, as by `Reset` and then the destructor: once the id is gone, it returns
// early. Before the first file has arrived the path is null and there is nothing to drop.
void UrlLoader::DropRef() {
  auto& made = TheShared().made;
  RefData* const data = _cachePath == nullptr ? nullptr : made.Find(_cachePath);
  if (!data) return;
  const auto own = std::ranges::find(data->refIds, InstanceId());
  if (own == data->refIds.end()) return;
  data->refIds.erase(own);
  // The cells of a list hand their pictures on while it scrolls, so another loader may want this one in the same frame.
  if (data->refIds.empty()) MainThread::Post([path = _cachePath] { RemoveUnused(path); });
}

void UrlLoader::RemoveUnused(const Text& cachePath) {
  auto& made = TheShared().made;
  const RefData* const data = made.Find(cachePath);
  // Since the call was posted, another loader may have added its id, or a pool may have taken the
  // object over.
  if (!data || !data->refIds.empty()) return;
  // Keeps the object alive past `Remove`, which drops the table's own pointer.
  const std::shared_ptr<Object> unused = data->loadedData;
  made.Remove(cachePath);
  Destroy(unused.get());
}

void UrlLoader::Reset() {
  LoaderBase::Reset();
  DropRef();
}

}  // namespace Lumora::Nimbra::Loaders
