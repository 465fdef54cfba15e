/*
 * Notes where a widget's anchor lies in its parent, and later tells how far a new parent size has
 * moved it.
 */
#include "engine/ui/anchor_shift.h"

namespace Engine {

AnchorShift::AnchorShift(const Ref<Transform>& transform) : _widget(transform.As<UiTransform>()) {
  if (!_widget) return;
  _parent = _widget->Parent().As<UiTransform>();
  if (!_parent) return;
  // Anchors from 0.2 to 0.6 with a pivot of 0.5 give 0.4.
  _share = _widget->AnchorMin() + Vector2::Multiply(_widget->AnchorMax() - _widget->AnchorMin(), _widget->Pivot());
  _start = Anchor();
}

Vector2 AnchorShift::Anchor() const {
  const Rect parent = _parent->GetRect();
  return parent.Min() + Vector2::Multiply(parent.Size(), _share);
}

Vector3 AnchorShift::Now() const {
  if (!_widget || !_parent || _widget->Parent() != _parent) return {};
  const Vector2 shift = Anchor() - _start;
  return {shift.x, shift.y, 0};
}

}  // namespace Engine
