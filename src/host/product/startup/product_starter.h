#pragma once

#include "host/base/startup/startup_section.h"

namespace Lumora::Nimbra::Product {

/// Starts the product layer: the reports of errors, and the component that receives the native shell's messages.
class ProductStarter : public Corla::IAsyncAppStartup {
  REFLECT()
 public:
  Engine::Task<> ExecuteAsync() override;
};

}  // namespace Lumora::Nimbra::Product
