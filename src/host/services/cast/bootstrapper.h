/*
 * Declares the bootstrapper that installs the default factory of `Cast`.
 */
#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::Cast {

class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

}  // namespace Pivra::Impl::Cast
