#pragma once

#include "host/base/container/pellix.h"
#include "host/hotcode/domains/strategies.h"
#include "host/hotcode/startup/halv_config.h"

namespace Brannock {

/// Starts the hot-code layer.
///
///     HalvStartup::Configure([](const auto& shell) {
///       HalvStartupConfigureExtensions::SetAppDomainLoader(shell, std::make_shared<BundleAppDomainLoader>());
///     });
///     co_await HalvStartup::Run(std::make_shared<HalvConfig>());
class HalvStartup {
  REFLECT()
 public:
  /// Holds the strategies that the launch procedure has chosen.
  class IOCShell {
    REFLECT()
   public:
    IOCShell();
    PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& IOC() const { return _ioc; }

   private:
    std::shared_ptr<Lumora::Corla::Pellix> _ioc = std::make_shared<Lumora::Corla::Pellix>();
  };
  using IOCShellPtr = std::shared_ptr<IOCShell>;

  /// Changes strategies. This works before the start and after it, because they are looked up at each use.
  static void Configure(const Engine::Action<IOCShellPtr>& action);
  /// Starts the layer and, if the options name one, the main assembly. A second call does nothing, even when the first one
  /// has failed.
  static Engine::Task<> Run(HalvConfigPtr config);
};

/// Each function replaces a strategy. Passing none brings the default back. What a game has set goes with the game.
class HalvStartupConfigureExtensions {
  REFLECT()
 public:
  using Shell = HalvStartup::IOCShellPtr;
  MARK(Extension) static void SetAppDomainLoader(const Shell& shell, std::shared_ptr<IAppDomainLoader> loader);
  MARK(Extension)
  static void SetCrossLoadingAppDomainLoader(const Shell& shell, std::shared_ptr<IDaemonAppDomainLoader> loader);
  HIDDEN static void SetAppDomainInitializer(const Shell& shell, std::shared_ptr<IAppDomainInitializer> initializer);
  MARK(Extension)
  static void SetStartupOptionsLoader(const Shell& shell, std::shared_ptr<IStartupOptionsLoader> loader);
};

}  // namespace Brannock
