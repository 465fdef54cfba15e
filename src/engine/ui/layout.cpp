/*
 * Gives UI rectangles the sizes and places that their layout components ask for, and redoes only
 * what has changed. A mark clears what is kept about a rectangle and the layouts around it, and
 * puts the outermost of them on a waiting list. RebuildAll first compares the fields of the
 * enabled layouts with their last values, which may add marks, and then goes down from each
 * waiting rectangle twice, for widths and after that for heights. This order matters, because the
 * height of wrapped text or of a flow's rows depends on the width.
 */
#include "engine/ui/layout.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

constexpr Axis kX = &Vector2::x, kY = &Vector2::y;

// Holds the rectangles from which placing has to start. One may be in it twice, or be gone when
// its turn comes; RebuildAll skips both.
std::vector<Ref<UiTransform>>& Waiting() {
  static auto& waiting = *new std::vector<Ref<UiTransform>>();
  return waiting;
}
/// The rectangle that gives its children their sizes right now, which is no reason to place them anew.
const UiTransform* placing = nullptr;

std::vector<LayoutComponent*>& EnabledLayouts() {
  static auto& enabled = *new std::vector<LayoutComponent*>();
  return enabled;
}

template <class T>
Ref<T> EnabledOn(const UiTransform& rectangle) {
  for (const Ref<T>& component : rectangle.Owner()->GetComponents<T>()) {
    if (component->IsActiveAndEnabled()) return component;
  }
  return nullptr;
}

/// The rectangle whose layout places this one, or none.
Ref<UiTransform> PlacerOf(const UiTransform& rectangle) {
  const Ref<Transform> parent = rectangle.Parent();
  const Ref<UiTransform> above = parent ? parent.As<UiTransform>() : nullptr;
  return above && EnabledOn<LayoutGroup>(*above) && !rectangle.IgnoresLayout() ? above : nullptr;
}

std::vector<Ref<UiTransform>> ChildrenOf(const UiTransform& rectangle) {
  std::vector<Ref<UiTransform>> children;
  for (const auto& child : rectangle.Owner()->Children()) {
    if (child->IsDestroyed() || !child->ActiveSelf()) continue;
    Ref<UiTransform> place = child->GetTransform().As<UiTransform>();
    if (place && !place->IgnoresLayout()) children.push_back(std::move(place));
  }
  return children;
}

/// Collects what the components on one rectangle want. The highest priority that says anything decides, for each number
/// by itself.
class Wishes {
 public:
  // With a minimum of 10 at priority 0 and one of 5 at priority 1, the result is 5. At equal
  // priority, the larger would win.
  void Take(const LayoutWish& wish, int32_t priority) {
    _min.Take(wish.min, priority);
    _preferred.Take(wish.preferred, priority);
    _flexible.Take(wish.flexible, priority);
  }
  LayoutWish Result() const {
    const float min = std::max(_min.value, 0.f);
    return {min, std::max(min, _preferred.value), std::max(_flexible.value, 0.f)};
  }

 private:
  struct Number {
    float value = -1;
    int32_t priority = std::numeric_limits<int32_t>::min();
    void Take(float said, int32_t by) {
      // A negative number leaves the priority as it was, so a component that has nothing to say
      // doesn't silence those of lower priority.
      if (said < 0 || by < priority) return;
      value = by > priority ? said : std::max(value, said);
      priority = by;
    }
  };
  Number _min, _preferred, _flexible;
};

/// The part of the padding before the children, which is at the left or at the top, and the part behind them.
std::pair<float, float> PaddingOf(const LayoutGroup& group, Axis axis) {
  const Vector4& padding = group.padding;
  return axis == kX ? std::pair(padding.x, padding.z) : std::pair(padding.w, padding.y);
}
/// How much of the room that is left lies before the children, from 0 to 1.
float AlignmentOf(const LayoutGroup& group, Axis axis) {
  // This relies on TextAnchor listing three rows of three: MiddleRight is 5, which gives 2 / 2 = 1
  // along x and 1 / 2 = 0.5 along y.
  const auto anchor = static_cast<int32_t>(group.childAlignment);
  return static_cast<float>(axis == kX ? anchor % 3 : anchor / 3) / 2;
}
float GapsOf(const LayoutGroup& group, size_t count) {
  return count > 0 ? group.spacing * static_cast<float>(count - 1) : 0;
}
/// What a child gets that may have less than it prefers, but doesn't grow.
float LengthWithin(float room, const LayoutWish& wish) { return std::min(wish.preferred, std::max(room, wish.min)); }

}  // namespace

bool UiTransform::IgnoresLayout() const {
  const Ref<SceneObject> owner = Owner();
  if (const int64_t version = owner->ComponentVersion(); std::exchange(_elementVersion, version) != version)
    _element = owner->GetComponent<LayoutElement>();
  return _element && _element->Enabled() && _element->ignoreLayout;
}

void LayoutComponent::OnEnable() {
  EnabledLayouts().push_back(this);
  _settings = GetSettings();
  Mark();
}
void LayoutComponent::OnDisable() {
  std::erase(EnabledLayouts(), this);
  if (Owner()) Mark();
}
void LayoutComponent::Mark() const {
  const Ref<Transform> rectangle = GetTransform(), above = rectangle->Parent();
  Layout::MarkForRebuild(rectangle.As<UiTransform>());
  if (above) Layout::MarkForRebuild(above.As<UiTransform>());  // a child that now ignores its layout doesn't lead there
}

LayoutComponent::Settings LayoutElement::GetSettings() const {
  // RebuildAll notices a change only in values that are listed here. This fills all eight places
  // of Settings, so another field needs a longer array.
  return {ignoreLayout ? 1.f : 0.f, minWidth,      minHeight,      preferredWidth,
          preferredHeight,          flexibleWidth, flexibleHeight, static_cast<float>(priority)};
}
LayoutComponent::Settings LayoutGroup::GetSettings() const {
  return {padding.x, padding.y, padding.z, padding.w, static_cast<float>(childAlignment), spacing};
}
LayoutComponent::Settings LineLayout::GetSettings() const {
  Settings settings = LayoutGroup::GetSettings();
  settings[6] = controlsChildren;
  settings[7] = expandsChildren;
  return settings;
}
LayoutComponent::Settings ContentSizeFitter::GetSettings() const {
  return {fitsWidth ? 1.f : 0.f, fitsHeight ? 1.f : 0.f};
}

float LayoutGroup::Room(Axis axis) const {
  const auto [before, behind] = PaddingOf(*this, axis);
  return std::max(GetTransform().As<UiTransform>()->GetRect().Size().*axis - before - behind, 0.f);
}

void LayoutGroup::Put(UiTransform& child, Axis axis, float place, float length) const {
  place += PaddingOf(*this, axis).first;
  Vector2 min = child.AnchorMin(), max = child.AnchorMax(), size = child.SizeDelta(),
          position = child.AnchoredPosition();
  const float pivot = child.Pivot().*axis;
  // Both anchors go to the left or upper edge, so the size delta is the length itself. The other
  // axis keeps its values, which lets the two passes run apart.
  min.*axis = max.*axis = axis == kX ? 0 : 1;
  size.*axis = length;
  // The position is that of the pivot, and y points up: a place of 10 and a length of 20 with the
  // pivot in the middle give 20 along x and -20 along y.
  position.*axis = axis == kX ? place + length * pivot : -place - length * (1 - pivot);
  child.SetAnchors(min, max);
  child.SetSizeDelta(size);
  child.SetAnchoredPosition(position);
}

LayoutWish LineLayout::WishOf(UiTransform& child, Axis axis) const {
  if (controlsChildren) return Layout::WishOf(child, axis);
  // A child that isn't controlled asks for exactly its own length, so Place can neither shrink nor
  // stretch it. LengthOf lets a ContentSizeFitter on it decide.
  const float length = Layout::LengthOf(child, axis);
  return {length, length, 0};
}

LayoutWish LineLayout::WishFor(const Children& children, Axis axis) const {
  LayoutWish all;
  for (const auto& child : children) {
    const LayoutWish wish = WishOf(*child, axis);
    if (axis == Along()) all = {all.min + wish.min, all.preferred + wish.preferred};
    else all = {std::max(all.min, wish.min), std::max(all.preferred, wish.preferred)};
  }
  const float gaps = axis == Along() ? GapsOf(*this, children.size()) : 0;
  return {all.min + gaps, all.preferred + gaps};
}

void LineLayout::Place(const Children& children, Axis axis) {
  const float room = Room(axis), alignment = AlignmentOf(*this, axis);
  if (axis != Along()) {
    for (const auto& child : children) {
      const LayoutWish wish = WishOf(*child, axis);
      const bool fills = controlsChildren && (expandsChildren || wish.flexible > 0);
      // With a room of 100, a centred child that prefers 40 and doesn't fill starts at 30. One
      // that can't go below 120 starts at -10 and sticks out at both ends.
      const float length = fills ? room : LengthWithin(room, wish);
      Put(*child, axis, (room - length) * alignment, length);
    }
    return;
  }
  std::vector<LayoutWish> wishes;
  LayoutWish all;
  for (const auto& child : children) {
    LayoutWish& wish = wishes.emplace_back(WishOf(*child, axis));
    if (expandsChildren) wish.flexible = std::max(wish.flexible, 1.f);
    all = {all.min + wish.min, all.preferred + wish.preferred, all.flexible + wish.flexible};
  }
  const float length = room - GapsOf(*this, children.size()), spare = std::max(length - all.preferred, 0.f);
  // Between the minimum and the preferred sum, all children grow by the same fraction. With
  // minimums of 20 and 20, preferred lengths of 60 and 100 and a length of 100, it is (100 - 40) /
  // (160 - 40) = 0.5, which gives 40 and 60. Equal sums leave nothing to divide by, so 1 is taken.
  const float growth =
      all.preferred > all.min ? std::clamp((length - all.min) / (all.preferred - all.min), 0.f, 1.f) : 1;
  float next = all.flexible > 0 ? 0 : spare * alignment;
  for (size_t i = 0; i < children.size(); ++i) {
    const LayoutWish& wish = wishes[i];
    const float own = std::lerp(wish.min, wish.preferred, growth);
    // A spare length of 60 is split into 20 and 40 for flexible values of 1 and 2. Children that
    // aren't controlled keep their size, but the next one still moves on by the share, which
    // spreads them out.
    const float share = all.flexible > 0 ? spare * wish.flexible / all.flexible : 0;
    Put(*children[i], axis, next, controlsChildren ? own + share : own);
    next += own + share + spacing;
  }
}

struct FlowLayout::Row {
  Children children;
  float width = 0;
  float Height() const {
    float height = 0;
    for (const auto& child : children) height = std::max(height, Layout::WishOf(*child, kY).preferred);
    return height;
  }
};

std::vector<FlowLayout::Row> FlowLayout::RowsOf(const Children& children) const {
  std::vector<Row> rows;
  const float room = Room(kX);
  for (const auto& child : children) {
    const float width = LengthWithin(room, Layout::WishOf(*child, kX));
    // In a room of 100 with a spacing of 5, widths of 40, 40 and 30 make two rows: 85 still fits,
    // 120 doesn't. A child that is wider than the room gets a row of its own.
    if (rows.empty() || rows.back().width + spacing + width > room) rows.push_back({{child}, width});
    else {
      rows.back().children.push_back(child);
      rows.back().width += spacing + width;
    }
  }
  return rows;
}

LayoutWish FlowLayout::WishFor(const Children& children, Axis axis) const {
  LayoutWish all;
  if (axis == kX) {  // all in a single row
    for (const auto& child : children) {
      const LayoutWish wish = Layout::WishOf(*child, axis);
      all = {std::max(all.min, wish.min), all.preferred + wish.preferred};
    }
    all.preferred += GapsOf(*this, children.size());
    return all;
  }
  const std::vector<Row> rows = RowsOf(children);
  for (const Row& row : rows) all.preferred += row.Height();
  all.preferred += GapsOf(*this, rows.size());
  return all;
}

void FlowLayout::Place(const Children& children, Axis axis) {
  float y = 0;
  for (const Row& row : RowsOf(children)) {
    float x = (Room(kX) - row.width) * AlignmentOf(*this, kX);
    // During the pass along x the children don't have their new widths yet, so no heights are
    // asked for and y means nothing.
    const float height = axis == kX ? 0 : row.Height();
    for (const auto& child : row.children) {
      const float width = LengthWithin(Room(kX), Layout::WishOf(*child, kX));
      if (axis == kX) Put(*child, axis, x, width);
      else Put(*child, axis, y, height);
      x += width + spacing;
    }
    y += height + spacing;
  }
}

LayoutWish Layout::WishOf(UiTransform& rectangle, Axis axis) {
  UiTransform::LayoutState& state = rectangle._layout;
  const float width = axis == kX ? 0 : rectangle.GetRect().width;
  std::optional<LayoutWish>& known = axis == kX ? state.width : state.height;
  // A kept height counts only for the width it was worked out for. A rectangle that becomes
  // narrower thus asks again, though nobody marked it.
  if (known && (axis == kX || state.heightIsForWidth == width)) return *known;
  Wishes wishes;
  for (const Ref<Component>& component : rectangle.Owner()->GetComponents<Component>()) {
    if (!component->IsActiveAndEnabled()) continue;
    if (const Ref<LayoutGroup> group = component.As<LayoutGroup>()) {
      const auto [before, behind] = PaddingOf(*group, axis);
      const LayoutWish wish = group->WishFor(ChildrenOf(rectangle), axis);
      // A group passes -1 as its flexible wish, which leaves that number to others. Its wishes
      // count at priority 0, so a LayoutElement with its default of 1 overrides them.
      wishes.Take({wish.min + before + behind, wish.preferred + before + behind, -1}, 0);
    } else if (const Ref<Label> label = component.As<Label>()) {
      wishes.Take({0, axis == kX ? label->PreferredWidth() : label->PreferredHeight(), -1}, 0);
    } else if (const Ref<Image> image = component.As<Image>()) {
      if (!image->GetSprite()) continue;
      const bool isStretched = image->Kind() == ImageKind::Sliced || image->Kind() == ImageKind::Tiled;
      Vector2 size = image->GetSprite()->GetRect().Size() / image->PixelsPerUnit();
      // A photo for which there is less width than it has needs less height, too.
      if (axis == kY && image->PreserveAspect() && width < size.x) size.y *= width / size.x;
      wishes.Take({0, isStretched ? 0 : size.*axis, -1}, 0);
    } else if (const Ref<ILayoutElement> element = component.As<ILayoutElement>()) {
      Guarded([&] {
        wishes.Take({element->MinSize().*axis, element->PreferredSize().*axis, element->FlexibleSize().*axis},
                    element->LayoutPriority());
      });
    }
  }
  if (axis == kY) state.heightIsForWidth = width;
  return known.emplace(wishes.Result());
}

float Layout::LengthOf(UiTransform& rectangle, Axis axis) {
  const Ref<ContentSizeFitter> fitter = EnabledOn<ContentSizeFitter>(rectangle);
  const bool fits = fitter && (axis == kX ? fitter->fitsWidth : fitter->fitsHeight);
  return fits ? WishOf(rectangle, axis).preferred : rectangle.GetRect().Size().*axis;
}

Vector2 Layout::MinSize(Ref<UiTransform> rectangle) {
  RebuildAll();
  return {WishOf(*rectangle, kX).min, WishOf(*rectangle, kY).min};
}
Vector2 Layout::PreferredSize(Ref<UiTransform> rectangle) {
  RebuildAll();
  return {WishOf(*rectangle, kX).preferred, WishOf(*rectangle, kY).preferred};
}

void Layout::MarkForRebuild(Ref<UiTransform> rectangle) {
  if (!rectangle) return;
  // What lies around it may have to make room, too.
  for (Ref<UiTransform> above = rectangle; above; above = PlacerOf(*above)) {
    // Each layout on the way up may have counted this rectangle in its own wishes, so those are
    // dropped as well. Only the outermost one is queued, as PlaceBelow finds the way down again.
    above->_layout = {};
    rectangle = above;
  }
  Waiting().push_back(rectangle);
}

void Layout::MarkResized(UiTransform& rectangle) {
  // The wishes are kept, since a height is checked against its width anyway. When the layout above
  // is just placing this rectangle, nothing is queued: PlaceBelow goes on to the child because
  // isPlaced is now false.
  rectangle._layout.isPlaced = false;
  const Ref<UiTransform> above = PlacerOf(rectangle);
  if (!above) Waiting().emplace_back(&rectangle);
  else if (above.Get() != placing) MarkForRebuild(above);
}

/// Places all that layouts below a rectangle place, where something has changed.
void Layout::PlaceBelow(UiTransform& rectangle, Axis axis) {
  if (const Ref<LayoutGroup> group = EnabledOn<LayoutGroup>(rectangle)) {
    const auto children = ChildrenOf(rectangle);
    placing = &rectangle;
    group->Place(children, axis);
    placing = nullptr;
    for (const auto& child : children) {
      if (!child->_layout.isPlaced) PlaceBelow(*child, axis);
    }
  }
  // Only the second pass finishes a rectangle. Setting this after the widths would keep the pass
  // for heights from reaching it.
  if (axis == kY) rectangle._layout.isPlaced = true;
}

void Layout::RebuildNow(Ref<UiTransform> rectangle) {
  MarkForRebuild(std::move(rectangle));
  RebuildAll();
}

void Layout::RebuildAll() {
  for (LayoutComponent* component : EnabledLayouts()) {
    const auto settings = component->GetSettings();
    // The fields are plain values, so a change shows only in this comparison. The new values are
    // stored at once, and one change marks the component just once.
    if (std::exchange(component->_settings, settings) != settings && component->Owner()) component->Mark();
  }
  constexpr int kMostRounds = 4;  // placing may ask for more, but not for ever in one frame
  for (int round = 0; round < kMostRounds && !Waiting().empty(); ++round) {
    // The list is emptied first, so that marks made while placing go into the next round and don't
    // disturb this loop. What is left after the last round waits for the next call.
    for (const Ref<UiTransform>& rectangle : std::exchange(Waiting(), {})) {
      if (!rectangle || rectangle->_layout.isPlaced) continue;
      Guarded([&] {
        for (const Axis axis : {kX, kY}) {
          Vector2 size = rectangle->GetRect().Size();
          const float before = std::exchange(size.*axis, LengthOf(*rectangle, axis));
          if (size.*axis != before) rectangle->SetSize(size);
          PlaceBelow(*rectangle, axis);
        }
      });
      placing = nullptr;  // an error may have left it
    }
  }
}

}  // namespace Engine
