#pragma once

#include "host/base/container/pellix.h"
#include "host/lifecycle/sub_app_manager.h"

namespace App::Main {

/// Gives access to the sub-apps.
///
///     SubAppSystem::Configure([](const auto& shell) { SubAppSystemIOCExtensions::SetSubAppManager(shell, manager); });
///     if (auto manager = SubAppSystem::Manager()) manager->Download("s12");
class SubAppSystem {
  REFLECT()
 public:
  /// Holds the strategies that the launch procedure chose.
  class IOCShell {
    REFLECT()
   public:
    PROPERTY const std::shared_ptr<Lumora::Corla::Pellix>& IOC() const { return _ioc; }

   private:
    std::shared_ptr<Lumora::Corla::Pellix> _ioc = std::make_shared<Lumora::Corla::Pellix>();
  };
  using IOCShellPtr = std::shared_ptr<IOCShell>;

  static void Configure(const Engine::Action<IOCShellPtr>& configure);
  PROPERTY static std::shared_ptr<Lumora::Corla::Pellix> IOC();

  /// The manager of the sub-apps, or none before the launch procedure has set one.
  PROPERTY static ISubAppManagerPtr Manager();
  /// The same for those who can't go on without one: `NullReferenceException` then.
  HIDDEN static ISubAppManagerPtr RequireManager();
};

class SubAppSystemIOCExtensions {
  REFLECT()
 public:
  /// None takes the manager away.
  MARK(Extension)
  static void SetSubAppManager(const SubAppSystem::IOCShellPtr& shell, const ISubAppManagerPtr& manager);
};

}  // namespace App::Main
