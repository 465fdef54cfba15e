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
  PROPERTY static ScreenOrientation Orientation();        ///< Of the picture.
  PROPERTY static ScreenOrientation DeviceOrientation();  ///< Of the device itself.
  PROPERTY static bool IsPortrait();                      ///< Whether the picture stands upright or upside down.
  /// Without what notches and round corners hide.
  PROPERTY static Rect SafeArea();
  PROPERTY static bool NeverSleeps();
  static void SetNeverSleeps(bool never);

  // For the window and for tests.
  /// The safe area becomes all of it. One that is higher than wide is held upright.
  HIDDEN static void SetSize(int32_t width, int32_t height);
  HIDDEN static void SetSafeArea(const Rect& area);
  HIDDEN static void SetOrientation(ScreenOrientation picture, ScreenOrientation device);
};

}  // namespace Engine
