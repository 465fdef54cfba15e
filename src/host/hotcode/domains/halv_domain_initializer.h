#pragma once

#include "host/hotcode/domains/strategies.h"

namespace Brannock {

/// Registers what the hot-code layer itself needs in every domain. The host's own initializer derives from it.
class HalvDomainInitializer : public IAppDomainInitializer {
  REFLECT()
 public:
  void OnAppDomainLoaded(Engine::Hot::Domain& domain) override;
  /// Removes what the domain's code has added to the way in which JSON is read and written.
  void OnAppDomainUnloaded(Engine::Hot::Domain& domain) override;
};

}  // namespace Brannock
