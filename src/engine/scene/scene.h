#pragma once

#include "engine/core/event.h"
#include "engine/scene/scene_object.h"

namespace Engine {

/// Whether a scene takes the place of all others or comes beside them.
enum class LoadSceneMode { Single, Additive };

/// A set of scene objects that come and go together. One scene is the active one; new objects are made there.
class Scene : public Object {
  REFLECT()
 public:
  static Ref<Scene> Create(Text name);  ///< Empty, beside the others.
  /// Destroys all its objects. When it was the active one, the scene made last takes over.
  static void Unload(Ref<Scene> scene);

  static Ref<Scene> Active();  ///< There always is one.
  static void SetActive(Ref<Scene> scene);
  HIDDEN static std::vector<Ref<Scene>> Loaded();  ///< In the order of their making.
  /// The active scene before and now.
  HIDDEN static Event<Ref<Scene>, Ref<Scene>>& ActiveChanged();

  PROPERTY Text Name() const { return _name; }
  HIDDEN std::span<const std::shared_ptr<SceneObject>> Roots() const { return _roots; }

  explicit Scene(Text name) : _name(std::move(name)) {}  ///< For the engine; use `Create`.

 private:
  friend class SceneObject;
  friend class Frame;

  HIDDEN static Scene& Kept();  // holds what survives loads

  HIDDEN Text _name;
  HIDDEN std::vector<std::shared_ptr<SceneObject>> _roots;
};

}  // namespace Engine
