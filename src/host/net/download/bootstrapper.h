#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::DL {

/// Installs the download service. It fails when there is a verifier for "md5", "sha1" or "crc32" already, so it can run
/// only once.
///
///     Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Impl::DL::Bootstrapper>());
class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

}  // namespace Pivra::Impl::DL
