#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::Aud {

/// Installs the channels, and the loader for those that have none of their own.
class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

}  // namespace Pivra::Impl::Aud
