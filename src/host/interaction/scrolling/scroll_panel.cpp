/*
 * Shows a long list through a few reused item objects, by moving one container and giving its
 * items whichever data lies in view. OnStart makes the items, works out the scroll range and sets
 * the first position. After that, SetScrollValue and MoveScrollValue move only the container;
 * OnLateUpdate notices the new position and has UpdateItemPositions place and fill the items. A
 * changed panel size, item size or data length goes through ForceUpdate, which redoes the range
 * and the snapping offset before the items.
 */
#include "host/interaction/scrolling/scroll_panel.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/console.h"
#include "engine/core/guarded.h"
#include "engine/core/numbers.h"
#include "host/interaction/scrolling/item_selectors.h"
#include "host/interaction/scrolling/scroll_helper.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

namespace {

// Flooring comes first so that places before the start round down: -0.5 gives -1, where dropping
// the fraction would give 0.
int32_t FloorToInt(float value) { return Numbers::Truncate(std::floor(value)); }

/// The index at a place of data that repeats. Without data it is the place itself.
int64_t Wrap(int64_t place, int32_t count) { return count > 0 ? ((place % count) + count) % count : place; }

}  // namespace

// The cast is kept once it succeeds, so a later change of scrollDataSourceObject has no effect; a
// failed cast is tried again on each call. Code that uses _dataSource directly must have come
// through here first, as ItemSize and DataLength do.
const std::shared_ptr<ScrollDataSourceBase>& ScrollPanel::DataSource() const {
  if (!_dataSource) _dataSource = std::dynamic_pointer_cast<ScrollDataSourceBase>(scrollDataSourceObject);
  return _dataSource;
}
float ScrollPanel::ItemSize() const { return DataSource() ? _dataSource->itemSize : 0; }
int32_t ScrollPanel::GetScrollDirectionFlag() const { return scrollMode == ScrollMode::Vertical ? 1 : -1; }
// Adding both coordinates works in either mode because Along leaves the other axis at 0.
float ScrollPanel::CurrentScrollVal() const {
  return ScrollHelper::GetScrollValFromVector2(container->AnchoredPosition());
}
Vector2 ScrollPanel::Along(float value) const { return _movingVector * value; }

float ScrollPanel::SizeOfPanel() const {
  const Rect rect = GetTransform().As<UiTransform>()->GetRect();
  return scrollMode == ScrollMode::Vertical ? rect.height : rect.width;
}

// The exchange stores the new value before ForceUpdate reads it, and setting the same value again
// costs no new layout.
void ScrollPanel::SetScrollModeValue(ScrollMode mode) {
  if (std::exchange(scrollMode, mode) != mode) ForceUpdate();
}
void ScrollPanel::SetScrollPivotValue(ScrollPivot pivot) {
  if (std::exchange(scrollPivotMode, pivot) != pivot) ForceUpdate();
}
void ScrollPanel::SetDataArrangeModeValue(DataArrangeMode mode) {
  if (std::exchange(dataArrangeMode, mode) != mode) ForceUpdate();
}
void ScrollPanel::SetElasticRange(float value) { elasticRange = std::clamp(value, 0.f, 1.f); }

// With a range of 0 to 700, a panel of 300 and an elasticRange of 0.2, the extended ends are -60
// and 760. Unlike MinScrollVal, this gives the real end in infinite lists too.
float ScrollPanel::GetMinScrollVal(bool includeOtherFactors) const {
  return includeOtherFactors && Elastic() ? _minScrollVal - elasticRange * ViewportSize : _minScrollVal;
}
float ScrollPanel::GetMaxScrollVal(bool includeOtherFactors) const {
  return includeOtherFactors && Elastic() ? _maxScrollVal + elasticRange * ViewportSize : _maxScrollVal;
}

float ScrollPanel::GetScrollValue(CoordType type) const {
  const Vector2 position = type == CoordType::UI ? container->AnchoredPosition() : container->Position().XY();
  return scrollMode == ScrollMode::Vertical ? position.y : position.x;
}

// Moves the container alone. The items follow in OnLateUpdate, which compares the position with
// _lastPosition.
void ScrollPanel::SetScrollValue(const IScrollControllerPtr& controller, float val, CoordType type) {
  if (!ScrollManager->IsInCharge(controller)) return;
  if (type == CoordType::World) val = ConvertWorld2UIValue(val);
  container->SetAnchoredPosition(Along(val));
}

void ScrollPanel::MoveScrollValue(const IScrollControllerPtr& controller, float val, CoordType type) {
  if (!ScrollManager->IsInCharge(controller)) return;
  if (type == CoordType::World) val = ConvertWorld2UIValue(val);
  // The value is in UI units by now, so the type is left out; passing World on would convert it
  // twice.
  SetScrollValue(controller, val + GetScrollValue());
}

// These convert lengths and directions, not points, so the container's own position doesn't enter
// into the result.
float ScrollPanel::ConvertWorld2UIValue(float v) const { return container->VectorToLocal({v, 0, 0}).x; }
float ScrollPanel::ConvertUI2WorldValue(float v) const { return container->VectorToWorld({v, 0, 0}).x; }
Vector2 ScrollPanel::ConvertWorld2UIValue(const Vector3& v) const { return container->VectorToLocal(v).XY(); }
Vector3 ScrollPanel::ConvertUI2WorldValue(const Vector2& v) const { return container->VectorToWorld({v.x, v.y, 0}); }

// Finds the scroll value `edge` at which item `first` begins to count, then steps one index per
// item size from there. The half size in `edge` makes the index change when an item is half past
// the pivot. With vertical items of 100 from the top, a scroll value of 60 gives (60 + 50) / 100 =
// 1.1, so item 1. Descending with ten items, it gives 9 - 0.1 = 8.9, so item 8.
int32_t ScrollPanel::ItemIndex() const {
  const int32_t count = DataLength();
  const float size = ItemSize();
  const auto direction = static_cast<float>(GetScrollDirectionFlag());
  const bool descends = dataArrangeMode == DataArrangeMode::Descend;
  const float order = descends ? -1 : 1;
  const float excess = size * static_cast<float>(count) - ViewportSize;
  float edge = -direction * order * size / 2;
  int32_t first = descends ? count - 1 : 0;
  if (scrollPivotMode == ScrollPivot::Center) {
    edge = (excess - size * order) * direction / 2;
    first = count / 2;
  } else if (scrollPivotMode == ScrollPivot::BottomOrRight) {
    edge = ((scrollMode == ScrollMode::Horizontal ? -edge : edge) + excess) * direction;
    // Descending places can reach `count` here: at the end of a list of ten the place is 10.5,
    // which Wrap turns into index 0.
    first = descends ? count : count - 1;
  }
  const float place = (CurrentScrollVal() - edge) * direction * order / size + static_cast<float>(first);
  return static_cast<int32_t>(Wrap(FloorToInt(place), count));
}

// Values beyond the ends of a finite list come back unchanged, as do all values when there is no
// item size.
float ScrollPanel::GetSnappedUIValue(float originVal) const {
  const float size = ItemSize();
  const bool isOutside = originVal < _minScrollVal || originVal > _maxScrollVal;
  if (!(size > 0) || (!isInfiniteScroll && isOutside)) return originVal;
  const float nearest = std::nearbyint(originVal / size) * size + _scrollOffset;  // a half goes to the even number
  // The offset is added after rounding and can push the result up to one item too far, so both
  // neighbours compete. With a size of 100 and an offset of 50, 190 rounds to 200 and becomes 250,
  // but 150 is nearer and wins.
  const std::array candidates{nearest, nearest - size, nearest + size};
  return *std::ranges::min_element(candidates, {}, [&](float value) { return std::fabs(value - originVal); });
}

void ScrollPanel::OnCreate() {
  const bool isVertical = scrollMode == ScrollMode::Vertical;
  _movingVector = isVertical ? Vector2{0, 1} : Vector2{1, 0};
  if (!container) return;  // the start tells
  const Vector2 anchor = isVertical ? Vector2{0.5f, 1} : Vector2{0, 0.5f};
  container->SetAnchors(anchor, anchor);
  container->SetAnchoredPosition({});
}

void ScrollPanel::OnStart() {
  if (!container) throw InvalidOperationException(fmt::format("The ScrollPanel {} has no container.", Name()));
  const auto& children = container->Owner()->Children();
  // The loop runs over a copy, so destroying children can't disturb it.
  for (const auto& child : std::vector(children.begin(), children.end())) Destroy(Ref<SceneObject>(child.get()));
  ViewportSize = SizeOfPanel();
  MakeItems();
  for (const auto& controller : Owner()->GetComponentsInChildren<IScrollController>()) controller->SetScroll(this);
  float edgeOneSide = 0, edgeOtherSide = 0;
  InvalidateScrollRange(edgeOneSide, edgeOtherSide);
  // Recorded here so that the first OnLateUpdate doesn't take the initial data for a change.
  _lastDataLength = DataLength();
  _lastItemSize = ItemSize();
  PlaceAtStart(edgeOtherSide);
  UpdateItemPositions();

  if (itemSelectionMode == ItemSelectionMode::Custom) {
    if (_customItemSelectionModeSet) return;
    throw InvalidOperationException(
        "不能单独设置ItemSelectionMode为Custom模式，应当在代码中手动调用ChangeItemSelectionMode<"
        "T>()方法改变为Custom模式！");
  }
  // Code may have installed a selector already. A second one would select everything twice.
  const auto selectors = Owner()->GetComponents<ScrollPanelItemSelectorBase>();
  // A selector that is present but has no panel doesn't count, so the default is still installed
  // beside it.
  const auto isInstalled = [](const Ref<ScrollPanelItemSelectorBase>& selector) { return bool(selector->Panel()); };
  if (std::ranges::none_of(selectors, isInstalled)) ChangeItemSelectionMode(itemSelectionMode);
}

void ScrollPanel::MakeItems() {
  const float size = ItemSize();
  // A positive size implies a data source, since ItemSize gives 0 without one; that is why
  // _dataSource can be used right after.
  if (!(size > 0) || !_dataSource->templatePrefab) {
    Console::Error(fmt::format(
        "The ScrollPanel {} shows nothing: it needs a data source with a template and a positive "
        "item size.",
        Name()));
    return;
  }
  // One more than fits, because a partly scrolled list shows a piece of an item at both ends: a
  // panel of 300 with items of 100 shows four of them at a scroll value of 50.
  const int32_t count = Numbers::Truncate(std::ceil(ViewportSize / size)) + 1;
  // Only adds what is lacking. Items are never taken away when the panel shrinks; the surplus gets
  // the places that follow.
  for (auto i = static_cast<int32_t>(_items.size()); i < count; ++i) {
    const Ref<SceneObject> object = _dataSource->templatePrefab->Copy(container->Owner());
    object->SetName(fmt::format("ScrollItem{}", i));
    _items.push_back(object->AddComponent<ScrollPanelItem>());
  }
}

void ScrollPanel::PlaceAtStart(float edgeOtherSide) {
  RecalculateScrollOffset(edgeOtherSide);
  float start = 0;
  if (scrollPivotMode == ScrollPivot::Center) start = edgeOtherSide / 2;
  else if (scrollPivotMode == ScrollPivot::BottomOrRight) start = edgeOtherSide;
  container->SetAnchoredPosition(Along(initScrollVal.value_or(start)));
  _lastPosition = container->AnchoredPosition();
}

void ScrollPanel::InvalidateScrollRange(float& edgeOneSide, float& edgeOtherSide) {
  _scrollPivot = ItemSize() / 2;
  edgeOneSide = 0;
  // Ten items of 100 in a panel of 300 give 700 in a vertical list and -700 in a horizontal one.
  // Content shorter than the panel turns the sign round, hence the min and max below.
  edgeOtherSide =
      (ItemSize() * static_cast<float>(DataLength()) - ViewportSize) * static_cast<float>(GetScrollDirectionFlag());
  _minScrollVal = std::min(0.f, edgeOtherSide);
  _maxScrollVal = std::max(0.f, edgeOtherSide);
}

void ScrollPanel::RecalculateScrollOffset(float edgeOtherSide) {
  const float size = ItemSize();
  _scrollOffset = 0;
  if (!(size > 0)) return;
  // Shifts the snapping grid so that it fits the pivot. At the bottom or right, a panel of 250
  // with items of 100 gives 50, so 750, the end of a list of ten, is a snapping point.
  if (scrollPivotMode == ScrollPivot::Center) _scrollOffset = std::fmod(edgeOtherSide / 2, size);
  else if (scrollPivotMode == ScrollPivot::BottomOrRight) _scrollOffset = size - std::fmod(ViewportSize, size);
}

void ScrollPanel::ForceUpdate() {
  ViewportSize = SizeOfPanel();
  // An empty list stays empty here, as OnStart makes the first items.
  if (!_items.empty()) MakeItems();  // a larger panel needs more of them
  float edgeOneSide = 0, edgeOtherSide = 0;
  InvalidateScrollRange(edgeOneSide, edgeOtherSide);
  RecalculateScrollOffset(edgeOtherSide);
  UpdateItemPositions();
}

void ScrollPanel::UpdateItemPositions() {
  // A data source may call back into this from SetData. The nested call only leaves the mark, and
  // the next OnLateUpdate does the work.
  _isOutdated = _isFilling;
  if (_isFilling) return;
  float value = CurrentScrollVal();
  if (HardLimitScrollRange && !isInfiniteScroll) {
    value = std::clamp(value, _minScrollVal, _maxScrollVal);
    container->SetAnchoredPosition(Along(value));
  }
  const float size = ItemSize();
  const int32_t count = DataLength();
  const auto direction = static_cast<float>(GetScrollDirectionFlag());
  // The direction makes the place count upwards in both modes: 250 in a vertical list and -250 in
  // a horizontal one both give 2 for items of 100. Pulled before the start, it is negative.
  const int64_t first = size > 0 ? FloorToInt(value * direction / size) : 0;
  // Goes by index and copies the reference, because a ForceUpdate from within SetData can append
  // to _items and move its storage.
  for (size_t i = 0; i < _items.size(); ++i) {
    const Ref<ScrollPanelItem> item = _items[i];
    if (!item) continue;
    const int64_t place = first + static_cast<int64_t>(i);
    int64_t index = Wrap(place, count);
    if (dataArrangeMode == DataArrangeMode::Descend) index = count - 1 - index;
    item->GetTransform().As<UiTransform>()->SetAnchoredPosition(
        Along((size * static_cast<float>(place) + _scrollPivot) * -direction));
    item->DataIndex = static_cast<int32_t>(index);
    const bool isShown = count > 0 && (isInfiniteScroll || (place >= 0 && place < count));
    // Held from before SetData, which may destroy the item; the check below then finds the object
    // gone.
    const Ref<SceneObject> object = item->Owner();
    _isFilling = true;
    // Guarded keeps an error from skipping the reset of _isFilling, without which every later
    // update would be put off.
    if (isShown) Guarded([&] { _dataSource->SetData(object, item->DataIndex); });
    _isFilling = false;
    if (object && object->ActiveSelf() != isShown) object->SetActive(isShown);
  }
}

// Polls for changes in length, item size and panel size. New contents of the same length go
// unnoticed, so whoever changes them must call UpdateItemPositions.
void ScrollPanel::OnLateUpdate() {
  if (!container || !DataSource()) return;
  const int32_t count = DataLength();
  if (count != _lastDataLength || SizeOfPanel() != ViewportSize) ForceUpdate();
  _lastDataLength = count;
  const float size = ItemSize();
  if (size != _lastItemSize) ForceUpdate();
  _lastItemSize = size;
  if (container->AnchoredPosition() == _lastPosition && !_isOutdated) return;
  UpdateItemPositions();
  // Read again after the update, since a hard limit may have moved the container back.
  _lastPosition = container->AnchoredPosition();
}

void ScrollPanel::ChangeItemSelectionMode(ItemSelectionMode mode) {
  if (mode == ItemSelectionMode::Custom) {
    throw InvalidOperationException("不能单独设置Custom模式，应当调用ChangeItemSelectionMode<T>()方法！");
  }
  const bool byClick = mode == ItemSelectionMode::Click;
  const Ref<ScrollPanelItemSelectorBase> before =
      byClick ? Ref<ScrollPanelItemSelectorBase>(Owner()->GetComponent<ScrollPanelItemSelectorDrag>())
              : Ref<ScrollPanelItemSelectorBase>(Owner()->GetComponent<ScrollPanelItemSelectorClick>());
  if (before) {
    before->SetScroll(nullptr);
    Destroy(before);
  }
  if (byClick) Owner()->AddComponent<ScrollPanelItemSelectorClick>()->SetScroll(this);
  else Owner()->AddComponent<ScrollPanelItemSelectorDrag>()->SetScroll(this);
}

void ScrollPanel::ChangeItemSelectionMode(const TypeInfo& type) {
  // Checked before anything is touched, so a wrong type leaves the present selector in place.
  if (!TypeOf<ScrollPanelItemSelectorBase>().Accepts(type))
    throw ArgumentException(fmt::format("{} is no selector.", type.FullName()));
  _customItemSelectionModeSet = false;
  if (const auto before = Owner()->GetComponent<ScrollPanelItemSelectorBase>()) {
    before->SetScroll(nullptr);
    Destroy(before);
  }
  const auto selector = Owner()->AddComponent(type).As<ScrollPanelItemSelectorBase>();
  if (!selector) return;
  if (selector.As<ScrollPanelItemSelectorClick>()) {
    itemSelectionMode = ItemSelectionMode::Click;
  } else if (selector.As<ScrollPanelItemSelectorDrag>()) {
    itemSelectionMode = ItemSelectionMode::Drag;
  } else {
    itemSelectionMode = ItemSelectionMode::Custom;
    // Tells OnStart that the custom selector it can't create by itself is already there.
    _customItemSelectionModeSet = true;
  }
  selector->SetScroll(this);
}

void ScrollPanel::FireSelectEvent(const Ref<ScrollPanelItem>& item) {
  if (item) OnItemSelect(item);
}

}  // namespace Lumora::Nimbra::Interaction
