#pragma once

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

  // For the window and for tests.
  /// Sets the size. The whole screen becomes the safe area. A screen that is higher than wide counts as held upright.
  HIDDEN static void SetSize(int32_t width, int32_t height);
  HIDDEN static void SetSafeArea(const Rect& area);
  HIDDEN static void SetOrientation(ScreenOrientation picture, ScreenOrientation device);
};

}  // namespace Engine
