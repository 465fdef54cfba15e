#pragma once

#include "engine/core/event.h"
#include "engine/math/shapes.h"

namespace Engine {

enum class ScreenOrientation { Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight };

/// The screen, in pixels.
class Screen {
  REFLECT()
 public:
  PROPERTY static int32_t Width();
  PROPERTY static int32_t Height();
  PROPERTY static ScreenOrientation Orientation();        ///< How the picture is held.
  PROPERTY static ScreenOrientation DeviceOrientation();  ///< How the device itself is held.
  PROPERTY static bool IsPortrait();                      ///< Whether the picture stands upright or upside down.
  /// The part of the screen that no notch and no round corner hides.
  PROPERTY static Rect SafeArea();
  PROPERTY static bool NeverSleeps();
  static void SetNeverSleeps(bool never);

  /// Who follows the screen, in the order in which they hear of a change: what adapts itself to the screen's shape, such as
  /// cameras; canvases; what stands on them at a place of the screen; layouts.
  enum class HIDDEN Follower { Shape, Canvas, Place, Layout };
  /// Raised once, at the beginning of the first frame with another size, safe area or orientation. So everything has its
  /// place before a game looks at it.
  HIDDEN static Event<>& Changed(Follower follower);

  // For the window and for tests, between two frames.
  /// Sets the size. The whole screen becomes the safe area. A screen that is higher than wide counts as held upright.
  HIDDEN static void SetSize(int32_t width, int32_t height);
  HIDDEN static void SetSafeArea(const Rect& area);
  HIDDEN static void SetOrientation(ScreenOrientation picture, ScreenOrientation device);
};

}  // namespace Engine
