#pragma once

#include "host/hotcode/domains/strategies.h"

namespace Brannock {

/// What the layer itself needs in every domain. The host's own initializer adds the rest.
class HalvDomainInitializer : public IAppDomainInitializer {
  REFLECT()
 public:
  void OnAppDomainLoaded(Engine::Hot::Domain& domain) override;
  void OnAppDomainUnloaded(Engine::Hot::Domain&) override {}
};

}  // namespace Brannock
