#pragma once

#include <array>

#include "engine/ui/label.h"

namespace Engine {

/// A component implements this to say how much room its rectangle needs. A negative value makes no request. Heights are
/// asked for once the rectangle has its width, so they may depend on it. The answers are kept: call
/// `Layout.MarkForRebuild` when they change.
class ILayoutElement {
  REFLECT(interface)
 public:
  virtual ~ILayoutElement() = default;
  PROPERTY virtual Vector2 MinSize() const = 0;
  PROPERTY virtual Vector2 PreferredSize() const = 0;
  PROPERTY virtual Vector2 FlexibleSize() const = 0;
  PROPERTY virtual int32_t LayoutPriority() const = 0;
};

/// Base of the components that say how large rectangles are and where they stand. Their fields may be set at any time;
/// the next drawing shows it.
class LayoutComponent : public Component {
  REFLECT(Requires(UiTransform))
 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnParentChange() override { Mark(); }
  using Settings = std::array<float, 8>;
  HIDDEN virtual Settings GetSettings() const = 0;  ///< The values of all fields.

 private:
  friend class Layout;
  void Mark() const;
  Settings _settings{};  // as they were at the last look
};

class LayoutElement : public LayoutComponent, public ILayoutElement {
  REFLECT()
 public:
  PROPERTY bool ignoreLayout = false;  ///< Whether the layout around the rectangle leaves it alone.
  PROPERTY float minWidth = -1;
  PROPERTY float minHeight = -1;
  PROPERTY float preferredWidth = -1;
  PROPERTY float preferredHeight = -1;
  PROPERTY float flexibleWidth = -1;
  PROPERTY float flexibleHeight = -1;
  PROPERTY int32_t priority = 1;

  PROPERTY Vector2 MinSize() const override { return {minWidth, minHeight}; }
  PROPERTY Vector2 PreferredSize() const override { return {preferredWidth, preferredHeight}; }
  PROPERTY Vector2 FlexibleSize() const override { return {flexibleWidth, flexibleHeight}; }
  PROPERTY int32_t LayoutPriority() const override { return priority; }

 protected:
  HIDDEN Settings GetSettings() const override;
};

/// The base of components that place the rectangles below them.
class LayoutGroup : public LayoutComponent {
  REFLECT()
 public:
  PROPERTY Vector4 padding;  ///< The empty space at the left, bottom, right and top.
  PROPERTY TextAnchor childAlignment = TextAnchor::UpperLeft;
  PROPERTY float spacing = 0;

 protected:
  friend class Layout;
  using Children = std::vector<Ref<UiTransform>>;
  /// How much room the group wants for its children, without the padding.
  HIDDEN virtual LayoutWish WishFor(const Children& children, Axis axis) const = 0;
  /// Gives the children their lengths and places along an axis: first along x, then along y.
  HIDDEN virtual void Place(const Children& children, Axis axis) = 0;
  HIDDEN Settings GetSettings() const override;
  HIDDEN float Room(Axis axis) const;  ///< The group's own length without the padding.
  /// Puts a child at a place that is counted from the left or upper edge of the room.
  HIDDEN void Put(UiTransform& child, Axis axis, float place, float length) const;
};

/// Places its children in one line.
class LineLayout : public LayoutGroup {
  REFLECT()
 public:
  PROPERTY bool controlsChildren = true;  ///< Whether the layout also sets the children's sizes.
  PROPERTY bool expandsChildren = true;   ///< Whether the children share all room that is left.

 protected:
  HIDDEN virtual Axis Along() const = 0;
  HIDDEN LayoutWish WishFor(const Children& children, Axis axis) const override;
  HIDDEN void Place(const Children& children, Axis axis) override;
  HIDDEN Settings GetSettings() const override;

 private:
  LayoutWish WishOf(UiTransform& child, Axis axis) const;
};
class HorizontalLayout : public LineLayout {
  REFLECT()
 protected:
  HIDDEN Axis Along() const override { return &Vector2::x; }
};
class VerticalLayout : public LineLayout {
  REFLECT()
 protected:
  HIDDEN Axis Along() const override { return &Vector2::y; }
};
/// Places its children one after another, in as many rows as it takes. All children of a row have the same height.
class FlowLayout : public LayoutGroup {
  REFLECT()
 public:
  FlowLayout() { spacing = 5; }

 protected:
  HIDDEN LayoutWish WishFor(const Children& children, Axis axis) const override;
  HIDDEN void Place(const Children& children, Axis axis) override;

 private:
  struct Row;
  std::vector<Row> RowsOf(const Children& children) const;
};
/// Gives its rectangle the size that its content prefers. Below a layout that controls its children, it does nothing.
class ContentSizeFitter : public LayoutComponent {
  REFLECT()
 public:
  PROPERTY bool fitsWidth = false;
  PROPERTY bool fitsHeight = false;

 protected:
  HIDDEN Settings GetSettings() const override;
};

/// Places rectangles before each drawing, where something has changed: widths from top to bottom, and then heights,
/// which depend on them.
class Layout {
  REFLECT()
 public:
  static Vector2 MinSize(Ref<UiTransform> rectangle);
  /// The size that the rectangle's content prefers. The height is the one at the rectangle's present width.
  static Vector2 PreferredSize(Ref<UiTransform> rectangle);
  static void MarkForRebuild(Ref<UiTransform> rectangle);
  static void RebuildNow(Ref<UiTransform> rectangle);  ///< Brings all layouts up to date, with this one in any case.
  HIDDEN static void RebuildAll();                     ///< Places all rectangles that were marked.
  HIDDEN static void MarkResized(UiTransform& rectangle);

  /// What the components on a rectangle want. Ask for heights only when the rectangle has its width.
  HIDDEN static LayoutWish WishOf(UiTransform& rectangle, Axis axis);
  /// The rectangle's own length where no layout controls it.
  HIDDEN static float LengthOf(UiTransform& rectangle, Axis axis);

 private:
  static void PlaceBelow(UiTransform& rectangle, Axis axis);
};

}  // namespace Engine
