/*
 * Asks the current event system what lies at a screen position and keeps the hits whose object
 * still exists and is on a wanted layer.
 */
#include "host/interaction/scrolling/universal_raycaster.h"

#include "engine/input/touch_input.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/event_system.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

Array<UiHit> UniversalRaycaster::Cast(int32_t layerMask) { return CastAt(Input::MousePosition().XY(), layerMask); }

// Layers are filtered before the first hit is taken, so an object on a layer outside the mask
// doesn't cover `go`.
bool UniversalRaycaster::IsOnTop(const Ref<SceneObject>& go, int32_t layerMask) {
  const Array<UiHit> hits = Cast(layerMask);
  return hits.Length() > 0 && go && hits[0].object == go;
}

Array<UiHit> UniversalRaycaster::CastAt(const Vector2& screen, int32_t layerMask) {
  const Ref<EventSystem> system = EventSystem::Current();
  // Without an event system nothing counts as hit.
  if (!system) return Array<UiHit>(size_t{0});
  const auto pointer = std::make_shared<PointerEventData>();
  pointer->position = screen;
  std::vector<UiHit> hits = system->RaycastAll(pointer);
  std::erase_if(hits, [&](const UiHit& hit) { return !hit.object || !HasLayer(layerMask, hit.object->layer); });
  return Array<UiHit>(hits);
}

}  // namespace Lumora::Nimbra::Interaction
