#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::Log {

/// Starts the module "Log", and lets it print on the screen.
class BootstrapperBase : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;

 protected:
  virtual void OnExecute() = 0;  ///< Installs the logger factory.
};

class Bootstrapper : public BootstrapperBase {
  REFLECT()
 protected:
  void OnExecute() override;
};

}  // namespace Pivra::Impl::Log
