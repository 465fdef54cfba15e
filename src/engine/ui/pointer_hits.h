#pragma once

#include "engine/core/event.h"
#include "engine/drawing/camera.h"

namespace Engine {

/// An object that lies under a pointer.
struct UiHit {
  REFLECT(struct)
  Ref<SceneObject> object;
  float distance = 0;
  Vector3 worldPosition;
  int32_t sortingOrder = 0;   ///< The sorting order of the canvas or the renderer there.
  HIDDEN Ref<Camera> camera;  ///< The camera that shows it; none for what lies on an overlay.
};

/// Knows what lies under a point of the screen, in the order in which one sees it.
///
///     for (const UiHit& hit : PointerHits::At({400, 300})) Console::Log(hit.object->Name());
class PointerHits {
 public:
  /// All that takes pointers there, the front-most first. `also` counts as if it did.
  static std::vector<UiHit> At(const Vector2& screen, const UiHit* also = nullptr);

  /// The layers that one sees through a camera at a point of the screen, a bit for each. Those that lie behind the background
  /// of a later camera count only if that one shows them, too.
  static int32_t LayersAt(const Vector2& screen, const Camera& camera);

  /// Something else than canvases that pointers hit: adds its hits for a point of the screen, in any order.
  using Source = Delegate<void(const Vector2& screen, std::vector<UiHit>& hits)>;
  static void AddSource(Source source);
};

}  // namespace Engine
