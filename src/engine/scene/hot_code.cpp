#include "engine/scene/hot_code.h"

#include <ranges>
#include <unordered_map>

#include "engine/core/guarded.h"
#include "engine/tasks/main_thread.h"

namespace Engine {
namespace {

std::shared_ptr<HotCode> (*source)() = nullptr;

/// What a member was before a guest has changed it.
struct Change {
  const HotCode* by;
  Value before;
};

/// The changes of all guests that are here, the oldest first: a game may run beside another.
struct Changes {
  std::mutex mutex;
  std::unordered_map<const MemberInfo*, std::vector<Change>> of;
};
Changes& AllChanges() {
  static auto& changes = *new Changes();
  return changes;
}

/// Gives the value that the member has to get, or nothing when another guest has changed it since.
std::optional<Value> Forget(const MemberInfo& member, const HotCode* guest) {
  std::lock_guard lock(AllChanges().mutex);
  auto& changes = AllChanges().of[&member];
  const auto own = std::ranges::find(changes, guest, &Change::by);
  Value before = std::move(own->before);
  const auto next = changes.erase(own);
  if (next == changes.end()) return before;
  next->before = std::move(before);
  return std::nullopt;
}

/// A delegate with the listeners of both whose code can still run, each once.
Value Joined(const Value& before, const Value& now) {
  if (!before && !now) return {};
  std::vector<Value> all;
  const DelegateInfo& info = *(now ? now : before).Type()->delegate;
  for (const Value& each : {before, now}) {
    if (!each) continue;
    std::vector<Value> parts = info.parts(each.Instance());
    if (parts.empty()) parts.push_back(each);
    std::ranges::copy_if(parts, std::back_inserter(all), [&](const Value& part) {
      const AnyFunction* function = info.madeFrom(part.Instance());
      return (!function || function->IsAlive()) && !std::ranges::count(all, part);
    });
  }
  return all.size() > 1 ? info.join(all) : all.empty() ? Value() : all.front();
}

}  // namespace

thread_local int HotCode::HostWork::_depth = 0;

void HotCode::SetSource(std::shared_ptr<HotCode> (*calling)()) { source = calling; }

std::shared_ptr<HotCode> HotCode::Calling() { return source && !HostWork::_depth ? source() : nullptr; }

void HotCode::Own(const Ref<Object>& object) {
  std::lock_guard lock(_mutex);
  if (_objects.size() >= _pruneAt) {
    std::erase_if(_objects, [](const Ref<Object>& each) { return !each; });
    _pruneAt = 2 * _objects.size() + 64;
  }
  _objects.push_back(object);
}

void HotCode::AtEnd(Action<> undo) {
  std::lock_guard lock(_mutex);
  _undos.push_back(std::move(undo));
}

void HotCode::Remember(const MemberInfo& member, Delegate<Value()> get, Action<const Value&> set) {
  {
    std::lock_guard lock(_mutex);
    const auto known = std::ranges::find(_changed, &member, &Changed::member);
    if (known != _changed.end()) return known->atLeaving.reset();  // what it is from now on isn't the host's doing
  }
  Value before = get();
  {
    std::lock_guard lock(AllChanges().mutex);
    AllChanges().of[&member].push_back({this, std::move(before)});
  }
  std::lock_guard lock(_mutex);
  _changed.push_back({&member, std::move(get), std::move(set)});
}

void HotCode::PutBack(const Changed& changed, const HotCode* guest) {
  const std::optional<Value> before = Forget(*changed.member, guest);
  if (!before) return;
  const Value now = changed.get();
  const std::optional<Value>& left = changed.atLeaving;
  const bool canCompare = left && *left == *left;  // what isn't a number differs from itself
  const bool isNew = canCompare && !(now == *left);
  const Value& either = now ? now : *before;
  if (!either || !either.Type()->delegate) {
    if (!isNew) changed.set(*before);
    return;
  }
  // In the next turn the game's code has ended, which tells its listeners from those that others have added.
  MainThread::Post([changed, before = isNew ? Value() : *before] {
    Guarded([&] { changed.set(Joined(before, changed.get())); });
  });
}

void HotCode::Leave() {
  if (_hasLeft) return;
  auto changed = Take(_changed);  // other threads of the game may add to the list meanwhile
  for (Changed& each : changed) Guarded([&] { each.atLeaving = each.get(); });
  std::lock_guard lock(_mutex);
  std::ranges::move(_changed, std::back_inserter(changed));
  _changed.swap(changed);
  _hasLeft = true;
}

void HotCode::End() {
  _hasLeft = true;
  if (auto objects = Take(_objects); !objects.empty()) {
    MainThread::RunOrPost([objects = std::move(objects)] {
      for (const Ref<Object>& object : objects | std::views::reverse) Guarded([&] { DestroyNow(object); });
    });
  }
  auto undos = Take(_undos);
  auto changed = Take(_changed);
  if (undos.empty() && changed.empty()) return;
  MainThread::RunOrPost([this, self = shared_from_this(), undos = std::move(undos), changed = std::move(changed)] {
    const HostWork work;
    for (const Action<>& undo : undos | std::views::reverse) Guarded(undo);
    for (const Changed& each : changed | std::views::reverse) Guarded([&] { PutBack(each, this); });
  });
}

}  // namespace Engine
