#pragma once

#include "engine/math/shapes.h"
#include "engine/scene/transform.h"

namespace Engine {

/// Transforms implement this when their place follows from the size of their parent, as that of a widget does.
class IAnchored {
 public:
  virtual ~IAnchored() = default;
  virtual Rect ParentRect() const = 0;
  /// The point from which the transform is placed when this is its parent's rectangle.
  virtual Vector2 AnchorIn(const Rect& parent) const = 0;
};

/// How far the anchors of a widget have moved since this was made, because its parent has another size. That happens when a
/// tablet is turned. Whoever keeps a local position for later adds the shift before using it:
///
///     const Vector3 start = flower->LocalPosition();
///     const AnchorShift shift(flower);
///     ...
///     flower->SetLocalPosition(start + shift.Now());
///
/// Where there are no anchors, the shift stays 0.
class AnchorShift {
 public:
  AnchorShift() = default;
  explicit AnchorShift(const Ref<Transform>& transform);
  Vector3 Now() const;

 private:
  Ref<Transform> _transform, _parent;
  Rect _parentRect;
};

}  // namespace Engine
