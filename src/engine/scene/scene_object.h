#pragma once

#include <span>
#include <vector>

#include "engine/scene/transform.h"

namespace Engine {

class Scene;

/// A named object in a scene. It has components, which give it a behaviour, and children.
///
///     Ref<SceneObject> lamp = SceneObject::Create("Lamp");
///     lamp->SetParent(room);
///     lamp->AddComponent<Blinker>();
///
/// Its scene owns it. Everybody else holds a `Ref`, which reads as none from the moment of `Destroy`.
class SceneObject : public Object {
  REFLECT()
 public:
  /// Makes a new object without a parent in the active scene.
  MARK(Makes) static Ref<SceneObject> Create(Text name);  // `ownership.h` of the interpreter explains such marks
  /// The first active object with this name in any scene, or none. "Room/Knob" leads on from there like `FindChild`.
  static Ref<SceneObject> Find(std::string_view name);
  HIDDEN static Ref<SceneObject> Find(std::string_view name, bool inactiveToo);

  PROPERTY Ref<Transform> GetTransform() const { return _transform; }  ///< The object's place in the world.
  PROPERTY int32_t layer = 0;  ///< A number from 0 to 31 by which cameras and ray casts choose objects.

  PROPERTY bool ActiveSelf() const { return _activeSelf; }
  PROPERTY bool ActiveInHierarchy() const;
  MARK(SparesHost) void SetActive(bool active);

  PROPERTY Ref<SceneObject> Parent() const { return _parent; }
  /// Gives the object another parent; without one it becomes a root of its scene. With `keepWorldPlacement` it stays
  /// where it is in the world, otherwise it keeps its place relative to its parent. Throws when `parent` lies below
  /// this object.
  MARK(Moves, SparesHost) void SetParent(Ref<SceneObject> parent, bool keepWorldPlacement = true);
  PROPERTY Ref<SceneObject> Root() const;
  bool IsBelow(Ref<SceneObject> other) const;  ///< Whether this object is `other` or lies below it, at any depth.
  HIDDEN std::span<const std::shared_ptr<SceneObject>> Children() const { return _children; }
  // A child that is being destroyed keeps its place until the end of the frame.
  PROPERTY int32_t ChildCount() const { return static_cast<int32_t>(_children.size()); }
  /// Throws `ArgumentOutOfRangeException` when there is no such child.
  Ref<SceneObject> GetChild(int32_t index) const;
  /// The object's place among its parent's children, or among the scene's roots.
  PROPERTY int32_t SiblingIndex() const;
  /// Moves the object to this place among its siblings. -1, or a number that is too large, makes it the last one.
  void SetSiblingIndex(int32_t index);
  /// Finds an object below this one by a path of names, such as "VideoPlayer/Camera". Gives none when there is no such
  /// object.
  Ref<SceneObject> FindChild(std::string_view path) const;

  PROPERTY Ref<Scene> GetScene() const;
  /// These two take the object's root with everything below it. The first moves it to another scene, the second lets it
  /// survive when scenes are unloaded.
  MARK(Moves, SparesHost) void MoveToScene(Ref<Scene> scene);
  MARK(Moves) void KeepAcrossLoads();

  /// Copies the object with everything below it. The copies have the same stored fields, and references from one copied
  /// object to another lead to the copy. The copy is active if the original is, and its components are created inside
  /// this call. Without a parent it becomes a root of the active scene. It keeps its place relative to its parent or,
  /// with `keepWorldPlacement`, its place in the world.
  MARK(Makes) Ref<SceneObject> Copy(Ref<SceneObject> parent = nullptr, bool keepWorldPlacement = false) const;
  /// Copies the object, as `Copy` does, to a place in the world.
  MARK(Makes)
  Ref<SceneObject> CopyTo(const Vector3& position, const Quaternion& rotation, Ref<SceneObject> parent = nullptr) const;

  /// Adds a component. When the object is active, the component is created and enabled inside this call. A class
  /// derived from `Transform` replaces the present transform.
  template <class T>
  Ref<T> AddComponent() {
    auto component = std::make_shared<T>();
    T* added = component.get();
    Add(std::move(component));
    return added;
  }
  MARK(Makes) Ref<Component> AddComponent(const TypeInfo& type);

  /// The component that was added first among those that are a `T`, or none. `T` may be an interface. This and the
  /// functions below also take a `TypeInfo`.
  template <class T>
  Ref<T> GetComponent() const {
    for (const auto& component : _components) {
      if (auto found = Ref<Component>(component.get()).As<T>()) return found;
    }
    return nullptr;
  }
  template <class T>
  Ref<T> GetComponentInParents() const {  ///< The first `T` on this object or on the nearest one above that has one.
    for (const SceneObject* object = this; object; object = object->_parent) {
      if (auto found = object->GetComponent<T>()) return found;
    }
    return nullptr;
  }
  template <class T>
  Ref<T> GetComponentInChildren(bool inactiveToo = false) const {  ///< The first `T` on this object or below it.
    auto all = GetComponentsInChildren<T>(inactiveToo);
    return all.empty() ? nullptr : all.front();
  }
  template <class T>
  std::vector<Ref<T>> GetComponents() const {
    return Select<T>(_components, true);
  }
  /// All components that are a `T`, on this object and below it. Those of a parent come before those of its children.
  template <class T>
  std::vector<Ref<T>> GetComponentsInChildren(bool inactiveToo = false) const {
    return Select<T>(Subtree(), inactiveToo);
  }
  /// Grows when a component is added or removed.
  HIDDEN uint32_t ComponentVersion() const { return _componentVersion; }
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
  HIDDEN void Attach(std::shared_ptr<Component> component);  ///< Adds a component without those that it requires.
  HIDDEN void AddRequired();                                 ///< Adds the components that are required and missing.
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
  void TellParent() const;  // that its children have changed
  void End(bool now) override;

  MARK(Stored) bool _activeSelf = true;
  Scene* _scene = nullptr;  // of roots
  SceneObject* _parent = nullptr;
  mutable int32_t _siblingIndex = 0;  // where it was found last
  std::vector<std::shared_ptr<SceneObject>> _children;
  Components _components;
  uint32_t _componentVersion = 0;
  Transform* _transform;  // one of them
};

/// Destroys a scene object with everything below it, a component, or any other object of the engine. With `seconds`
/// this happens after that much game time. All references to the object read as none at once, and its last callbacks
/// run at the end of the frame. Destroying none does nothing.
void Destroy(Ref<Object> object, float seconds = 0);
void DestroyNow(Ref<Object> object);  ///< Destroys like `Destroy`, but runs the last callbacks inside this call.

/// `Destroy` for C#: `lamp.Destroy(2)`.
namespace STATIC_CLASS Lifetime {
MARK(Extension, SparesHost) inline void Destroy(Ref<Object> target, float seconds = 0) {
  Engine::Destroy(target, seconds);
}
MARK(Extension, SparesHost) inline void DestroyNow(Ref<Object> target) { Engine::DestroyNow(target); }
}  // namespace Lifetime

}  // namespace Engine
