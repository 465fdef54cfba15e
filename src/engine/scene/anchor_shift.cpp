/*
 * Remembers a transform's parent and the parent's rectangle, and later compares where the anchor
 * lies in the present rectangle and in the remembered one.
 */
#include "engine/scene/anchor_shift.h"

namespace Engine {
namespace {
const IAnchored* Anchored(const Ref<Transform>& transform) { return dynamic_cast<const IAnchored*>(transform.Get()); }
}  // namespace

AnchorShift::AnchorShift(const Ref<Transform>& transform) {
  const IAnchored* anchored = Anchored(transform);
  if (!anchored) return;
  _transform = transform;
  _parent = transform->Parent();
  _parentRect = anchored->ParentRect();
}

Vector3 AnchorShift::Now() const {
  const IAnchored* anchored = Anchored(_transform);
  // Under another parent the remembered rectangle means nothing, so the shift is 0.
  if (!anchored || _transform->Parent() != _parent) return {};
  const Vector2 shift = anchored->AnchorIn(anchored->ParentRect()) - anchored->AnchorIn(_parentRect);
  return {shift.x, shift.y, 0};
}

}  // namespace Engine
