/*
 * Keeps loaded objects in named pools that own them. `GetPool` finds or makes a pool, and
 * `DisposePool` takes it off the list and destroys its objects. After that, `Add` and `Destroy`
 * throw, while `Get` and `Has` still answer.
 */
#include "host/assets/loaders/loader_live_cache.h"

#include "engine/content/bundle.h"
#include "engine/scene/scene_object.h"
#include "host/base/time/stopwatch.h"

namespace Lumora::Nimbra::Loaders {

using namespace Engine;

void LoaderLiveCachePool::CheckNotDisposed() const {
  if (_disposed) throw ObjectDisposedException(_name);
}

void LoaderLiveCachePool::Add(const Text& key, const std::shared_ptr<Object>& obj) {
  CheckNotDisposed();
  if (key.IsBlank()) throw ArgumentNullException("url");
  if (!obj) throw ArgumentNullException("obj");
  const std::shared_ptr<Object> before = _objects.Get(key);
  // Adding the same object again must stop here, or it would be destroyed below as its own
  // predecessor.
  if (before == obj) return;
  _objects.Set(key, obj);
  if (before) Destroy(before);
}

std::shared_ptr<Object> LoaderLiveCachePool::Get(const Text& key) const {
  const std::shared_ptr<Object> found = key.IsBlank() ? nullptr : _objects.Get(key);
  // An object destroyed elsewhere keeps its entry but counts as none here, whereas `Has` asks only
  // for the key.
  return found && !found->IsDestroyed() ? found : nullptr;
}

bool LoaderLiveCachePool::Has(const Text& key) const { return !key.IsBlank() && _objects.Find(key); }

void LoaderLiveCachePool::Destroy(const Text& key) {
  CheckNotDisposed();
  if (key.IsBlank()) throw ArgumentNullException("url");
  const std::shared_ptr<Object> removed = _objects.Get(key);
  if (!removed) return;
  _objects.Remove(key);
  Destroy(removed);
}

void LoaderLiveCachePool::Destroy(const std::shared_ptr<Object>& obj) {
  CheckNotDisposed();
  if (auto* bundle = dynamic_cast<Bundle*>(obj.get())) bundle->Unload(true);
  Engine::Destroy(obj.get());
}

void LoaderLiveCachePool::Dispose() {
  if (_disposed) return;
  const Corla::Stopwatch stopwatch("LoaderLiveCachePool");
  for (const auto& [key, object] : _objects) Destroy(object);
  // Set after the loop, because `Destroy` throws once the pool is disposed.
  _disposed = true;
}

LoaderLiveCachePoolPtr LoaderLiveCache::GetPool(const Text& name) {
  if (name.IsBlank()) throw ArgumentNullException("name");
  LoaderLiveCachePoolPtr pool = Pools().Get(name);
  if (!pool) {
    pool = std::make_shared<LoaderLiveCachePool>(name);
    Pools().Set(name, pool);
  }
  return pool;
}

void LoaderLiveCache::DisposePool(const LoaderLiveCachePoolPtr& pool) {
  if (!pool) return;
  // A newer pool may have taken the name since. It stays listed when the older one is disposed
  // again.
  if (Pools().Get(pool->Name()) == pool) Pools().Remove(pool->Name());
  pool->Dispose();
}

Dictionary<Text, LoaderLiveCachePoolPtr>& LoaderLiveCache::Pools() {
  // Never freed, so the dictionary remains usable while other static objects are destroyed at
  // exit.
  static auto& pools = *new Dictionary<Text, LoaderLiveCachePoolPtr>();
  return pools;
}

}  // namespace Lumora::Nimbra::Loaders
