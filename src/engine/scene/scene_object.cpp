#include "engine/scene/scene_object.h"

#include <algorithm>

#include "engine/scene/callback_list.h"
#include "engine/scene/graveyard.h"
#include "engine/scene/scene.h"

namespace Engine {

SceneObject::SceneObject(Text name) : _name(std::move(name)) {
  static int32_t lastId = 0;
  _instanceId = ++lastId;
}

SceneObject::~SceneObject() = default;

Ref<SceneObject> SceneObject::Create(Text name) {
  auto object = std::make_shared<SceneObject>(std::move(name));
  object->_scene = Scene::Active().Get();
  object->_scene->_roots.push_back(object);
  return object.get();
}

namespace {
SceneObject* FindBelow(std::span<const std::shared_ptr<SceneObject>> objects, std::string_view name) {
  for (const auto& object : objects) {
    if (object->IsDestroyed() || !object->ActiveSelf()) continue;
    if (object->Name() == name) return object.get();
    if (SceneObject* found = FindBelow(object->Children(), name)) return found;
  }
  return nullptr;
}
}  // namespace

Ref<SceneObject> SceneObject::Find(std::string_view name) {
  for (const Ref<Scene>& scene : Scene::Loaded()) {
    if (SceneObject* found = FindBelow(scene->Roots(), name)) return found;
  }
  return FindBelow(Scene::Kept().Roots(), name);
}

bool SceneObject::ActiveInHierarchy() const {
  const SceneObject* object = this;
  while (object && object->_activeSelf) object = object->_parent;
  return !object;
}

void SceneObject::SetActive(bool active) {
  if (active == std::exchange(_activeSelf, active)) return;
  Refresh();
}

void SceneObject::SetParent(Ref<SceneObject> parent) {
  for (const SceneObject* above = parent.Get(); above; above = above->_parent) {
    if (above == this) throw ArgumentException("An object can't be its own parent.", "parent");
  }
  if (parent.Get() == _parent) return;
  auto self = std::static_pointer_cast<SceneObject>(shared_from_this());
  Scene* scene = GetScene().Get();
  Detach();
  if (parent) {
    _parent = parent.Get();
  } else {
    _scene = scene;
  }
  Siblings().push_back(std::move(self));
  Refresh();
}

Ref<Scene> SceneObject::GetScene() const {
  const SceneObject* root = this;
  while (root->_parent) root = root->_parent;
  return root->_scene;
}

void SceneObject::KeepAcrossLoads() {
  SceneObject* root = this;
  while (root->_parent) root = root->_parent;
  if (root->_scene == &Scene::Kept()) return;
  auto self = std::static_pointer_cast<SceneObject>(root->shared_from_this());
  root->Detach();
  root->_scene = &Scene::Kept();
  root->Siblings().push_back(std::move(self));
}

Ref<Component> SceneObject::AddComponent(const TypeInfo& type) {
  auto component = type.Create().As<std::shared_ptr<Component>>();
  Component* added = component.get();
  Add(std::move(component));
  return added;
}

Ref<Component> SceneObject::GetComponent(const TypeInfo& type) const {
  for (const auto& component : _components) {
    if (!component->IsDestroyed() && type.Accepts(*Value(Ref<Component>(component.get())).Type())) return component.get();
  }
  return nullptr;
}

void SceneObject::Add(std::shared_ptr<Component> component) {
  if (IsDestroyed()) throw NullReferenceException("The object has been destroyed.");
  component->_owner = this;
  _components.push_back(component);
  component->Refresh();
}

void SceneObject::Refresh() {
  // By index: callbacks may add components and children.
  for (size_t i = 0; i < _components.size(); ++i) std::shared_ptr(_components[i])->Refresh();
  for (size_t i = 0; i < _children.size(); ++i) std::shared_ptr(_children[i])->Refresh();
}

void SceneObject::ExpireAll() {
  Expire();
  for (const auto& component : _components) component->ExpireAll();
  for (const auto& child : _children) child->ExpireAll();
}

void SceneObject::RetireAll() {
  for (const auto& component : _components) component->Retire();
  for (const auto& child : _children) child->RetireAll();
}

void SceneObject::Detach() {
  auto& siblings = Siblings();
  auto self = std::ranges::find(siblings, this, &std::shared_ptr<SceneObject>::get);
  if (self != siblings.end()) siblings.erase(self);
  _parent = nullptr;
  _scene = nullptr;
}

std::vector<std::shared_ptr<SceneObject>>& SceneObject::Siblings() { return _parent ? _parent->_children : _scene->_roots; }

void Destroy(Ref<SceneObject> object) {
  if (!object) return;
  auto self = std::static_pointer_cast<SceneObject>(object->shared_from_this());
  self->ExpireAll();
  Graveyard::Bury([self] {
    self->RetireAll();
    self->Detach();
  });
}

void Destroy(Ref<Component> component) {
  if (!component) return;
  auto& siblings = component->_owner->_components;
  auto self = *std::ranges::find(siblings, component.Get(), &std::shared_ptr<Component>::get);
  self->ExpireAll();
  Graveyard::Bury([self] {
    SceneObject* owner = self->_owner;
    self->Retire();
    if (owner) std::erase(owner->_components, self);
  });
}

}  // namespace Engine
