#pragma once

#include <span>
#include <vector>

#include "engine/scene/transform.h"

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

  PROPERTY Ref<Transform> GetTransform() const { return _transform; }  ///< Every object has one.
  MARK(Stored) PROPERTY int32_t layer = 0;  ///< From 0 to 31. Cameras and ray casts choose by it.

  PROPERTY bool ActiveSelf() const { return _activeSelf; }
  PROPERTY bool ActiveInHierarchy() const;
  void SetActive(bool active);

  PROPERTY Ref<SceneObject> Parent() const { return _parent; }
  /// None makes it a root of its scene. It stays where it is in the world, or where it is as seen from its parent. Throws
  /// when `parent` lies below this object.
  void SetParent(Ref<SceneObject> parent, bool keepWorldPlacement = true);
  PROPERTY Ref<SceneObject> Root() const;
  bool IsBelow(Ref<SceneObject> other) const;  ///< At any depth, or the same.
  HIDDEN std::span<const std::shared_ptr<SceneObject>> Children() const { return _children; }
  // A child that is being destroyed keeps its place until the end of the frame.
  PROPERTY int32_t ChildCount() const { return static_cast<int32_t>(_children.size()); }
  Ref<SceneObject> GetChild(int32_t index) const;  ///< `ArgumentOutOfRangeException` when there is none.
  PROPERTY int32_t SiblingIndex() const;           ///< Its place among its parent's children, or the scene's roots.
  void SetSiblingIndex(int32_t index);             ///< -1 is the last one. Beyond the end counts as the end.
  /// Below this one, by a path of names: "VideoPlayer/Camera". None when there is no such.
  Ref<SceneObject> FindChild(std::string_view path) const;

  PROPERTY Ref<Scene> GetScene() const;
  /// Its root, with everything below, goes to another scene, or survives when scenes are unloaded.
  void MoveToScene(Ref<Scene> scene);
  void KeepAcrossLoads();

  /// A copy with everything below, with the same stored fields; references between copied things lead to the copies. It
  /// is active when the original is, and its components are created inside this call. Without a parent it stands at the
  /// top of the active scene. It keeps its local placement, or that in the world.
  Ref<SceneObject> Copy(Ref<SceneObject> parent = nullptr, bool keepWorldPlacement = false) const;
  /// At a place in the world.
  Ref<SceneObject> CopyTo(const Vector3& position, const Quaternion& rotation, Ref<SceneObject> parent = nullptr) const;

  /// Creates and enables it inside the call when the object is active. A `Transform` takes the place of the present one.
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
  Ref<T> GetComponentInChildren(bool inactiveToo = false) const {  ///< Begins with this object.
    auto all = GetComponentsInChildren<T>(inactiveToo);
    return all.empty() ? nullptr : all.front();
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
  HIDDEN size_t ComponentCount() const { return _components.size(); }
  Ref<Component> GetComponent(const TypeInfo& type) const;
  Ref<Component> GetComponentInParents(const TypeInfo& type) const;
  Ref<Component> GetComponentInChildren(const TypeInfo& type, bool inactiveToo = false) const;
  std::vector<Ref<Component>> GetComponents(const TypeInfo& type) const;
  std::vector<Ref<Component>> GetComponentsInChildren(const TypeInfo& type, bool inactiveToo = false) const;

  HIDDEN explicit SceneObject(Text name);  ///< For scenes and templates; use `Create`.
  ~SceneObject() override;

  /// For loaders: brings objects that were built apart into a scene, or below `parent`, all at once. Their components are
  /// created by execution order.
  HIDDEN static void Enter(const std::vector<std::shared_ptr<SceneObject>>& objects, SceneObject* parent, Scene* scene);
  HIDDEN void Attach(std::shared_ptr<Component> component);  ///< As it is, without those that it requires.
  HIDDEN void AddRequired();                                 ///< What its components require and it still lacks.
  HIDDEN std::shared_ptr<SceneObject> CopyApart() const;     ///< A copy that stands in no scene yet.

 private:
  friend class Scene;
  friend class Component;
  friend class Transform;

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

  void Add(std::shared_ptr<Component> component);  // with those that it requires
  void Refresh();                                  // after a change of activity, for all components here and below
  void MoveTo(SceneObject* parent, Scene* scene);
  std::shared_ptr<SceneObject> Share();
  std::vector<std::shared_ptr<SceneObject>>* Siblings();
  void ExpireAll();
  void End(bool now) override;

  MARK(Stored) bool _activeSelf = true;
  Scene* _scene = nullptr;  // of roots
  SceneObject* _parent = nullptr;
  std::vector<std::shared_ptr<SceneObject>> _children;
  Components _components;
  Transform* _transform;  // one of them
};

/// Ends a scene object with all below it, a component, or any other object of the engine; with `seconds`, after so much
/// game time. References read as none at once, and the last callbacks run at the end of the frame. None is ignored.
void Destroy(Ref<Object> object, float seconds = 0);
void DestroyNow(Ref<Object> object);  ///< The same with the last callbacks inside this call.

/// The same for C#: `lamp.Destroy(2)`.
namespace STATIC_CLASS Lifetime {
MARK(Extension) inline void Destroy(Ref<Object> target, float seconds = 0) { Engine::Destroy(target, seconds); }
MARK(Extension) inline void DestroyNow(Ref<Object> target) { Engine::DestroyNow(target); }
}  // namespace Lifetime

}  // namespace Engine
