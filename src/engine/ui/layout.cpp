#include "engine/ui/layout.h"

#include <algorithm>

#include "engine/core/guarded.h"
#include "engine/scene/scene_object.h"

namespace Engine {
namespace {

std::vector<Ref<UiTransform>>& Waiting() {
  static auto& waiting = *new std::vector<Ref<UiTransform>>();
  return waiting;
}

struct Wish {
  Vector2 min, preferred, flexible;
};

Vector2 Larger(const Vector2& a, const Vector2& b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }

/// What the elements on a rectangle want. The highest priority that says anything decides, for each number by itself.
Wish WishOf(const Ref<UiTransform>& rectangle) {
  struct Said {
    float value = -1;
    int32_t priority = std::numeric_limits<int32_t>::min();
    void Take(float said, int32_t by) {
      if (said < 0 || by < priority) return;
      value = by > priority ? said : std::max(value, said);
      priority = by;
    }
  };
  Said said[6];
  auto take = [&](const Vector2& min, const Vector2& preferred, const Vector2& flexible, int32_t priority) {
    const float values[] = {min.x, min.y, preferred.x, preferred.y, flexible.x, flexible.y};
    for (size_t i = 0; i < 6; ++i) said[i].Take(values[i], priority);
  };
  for (const Ref<Component>& component : rectangle->Owner()->GetComponents<Component>()) {
    if (!component->IsActiveAndEnabled()) continue;
    if (const Ref<ILayoutElement> element = component.As<ILayoutElement>()) {
      take(element->MinSize(), element->PreferredSize(), element->FlexibleSize(), element->LayoutPriority());
    } else if (const Ref<Label> label = component.As<Label>()) {
      take({0, 0}, {label->PreferredWidth(), label->PreferredHeight()}, {-1, -1}, 0);
    } else if (const Ref<Image> image = component.As<Image>(); image && image->GetSprite()) {
      const bool isStretched = image->Kind() == ImageKind::Sliced || image->Kind() == ImageKind::Tiled;
      const Vector2 size = image->GetSprite()->GetRect().Size() / image->PixelsPerUnit();
      take({0, 0}, isStretched ? Vector2{0, 0} : size, {-1, -1}, 0);
    }
  }
  const Vector2 min{std::max(said[0].value, 0.f), std::max(said[1].value, 0.f)};
  return {
      min, Larger(min, {said[2].value, said[3].value}), {std::max(said[4].value, 0.f), std::max(said[5].value, 0.f)}};
}

std::vector<Ref<UiTransform>> ChildrenOf(const Component& group) {
  std::vector<Ref<UiTransform>> children;
  for (const auto& child : group.Owner()->Children()) {
    if (child->IsDestroyed() || !child->ActiveSelf()) continue;
    const Ref<UiTransform> rectangle = child->GetTransform().As<UiTransform>();
    const Ref<LayoutElement> element = child->GetComponent<LayoutElement>();
    if (rectangle && !(element && element->Enabled() && element->ignoreLayout)) children.push_back(rectangle);
  }
  return children;
}

/// Puts a child's upper left corner at a place counted from the group's own.
void Put(const Ref<UiTransform>& child, const Vector2& place, const Vector2& size) {
  child->SetAnchors({0, 1}, {0, 1});
  child->SetSizeDelta(size);
  const Vector2 pivot = child->Pivot();
  child->SetAnchoredPosition({place.x + size.x * pivot.x, -place.y - size.y * (1 - pivot.y)});
}

struct Box {
  float left, bottom, right, top;
  Vector2 inner;  // the group's size without its padding
};
Box BoxOf(const LayoutGroup& group) {
  const Vector2 size = group.GetTransform().As<UiTransform>()->GetRect().Size();
  const Vector4& padding = group.padding;
  return {padding.x, padding.y, padding.z, padding.w, size - Vector2{padding.x + padding.z, padding.y + padding.w}};
}
float ColumnOf(TextAnchor anchor) { return static_cast<float>(static_cast<int32_t>(anchor) % 3) / 2; }
float RowOf(TextAnchor anchor) { return static_cast<float>(static_cast<int32_t>(anchor) / 3) / 2; }

/// Children in one line, along x or along y.
void PlaceInLine(const LayoutGroup& group, float Vector2::* along, float Vector2::* across, bool controls,
                 bool expands) {
  const auto children = ChildrenOf(group);
  if (children.empty()) return;
  const Box box = BoxOf(group);
  std::vector<Wish> wishes;
  float min = 0, preferred = 0, flexible = 0;
  const float gaps = group.spacing * static_cast<float>(children.size() - 1);
  for (const auto& child : children) {
    Wish wish = WishOf(child);
    if (!controls) wish.min = wish.preferred = child->GetRect().Size();
    if (expands) wish.flexible.*along = std::max(wish.flexible.*along, 1.f);
    min += wish.min.*along;
    preferred += wish.preferred.*along;
    flexible += wish.flexible.*along;
    wishes.push_back(wish);
  }
  const float room = box.inner.*along - gaps, spare = std::max(room - preferred, 0.f);
  const float growth = preferred > min ? std::clamp((room - min) / (preferred - min), 0.f, 1.f) : 1;
  const bool isRow = along == &Vector2::x;
  const float unused = flexible > 0 ? 0 : spare;
  float next =
      (isRow ? box.left : box.top) + unused * (isRow ? ColumnOf(group.childAlignment) : RowOf(group.childAlignment));
  for (size_t i = 0; i < children.size(); ++i) {
    const Wish& wish = wishes[i];
    const float share = flexible > 0 ? spare * (wish.flexible.*along) / flexible : 0;
    const float length = std::lerp(wish.min.*along, wish.preferred.*along, growth) + share;
    const float width = controls && (expands || wish.flexible.*across > 0)
                            ? box.inner.*across
                            : std::min(wish.preferred.*across, std::max(box.inner.*across, wish.min.*across));
    const float aside =
        (box.inner.*across - width) * (isRow ? RowOf(group.childAlignment) : ColumnOf(group.childAlignment));
    Vector2 place, size;
    place.*along = next;
    place.*across = (isRow ? box.top : box.left) + aside;
    size.*along = controls ? length : wish.preferred.*along;
    size.*across = width;
    Put(children[i], place, size);
    next += length + group.spacing;
  }
}

Vector2 SumOf(const LayoutGroup& group, Vector2 Wish::* part) {
  const auto children = ChildrenOf(group);
  const bool isRow = dynamic_cast<const VerticalLayout*>(&group) == nullptr;
  Vector2 sum;
  for (const auto& child : children) {
    const Vector2 size = WishOf(child).*part;
    sum = isRow ? Vector2{sum.x + size.x, std::max(sum.y, size.y)} : Vector2{std::max(sum.x, size.x), sum.y + size.y};
  }
  const float gaps = children.empty() ? 0 : group.spacing * static_cast<float>(children.size() - 1);
  (isRow ? sum.x : sum.y) += gaps;
  return sum + Vector2{group.padding.x + group.padding.z, group.padding.y + group.padding.w};
}

void Fit(const ContentSizeFitter& fitter) {
  const Ref<UiTransform> rectangle = fitter.GetTransform().As<UiTransform>();
  const Vector2 wanted = WishOf(rectangle).preferred, size = rectangle->GetRect().Size();
  rectangle->SetSize({fitter.fitsWidth ? wanted.x : size.x, fitter.fitsHeight ? wanted.y : size.y});
}

}  // namespace

void LayoutGroup::OnEnable() { Layout::MarkForRebuild(GetTransform().As<UiTransform>()); }
void LayoutGroup::OnDisable() {}
Vector2 LayoutGroup::MinSize() const { return SumOf(*this, &Wish::min); }
Vector2 LayoutGroup::PreferredSize() const { return SumOf(*this, &Wish::preferred); }
Vector2 LayoutGroup::FlexibleSize() const { return {-1, -1}; }

void HorizontalLayout::Place() { PlaceInLine(*this, &Vector2::x, &Vector2::y, controlsChildren, expandsChildren); }
void VerticalLayout::Place() { PlaceInLine(*this, &Vector2::y, &Vector2::x, controlsChildren, expandsChildren); }

namespace {

struct FlowRow {
  size_t begin;  // the first child in it
  std::vector<Vector2> sizes;
  float width = 0, height = 0;
};
std::vector<FlowRow> RowsOf(const std::vector<Ref<UiTransform>>& children, float room, float spacing) {
  std::vector<FlowRow> rows;
  for (size_t i = 0; i < children.size(); ++i) {
    const Vector2 size = WishOf(children[i]).preferred;
    if (rows.empty() || rows.back().width + spacing + size.x > room) rows.push_back({.begin = i});
    FlowRow& row = rows.back();
    row.width += (row.sizes.empty() ? 0 : spacing) + size.x;
    row.height = std::max(row.height, size.y);
    row.sizes.push_back(size);
  }
  return rows;
}

}  // namespace

Vector2 FlowLayout::PreferredSize() const {
  const auto rows = RowsOf(ChildrenOf(*this), BoxOf(*this).inner.x, spacing);
  float height = padding.y + padding.w + (rows.empty() ? 0 : spacing * static_cast<float>(rows.size() - 1));
  for (const FlowRow& row : rows) height += row.height;
  return {LayoutGroup::PreferredSize().x, height};
}

void FlowLayout::Place() {
  const auto children = ChildrenOf(*this);
  const Box box = BoxOf(*this);
  float y = box.top;
  for (const FlowRow& row : RowsOf(children, box.inner.x, spacing)) {
    float x = box.left + (box.inner.x - row.width) * ColumnOf(childAlignment);
    for (size_t i = 0; i < row.sizes.size(); ++i) {
      Put(children[row.begin + i], {x, y}, {row.sizes[i].x, row.height});
      x += row.sizes[i].x + spacing;
    }
    y += row.height + spacing;
  }
}

void ContentSizeFitter::OnEnable() { Layout::MarkForRebuild(GetTransform().As<UiTransform>()); }

Vector2 Layout::MinSize(Ref<UiTransform> rectangle) { return WishOf(rectangle).min; }
Vector2 Layout::PreferredSize(Ref<UiTransform> rectangle) { return WishOf(rectangle).preferred; }

void Layout::MarkForRebuild(Ref<UiTransform> rectangle) {
  if (rectangle && std::ranges::find(Waiting(), rectangle) == Waiting().end())
    Waiting().push_back(std::move(rectangle));
}

void Layout::MarkGroup(const SceneObject& object) {
  if (object.GetComponent<LayoutGroup>()) MarkForRebuild(object.GetTransform().As<UiTransform>());
}

void Layout::RebuildNow(Ref<UiTransform> rectangle) {
  if (!rectangle) return;
  // Sizes follow from what is inside, so the deepest come first; places follow from what is around.
  const Ref<SceneObject> owner = rectangle->Owner();
  auto fitters = owner->GetComponentsInChildren<ContentSizeFitter>();
  for (size_t i = fitters.size(); i-- > 0;) {
    if (fitters[i]->Enabled()) Guarded([&] { Fit(*fitters[i]); });
  }
  for (const auto& group : owner->GetComponentsInChildren<LayoutGroup>()) {
    if (group->Enabled()) Guarded([&] { group->Place(); });
  }
}

void Layout::RebuildAll() {
  constexpr int kMostRounds = 4;  // placing may ask for more, but not for ever
  for (int round = 0; round < kMostRounds && !Waiting().empty(); ++round) {
    std::vector<Ref<UiTransform>> roots;
    for (Ref<UiTransform> rectangle : std::exchange(Waiting(), {})) {
      if (!rectangle) continue;
      // What lies around it may have to make room, too.
      for (Ref<Transform> above = rectangle->Parent(); above; above = above->Parent()) {
        const bool arranges =
            above->Owner()->GetComponent<LayoutGroup>() || above->Owner()->GetComponent<ContentSizeFitter>();
        if (!arranges || !above.As<UiTransform>()) break;
        rectangle = above.As<UiTransform>();
      }
      if (std::ranges::find(roots, rectangle) == roots.end()) roots.push_back(rectangle);
    }
    for (const auto& root : roots) RebuildNow(root);
  }
  Waiting().clear();
}

}  // namespace Engine
