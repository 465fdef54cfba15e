/*
 * Leaves the welcome screen first, then launches one fixed sub-app in Single mode with the default
 * loading animation, whenever the native message arrives.
 */
#include "host/launch/velocar_handler.h"

#include "host/launch/switching/default_loading_animation.h"
#include "host/lifecycle/sub_app_system.h"
#include "host/product/welcome/welcome.h"

namespace App::Launcher {

void VelocarHandler::Enter() {
  static constexpr const char* kSubApp = "s998.module-velocar";
  Lumora::Nimbra::Product::Welcome::Leave();
  Main::SubAppSystem::Launch(
      kSubApp, std::make_shared<Main::DefaultLoadingAnimation>(), Main::SubAppLaunchMode::Single);
}

}  // namespace App::Launcher
