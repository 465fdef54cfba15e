#pragma once

#include "engine/core/event.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// Whether a loaded scene replaces all others or is added to them.
enum class LoadSceneMode { Single, Additive };

/// A set of scene objects that are loaded and unloaded together. One scene is the active one, and new objects belong to
/// it.
///
///     Ref<Scene> level = Scene::Create("Level 1");
///     Scene::SetActive(level);
///     SceneObject::Create("Door");
///     Scene::Unload(level);          // and the door with it
class Scene : public Object {
  REFLECT()
 public:
  static Ref<Scene> Create(Text name, Text path = "");  ///< Adds an empty scene to the loaded ones.
  /// Destroys the scene and all its objects. Only root objects whose hide flags are `kHideAndDontSave` survive. When
  /// the scene was the active one, the newest of the others becomes active.
  static void Unload(Ref<Scene> scene);

  static Ref<Scene> Active();  ///< The active scene. There always is one.
  static void SetActive(Ref<Scene> scene);
  HIDDEN static std::vector<Ref<Scene>> Loaded();  ///< All loaded scenes, the oldest first.
  HIDDEN static bool Keeps(const SceneObject& object) {
    return object.GetScene().Get() == &Kept();
  }  ///< Whether it survives loads.
  /// Raised with the scene that was active before and the one that is active now.
  PROPERTY static Event<Ref<Scene>, Ref<Scene>>& ActiveChanged();
  /// Raised when all objects of a loaded scene exist.
  PROPERTY static Event<Ref<Scene>, LoadSceneMode>& WasLoaded();
  /// Raised before a scene is unloaded, while its objects are still there.
  PROPERTY static Event<Ref<Scene>>& WillUnload();

  /// All objects and components that are a `T`, in all scenes and among those that survive loads.
  template <class T>
  static std::vector<Ref<T>> FindComponents(bool inactiveToo = false) {
    std::vector<Ref<T>> all;
    for (Scene* scene : All()) {
      for (const auto& root : scene->_roots) {
        for (auto& found : root->GetComponentsInChildren<T>(inactiveToo)) all.push_back(std::move(found));
      }
    }
    return all;
  }

  static std::vector<Ref<Component>> FindComponents(const TypeInfo& type, bool inactiveToo = false);

  /// The path of the scene's file. It is empty for scenes that code has made.
  PROPERTY const Text& Path() const { return _path; }
  HIDDEN std::span<const std::shared_ptr<SceneObject>> Roots() const { return _roots; }

  HIDDEN explicit Scene(Text name, Text path = "");  ///< For the engine; use `Create`.

 private:
  friend class SceneObject;

  static Scene& Kept();              // holds what survives loads
  static std::vector<Scene*> All();  // that one last

  Text _path;
  std::vector<std::shared_ptr<SceneObject>> _roots;
};

}  // namespace Engine
