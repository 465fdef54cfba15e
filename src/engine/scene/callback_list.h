#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/core/ref.h"

namespace Engine {

class Component;

/// The components with one per-frame callback, by execution order. A frame over 100,000 of them costs little more than
/// the calls. Who is added during a run takes part from the next one; who is removed is skipped at once.
///
/// A component begins in every list. The callbacks of `Component` itself, which run where nothing overrides them, take
/// it off again.
class CallbackList {
 public:
  enum Kind { FixedUpdate, Update, LateUpdate, Gui };
  static CallbackList& Of(Kind kind) { return All()[kind]; }
  static std::span<CallbackList> All();

  void Add(Component& component);
  void Remove(Component& component);
  void Run();

  /// `OnStart` comes before the component's first callback of any kind.
  static void AddUnstarted(Component& component);

 private:
  struct Entry {
    Component* component;  // null once removed
    int32_t order;
  };

  using Caller = void (*)(const std::vector<Entry>& entries);
  template <void (Component::*Callback)()>
  static void Call(const std::vector<Entry>& entries);  // its own loop for each callback: the calls cost half as much

  CallbackList(Kind kind, Caller call) : _kind(kind), _call(call) {}
  static void RunStarts();
  void Merge();

  Kind _kind;
  Caller _call;
  std::vector<Entry> _entries;
  std::vector<Entry> _added;
  size_t _removed = 0;
};

}  // namespace Engine
