#include "engine/scene/callback_list.h"

#include <algorithm>

#include "engine/core/console.h"
#include "engine/scene/component.h"

namespace Engine {
namespace {

std::vector<Ref<Component>>& Unstarted() {
  static auto& list = *new std::vector<Ref<Component>>();
  return list;
}

// A component's place is its index, or this minus its index among the added.
constexpr int32_t kNowhere = -1;
constexpr int32_t kFirstAdded = -2;

}  // namespace

CallbackList& CallbackList::Of(Kind kind) {
  static CallbackList lists[] = {CallbackList(Update), CallbackList(LateUpdate)};
  return lists[kind];
}

void CallbackList::Add(Component& component) {
  component._places[_kind] = kFirstAdded - static_cast<int32_t>(_added.size());
  _added.push_back({&component, component.ExecutionOrder()});
}

void CallbackList::Remove(Component& component) {
  int32_t place = std::exchange(component._places[_kind], kNowhere);
  if (place == kNowhere) return;
  if (place <= kFirstAdded) {
    _added[static_cast<size_t>(kFirstAdded - place)].component = nullptr;
  } else {
    _entries[static_cast<size_t>(place)].component = nullptr;
    ++_removed;
  }
}

void CallbackList::Merge() {
  if (_removed == 0 && _added.empty()) return;
  auto isRemoved = [](const Entry& entry) { return !entry.component; };
  auto earlier = [](const Entry& a, const Entry& b) { return a.order < b.order; };
  std::erase_if(_entries, isRemoved);
  std::erase_if(_added, isRemoved);
  std::stable_sort(_added.begin(), _added.end(), earlier);
  auto middle = _entries.insert(_entries.end(), _added.begin(), _added.end());
  std::inplace_merge(_entries.begin(), middle, _entries.end(), earlier);
  for (size_t i = 0; i < _entries.size(); ++i) _entries[i].component->_places[_kind] = static_cast<int32_t>(i);
  _added.clear();
  _removed = 0;
}

void CallbackList::Run() {
  RunStarts();
  Merge();
  if (_kind == Update) Call<&Component::OnUpdate>();
  else Call<&Component::OnLateUpdate>();
}

template <void (Component::*Callback)()>
void CallbackList::Call() {
  for (size_t i = 0; i < _entries.size();) {
    try {
      while (i < _entries.size()) {
        if (Component* component = _entries[i++].component) (component->*Callback)();
      }
    } catch (...) {
      Console::Exception();
    }
  }
}

void CallbackList::AddUnstarted(Component& component) { Unstarted().push_back(&component); }

void CallbackList::RunStarts() {
  while (!Unstarted().empty()) {
    auto components = std::exchange(Unstarted(), {});
    std::erase(components, nullptr);
    std::stable_sort(components.begin(), components.end(),
                     [](const auto& a, const auto& b) { return a->ExecutionOrder() < b->ExecutionOrder(); });
    for (const Ref<Component>& component : components) {
      if (!component || !component->_running || std::exchange(component->_started, true)) continue;
      component->Guard(&Component::OnStart);
    }
  }
}

}  // namespace Engine
