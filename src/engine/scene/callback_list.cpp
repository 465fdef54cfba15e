/*
 * Runs the callbacks of components, one list for each kind, by execution order. `Add` and `Remove`
 * only append or blank entries, so a callback may use them while `Call` walks the list; `Run`
 * merges the changes before its next round. Components waiting for `OnStart` are in one queue for
 * all lists, which `Run` empties first.
 */
#include "engine/scene/callback_list.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/scene/component.h"

namespace Engine {
namespace {

std::vector<Ref<Component>>& Unstarted() {
  static auto& list = *new std::vector<Ref<Component>>();
  return list;
}

// A component's place is its index, or `kFirstAdded` minus its index among the added.
constexpr int32_t kNowhere = -1;
// Added index 0 becomes -2 and index 3 becomes -5, which leaves -1 for `kNowhere`.
constexpr int32_t kFirstAdded = -2;

}  // namespace

std::span<CallbackList> CallbackList::All() {
  static const auto lists = new CallbackList[4]{
      {FixedUpdate, &Call<&Component::OnFixedUpdate>},
      {Update, &Call<&Component::OnUpdate>},
      {LateUpdate, &Call<&Component::OnLateUpdate>},
      {Gui, &Call<&Component::OnGui>}};
  return {lists, 4};
}

void CallbackList::Add(Component& component) {
  component._places[_kind] = kFirstAdded - static_cast<int32_t>(_added.size());
  _added.push_back({&component, component.ExecutionOrder()});
}

void CallbackList::Remove(Component& component) {
  int32_t place = std::exchange(component._places[_kind], kNowhere);
  // The exchange above has already cleared the place, so removing a component twice does no harm.
  if (place == kNowhere) return;
  if (place <= kFirstAdded) {
    _added[static_cast<size_t>(kFirstAdded - place)].component = nullptr;
  } else {
    // Erasing it here would shift the entries behind it, and their stored places would be wrong.
    _entries[static_cast<size_t>(place)].component = nullptr;
    ++_removed;
  }
}

void CallbackList::Merge() {
  if (_removed == 0 && _added.empty()) return;
  auto isRemoved = [](const Entry& entry) { return !entry.component; };
  std::erase_if(_entries, isRemoved);
  std::erase_if(_added, isRemoved);
  // Only the new entries need sorting. Both steps are stable, so at equal order the older
  // component stays first: 0 and 5 with a new 0 give old 0, new 0, 5.
  std::ranges::stable_sort(_added, {}, &Entry::order);
  auto middle = _entries.insert(_entries.end(), _added.begin(), _added.end());
  std::ranges::inplace_merge(_entries, middle, {}, &Entry::order);
  // Indices have moved, and added components still hold their negative places.
  for (size_t i = 0; i < _entries.size(); ++i) _entries[i].component->_places[_kind] = static_cast<int32_t>(i);
  _added.clear();
  _removed = 0;
}

void CallbackList::Run() {
  RunStarts();
  Merge();
  _call(_entries);
}

template <void (Component::*Callback)()>
void CallbackList::Call(const std::vector<Entry>& entries) {
  constexpr size_t kAhead = 16;  // components lie anywhere in memory: the next ones are fetched meanwhile
  for (size_t i = 0; i < entries.size(); ++i) {
    if (i + kAhead < entries.size()) __builtin_prefetch(entries[i + kAhead].component, 1);
    if (Component* component = entries[i].component) Guarded([=] { (component->*Callback)(); });
  }
}

void CallbackList::AddUnstarted(Component& component) { Unstarted().push_back(&component); }

void CallbackList::RunStarts() {
  // `OnStart` may bring new components into the queue, so this goes on until none are left.
  while (!Unstarted().empty()) {
    auto components = std::exchange(Unstarted(), {});
    std::erase(components, nullptr);
    std::ranges::stable_sort(components, {}, [](const auto& component) { return component->ExecutionOrder(); });
    for (const Ref<Component>& component : components) {
      // An earlier `OnStart` may have destroyed or stopped this one. `_started` is set before the
      // call, so a component queued twice starts once; one that isn't running leaves the queue
      // unmarked.
      if (!component || !component->_running || std::exchange(component->_started, true)) continue;
      Guarded([&] { component->OnStart(); });
    }
  }
}

}  // namespace Engine
