#pragma once

#include <optional>

#include "engine/drawing/camera.h"

namespace Engine {

class LayoutElement;

using Axis = float Vector2::*;

/// How much room a rectangle wants along one axis.
struct LayoutWish {
  float min = 0, preferred = 0, flexible = 0;
};

/// The rectangle of an object on a canvas. Anchors say how it follows its parent's rectangle.
///
///     auto badge = icon->AddComponent<UiTransform>();        // takes the place of the plain transform
///     badge->SetAnchors({1, 1}, {1, 1});                     // the parent's upper right corner
///     badge->SetSizeDelta({40, 40});
///
/// All properties describe the same rectangle, so writing one changes others at once, and the order of writes matters.
class UiTransform : public Transform {
  REFLECT()
 public:
  UiTransform();

  /// The place of the lower left anchor in the parent's rectangle, from 0 to 1 on both axes.
  PROPERTY Vector2 AnchorMin() const { return _anchorMin; }
  void SetAnchorMin(const Vector2& anchor);
  PROPERTY Vector2 AnchorMax() const { return _anchorMax; }
  void SetAnchorMax(const Vector2& anchor);
  void SetAnchors(const Vector2& min, const Vector2& max);
  /// The place of the pivot in this rectangle, from 0 to 1 on both axes.
  PROPERTY Vector2 Pivot() const { return _pivot; }
  void SetPivot(const Vector2& pivot);
  /// The pivot's distance from the point that has the same relative place between the anchors.
  PROPERTY Vector2 AnchoredPosition() const { return _anchoredPosition; }
  void SetAnchoredPosition(const Vector2& position);
  PROPERTY Vector3 AnchoredPosition3D() const;
  void SetAnchoredPosition3D(const Vector3& position);
  /// How much larger this rectangle is than the one between the anchors.
  PROPERTY Vector2 SizeDelta() const { return _sizeDelta; }
  void SetSizeDelta(const Vector2& size);
  PROPERTY Vector2 OffsetMin() const;  ///< The way from the lower left anchor to the lower left corner.
  void SetOffsetMin(const Vector2& offset);
  PROPERTY Vector2 OffsetMax() const;  ///< The way from the upper right anchor to the upper right corner.
  void SetOffsetMax(const Vector2& offset);

  PROPERTY Rect GetRect() const;        ///< The rectangle in its own space, whose origin is the pivot.
  void SetSize(const Vector2& size);    ///< Gives the rectangle this size, whatever its anchors are.
  Array<Vector3> WorldCorners() const;  ///< The corners in the world: lower left, upper left, upper right, lower right.
  Array<Vector3> LocalCorners() const;

  // Where a point of the screen falls on the rectangle's plane. False when it doesn't. On an overlay no camera is needed.
  HIDDEN bool ScreenToLocal(const Vector2& screen, Ref<Camera> camera, Vector2& local) const;
  HIDDEN bool ScreenToWorld(const Vector2& screen, Ref<Camera> camera, Vector3& world) const;
  bool ContainsScreenPoint(const Vector2& screen, Ref<Camera> camera = nullptr) const;
  /// The box around this rectangle and all below it, in the space of `space`.
  Bounds BoundsWithChildren(Ref<Transform> space) const;
  HIDDEN bool IgnoresLayout() const;  ///< Whether a `LayoutElement` tells the layout around it to leave it alone.

 protected:
  HIDDEN void PlaceInParent() const override;
  HIDDEN void KeepPlace() override;
  HIDDEN void OnChildrenChange() override;

 private:
  Rect ParentRect() const;
  Vector2 Reference() const;  // the pivot's place between the anchors, in the parent's space
  void Resized();
  void MarkResized();  // this one and those below whose size follows from it

  friend class Layout;
  struct LayoutState {  // what `Layout` knows until something changes
    std::optional<LayoutWish> width, height;
    float heightIsForWidth = 0;
    bool isPlaced = false;  // whether all below has its place
  };
  HIDDEN LayoutState _layout;
  HIDDEN mutable Ref<LayoutElement> _element;
  HIDDEN mutable int64_t _elementVersion = -1;  // that of the components when `_element` was looked for
  MARK(Stored) Vector2 _anchorMin = { 0.5f, 0.5f };
  MARK(Stored) Vector2 _anchorMax = { 0.5f, 0.5f };
  MARK(Stored) Vector2 _anchoredPosition;
  MARK(Stored) Vector2 _sizeDelta = { 100, 100 };
  MARK(Stored) Vector2 _pivot = { 0.5f, 0.5f };
};

}  // namespace Engine
