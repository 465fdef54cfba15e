/*
 * Installs the one cheat provider that fits the way the program runs.
 */
#include "host/diagnostics/cheats/bootstrapper.h"

#include "engine/application/app.h"
#include "host/diagnostics/cheats/air_test_cheat_provider.h"
#include "host/diagnostics/cheats/custom_options_service.h"
#include "host/diagnostics/cheats/debug_panel_cheat_provider.h"
#include "host/diagnostics/cheats/empty_cheat_provider.h"
#include "host/services/sys/sys.h"

namespace Pivra::Impl::Cheat {

using Engine::App::IsPlaying;

Bootstrapper::Bootstrapper() {
  // Has to happen before cheats are added to a panel group, which throws if another service is
  // installed.
  if (IsPlaying()) CustomOptionsService::RegisterModule();
}

void Bootstrapper::Execute() {
  if (!IsPlaying()) return Cheat::SetInstance(std::make_shared<EmptyCheatProvider>());
  const auto info = ::Pivra::Sys::Info();
  // Without system info the build counts as one that has no debug panel.
  if (info && (info->IsDebugBuild() || info->IsEditor())) {
    Cheat::SetInstance(std::make_shared<DebugPanelCheatProvider>());
  } else {
    Cheat::SetInstance(std::make_shared<AirTest::AirTestCheatProvider>());
  }
}

}  // namespace Pivra::Impl::Cheat
