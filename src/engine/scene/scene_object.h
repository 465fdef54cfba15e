#pragma once

#include <span>
#include <vector>

#include "engine/scene/component.h"

namespace Engine {

class Scene;

/// A named thing in a scene: carries components and children.
///
///     Ref<SceneObject> root = SceneObject::Create("{Pivra}");
///     root->KeepAcrossLoads();
///     root->AddComponent<CachedSaving>();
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

  PROPERTY bool ActiveSelf() const { return _activeSelf; }
  PROPERTY bool ActiveInHierarchy() const;
  void SetActive(bool active);

  PROPERTY Ref<SceneObject> Parent() const { return _parent; }
  /// None makes it a root of its scene. Throws when `parent` lies below this object.
  void SetParent(Ref<SceneObject> parent);
  HIDDEN std::span<const std::shared_ptr<SceneObject>> Children() const { return _children; }
  PROPERTY Ref<Scene> GetScene() const;
  /// Its root, with everything below, survives when scenes are unloaded. Asking twice is harmless.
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
  /// The first one that is a `T`, in the order of adding, or none.
  template <class T>
  Ref<T> GetComponent() const {
    for (const auto& component : _components) {
      if (auto* found = dynamic_cast<T*>(component.get()); found && !found->IsDestroyed()) return found;
    }
    return nullptr;
  }
  Ref<Component> GetComponent(const TypeInfo& type) const;
  template <class T>
  std::vector<Ref<T>> GetComponents() const {
    std::vector<Ref<T>> all;
    for (const auto& component : _components) {
      if (auto* found = dynamic_cast<T*>(component.get()); found && !found->IsDestroyed()) all.push_back(found);
    }
    return all;
  }

  explicit SceneObject(Text name);  ///< For scenes; use `Create`.
  ~SceneObject() override;

 private:
  friend class Scene;
  friend class Frame;
  friend void Destroy(Ref<SceneObject> object);
  friend void Destroy(Ref<Component> component);

  HIDDEN void Add(std::shared_ptr<Component> component);
  HIDDEN void Refresh();    // after a change of activity, for all components here and below
  HIDDEN void ExpireAll();  // no reference finds anything of this any more
  HIDDEN void RetireAll();  // the last callbacks of everything
  HIDDEN void Detach();     // from its parent or scene
  HIDDEN std::vector<std::shared_ptr<SceneObject>>& Siblings();

  HIDDEN Text _name;
  HIDDEN int32_t _instanceId;
  HIDDEN bool _activeSelf = true;
  HIDDEN Scene* _scene = nullptr;  // of roots
  HIDDEN SceneObject* _parent = nullptr;
  HIDDEN std::vector<std::shared_ptr<SceneObject>> _children;
  HIDDEN std::vector<std::shared_ptr<Component>> _components;
};

/// Ends an object with all below it, or a single component. References read as none at once, and the last callbacks run
/// at the end of the frame. None is ignored.
void Destroy(Ref<SceneObject> object);
void Destroy(Ref<Component> component);

}  // namespace Engine
