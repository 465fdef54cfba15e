/*
 * Switches the canvas scaler between width (0) and height (1) when the screen's height divided by
 * its width crosses a limit.
 */
#include "host/interaction/screen/canvas_screen_adapter.h"

#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"

namespace Lumora::Nimbra::Interaction {

using namespace Engine;

void CanvasScreenAdapter::OnAwake() {
  // Both limits lie just above the design's own ratio, 0.5625 for 16:9 and 0.75 for 4:3, so a
  // screen of exactly that shape follows the height.
  _scale = ScreenAdapterType == Interaction::ScreenAdapterType::Adapter16x9 ? 0.57f : 0.8f;
}

void CanvasScreenAdapter::CheckScale(float width, float height) {
  const float scale = height / width;
  if (scale == _currentScale) return;
  _currentScale = scale;
  Owner()->GetComponent<CanvasScaler>()->match = scale > _scale ? 0 : 1;
}

}  // namespace Lumora::Nimbra::Interaction
