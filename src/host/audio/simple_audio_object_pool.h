#pragma once

#include "host/services/aud/aud.h"

namespace Pivra::Impl::Aud::Master {

/// Keeps scene objects with an audio source for the next sound, as children of one object. What is returned can be taken
/// again from the next frame on.
class SimpleAudioObjectPool : public Aud::IAudioObjectPool {
  REFLECT()
 public:
  class PoolScript;

  explicit SimpleAudioObjectPool(Engine::Ref<Engine::SceneObject> parentObj, int32_t capacity = 20,
                                 int32_t maxCapacity = 50);
  ~SimpleAudioObjectPool() override;
  /// Makes the parent itself, in the active scene, with which the pool ends.
  explicit SimpleAudioObjectPool(const Engine::Text& name, int32_t capacity = 20, int32_t maxCapacity = 50);

  PROPERTY bool AutoExpand = true;  ///< Whether to keep up to `MaxCapacity` objects instead of `Capacity`.
  PROPERTY int32_t Capacity;
  PROPERTY int32_t MaxCapacity;

  Engine::Ref<Engine::SceneObject> Get(
      const Engine::Delegate<bool(Engine::Ref<Engine::SceneObject>)>& filter = nullptr) override;
  void Set(const Engine::Ref<Engine::SceneObject>& go) override;
  void Dispose() override;
  void DisposeObject(const Engine::Ref<Engine::SceneObject>& go) override;
  virtual void Purge();  ///< Destroys all objects in the pool.

 private:
  void CheckDisposed() const;
  std::vector<Engine::Ref<Engine::SceneObject>> Idle() const;
  Engine::Ref<Engine::SceneObject> InstantiateAudioObject() const;
  void OnInPool(const Engine::Ref<Engine::SceneObject>& object);
  void UpdatePool();
  void ClearPool();

  std::vector<Engine::Ref<Engine::SceneObject>> _pendingPool;
  Engine::Ref<Engine::SceneObject> _parent;
  Engine::Ref<PoolScript> _script;
  bool _selfGeneratedParent = false;
  bool _disposed = false;
};

/// Takes back, once a frame, what was returned to the pool.
class SimpleAudioObjectPool::PoolScript : public Engine::Component {
  REFLECT()
 public:
  HIDDEN SimpleAudioObjectPool* objPool = nullptr;  ///< None once the pool has ended.

 protected:
  void OnUpdate() override;
};

}  // namespace Pivra::Impl::Aud::Master
