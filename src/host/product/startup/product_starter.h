#pragma once

#include "host/base/startup/startup_section.h"

namespace Lumora::Nimbra::Product {

/// The product layer's part of the start: where errors are reported, and the ear for the native shell.
class ProductStarter : public Corla::IAsyncAppStartup {
  REFLECT()
 public:
  Engine::Task<> ExecuteAsync() override;
};

}  // namespace Lumora::Nimbra::Product
