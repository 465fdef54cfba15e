#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/ref.h"

namespace Engine {

class Component;

/// The components with one per-frame callback, by execution order. A frame over 100,000 of them costs little more than
/// the calls. Who is added during a run takes part from the next one; who is removed is skipped at once.
class CallbackList {
 public:
  enum Kind { Update, LateUpdate };
  static CallbackList& Of(Kind kind);

  void Add(Component& component);
  void Remove(Component& component);
  void Run();

  /// `OnStart` comes before the component's first callback of either kind.
  static void AddUnstarted(Component& component);

 private:
  struct Entry {
    Component* component;  // null once removed
    int32_t order;
  };

  explicit CallbackList(Kind kind) : _kind(kind) {}
  static void RunStarts();
  void Merge();
  template <void (Component::*Callback)()>
  void Call();

  Kind _kind;
  std::vector<Entry> _entries;
  std::vector<Entry> _added;
  size_t _removed = 0;
};

}  // namespace Engine
