#pragma once

#include "engine/scene/component.h"
#include "engine/ui/ui_transform.h"

namespace Engine {

enum class CanvasMode { Overlay, BeforeCamera, World };

/// Shows the widgets below its object: over everything, in front of a camera, or in the world. On an overlay canvas one
/// unit is a pixel of the screen. A canvas below which nothing changes costs next to nothing.
class Canvas : public Component {
  REFLECT(Requires(UiTransform), Single)
 public:
  MARK(name("mode")) PROPERTY CanvasMode Mode() const { return _mode; }
  /// A canvas that becomes one of the world stands where its object did before it was brought to the screen, but for what
  /// code has changed since.
  void SetMode(CanvasMode mode);
  PROPERTY Ref<Camera> camera;
  PROPERTY float planeDistance = 100;  ///< The distance of the canvas from its camera.
  /// Canvases with a higher order lie over those with a lower one. Where orders and distances are equal, canvases below the
  /// same one lie as their objects do in the tree. Of others, the one that was switched on last lies in front.
  PROPERTY int32_t sortingOrder = 0;
  /// Whether a canvas below another one uses its own sorting order. Otherwise it is drawn in its place among its siblings.
  PROPERTY bool OverridesSorting() const { return _overridesSorting; }
  void SetOverridesSorting(bool overrides);

  /// The number of the screen's pixels in one unit of the canvas.
  PROPERTY float ScaleFactor() const { return _scaleFactor; }
  void SetScaleFactor(float factor);
  PROPERTY bool IsRoot() const;
  PROPERTY Ref<Canvas> Root() const;
  HIDDEN Ref<Canvas> Above() const;  ///< The canvas around this one, or none.
  /// All canvases that are drawn by themselves, those at the back first. Others are drawn with the one around them.
  HIDDEN static std::vector<Ref<Canvas>> All();
  /// The place of an object below this canvas: its number among its siblings, after those of the objects between them.
  /// Widgets are drawn in the order of their places.
  HIDDEN std::vector<int32_t> PlaceOf(Ref<SceneObject> object) const;
  HIDDEN bool IsDrawnByItself() const { return _overridesSorting || IsRoot(); }
  /// Whether the canvas lies over all that cameras draw. One before a camera does so, too, while it has no camera.
  HIDDEN bool IsOverlay() const;
  /// The camera through which pointers hit the canvas; none for an overlay. A canvas in the world that has no camera of its
  /// own is seen by the main one.
  PROPERTY Ref<Camera> EventCamera() const;
  /// The point whose distance from a camera tells what lies in front. Canvases in the plane of the outermost one around them
  /// share its point, even if the plane is seen from the side.
  HIDDEN Vector3 SortingPoint() const;
  PROPERTY Rect PixelRect() const;
  Vector2 SnapToPixels(const Vector2& screen) const;
  /// Brings the layout and the widgets' triangles up to date now. Otherwise that happens when the frame is drawn.
  static void UpdateAll();

 protected:
  void OnEnable() override;
  void OnDisable() override;
  void OnDestroy() override;

 private:
  friend class CanvasPainter;
  struct Placement {
    REFLECT(struct)
    Vector2 size;
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
    HIDDEN bool operator==(const Placement&) const = default;
  };
  void Place();  // where its mode wants it
  void MoveTo(const Placement& placement);
  Placement Placed() const;    // where its transform is now
  Placement Unplaced() const;  // the same, without what `Place` has made of it
  // Copies have these two as well: where it stood before `Place`, and where it stood afterwards.
  MARK(Stored) Placement _before;
  MARK(Stored) Placement _placed;
  uint64_t _turn = 0;           // higher than those of canvases that were switched on before
  HIDDEN Placement _wanted;     // like `_placed`, but not rounded as the transform does
  uint32_t _placedVersion = 0;  // the transform's, once it stood there
  MARK(Stored) CanvasMode _mode = CanvasMode::Overlay;
  MARK(Stored) float _scaleFactor = 1;
  MARK(Stored) bool _overridesSorting = false;
};

enum class CanvasScaleMode { ConstantPixels, ScaleWithScreen };
enum class ScreenMatch { WidthOrHeight, Expand, Shrink };

/// Keeps a canvas as large in units as a reference screen, whatever the real one is.
class CanvasScaler : public Component {
  REFLECT(Requires(Canvas))
 public:
  PROPERTY CanvasScaleMode scaleMode = CanvasScaleMode::ConstantPixels;
  PROPERTY float scaleFactor = 1;
  PROPERTY Vector2 referenceResolution = {800, 600};
  PROPERTY ScreenMatch screenMatch = ScreenMatch::WidthOrHeight;
  /// At 0 the scale follows the screen's width, at 1 its height, and between them both.
  PROPERTY float match = 0;
  HIDDEN void Scale();  ///< Scales the canvas now. Otherwise that happens before it is drawn.

 protected:
  void OnEnable() override { Scale(); }
};

/// Fades everything below its object, and switches whether that reacts to touches.
class OpacityGroup : public Component {
  REFLECT()
 public:
  PROPERTY float Alpha() const { return _alpha; }
  void SetAlpha(float alpha);
  PROPERTY bool interactable = true;
  PROPERTY bool blocksPointers = true;
  PROPERTY bool IgnoresParents() const { return _ignoresParents; }
  void SetIgnoresParents(bool ignores);

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  MARK(Stored) float _alpha = 1;
  MARK(Stored) bool _ignoresParents = false;
};

}  // namespace Engine
