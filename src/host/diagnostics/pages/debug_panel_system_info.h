#pragma once

#include "engine/core/text.h"

namespace App::Main {

/// In debug builds, tells on the system page of the debug panel about the app and its current sub-app.
class DebugPanelSystemInfo {
 public:
  static void Initialize(const Engine::Text& nimbraVersion);
};

}  // namespace App::Main
