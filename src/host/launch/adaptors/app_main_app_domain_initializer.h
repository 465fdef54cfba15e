#pragma once

#include "host/hotcode/domains/halv_domain_initializer.h"

namespace App::Main {

/// Makes a new domain ready for the code of sub-apps, which may use all that the host has:
///
/// - It can hand over delegates of every signature.
/// - Its classes can derive from `Destroyable`, `GoBackManager` and `AppMainGoBackManager`, and implement every interface
///   of the host. An `IDestroyable` counts as destroyed once its domain is disposed.
/// - What it logs shows where in the hot code that was.
/// - What it has saved stays when it ends, also where that is an object of its own.
class AppMainAppDomainInitializer : public Brannock::HalvDomainInitializer {
 public:
  using Function = Engine::Action<Engine::Hot::Domain&>;

  /// Adds a function that runs at the end for each domain that is loaded from now on. Its errors are logged.
  void AddExtraInitFunction(Function action) { _extraFns.push_back(std::move(action)); }

  void OnAppDomainLoaded(Engine::Hot::Domain& domain) override;
  void OnAppDomainUnloaded(Engine::Hot::Domain& domain) override;

 private:
  std::vector<Function> _extraFns;
};

}  // namespace App::Main
