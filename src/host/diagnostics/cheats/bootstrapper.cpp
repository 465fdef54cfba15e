#include "host/diagnostics/cheats/bootstrapper.h"

#include "engine/application/app.h"
#include "host/diagnostics/cheats/custom_options_service.h"
#include "host/diagnostics/cheats/debug_panel_cheat_provider.h"
#include "host/diagnostics/cheats/empty_cheat_provider.h"
#include "host/services/sys/sys.h"

namespace Pivra::Impl::Cheat {

using Engine::App::IsPlaying;

Bootstrapper::Bootstrapper() {
  if (IsPlaying()) CustomOptionsService::RegisterModule();
}

void Bootstrapper::Execute() {
  const auto info = IsPlaying() ? ::Pivra::Sys::Info() : nullptr;
  if (info && (info->IsDebugBuild() || info->IsEditor())) {
    Cheat::SetInstance(std::make_shared<DebugPanelCheatProvider>());
  } else {
    Cheat::SetInstance(std::make_shared<EmptyCheatProvider>());
  }
}

}  // namespace Pivra::Impl::Cheat
