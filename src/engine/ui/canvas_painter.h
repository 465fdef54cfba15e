#pragma once

#include "engine/ui/graphic.h"

namespace Engine {

/// Draws canvases. What a canvas shows is kept as batches of triangles that the device has already; only a canvas below
/// which something changed is put together anew.
class CanvasPainter {
 public:
  /// Call this when something on the canvas above `object` has changed.
  static void MarkChanged(const SceneObject* object);
  static void UpdateAll();     ///< Layout, then triangles.
  static void FollowScreen();  ///< Scales and places all canvases.

  /// The canvas with which an object is drawn, or none.
  static Ref<Canvas> DrawnWith(const SceneObject* object);
  /// The widgets of a canvas in drawing order, as they were at the last update.
  static std::span<const Ref<Graphic>> GraphicsOf(const Canvas& canvas);
  /// Whether a pointer can reach the widget there: no group above it ignores pointers, and no mask hides that point.
  static bool TakesPointers(const Graphic& graphic, const Vector2& screen, const Ref<Camera>& camera);

  /// A widget's triangles, made anew when it changed.
  static std::shared_ptr<UiGeometry> GeometryOf(Graphic& graphic);
  /// How many calls to the device a canvas takes, for measurements.
  static int32_t BatchCount(const Canvas& canvas);

 private:
  static void UpdatePictures();
};

}  // namespace Engine
