/*
 * Finds out which item of a scroll panel was chosen and reports it to the panel. A press stores
 * the item under each pointer by its id; a later release or drag start with the same id looks it
 * up, so the press has to come first. Without a stored item or a panel nothing is selected.
 */
#include "host/interaction/scrolling/item_selectors.h"

#include <cmath>

#include "engine/gpu/screen.h"
#include "engine/hot/scene_adaptors.h"
#include "engine/ui/event_system.h"
#include "host/interaction/scrolling/universal_raycaster.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void ScrollPanelItemSelectorBase::RememberItem(const PointerEventDataPtr& data) {
  // Cleared before the search, so a press beside the items leaves nothing from an earlier press
  // with this id.
  Ref<ScrollPanelItem>& item = _items[data->pointerId] = nullptr;
  for (const UiHit& hit : UniversalRaycaster::CastAt(data->position, UniversalRaycaster::kUsualLayers)) {
    if (hit.object) item = hit.object->GetComponentInParents<ScrollPanelItem>();
    if (item) return;
  }
}

// Scales with the width: 5 pixels at 1366, about 7 at 1920.
void ScrollPanelItemSelectorClick::OnCreate() { _tolerance = static_cast<float>(Screen::Width()) * 5 / 1366; }

void ScrollPanelItemSelectorClick::OnPointerUp(const PointerEventDataPtr& data) {
  // Taking the item out keeps a second release without a press from selecting it again.
  const Ref<ScrollPanelItem> item = std::exchange(_items[data->pointerId], nullptr);
  if (item && !data->used && _scrollPanel && Vector2::Distance(data->position, data->pressPosition) <= _tolerance)
    _scrollPanel->FireSelectEvent(item);
}

void ScrollPanelItemSelectorDrag::OnBeginDrag(const PointerEventDataPtr& data) {
  const Ref<ScrollPanelItem> item = _items[data->pointerId];
  if (!item || !_scrollPanel) return;
  const Vector2 way = data->position - data->pressPosition;
  const float x = std::fabs(way.x), y = std::fabs(way.y);
  const bool isVertical = _scrollPanel->ScrollModeValue() == ScrollPanel::ScrollMode::Vertical;
  // In a vertical list a way of (30, 10) selects and (10, 30) doesn't; an exact diagonal selects.
  if (isVertical ? x >= y : x <= y) _scrollPanel->FireSelectEvent(item);
}

void ScrollPanelItemSelectorCustom::FireSelectEvent(const Ref<ScrollPanelItem>& item) {
  _scrollPanel->FireSelectEvent(item);
}

namespace {

const Hot::CommonAdaptor adaptor(
    Hot::AdaptorKind::Of<Hot::ComponentAdaptor<ScrollPanelItemSelectorCustom>, ScrollPanelItemSelectorCustom>());

}  // namespace
}  // namespace Lumora::Nimbra::Interaction
