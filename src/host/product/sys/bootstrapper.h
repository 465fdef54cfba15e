#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::Sys {

/// Installs what stands behind `Sys`.
class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

namespace Perf {
class SubModuleInit {
  REFLECT()
 public:
  static void Execute();
};
}  // namespace Perf

namespace Info {
class SubModuleInit {
  REFLECT()
 public:
  static void Execute();
};
}  // namespace Info

}  // namespace Pivra::Impl::Sys
