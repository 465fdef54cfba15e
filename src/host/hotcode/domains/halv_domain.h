#pragma once

#include "engine/core/event.h"
#include "host/hotcode/domains/halv_bridge.h"
#include "host/hotcode/domains/halv_domain_load_info.h"
#include "host/hotcode/domains/s_object.h"

namespace Brannock {

/// A registered domain of hot code: one for each running sub-app, under its id in small letters.
///
///     const HalvDomainPtr domain = co_await HalvDomain::LoadAsync("s12", loader);     // none: the log has told why
///     if (domain) co_await domain->RunStartup(options, caster);
///     ...
///     HalvDomain::UnRegisterAppDomain(domain);
///
/// `content/hotfix` has the hot side of the contract. For the main thread.
class HalvDomain : public SObjectInternal {
  REFLECT()
 public:
  static constexpr const char* StartupClassName = "HotfixStartup";
  static constexpr const char* LEGACY_VERSION = "0.0.0.0";

  PROPERTY const Engine::Text& Name() const { return _name; }
  PROPERTY const IDomainShellPtr& ILDomain() const { return _ilDomain; }
  PROPERTY const Bridging::HalvBridgePtr& Bridge() const { return _bridge; }
  HIDDEN ITypeShellPtr SSceneType();         ///< The base class of its scenes, or none.
  HIDDEN Engine::Text HalvCVersion() const;  ///< Of the contract that the hot code was compiled with.

  /// Runs `HotfixStartup.Run(name, options)` and waits for the task that it gives or leaves in `_startupTask`. Without
  /// such a class there is nothing to do. What hot code throws comes through. A missing `loader` is the layer's own.
  HIDDEN Engine::Task<> RunStartup(std::shared_ptr<IStartupOptionsLoader> loader);
  /// The same with the owner's bus, which the bridge gets; without one that is "[Halv]" and the name.
  HIDDEN Engine::Task<> RunStartup(std::shared_ptr<IStartupOptionsLoader> loader, Pivra::Cast::ICasterPtr caster);

  /// Loads an assembly and connects it to the host. `ArgumentException` when the name is taken; `BadImageFormatException`
  /// and the like for bytes that are no sound assembly. After an error nothing is left.
  HIDDEN static HalvDomainPtr RegisterAppDomain(const Engine::Text& name, const Engine::Bytes& appDomainBytes,
                                                int jitFlags = 0);
  HIDDEN static HalvDomainPtr RegisterAppDomain(const Engine::Text& name, const IDomainShellPtr& domainShell);
  /// Runs `HotfixStartup.Cleanup()` and disposes the domain, with all that its code holds. An unknown one is ignored.
  HIDDEN static void UnRegisterAppDomain(const Engine::Text& name);
  HIDDEN static void UnRegisterAppDomain(const HalvDomainPtr& domain);

  HIDDEN static HalvDomainPtr GetDomain(const Engine::Text& name);  ///< By its exact name, in small letters.
  HIDDEN static std::vector<HalvDomainPtr> Domains();

  /// By the given loader, or else by the layer's. None without a name or a loader, which is logged.
  HIDDEN static HalvDomainLoadInfoPtr Load(const Engine::Text& codeName, std::shared_ptr<IAppDomainLoader> loader = {});
  /// The same, to be awaited. The error of an asynchronous loader is logged, and gives none.
  HIDDEN static Engine::Task<HalvDomainPtr> LoadAsync(Engine::Text codeName,
                                                      std::shared_ptr<IAppDomainLoader> loader = {});

  /// Tells whoever keeps something for domains that one ends. Its code still runs, but its clean-up is over.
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
