#pragma once

#include "host/base/startup/startup_section.h"

namespace Lumora::Nimbra::Assets {

/// Starts the content catalogs once, for start-ups without a sub-app.
class AssetKitStarter : public Corla::IAsyncAppStartup {
  REFLECT()
 public:
  Engine::Task<> ExecuteAsync() override;
};

}  // namespace Lumora::Nimbra::Assets
