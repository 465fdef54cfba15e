#pragma once

#include "engine/tasks/task.h"
#include "host/hotcode/domains/shells.h"

/// The parts of the hot-code layer that the launch procedure chooses. They are registered in `HalvInternal::IOC`.
namespace Brannock {

class HalvDomain;
using HalvDomainPtr = std::shared_ptr<HalvDomain>;

/// Finds the assembly for a code name, which is the id of a sub-app, and registers it as a domain. Gives none when there
/// is no assembly.
class IAppDomainLoader {
  REFLECT()
 public:
  virtual ~IAppDomainLoader() = default;
  PROPERTY virtual bool IsAsyncLoader() const = 0;  ///< Tells which of the two functions below is called.
  virtual HalvDomainPtr Load(const Engine::Text& codeName) = 0;
  virtual Engine::Task<HalvDomainPtr> LoadAsync(Engine::Text codeName) = 0;
};

/// Loads the main sub-app's daemon assembly, which stays in memory while the app runs. Gives none when there is none.
class IDaemonAppDomainLoader {
  REFLECT()
 public:
  virtual ~IDaemonAppDomainLoader() = default;
  PROPERTY virtual bool IsAsyncLoader() const = 0;  ///< Tells which of the two functions below is called.
  virtual IDomainShellPtr Load() = 0;
  virtual Engine::Task<IDomainShellPtr> LoadAsync() = 0;
};

/// Prepares each new domain before its code runs: registers adaptors, delegates and redirections.
class IAppDomainInitializer {
  REFLECT()
 public:
  virtual ~IAppDomainInitializer() = default;
  HIDDEN virtual void OnAppDomainLoaded(Engine::Hot::Domain& domain) = 0;
  HIDDEN virtual void OnAppDomainUnloaded(Engine::Hot::Domain& domain) = 0;  ///< Called before the domain is disposed.
};

/// Gives the options that hot code is started with.
class IStartupOptionsLoader {
  REFLECT()
 public:
  virtual ~IStartupOptionsLoader() = default;
  virtual Engine::Value Load(const Engine::Text& codeName) = 0;
};

class EmptyStartupOptionsLoader : public IStartupOptionsLoader {
  REFLECT()
 public:
  Engine::Value Load([[maybe_unused]] const Engine::Text& codeName) override { return {}; }
};

}  // namespace Brannock
