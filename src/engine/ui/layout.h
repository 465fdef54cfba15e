#pragma once

#include "engine/ui/label.h"

namespace Engine {

/// Components of this kind say how much room their rectangle wants. Negative values say nothing.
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

/// Base of what places the rectangles below it.
class LayoutGroup : public Component, public ILayoutElement {
  REFLECT(Requires(UiTransform))
 public:
  MARK(Stored) PROPERTY Vector4 padding;  ///< Left, bottom, right, top.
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
/// One behind another, in as many rows as it takes; children are as high as their row.
class FlowLayout : public LayoutGroup {
  REFLECT()
 public:
  FlowLayout() { spacing = 5; }

 protected:
  HIDDEN void Place() override;
};
/// Makes a rectangle as large as what is in it prefers.
class ContentSizeFitter : public Component {
  REFLECT(Requires(UiTransform))
 public:
  MARK(Stored) PROPERTY bool fitsWidth = false;
  MARK(Stored) PROPERTY bool fitsHeight = false;

 protected:
  void OnEnable() override;
};

/// When and how rectangles are placed: before drawing, where something changed.
class Layout {
  REFLECT()
 public:
  static Vector2 MinSize(Ref<UiTransform> rectangle);
  static Vector2 PreferredSize(Ref<UiTransform> rectangle);
  static void MarkForRebuild(Ref<UiTransform> rectangle);
  static void RebuildNow(Ref<UiTransform> rectangle);
  HIDDEN static void RebuildAll();  ///< What was marked.
};

}  // namespace Engine
