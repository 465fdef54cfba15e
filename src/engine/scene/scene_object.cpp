#include "engine/scene/scene_object.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/scene/graveyard.h"
#include "engine/scene/scene.h"
#include "engine/scene/timed_calls.h"

namespace Engine {

SceneObject::SceneObject(Text name) : _name(std::move(name)) {
  static int32_t lastId = 0;
  _instanceId = ++lastId;
}

SceneObject::~SceneObject() {
  for (const auto& child : _children) child->_parent = nullptr;  // somebody may still hold its memory
}

Ref<SceneObject> SceneObject::Create(Text name) {
  auto object = std::make_shared<SceneObject>(std::move(name));
  object->MoveTo(nullptr, Scene::Active().Get());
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
  for (Scene* scene : Scene::All()) {
    if (SceneObject* found = FindBelow(scene->Roots(), name)) return found;
  }
  return nullptr;
}

bool SceneObject::ActiveInHierarchy() const {
  const SceneObject* object = this;
  while (object && object->_activeSelf) object = object->_parent;
  return !object;
}

void SceneObject::SetActive(bool active) {
  if (active != std::exchange(_activeSelf, active)) Refresh();
}

void SceneObject::SetParent(Ref<SceneObject> parent) {
  for (const SceneObject* above = parent.Get(); above; above = above->_parent) {
    if (above == this) throw ArgumentException("An object can't be its own parent.", "parent");
  }
  if (parent.Get() == _parent) return;
  MoveTo(parent.Get(), parent ? nullptr : GetScene().Get());
  Refresh();
  for (const auto& component : Subtree()) {
    if (component->_created) Guarded([&] { component->OnParentChange(); });
  }
}

Ref<SceneObject> SceneObject::FindChild(std::string_view path) const {
  const std::string_view name = path.substr(0, path.find('/'));
  for (const auto& child : _children) {
    if (child->IsDestroyed() || child->_name != name) continue;
    return name.size() == path.size() ? Ref(child.get()) : child->FindChild(path.substr(name.size() + 1));
  }
  return nullptr;
}

Ref<Scene> SceneObject::GetScene() const { return _parent ? _parent->GetScene() : _scene; }

void SceneObject::MoveToScene(Ref<Scene> scene) {
  if (!scene) throw ArgumentNullException("scene");
  if (_parent) _parent->MoveToScene(scene);
  else if (scene.Get() != _scene) MoveTo(nullptr, scene.Get());
}

void SceneObject::KeepAcrossLoads() { MoveToScene(&Scene::Kept()); }

Ref<Component> SceneObject::AddComponent(const TypeInfo& type) {
  auto component = type.Create().As<std::shared_ptr<Component>>();
  Component* added = component.get();
  Add(std::move(component));
  return added;
}

std::vector<Ref<Component>> SceneObject::OfType(const TypeInfo& type, std::vector<Ref<Component>> components) {
  std::erase_if(components, [&](const auto& component) { return !type.Accepts(*Value(component).Type()); });
  return components;
}

Ref<Component> SceneObject::GetComponent(const TypeInfo& type) const {
  auto all = GetComponents(type);
  return all.empty() ? nullptr : all.front();
}

Ref<Component> SceneObject::GetComponentInParents(const TypeInfo& type) const {
  auto found = GetComponent(type);
  return found || !_parent ? found : _parent->GetComponentInParents(type);
}

std::vector<Ref<Component>> SceneObject::GetComponents(const TypeInfo& type) const {
  return OfType(type, GetComponents<Component>());
}

std::vector<Ref<Component>> SceneObject::GetComponentsInChildren(const TypeInfo& type, bool inactiveToo) const {
  return OfType(type, GetComponentsInChildren<Component>(inactiveToo));
}

SceneObject::Components SceneObject::Subtree() const {
  Components all = _components;
  for (const auto& child : _children) std::ranges::copy(child->Subtree(), std::back_inserter(all));
  return all;
}

void SceneObject::Add(std::shared_ptr<Component> component) {
  if (IsDestroyed()) throw NullReferenceException("The object has been destroyed.");
  component->_owner = this;
  _components.push_back(component);
  component->Refresh();
}

void SceneObject::Refresh() {
  for (const auto& component : Subtree()) component->Refresh();
}

void SceneObject::MoveTo(SceneObject* parent, Scene* scene) {
  auto self = Share();
  if (auto* siblings = Siblings()) siblings->erase(std::ranges::find(*siblings, self));
  _parent = parent;
  _scene = scene;
  if (auto* siblings = Siblings()) siblings->push_back(std::move(self));
}

std::shared_ptr<SceneObject> SceneObject::Share() { return std::static_pointer_cast<SceneObject>(shared_from_this()); }

std::vector<std::shared_ptr<SceneObject>>* SceneObject::Siblings() {
  if (_parent) return &_parent->_children;
  return _scene ? &_scene->_roots : nullptr;
}

void SceneObject::ExpireAll() {
  Expire();
  for (const auto& component : _components) component->ExpireHere();
  for (const auto& child : _children) child->ExpireAll();
}

Action<> SceneObject::Condemn() {
  ExpireAll();
  return [self = Share()] {
    const Components components = self->Subtree();
    for (const auto& component : components) component->SetRunning(false);
    for (const auto& component : components) component->Retire();
    self->MoveTo(nullptr, nullptr);
  };
}

namespace {

template <class T>
void DestroyLater(Ref<T> target, float seconds) {
  TimedCalls::Add(target, seconds, [target] { Destroy(target); });
}

void Finish(const Action<>& lastRites) {
  lastRites();
  Graveyard::Bury([lastRites] {});  // keeps what may be running right now
}

}  // namespace

void Destroy(Ref<SceneObject> object, float seconds) {
  if (!object) return;
  if (seconds > 0) DestroyLater(object, seconds);
  else Graveyard::Bury(object->Condemn());
}

void Destroy(Ref<Component> component, float seconds) {
  if (!component) return;
  if (seconds > 0) DestroyLater(component, seconds);
  else Graveyard::Bury(component->Condemn());
}

void DestroyNow(Ref<SceneObject> object) {
  if (object) Finish(object->Condemn());
}

void DestroyNow(Ref<Component> component) {
  if (component) Finish(component->Condemn());
}

}  // namespace Engine
