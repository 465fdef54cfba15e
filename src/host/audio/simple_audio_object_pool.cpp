/*
 * Reuses scene objects with an audio source by keeping the idle ones as children of a parent
 * object. `Get` detaches a child or makes a new object, while `Set` only queues what is returned.
 * A component on the parent calls `UpdatePool` once a frame, which resets and attaches the queued
 * objects or destroys them. Being a child is what marks an object as idle, so the size of the pool
 * is counted from the children.
 */
#include "host/audio/simple_audio_object_pool.h"

#include <ranges>

#include "engine/core/console.h"
#include "engine/scene/scene.h"
#include "host/audio/audio_monitor.h"

namespace Pivra::Impl::Aud::Master {

using namespace Engine;

SimpleAudioObjectPool::SimpleAudioObjectPool(Ref<SceneObject> parentObj, int32_t capacity, int32_t maxCapacity)
    : Capacity(capacity), MaxCapacity(maxCapacity), _parent(std::move(parentObj)) {
  if (!_parent) throw ArgumentNullException("parentObj");
  _script = _parent->AddComponent<PoolScript>();
  _script->objPool = this;
}

SimpleAudioObjectPool::SimpleAudioObjectPool(const Text& name, int32_t capacity, int32_t maxCapacity)
    : SimpleAudioObjectPool(SceneObject::Create("[SimpleAudioObjectPool(" + name + ")]"), capacity, maxCapacity) {
  // Only a parent made here is destroyed by `Dispose`; one passed in by the caller is left in the
  // scene.
  _selfGeneratedParent = true;
}

SimpleAudioObjectPool::~SimpleAudioObjectPool() {
  // The script holds a plain pointer and may outlive the pool. Once it is cleared, the script
  // removes itself in its next update.
  if (_script) _script->objPool = nullptr;
}

void SimpleAudioObjectPool::CheckDisposed() const {
  if (_disposed) throw ObjectDisposedException(TypeOf<SimpleAudioObjectPool>().FullName());
}

std::vector<Ref<SceneObject>> SimpleAudioObjectPool::Idle() const {
  std::vector<Ref<SceneObject>> idle;
  if (!_parent) return idle;
  for (const auto& child : _parent->Children()) {
    // Destroyed children are left out, so they are neither handed out nor counted against the
    // capacity.
    if (!child->IsDestroyed()) idle.emplace_back(child.get());
  }
  return idle;
}

Ref<SceneObject> SimpleAudioObjectPool::Get(const Delegate<bool(Ref<SceneObject>)>& filter) {
  if (!_parent) throw ObjectDisposedException("The parent object of the pool has been disposed.");
  CheckDisposed();
  const std::vector<Ref<SceneObject>> idle = Idle();
  if (idle.empty()) return InstantiateAudioObject();
  const auto chosen =
      std::find_if(idle.rbegin(), idle.rend(), [&](const auto& each) { return !filter || filter(each); });
  if (chosen == idle.rend()) Console::Warning("无法从池中选中适合的对象，可能需要检查itemFilter参数是否过于苛刻");
  const Ref<SceneObject> object = chosen == idle.rend() ? InstantiateAudioObject() : *chosen;
  // From here on the object no longer counts as idle, and destroying the parent doesn't take it
  // along.
  object->SetParent(nullptr, false);
  object->MoveToScene(Scene::Active());
  return object;
}

Ref<SceneObject> SimpleAudioObjectPool::InstantiateAudioObject() const {
  // This is reached with idle objects only when the filter has refused them all; a copy of the
  // first then has the same components as the others.
  if (const auto idle = Idle(); !idle.empty()) return idle.front()->Copy();
  const Ref<SceneObject> object = SceneObject::Create("Audio");
  object->AddComponent<AudioSource>();
  object->AddComponent<AudioMonitor>();
  return object;
}

void SimpleAudioObjectPool::Set(const Ref<SceneObject>& go) {
  CheckDisposed();
  if (_parent && go && go->ActiveInHierarchy()) _pendingPool.push_back(go);
}

void SimpleAudioObjectPool::UpdatePool() {
  if (!_parent) return;
  auto count = std::ssize(Idle());
  // The queue is emptied before the loop, so objects returned during it wait for the next frame.
  for (const Ref<SceneObject>& object : std::exchange(_pendingPool, {})) {
    if (!object) continue;
    const bool isActive = object->ActiveInHierarchy();
    // With a `Capacity` of 20 and a `MaxCapacity` of 50, objects are kept up to 50 when
    // `AutoExpand` is set and up to 20 when it isn't.
    if (isActive && count < (AutoExpand ? MaxCapacity : std::min(Capacity, MaxCapacity))) {
      OnInPool(object);
      ++count;
      continue;
    }
    // Exceeding `Capacity` without `AutoExpand` is ordinary and passes without a message; only
    // reaching `MaxCapacity` is reported.
    if (isActive && (AutoExpand || count < Capacity)) Console::Error("缓存池溢出!请检查缓存操作是否正确!");
    Destroy(object);  // one that has been hidden since would play its clip again when it is shown
  }
}

void SimpleAudioObjectPool::OnInPool(const Ref<SceneObject>& object) {
  object->SetParent(_parent, false);
  const Ref<AudioSource> source = object->GetComponent<AudioSource>();
  if (!source) return;
  // The source is reset on its way in, so the next sound doesn't inherit the settings of the last.
  source->SetClip(nullptr);
  source->spatialBlend = 0;
  source->SetPitch(1);
  source->SetVolume(1);
  source->group = nullptr;
}

void SimpleAudioObjectPool::ClearPool() {
  // `Idle` returns a list of its own, so detaching the children doesn't disturb the loop.
  for (const Ref<SceneObject>& object : Idle() | std::views::reverse) {
    object->SetParent(nullptr, false);
    Destroy(object);
  }
}

void SimpleAudioObjectPool::Purge() {
  CheckDisposed();
  ClearPool();
}

void SimpleAudioObjectPool::Dispose() {
  ClearPool();
  _disposed = true;
  if (_selfGeneratedParent) Destroy(_parent);
}

void SimpleAudioObjectPool::DisposeObject(const Ref<SceneObject>& go) { Destroy(go); }

void SimpleAudioObjectPool::PoolScript::OnUpdate() {
  // Only the component is destroyed, so a parent that belongs to the caller remains.
  if (objPool && !objPool->_disposed) objPool->UpdatePool();
  else Destroy(this);
}

}  // namespace Pivra::Impl::Aud::Master
