#pragma once

#include "engine/tasks/task.h"
#include "host/hotcode/domains/shells.h"

/// What the launch procedure chooses for the hot-code layer. `HalvInternal::IOC` has them.
namespace Brannock {

class HalvDomain;
using HalvDomainPtr = std::shared_ptr<HalvDomain>;

/// Finds the assembly of a code name, which for sub-apps is their id, and registers it as a domain. None: there is none.
class IAppDomainLoader {
  REFLECT()
 public:
  virtual ~IAppDomainLoader() = default;
  PROPERTY virtual bool IsAsyncLoader() const = 0;  ///< Which of the two is called.
  virtual HalvDomainPtr Load(const Engine::Text& codeName) = 0;
  virtual Engine::Task<HalvDomainPtr> LoadAsync(Engine::Text codeName) = 0;
};

/// Loads the main sub-app's daemon assembly, which stays for as long as the app runs. None: there is none.
class IDaemonAppDomainLoader {
  REFLECT()
 public:
  virtual ~IDaemonAppDomainLoader() = default;
  PROPERTY virtual bool IsAsyncLoader() const = 0;  ///< Which of the two is called.
  virtual IDomainShellPtr Load() = 0;
  virtual Engine::Task<IDomainShellPtr> LoadAsync() = 0;
};

/// Makes a new domain ready for hot code: adaptors, delegates and redirections are registered before any of it runs.
class IAppDomainInitializer {
  REFLECT()
 public:
  virtual ~IAppDomainInitializer() = default;
  HIDDEN virtual void OnAppDomainLoaded(Engine::Hot::Domain& domain) = 0;
  HIDDEN virtual void OnAppDomainUnloaded(Engine::Hot::Domain& domain) = 0;  ///< Before it is disposed.
};

/// Gives what hot code is started with.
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
