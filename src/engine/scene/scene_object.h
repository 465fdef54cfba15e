#pragma once

#include <span>
#include <vector>

#include "engine/scene/component.h"

namespace Engine {

class Scene;

/// A named thing in a scene: carries components and children.
///
///     Ref<SceneObject> lamp = SceneObject::Create("Lamp");
///     lamp->SetParent(room);
///     lamp->AddComponent<Blinker>();
///
/// Its scene owns it. Everybody else holds a `Ref`, which reads as none from the moment of `Destroy`.
class SceneObject : public Object {
  REFLECT()
 public:
  /// A new object at the top of the active scene.
  static Ref<SceneObject> Create(Text name);
  /// The first active object of that name in any scene, or none.
  static Ref<SceneObject> Find(std::string_view name);

  PROPERTY Text Name() const { return _name; }
  void SetName(Text name) { _name = std::move(name); }
  PROPERTY int32_t InstanceId() const { return _instanceId; }
  PROPERTY int32_t layer = 0;  ///< From 0 to 31. Cameras and ray casts choose by it.

  PROPERTY bool ActiveSelf() const { return _activeSelf; }
  PROPERTY bool ActiveInHierarchy() const;
  void SetActive(bool active);

  PROPERTY Ref<SceneObject> Parent() const { return _parent; }
  /// None makes it a root of its scene. Throws when `parent` lies below this object.
  void SetParent(Ref<SceneObject> parent);
  HIDDEN std::span<const std::shared_ptr<SceneObject>> Children() const { return _children; }
  /// Below this one, by a path of names: "VideoPlayer/Camera". None when there is no such.
  Ref<SceneObject> FindChild(std::string_view path) const;

  PROPERTY Ref<Scene> GetScene() const;
  /// Its root, with everything below, goes to another scene, or survives when scenes are unloaded.
  void MoveToScene(Ref<Scene> scene);
  void KeepAcrossLoads();

  /// Creates and enables it inside the call when the object is active.
  template <class T>
  Ref<T> AddComponent() {
    auto component = std::make_shared<T>();
    T* added = component.get();
    Add(std::move(component));
    return added;
  }
  Ref<Component> AddComponent(const TypeInfo& type);

  /// The first one that is a `T`, which may be an interface, in the order of adding. None when there is none. All of
  /// these also take a type of the table.
  template <class T>
  Ref<T> GetComponent() const {
    for (const auto& component : _components) {
      if (auto found = Ref<Component>(component.get()).As<T>()) return found;
    }
    return nullptr;
  }
  template <class T>
  Ref<T> GetComponentInParents() const {  ///< Begins with this object.
    for (const SceneObject* object = this; object; object = object->_parent) {
      if (auto found = object->GetComponent<T>()) return found;
    }
    return nullptr;
  }
  template <class T>
  std::vector<Ref<T>> GetComponents() const {
    return Select<T>(_components, true);
  }
  /// Begins with this object; parents come before their children.
  template <class T>
  std::vector<Ref<T>> GetComponentsInChildren(bool inactiveToo = false) const {
    return Select<T>(Subtree(), inactiveToo);
  }
  Ref<Component> GetComponent(const TypeInfo& type) const;
  Ref<Component> GetComponentInParents(const TypeInfo& type) const;
  std::vector<Ref<Component>> GetComponents(const TypeInfo& type) const;
  std::vector<Ref<Component>> GetComponentsInChildren(const TypeInfo& type, bool inactiveToo = false) const;

  HIDDEN explicit SceneObject(Text name);  ///< For scenes; use `Create`.
  ~SceneObject() override;

 private:
  friend class Scene;
  friend class Component;
  friend void Destroy(Ref<SceneObject> object, float seconds);
  friend void DestroyNow(Ref<SceneObject> object);

  using Components = std::vector<std::shared_ptr<Component>>;
  template <class T>
  static std::vector<Ref<T>> Select(const Components& components, bool inactiveToo) {
    std::vector<Ref<T>> selected;
    for (const auto& component : components) {
      auto found = Ref<Component>(component.get()).As<T>();
      if (found && (inactiveToo || component->Owner()->ActiveInHierarchy())) selected.push_back(std::move(found));
    }
    return selected;
  }
  Components Subtree() const;  // of this object and all below
  static std::vector<Ref<Component>> OfType(const TypeInfo& type, std::vector<Ref<Component>> components);

  void Add(std::shared_ptr<Component> component);
  void Refresh();  // after a change of activity, for all components here and below
  void MoveTo(SceneObject* parent, Scene* scene);
  std::shared_ptr<SceneObject> Share();
  std::vector<std::shared_ptr<SceneObject>>* Siblings();
  void ExpireAll();
  Action<> Condemn();  // no reference finds it any more; gives what is left to do

  Text _name;
  int32_t _instanceId;
  bool _activeSelf = true;
  Scene* _scene = nullptr;  // of roots
  SceneObject* _parent = nullptr;
  std::vector<std::shared_ptr<SceneObject>> _children;
  Components _components;
};

/// Ends an object with all below it, or a single component; with `seconds`, after so much game time. References read as
/// none at once, and the last callbacks run at the end of the frame. None is ignored.
MARK(Method) void Destroy(Ref<SceneObject> object, float seconds = 0);
MARK(Method) void Destroy(Ref<Component> component, float seconds = 0);
/// The same with the last callbacks inside this call.
MARK(Method) void DestroyNow(Ref<SceneObject> object);
MARK(Method) void DestroyNow(Ref<Component> component);

}  // namespace Engine
