#include "host/launch/velocar_handler.h"

#include "host/lifecycle/sub_app_system.h"
#include "host/product/welcome/welcome.h"

namespace App::Launcher {

void VelocarHandler::Enter() {
  static constexpr const char* kSubApp = "s998.module-velocar";
  Lumora::Nimbra::Product::Welcome::Leave();
  App::Main::SubAppSystem::Launch(kSubApp, App::Main::SubAppLaunchMode::Single);
}

}  // namespace App::Launcher
