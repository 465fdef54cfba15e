#pragma once

#include "engine/core/event.h"
#include "host/hotcode/domains/halv_bridge.h"
#include "host/hotcode/domains/halv_domain_load_info.h"
#include "host/hotcode/domains/s_object.h"

namespace Brannock {

/// A domain of hot code that is registered by its name. Each running sub-app has one, named by its id in small letters.
///
///     const HalvDomainPtr domain = co_await HalvDomain::LoadAsync("s12", loader);     // none after an error, which is logged
///     if (domain) co_await domain->RunStartup(options, caster);
///     ...
///     HalvDomain::UnRegisterAppDomain(domain);
///
/// `docs/hot-code.md` lists the hot classes that the host looks for. All functions are for the main thread.
class HalvDomain : public SObjectInternal {
  REFLECT()
 public:
  static constexpr const char* StartupClassName = "HotfixStartup";
  static constexpr const char* LEGACY_VERSION = "0.0.0.0";

  PROPERTY const Engine::Text& Name() const { return _name; }
  PROPERTY const IDomainShellPtr& ILDomain() const { return _ilDomain; }
  PROPERTY const Bridging::HalvBridgePtr& Bridge() const { return _bridge; }
  HIDDEN ITypeShellPtr SSceneType();         ///< The hot class `Brannock.SScene`, or none.
  HIDDEN Engine::Text HalvCVersion() const;  ///< The version of `content/hotfix` that the code was compiled with.

  /// Calls `HotfixStartup.Run(name, options)` and waits for the task that it returns or stores in `_startupTask`. Does
  /// nothing when the class or method is missing. The options come from `loader`, or else from the layer's own loader.
  /// The task fails with the error that hot code throws.
  HIDDEN Engine::Task<> RunStartup(std::shared_ptr<IStartupOptionsLoader> loader);
  /// Does the same after it has given the bridge the owner's caster. Without one the bridge gets the caster "[Halv]NAME".
  HIDDEN Engine::Task<> RunStartup(std::shared_ptr<IStartupOptionsLoader> loader, Pivra::Cast::ICasterPtr caster);

  /// Loads an assembly, prepares its domain and gives it its bridge. Throws `ArgumentException` when the name is taken,
  /// and `BadImageFormatException` when the bytes are no valid assembly. After an error the domain is disposed.
  HIDDEN static HalvDomainPtr RegisterAppDomain(const Engine::Text& name, const Engine::Bytes& appDomainBytes,
                                                int jitFlags = 0);
  HIDDEN static HalvDomainPtr RegisterAppDomain(const Engine::Text& name, const IDomainShellPtr& domainShell);
  /// Calls `HotfixStartup.Cleanup()` and disposes the domain with all its objects. An unknown domain is ignored.
  HIDDEN static void UnRegisterAppDomain(const Engine::Text& name);
  HIDDEN static void UnRegisterAppDomain(const HalvDomainPtr& domain);

  HIDDEN static HalvDomainPtr GetDomain(const Engine::Text& name);  ///< The name must be in small letters.
  HIDDEN static std::vector<HalvDomainPtr> Domains();

  /// Loads a domain with the given loader, or else with the layer's own. Logs an error and gives none when the name is
  /// blank or there is no loader.
  HIDDEN static HalvDomainLoadInfoPtr Load(const Engine::Text& codeName, std::shared_ptr<IAppDomainLoader> loader = {});
  /// Does the same and waits for the result. When an asynchronous loader fails, the error is logged and the result is
  /// none.
  HIDDEN static Engine::Task<HalvDomainPtr> LoadAsync(Engine::Text codeName,
                                                      std::shared_ptr<IAppDomainLoader> loader = {});

  /// Raised when a domain ends, for those who keep something for each domain. The domain's clean-up has been called, and
  /// its code can still run.
  HIDDEN static Engine::Event<IDomainShellPtr>& Ending();

 protected:
  void OnDispose() override;

 private:
  HIDDEN HalvDomain(Engine::Text name, IDomainShellPtr domainShell);
  HIDDEN Engine::Task<> RunStartupInternal(std::shared_ptr<IStartupOptionsLoader> loader);

  const Engine::Text _name;
  const IDomainShellPtr _ilDomain;
  const Bridging::HalvBridgePtr _bridge;
  ITypeShellPtr _ssceneType;
};

}  // namespace Brannock
