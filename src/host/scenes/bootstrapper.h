#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::Scene {

/// Installs what stands behind `Scene`. The launch procedure puts the host's own pieces in the place of some.
class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

}  // namespace Pivra::Impl::Scene
