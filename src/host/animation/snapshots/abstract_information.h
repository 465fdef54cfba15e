#pragma once

#include "host/animation/snapshots/object_state.h"

namespace Lumora::Nimbra::InformationSave {

/// Base of components that an authoring tool draws in a way of their own.
class CustomEditorBase : public Engine::Component {
  REFLECT()
 public:
  virtual void Draw() = 0;
};

/// A named state of an object.
class InformationBase {
  REFLECT()
 public:
  virtual ~InformationBase() = default;
  Engine::Text desc = "初始";  ///< The state's name. Where several have the same, the first one counts.
};

/// Keeps some states of its object by their names. `K` is the component itself; its `Information` says what belongs to a
/// state.
///
///     door->GetComponent<LocalPosition>()->Set("open");
template <class K>
class AbstractInformation : public CustomEditorBase {
 public:
  void Draw() override {}
  /// Adds the object's present state, with the name "初始".
  virtual void Add() {
    using Information = typename K::Information;
    List().push_back(std::make_shared<Information>());
    Save(static_cast<int32_t>(List().size()) - 1);
  }
  /// Replaces a state by the object's present one.
  virtual void Save(int32_t index) { Exchange(index, ObjectState::Way::IntoRecord); }
  /// Brings the object into a state.
  virtual void Switch(int32_t index) { Exchange(index, ObjectState::Way::IntoObject); }
  virtual void Delete(int32_t index) {
    At(index);
    List().erase(List().begin() + index);
  }
  // The same by name. Without such a state nothing happens.
  virtual void Set(const Engine::Text& desc) {
    if (const int32_t index = IndexOf(desc); index >= 0) Switch(index);
  }
  virtual void Save(const Engine::Text& desc) {
    if (const int32_t index = IndexOf(desc); index >= 0) Save(index);
  }

  /// The state with this name, or none.
  HIDDEN auto Find(const Engine::Text& desc) {
    const int32_t index = IndexOf(desc);
    return index >= 0 ? List()[static_cast<size_t>(index)] : nullptr;
  }

 private:
  auto& List() { return static_cast<K&>(*this)._list; }
  auto& At(int32_t index) {
    if (index < 0 || static_cast<size_t>(index) >= List().size()) throw Engine::ArgumentOutOfRangeException("index");
    return *List()[static_cast<size_t>(index)];
  }
  int32_t IndexOf(const Engine::Text& desc) {
    for (size_t i = 0; i < List().size(); ++i) {
      if (List()[i] && List()[i]->desc == desc) return static_cast<int32_t>(i);
    }
    return -1;
  }
  void Exchange(int32_t index, ObjectState::Way way) {
    ObjectState state(Owner(), way);
    At(index).Exchange(state);
  }
};

}  // namespace Lumora::Nimbra::InformationSave
