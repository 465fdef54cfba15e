#pragma once

#include "engine/ui/label.h"

namespace Engine {

/// A component implements this to say how much room its rectangle needs. A negative value makes no request.
class ILayoutElement {
  REFLECT(interface)
 public:
  virtual ~ILayoutElement() = default;
  PROPERTY virtual Vector2 MinSize() const = 0;
  PROPERTY virtual Vector2 PreferredSize() const = 0;
  PROPERTY virtual Vector2 FlexibleSize() const = 0;
  PROPERTY virtual int32_t LayoutPriority() const = 0;
};

class LayoutElement : public Component, public ILayoutElement {
  REFLECT(Requires(UiTransform))
 public:
  MARK(Stored) PROPERTY bool ignoreLayout = false;
  MARK(Stored) PROPERTY float minWidth = -1;
  MARK(Stored) PROPERTY float minHeight = -1;
  MARK(Stored) PROPERTY float preferredWidth = -1;
  MARK(Stored) PROPERTY float preferredHeight = -1;
  MARK(Stored) PROPERTY float flexibleWidth = -1;
  MARK(Stored) PROPERTY float flexibleHeight = -1;
  MARK(Stored) PROPERTY int32_t priority = 1;

  PROPERTY Vector2 MinSize() const override { return {minWidth, minHeight}; }
  PROPERTY Vector2 PreferredSize() const override { return {preferredWidth, preferredHeight}; }
  PROPERTY Vector2 FlexibleSize() const override { return {flexibleWidth, flexibleHeight}; }
  PROPERTY int32_t LayoutPriority() const override { return priority; }
};

/// The base of components that place the rectangles below them.
class LayoutGroup : public Component, public ILayoutElement {
  REFLECT(Requires(UiTransform))
 public:
  MARK(Stored) PROPERTY Vector4 padding;  ///< The empty space at the left, bottom, right and top.
  MARK(Stored) PROPERTY TextAnchor childAlignment = TextAnchor::UpperLeft;
  MARK(Stored) PROPERTY float spacing = 0;

  PROPERTY Vector2 MinSize() const override;
  PROPERTY Vector2 PreferredSize() const override;
  PROPERTY Vector2 FlexibleSize() const override;
  PROPERTY int32_t LayoutPriority() const override { return 0; }

 protected:
  void OnEnable() override;
  void OnDisable() override;
  friend class Layout;
  HIDDEN virtual void Place() = 0;
};

class HorizontalLayout : public LayoutGroup {
  REFLECT()
 public:
  MARK(Stored) PROPERTY bool controlsChildren = true;
  MARK(Stored) PROPERTY bool expandsChildren = true;

 protected:
  HIDDEN void Place() override;
};
class VerticalLayout : public LayoutGroup {
  REFLECT()
 public:
  MARK(Stored) PROPERTY bool controlsChildren = true;
  MARK(Stored) PROPERTY bool expandsChildren = true;

 protected:
  HIDDEN void Place() override;
};
/// Places its children one after another, in as many rows as it takes. All children of a row have the same height.
class FlowLayout : public LayoutGroup {
  REFLECT()
 public:
  FlowLayout() { spacing = 5; }
  /// The width of a single row, and the height that the rows take at the layout's present width.
  PROPERTY Vector2 PreferredSize() const override;

 protected:
  HIDDEN void Place() override;
};
/// Gives its rectangle the size that its content prefers.
class ContentSizeFitter : public Component {
  REFLECT(Requires(UiTransform))
 public:
  MARK(Stored) PROPERTY bool fitsWidth = false;
  MARK(Stored) PROPERTY bool fitsHeight = false;

 protected:
  void OnEnable() override;
};

/// Places rectangles before each drawing, where something has changed.
class Layout {
  REFLECT()
 public:
  static Vector2 MinSize(Ref<UiTransform> rectangle);
  static Vector2 PreferredSize(Ref<UiTransform> rectangle);
  static void MarkForRebuild(Ref<UiTransform> rectangle);
  HIDDEN static void MarkGroup(const SceneObject& object);  ///< Marks the object only if it has a layout group.
  static void RebuildNow(Ref<UiTransform> rectangle);
  HIDDEN static void RebuildAll();  ///< Places all rectangles that were marked.
};

}  // namespace Engine
