/*
 * Duplicates a scene object with its components and children and puts the copy into the active
 * scene. `CopyApart` builds the whole tree first, with no scene given. `Copy` and `CopyTo` then
 * set the placement of its root, and `Enter` comes last.
 */
#include <fmt/format.h>

#include "engine/core/original_of.h"
#include "engine/core/stored_members.h"
#include "engine/scene/scene.h"

namespace Engine {
namespace {

/// Copies a tree in two walks: first the objects and empty components, then their fields, when all copies are there to
/// be referred to.
class Copier {
 public:
  std::shared_ptr<SceneObject> Copy(const SceneObject& original) {
    auto copy = Clone(original);
    for (const auto& [from, to] : _pairs) _fields.Copy(from, to);
    return copy;
  }

 private:
  std::shared_ptr<SceneObject> Clone(const SceneObject& original) {
    auto copy = std::make_shared<SceneObject>(original.Name());
    Pair(const_cast<SceneObject*>(&original), copy.get());
    for (const Ref<Component>& component : original.GetComponents<Component>()) {
      const TypeInfo& type = ClassOf(*component);
      // A new object has its transform already, so that one is paired with the original's instead
      // of a second being made.
      if (&type == &TypeOf<Transform>()) {
        Pair<Component>(component.Get(), copy->GetTransform().Get());
        continue;
      }
      if (type.constructors.empty()) continue;  // code's own helper, which it gives to the copy as well
      auto made = type.Create().As<std::shared_ptr<Component>>();
      Pair(component.Get(), made.get());
      copy->Attach(std::move(made));
    }
    std::vector<std::shared_ptr<SceneObject>> children;
    for (const auto& child : original.Children()) {
      if (!child->IsDestroyed()) children.push_back(Clone(*child));
    }
    SceneObject::Enter(children, copy.get(), nullptr);
    return copy;
  }

  // Fields are copied between what `OriginalOf` gives for the two sides. A reference may hold
  // either form of the original, so both are registered to be replaced by the copy.
  template <class T>
  void Pair(T* from, T* to) {
    const Value original = Ref<T>(from), copy = Ref<T>(to);
    _pairs.emplace_back(OriginalOf(original), OriginalOf(copy));
    _fields.Replace(original, copy);
    _fields.Replace(_pairs.back().first, copy);
  }

  StoredCopier _fields;
  std::vector<std::pair<Value, Value>> _pairs;
};

}  // namespace

std::shared_ptr<SceneObject> SceneObject::CopyApart() const { return Copier().Copy(*this); }

Ref<SceneObject> SceneObject::Copy(Ref<SceneObject> parent, bool keepWorldPlacement) const {
  auto copy = CopyApart();
  if (keepWorldPlacement && parent) {
    // The original's placement as seen from the new parent; its last column is the position. With
    // an unturned, unscaled parent at (10, 0, 0) and the original at (12, 0, 0), the copy gets the
    // local position (2, 0, 0).
    const Matrix4x4 place = parent->_transform->ToLocal() * _transform->ToWorld();
    copy->_transform->SetLocalPosition({place.m03, place.m13, place.m23});
    // Takes the parent's turn off again: 120 degrees about an axis under a parent turned by 90
    // about the same one leaves 30.
    copy->_transform->SetLocalRotation(Quaternion::Inverse(parent->_transform->Rotation()) * _transform->Rotation());
    copy->_transform->SetLocalScale(place.LossyScale());
  }
  Enter({copy}, parent.Get(), Scene::Active().Get());
  return copy.get();
}

Ref<SceneObject> SceneObject::CopyTo(const Vector3& position, const Quaternion& rotation,
                                     Ref<SceneObject> parent) const {
  auto copy = CopyApart();
  const Transform* above = parent ? parent->_transform : nullptr;
  // Position and rotation are given in world space, which is also local space when there is no
  // parent. The scale stays the original's local one.
  copy->_transform->SetLocalPosition(above ? above->PointToLocal(position) : position);
  copy->_transform->SetLocalRotation(above ? Quaternion::Inverse(above->Rotation()) * rotation : rotation);
  Enter({copy}, parent.Get(), Scene::Active().Get());
  return copy.get();
}

}  // namespace Engine
