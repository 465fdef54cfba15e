#pragma once

#include "engine/ui/ui_transform.h"

namespace Engine {

/// How far the anchors of a widget have moved since this was made, because its parent has another size. That happens when a
/// tablet is turned. Whoever notes a local position for later adds the shift before using it:
///
///     const Vector3 start = flower->LocalPosition();
///     const AnchorShift shift(flower);
///     ...
///     flower->SetLocalPosition(start + shift.Now());
///
/// Where there are no anchors, the shift stays 0. So it does for a widget that gets another parent.
class AnchorShift {
 public:
  AnchorShift() = default;
  explicit AnchorShift(const Ref<Transform>& transform);
  Vector3 Now() const;

 private:
  Vector2 Anchor() const;

  Ref<UiTransform> _widget, _parent;
  Vector2 _share;  // the anchor's place in the parent, from 0 to 1
  Vector2 _start;
};

}  // namespace Engine
