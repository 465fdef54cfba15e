#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::Cheat {

/// Chooses who serves the cheats: the debug panel in debug builds and in tools, the UI automation in all others, and
/// nobody while no app runs.
class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  Bootstrapper();
  void Execute() override;
};

}  // namespace Pivra::Impl::Cheat
