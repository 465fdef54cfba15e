#include "host/hotcode/relays/halv_object_registry.h"

#include <algorithm>

#include "engine/core/console.h"
#include "host/hotcode/relays/register_object.h"

namespace Brannock {

using namespace Engine;

namespace {

Dictionary<Text, Ref<SceneObject>>& Registry() {
  static auto& idRegistry = *new Dictionary<Text, Ref<SceneObject>>();
  return idRegistry;
}

}  // namespace

HalvObjectRegistry::ObjectTree::ObjectTree(Ref<RegisterObject> current) : _current(std::move(current)) {}

void HalvObjectRegistry::ObjectTree::SetParent(const std::shared_ptr<ObjectTree>& parent) {
  if (const auto before = Parent()) std::erase(before->_children, shared_from_this());
  _parent = parent;
  if (!parent) return;
  parent->_children.push_back(shared_from_this());
  _directChild = _current->Owner()->Parent() == parent->_current->Owner();
}

void HalvObjectRegistry::RegisterID(const Text& id, const Ref<SceneObject>& go) {
  if (GetByID(id)) Console::Error("duplicated id: " + id + ", stop registering.");
  else Registry().Set(id, go);
}

void HalvObjectRegistry::UnRegisterID(const Text& id, const Ref<SceneObject>& go) {
  const Ref<SceneObject>* registered = Registry().Find(id);
  if (registered && registered->Handle() == go.Handle()) Registry().Remove(id);
}

Ref<SceneObject> HalvObjectRegistry::GetByID(const Text& id) { return Registry().Get(id); }

Ref<SceneObject> HalvObjectRegistry::GetByName(const Ref<SceneObject>& go, const Array<Text>& namePath, bool strict) {
  const Ref<RegisterObject> start = go ? go->GetComponent<RegisterObject>() : nullptr;
  std::shared_ptr<ObjectTree> node = start ? start->ObjectTree() : nullptr;
  if (!node) return nullptr;
  for (const Text& name : namePath) {
    const auto found = std::ranges::find_if(node->Children(), [&](const auto& child) {
      return child->Current() && child->Current()->Name() == name && (!strict || child->DirectChild());
    });
    if (found == node->Children().end()) return nullptr;
    node = *found;
  }
  return node->Current()->Owner();
}

}  // namespace Brannock
