#pragma once

#include "engine/scene/component.h"
#include "engine/ui/ui_transform.h"

namespace Engine {

enum class CanvasMode { Overlay, BeforeCamera, World };

/// Where widgets are drawn: over everything, before a camera, or in the world. On an overlay a unit is a pixel of the
/// screen. Everything below it that didn't change is drawn again from what the device has already.
class Canvas : public Component {
  REFLECT(Requires(UiTransform), Single)
 public:
  MARK(Stored) PROPERTY CanvasMode mode = CanvasMode::Overlay;
  MARK(Stored) PROPERTY Ref<Camera> camera;
  MARK(Stored) PROPERTY float planeDistance = 100;  ///< From the camera.
  MARK(Stored) PROPERTY int32_t sortingOrder = 0;
  MARK(Stored) PROPERTY bool overridesSorting = false;  ///< For a canvas below another one.
  MARK(Stored) PROPERTY bool pixelPerfect = false;

  PROPERTY float ScaleFactor() const { return _scaleFactor; }  ///< Pixels of the screen to a unit.
  void SetScaleFactor(float factor);
  PROPERTY bool IsRoot() const;
  PROPERTY Ref<Canvas> Root() const;
  HIDDEN static std::vector<Ref<Canvas>> All();  ///< The enabled roots, those behind first.
  PROPERTY Ref<Camera> EventCamera() const;      ///< That pointers look through; none on an overlay.
  PROPERTY Rect PixelRect() const;
  Vector2 SnapToPixels(const Vector2& screen) const;
  static void UpdateAll();  ///< Brings layout and pictures up to date now, not at the frame's drawing.

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  friend class CanvasPainter;
  void Place();  // where its mode wants it
  MARK(Stored) float _scaleFactor = 1;
};

enum class CanvasScaleMode { ConstantPixels, ScaleWithScreen };
enum class ScreenMatch { WidthOrHeight, Expand, Shrink };

/// Keeps a canvas as large in units as a reference screen, whatever the real one is.
class CanvasScaler : public Component {
  REFLECT(Requires(Canvas))
 public:
  MARK(Stored) PROPERTY CanvasScaleMode scaleMode = CanvasScaleMode::ConstantPixels;
  MARK(Stored) PROPERTY float scaleFactor = 1;
  MARK(Stored) PROPERTY Vector2 referenceResolution = { 800, 600 };
  MARK(Stored) PROPERTY ScreenMatch screenMatch = ScreenMatch::WidthOrHeight;
  MARK(Stored) PROPERTY float match = 0;  ///< 0 follows the width, 1 the height.
  MARK(Stored) PROPERTY float referencePixelsPerUnit = 100;

 protected:
  void OnEnable() override;
  void OnUpdate() override;
};

/// Fades and switches everything below its object.
class OpacityGroup : public Component {
  REFLECT()
 public:
  PROPERTY float Alpha() const { return _alpha; }
  void SetAlpha(float alpha);
  MARK(Stored) PROPERTY bool interactable = true;
  MARK(Stored) PROPERTY bool blocksPointers = true;
  MARK(Stored) PROPERTY bool ignoresParents = false;

 private:
  MARK(Stored) float _alpha = 1;
};

}  // namespace Engine
