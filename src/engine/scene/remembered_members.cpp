#include "engine/scene/remembered_members.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <ranges>

#include "engine/core/guarded.h"
#include "engine/scene/hot_code.h"
#include "engine/tasks/main_thread.h"

namespace Engine {
namespace {

struct Change {
  const HotCode* game;
  HostMember member;
  Value before;
  std::optional<Value> atLeaving = {};
};

/// The changes of all games that are here, the oldest first. Nothing is called or destroyed under the lock, because
/// that may lead back here.
struct Changes {
  std::mutex mutex;
  std::vector<Change> all;
  std::atomic<uint64_t> version = 1;

  auto Find(const HotCode& game, const HostMember& member) {
    return std::ranges::find_if(
        all, [&](const Change& change) { return change.game == &game && change.member == member; });
  }
  /// What was changed last is what counts now.
  Change* Newest(const HostMember& member) {
    const auto newest = std::ranges::find(all | std::views::reverse, member, &Change::member);
    return newest == all.rend() ? nullptr : &*newest;
  }
};
Changes& AllChanges() {
  static auto& changes = *new Changes();
  return changes;
}

std::vector<HostMember> ChangedBy(const HotCode& game) {
  std::vector<HostMember> members;
  std::lock_guard lock(AllChanges().mutex);
  for (const Change& change : AllChanges().all) {
    if (change.game == &game) members.push_back(change.member);
  }
  return members;
}

/// Takes a game's change out. Gives none when another game has changed the member since, which then has to give back
/// the value from before.
std::optional<Change> Take(const HotCode& game, const HostMember& member) {
  std::optional<Change> own;
  bool isNewest = true;
  {
    auto& all = AllChanges().all;
    std::lock_guard lock(AllChanges().mutex);
    const auto place = AllChanges().Find(game, member);
    if (place == all.end()) return std::nullopt;
    own = std::move(*place);
    const auto next = std::find_if(place + 1, all.end(), [&](const Change& later) { return later.member == member; });
    isNewest = next == all.end();
    if (!isNewest) next->before.Swap(own->before);
    all.erase(place);
  }
  return isNewest ? own : std::nullopt;
}

/// Whether a value of this type can be used without the code that has set it.
bool IsData(const TypeInfo& type) {
  if (const ContainerInfo* items = type.container)
    return IsData(*items->element->type) && (!items->key || IsData(*items->key->type));
  return type.IsValueType() || type.kind == TypeKind::Text;
}

/// Whether the main sub-app sets the member for the whole app. The engine's members belong to whatever runs, and so do
/// those of objects: a shelf that saves by hand mustn't keep games from being saved.
bool IsSettingOfApp(const HostMember& member) {
  const MemberInfo& info = *member.info;
  return info.isStatic && IsData(*member.type) && !info.declaringType->fullName.starts_with("Engine.");
}

/// A delegate with the listeners of both whose code can still run, each once.
Value Joined(const TypeInfo& type, const Value& before, const Value& now) {
  std::vector<Value> all;
  for (const Value& each : {before, now}) {
    if (!each) continue;
    std::vector<Value> parts = DelegateInfo::Parts(each);
    if (parts.empty()) parts.push_back(each);
    std::ranges::copy_if(parts, std::back_inserter(all), [&](const Value& part) {
      const AnyFunction* function = type.delegate->madeFrom(part.Instance());
      return (!function || function->IsAlive()) && !std::ranges::count(all, part);
    });
  }
  return all.size() > 1 ? DelegateInfo::Join(type, all) : all.empty() ? Value() : all.front();
}

void PutBack(const Change& change) {
  const HostMember& member = change.member;
  const Value now = member.get();
  // A list that is copied differs from itself each time, and so does what isn't a number.
  const bool isNew = change.atLeaving && now == member.get() && !(now == *change.atLeaving);
  if (!member.type->delegate) {
    if (!isNew) member.set(change.before);
    return;
  }
  // In the next turn the game's code has ended, which tells its listeners from those that others have added.
  MainThread::Post([member, before = isNew ? Value() : change.before] {
    Guarded([&] { member.set(Joined(*member.type, before, member.get())); });
  });
}

}  // namespace

void RememberedMembers::Add(const HotCode& game, HostMember member) {
  if (game.IsMain() && IsSettingOfApp(member)) {
    std::lock_guard lock(AllChanges().mutex);
    std::erase_if(AllChanges().all, [&](const Change& change) { return change.member == member; });
    ++AllChanges().version;
    return;
  }
  std::optional<Value> outdated;
  {
    std::lock_guard lock(AllChanges().mutex);
    Change* const newest = AllChanges().Newest(member);
    if (newest && newest->game == &game) return outdated.swap(newest->atLeaving);  // the game changes it again
  }
  Take(game, member);
  Value before = member.get();
  std::lock_guard lock(AllChanges().mutex);
  AllChanges().all.push_back({&game, std::move(member), std::move(before)});
  ++AllChanges().version;
}

uint64_t RememberedMembers::Version() { return AllChanges().version; }

void RememberedMembers::Leave(const HotCode& game) {
  for (const HostMember& member : ChangedBy(game)) {
    Guarded([&] {
      std::optional<Value> now = member.get();
      std::lock_guard lock(AllChanges().mutex);
      const auto known = AllChanges().Find(game, member);
      if (known != AllChanges().all.end()) known->atLeaving.swap(now);
    });
  }
  ++AllChanges().version;
}

void RememberedMembers::PutBack(const HotCode& game) {
  for (const HostMember& member : ChangedBy(game) | std::views::reverse) {
    if (const std::optional<Change> change = Take(game, member)) Guarded([&] { Engine::PutBack(*change); });
  }
}

}  // namespace Engine
