#include "host/launch/velocar_handler.h"

#include "host/product/welcome/welcome.h"
#include "host/services/log/log.h"

namespace App::Launcher {

void VelocarHandler::Enter() {
  static constexpr const char* kSubApp = "s998.module-velocar";
  Lumora::Nimbra::Product::Welcome::Leave();
  if (LaunchSingle) LaunchSingle(kSubApp);
  else Pivra::Log::Error(Engine::Value(fmt::format("There is nothing to start '{}' with.", kSubApp)));
}

}  // namespace App::Launcher
