/*
 * Builds a clipped window with a column of widgets in it, and moves that column up and down.
 * Dragging, the wheel and the check in each late update all end in MoveBy, which keeps the offset
 * within its bounds.
 */
#include "host/diagnostics/panel/scroll_area.h"

#include <algorithm>

#include "engine/ui/mask.h"

namespace Lumora::Nimbra::Debugging {

using namespace Engine;
using Widgets::RectangleOf;
using Widgets::Widget;

Ref<ScrollArea> ScrollArea::AddTo(const Widget& parent, const Text& name) {
  constexpr Color kInvisible{0, 0, 0, 0};  // but a finger finds it
  const Widget object = Widgets::AddBox(parent, name, kInvisible, false)->Owner();
  const Ref<ScrollArea> area = object->AddComponent<ScrollArea>();
  const Widget window = Widgets::Add(object, "Window");
  window->AddComponent<Mask>();
  area->_content = Widgets::Add(window, "Content");
  // Pivot and anchors lie at the top edge, so that the content grows downwards and a positive y is
  // how far it has moved up.
  RectangleOf(area->_content)->SetPivot({0.5f, 1});
  Widgets::Place(area->_content, {0, 1}, {1, 1});
  area->_content->AddComponent<VerticalLayout>()->spacing = Widgets::kGap;
  area->_content->AddComponent<ContentSizeFitter>()->fitsHeight = true;
  return area;
}

float ScrollArea::Offset() const { return RectangleOf(_content)->AnchoredPosition().y; }
float ScrollArea::VisibleHeight() const { return GetTransform().As<UiTransform>()->GetRect().height; }

void ScrollArea::MoveBy(float distance) {
  const Ref<UiTransform> content = RectangleOf(_content);
  // Content of 900 units in a window of 600 can move by 300; content that fits gives 0 and stays
  // at the top.
  const float most = std::max(content->GetRect().height - VisibleHeight(), 0.f);
  const Vector2 before = content->AnchoredPosition();
  const float offset = std::clamp(before.y + distance, 0.f, most);
  if (offset != before.y) content->SetAnchoredPosition({before.x, offset});
}

void ScrollArea::OnDrag(const PointerEventDataPtr& data) {
  // The pointer moves in screen pixels, the content in canvas units: at a scale of 1.5, 30 pixels
  // make 20 units.
  MoveBy(data->delta.y / Owner()->GetComponentInParents<Canvas>()->Root()->ScaleFactor());
}
void ScrollArea::OnScroll(const PointerEventDataPtr& data) {
  constexpr float kStep = 90;
  MoveBy(-data->scrollDelta.y * kStep);
}

void ScrollArea::OnLateUpdate() { MoveBy(0); }  // the content may have become shorter

}  // namespace Lumora::Nimbra::Debugging
