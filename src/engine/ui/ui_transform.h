#pragma once

#include "engine/drawing/camera.h"

namespace Engine {

/// The rectangle of something on a canvas, held by anchors in its parent's rectangle.
///
///     auto badge = icon->AddComponent<UiTransform>();        // takes the place of the plain transform
///     badge->SetAnchors({1, 1}, {1, 1});                     // the parent's upper right corner
///     badge->SetSizeDelta({40, 40});
///
/// All members are views of one state, so writing one moves the others at once, and the order of writes matters.
class UiTransform : public Transform {
  REFLECT()
 public:
  UiTransform();

  PROPERTY Vector2 AnchorMin() const { return _anchorMin; }  ///< Parts of the parent's size, from the lower left.
  void SetAnchorMin(const Vector2& anchor);
  PROPERTY Vector2 AnchorMax() const { return _anchorMax; }
  void SetAnchorMax(const Vector2& anchor);
  void SetAnchors(const Vector2& min, const Vector2& max);
  PROPERTY Vector2 Pivot() const { return _pivot; }  ///< A part of its own size.
  void SetPivot(const Vector2& pivot);
  /// The pivot as seen from the same place between the anchors.
  PROPERTY Vector2 AnchoredPosition() const { return _anchoredPosition; }
  void SetAnchoredPosition(const Vector2& position);
  PROPERTY Vector3 AnchoredPosition3D() const;
  void SetAnchoredPosition3D(const Vector3& position);
  PROPERTY Vector2 SizeDelta() const { return _sizeDelta; }  ///< Its size without that between the anchors.
  void SetSizeDelta(const Vector2& size);
  PROPERTY Vector2 OffsetMin() const;  ///< From the lower left anchor to the same corner.
  void SetOffsetMin(const Vector2& offset);
  PROPERTY Vector2 OffsetMax() const;  ///< From the upper right anchor to the same corner.
  void SetOffsetMax(const Vector2& offset);

  PROPERTY Rect GetRect() const;        ///< In its own space, where the pivot is the origin.
  void SetSize(const Vector2& size);    ///< Whatever the anchors are.
  Array<Vector3> WorldCorners() const;  ///< Lower left, upper left, upper right, lower right.
  Array<Vector3> LocalCorners() const;

  // Where a point of the screen falls on the rectangle's plane. False when it doesn't. On an overlay no camera is needed.
  HIDDEN bool ScreenToLocal(const Vector2& screen, Ref<Camera> camera, Vector2& local) const;
  HIDDEN bool ScreenToWorld(const Vector2& screen, Ref<Camera> camera, Vector3& world) const;
  bool ContainsScreenPoint(const Vector2& screen, Ref<Camera> camera = nullptr) const;
  /// Of this rectangle and all below, in the space of `space`.
  Bounds BoundsWithChildren(Ref<Transform> space) const;

 protected:
  HIDDEN void PlaceInParent() const override;
  HIDDEN void KeepPlace() override;

 private:
  Rect ParentRect() const;
  Vector2 Reference() const;  // the pivot's place between the anchors, in the parent's space
  void Resized();
  MARK(Stored) Vector2 _anchorMin = { 0.5f, 0.5f };
  MARK(Stored) Vector2 _anchorMax = { 0.5f, 0.5f };
  MARK(Stored) Vector2 _anchoredPosition;
  MARK(Stored) Vector2 _sizeDelta = { 100, 100 };
  MARK(Stored) Vector2 _pivot = { 0.5f, 0.5f };
};

}  // namespace Engine
