#pragma once

#include "host/services/bootstrapper.h"

namespace Pivra::Impl::DL {

/// Installs the download service. It fails when "md5", "sha1" or "crc32" has a verifier already, so it runs only once.
///
///     Pivra::Bootstrapper::AddBootstrapper("DL", std::make_shared<Impl::DL::Bootstrapper>());
class Bootstrapper : public IBootstrapper {
  REFLECT()
 public:
  void Execute() override;
};

}  // namespace Pivra::Impl::DL
