/*
 * Keeps the objects and closing actions of one game and takes them back when it ends. `Own` and
 * `AtEnd` fill the two containers under `_mutex`, and `End` empties them on the main thread.
 */
#include "engine/scene/hot_code.h"

#include <ranges>

#include "engine/core/guarded.h"
#include "engine/tasks/main_thread.h"

namespace Engine {
namespace {

std::shared_ptr<HotCode> (*source)() = nullptr;

}  // namespace

thread_local int HotCode::HostWork::_depth = 0;

void HotCode::SetSource(std::shared_ptr<HotCode> (*calling)()) { source = calling; }

std::shared_ptr<HotCode> HotCode::Calling() { return source && !HostWork::_depth ? source() : nullptr; }

void HotCode::Own(const Ref<Object>& object) {
  if (!object) return;
  std::lock_guard lock(_mutex);
  // Drops entries whose object is gone. The limit then grows with what is left, 30 giving 124, so
  // that the sweeps stay rare.
  if (_objects.size() >= _pruneAt) {
    std::erase_if(_objects, [](const auto& each) { return !each.second; });
    _pruneAt = 2 * _objects.size() + 64;
  }
  _objects.emplace(object->InstanceId(), object);
}

bool HotCode::Owns(const Ref<Object>& object) {
  const auto isOwn = [this](const Object& each) {
    std::lock_guard lock(_mutex);
    return _objects.contains(each.InstanceId());
  };
  if (!object || isOwn(*object)) return object != nullptr;
  const auto* component = dynamic_cast<const Component*>(object.Get());
  Ref<SceneObject> place = component ? component->Owner() : object.As<SceneObject>();
  while (place && !isOwn(*place)) place = place->Parent();
  return place != nullptr;
}

void HotCode::AtEnd(Action<> action) {
  std::lock_guard lock(_mutex);
  _atEnd.push_back(std::move(action));
}

void HotCode::Leave() {
  if (_hasLeft) return;
  RememberedMembers::Leave(*this);
  _hasLeft = true;
}

void HotCode::End() {
  // Set before the work is posted, so `HasLeft` is true at once on any thread.
  _hasLeft = true;
  MainThread::RunOrPost([self = shared_from_this()] {
    std::map<int32_t, Ref<Object>> objects;
    std::vector<Action<>> actions;
    {
      // Only the swap is locked: the callbacks and actions below may call `Own` or `AtEnd`, which
      // would deadlock on the same mutex.
      std::lock_guard lock(self->_mutex);
      objects.swap(self->_objects);
      actions.swap(self->_atEnd);
    }
    for (const auto& [id, object] : objects | std::views::reverse) Guarded([&] { DestroyNow(object); });
    // The objects' last callbacks are over by now; from here on, `Calling` gives none.
    const HostWork work;
    for (const Action<>& action : actions | std::views::reverse) Guarded(action);
    RememberedMembers::PutBack(*self);
  });
}

}  // namespace Engine
