#pragma once

#include "engine/scene/scene_object.h"

namespace Brannock {

class RegisterObject;

/// Finds the scene objects that carry a `RegisterObject`, wherever designers have put them.
///
///     SceneObject shop = HalvObjectRegistry.GetByID("shop");
///     SceneObject till = HalvObjectRegistry.GetByName(shop, new[] { "counter", "till" });
class HalvObjectRegistry {
  REFLECT()
 public:
  /// Registered objects form a tree of their own, without those in between.
  class ObjectTree : public std::enable_shared_from_this<ObjectTree> {
    REFLECT()
   public:
    HIDDEN explicit ObjectTree(Engine::Ref<RegisterObject> current);

    PROPERTY std::shared_ptr<ObjectTree> Parent() const { return _parent.lock(); }
    PROPERTY const Engine::Ref<RegisterObject>& Current() const { return _current; }
    PROPERTY const std::vector<std::shared_ptr<ObjectTree>>& Children() const { return _children; }
    /// Whether its object is a child of the parent's in the scene, too.
    PROPERTY bool DirectChild() const { return _directChild; }
    void SetParent(const std::shared_ptr<ObjectTree>& parent);

   private:
    std::weak_ptr<ObjectTree> _parent HIDDEN;
    const Engine::Ref<RegisterObject> _current HIDDEN;
    std::vector<std::shared_ptr<ObjectTree>> _children HIDDEN;
    bool _directChild = false;
  };

  /// An id that is taken by a living object is an error in the log, and stays there.
  static void RegisterID(const Engine::Text& id, const Engine::Ref<Engine::SceneObject>& go);
  static void UnRegisterID(const Engine::Text& id, const Engine::Ref<Engine::SceneObject>& go);
  static Engine::Ref<Engine::SceneObject> GetByID(const Engine::Text& id);  ///< Null when there is none.
  /// Finds an object by the registered names of the objects on the way down to it. Null when there is none. With
  /// `strict` there may be no other objects between them.
  static Engine::Ref<Engine::SceneObject> GetByName(const Engine::Ref<Engine::SceneObject>& go,
                                                    const Engine::Array<Engine::Text>& namePath, bool strict = false);
};

}  // namespace Brannock
