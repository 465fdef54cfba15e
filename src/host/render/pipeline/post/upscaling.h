#pragma once

#include "host/render/pipeline/additional_camera.h"

namespace Vesko {

/// Draws a camera smaller, and scales its picture up.
struct FSRUtils {
  static float GetScale(AMDFSR mode);  ///< The size of the drawing as a part of the picture's; 1 when it is disabled.
  static float GetBias(AMDFSR mode);   ///< Moves the choice of smaller textures, to make up for the smaller drawing.
};

}  // namespace Vesko
