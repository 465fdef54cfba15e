#pragma once

#include "engine/application/app.h"
#include "host/base/startup/startup_section.h"
#include "host/diagnostics/panel/debug_panel.h"

namespace App::Launcher {

/// Brings up the debug panel in debug builds.
class DebugPanelStarter : public Lumora::Corla::IAppStartup {
  REFLECT()
 public:
  void Execute() override {
    if (Engine::App::IsDebugBuild()) Lumora::Nimbra::Debugging::DebugPanel::Start();
  }
};

}  // namespace App::Launcher
