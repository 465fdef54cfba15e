#pragma once

#include "host/base/startup/startup_section.h"

namespace Pivra::Impl {

/// The section that registers the services. Each of them starts when it is first used.
class PivraBootstrapStarter : public Lumora::Corla::IAppStartup {
  REFLECT()
 public:
  void Execute() override;
};

class PivraBootstrapper {
 public:
  static std::shared_ptr<PivraBootstrapStarter> Starter() { return std::make_shared<PivraBootstrapStarter>(); }
  static void Execute();
  static void RegisterResources();  ///< The service behind `Res`, which goes first.
  static void InitializeCaching();  ///< The URL cache.
};

}  // namespace Pivra::Impl
