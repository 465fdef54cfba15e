#include "host/hotcode/relays/register_object.h"

#include "engine/core/console.h"
#include "engine/core/unicode.h"

namespace Brannock {

using namespace Engine;

// Below the object everything is registered with it, active or not.
void RegisterObject::OnCreate() {
  if (_inited) return;
  Init();
  for (const auto& registered : Owner()->GetComponentsInChildren<RegisterObject>(true)) {
    if (registered) registered->Init();  // one before it may have destroyed it
  }
}

void RegisterObject::Init() {
  if (std::exchange(_inited, true)) return;
  _registered = Owner();
  if (_goNameAsId) _id = _registered->Name();
  if (_goNameAsName) _name = _registered->Name();
  const auto all = _registered->GetComponents<RegisterObject>();
  if (all.size() > 1) {
    Console::Error("同一个物体上不允许存在多个RegisterObject，多余的将被自动销毁，当前物体：" + _registered->Name());
    // At once, or the last callback of another one would take this one's id away.
    for (const auto& other : all) {
      if (other.Get() != this) DestroyNow(other);
    }
  }
  if (!Unicode::Trim(_id).empty()) HalvObjectRegistry::RegisterID(_id, _registered);
  InitObjectTree();
}

void RegisterObject::InitObjectTree() {
  if (_tree) return;
  _tree = std::make_shared<HalvObjectRegistry::ObjectTree>(this);
  FindParentTree();
}

void RegisterObject::FindParentTree() {
  if (!_tree) return;
  const Ref<SceneObject> above = Owner()->Parent();
  const Ref<RegisterObject> ancestor = above ? above->GetComponentInParents<RegisterObject>() : nullptr;
  if (!ancestor) return;
  ancestor->InitObjectTree();
  _tree->SetParent(ancestor->_tree);
}

void RegisterObject::OnDestroy() {
  UnRegister();
  if (_tree) _tree->SetParent(nullptr);
}

void RegisterObject::UnRegister() {
  if (!Unicode::Trim(_id).empty()) HalvObjectRegistry::UnRegisterID(_id, _registered);
}

}  // namespace Brannock
