#pragma once

#include "engine/core/event.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// Whether a scene takes the place of all others or comes beside them.
enum class LoadSceneMode { Single, Additive };

/// A set of scene objects that come and go together. One scene is the active one; new objects are made there.
///
///     Ref<Scene> level = Scene::Create("Level 1");
///     Scene::SetActive(level);
///     SceneObject::Create("Door");
///     Scene::Unload(level);          // and the door with it
class Scene : public Object {
  REFLECT()
 public:
  static Ref<Scene> Create(Text name, Text path = "");  ///< Empty, beside the others.
  /// Destroys all its objects, except roots whose hide flags are `kHideAndDontSave`: those survive as if they were kept
  /// across loads. When it was the active one, the scene made last takes over.
  static void Unload(Ref<Scene> scene);

  static Ref<Scene> Active();  ///< There always is one.
  static void SetActive(Ref<Scene> scene);
  HIDDEN static std::vector<Ref<Scene>> Loaded();  ///< In the order of their making.
  /// The active scene before and now.
  HIDDEN static Event<Ref<Scene>, Ref<Scene>>& ActiveChanged();
  // Raised by whoever loads a scene, when all its objects are there; and before a scene ends, which can still be read.
  HIDDEN static Event<Ref<Scene>, LoadSceneMode>& WasLoaded();
  HIDDEN static Event<Ref<Scene>>& WillUnload();

  /// Everything that is a `T`, in all scenes and among what survives loads.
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

  PROPERTY const Text& Path() const { return _path; }  ///< Of its file; empty for scenes that code made.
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
