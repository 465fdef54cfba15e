#pragma once

#include "engine/core/delegate.h"
#include "engine/core/text.h"

namespace App::Launcher {

/// The bus on the native welcome screen leads to a sub-app of its own.
class VelocarHandler {
  REFLECT()
 public:
  MARK(HandleNativeMessage("WELCOME_UI_BUS_CALLBACK")) static void Enter();
};

}  // namespace App::Launcher
