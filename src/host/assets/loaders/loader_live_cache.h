#pragma once

#include "engine/core/dictionary.h"
#include "engine/core/disposable.h"
#include "engine/core/ref.h"

namespace Lumora::Nimbra::Loaders {

/// Keeps what loaders have loaded, so that others can show it again without loading it anew. The keys are URLs or the
/// paths of their copies.
///
/// The pool owns its objects: it destroys them when they are replaced or removed, and when it is disposed.
class LoaderLiveCachePool : public Engine::IDisposable {
  REFLECT()
 public:
  HIDDEN explicit LoaderLiveCachePool(Engine::Text name) : _name(std::move(name)) {}

  PROPERTY const Engine::Text& Name() const { return _name; }

  void Add(const Engine::Text& key, const std::shared_ptr<Engine::Object>& obj);
  /// The object with this key. None when there is no such object, or when it has been destroyed.
  std::shared_ptr<Engine::Object> Get(const Engine::Text& key) const;
  bool Has(const Engine::Text& key) const;
  void Destroy(const Engine::Text& key);  ///< Destroys the object with this key, if there is one, and forgets it.
  void Destroy(const std::shared_ptr<Engine::Object>& obj);  ///< A bundle takes along all that was loaded from it.
  void Dispose() override;

 private:
  HIDDEN void CheckNotDisposed() const;

  Engine::Text _name;
  HIDDEN Engine::Dictionary<Engine::Text, std::shared_ptr<Engine::Object>> _objects;
  bool _disposed = false;
};
using LoaderLiveCachePoolPtr = std::shared_ptr<LoaderLiveCachePool>;

/// The pools by their names.
///
///     loader->CachePool = LoaderLiveCache::GetPool("stickers");
///     ...
///     LoaderLiveCache::DisposePool(loader->CachePool);
class LoaderLiveCache {
  REFLECT()
 public:
  static LoaderLiveCachePoolPtr GetPool(const Engine::Text& name);  ///< Makes the pool when there is none.
  static void DisposePool(const LoaderLiveCachePoolPtr& pool);

 private:
  HIDDEN static Engine::Dictionary<Engine::Text, LoaderLiveCachePoolPtr>& Pools();
};

}  // namespace Lumora::Nimbra::Loaders
