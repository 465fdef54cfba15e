#include "host/hotcode/startup/halv_startup.h"

#include "host/base/json/lm_json_serializer.h"
#include "host/hotcode/domains/basic_app_domain_loader.h"
#include "host/hotcode/domains/halv_domain.h"
#include "host/hotcode/domains/halv_domain_initializer.h"
#include "host/hotcode/domains/halv_internal.h"
#include "host/hotcode/world/halv_coroutine.h"
#include "host/hotcode/world/halv_time_instruct.h"
#include "host/hotcode/world/hot_type_hooks.h"
#include "host/hotcode/world/scene_world.h"

namespace Brannock {

using namespace Engine;

namespace {

const HalvStartup::IOCShellPtr& Shell() {
  static const auto& shell = *new HalvStartup::IOCShellPtr(std::make_shared<HalvStartup::IOCShell>());
  return shell;
}

template <class T>
void Install(const HalvStartup::IOCShellPtr& shell, std::shared_ptr<T> strategy) {
  shell->IOC()->Set<T>(nullptr, true).ToSingleInstance(std::move(strategy));
}

/// Makes the object that drives the clocks and routines of all hot code.
void InitGameRoot() {
  HalvInternal::RootGO = SceneObject::Create("{Halv Root}");
  HalvInternal::RootGO->KeepAcrossLoads();
  HalvInternal::RootTime = HalvInternal::RootGO->AddComponent<HalvTimeInstruct>()->Target();
  HalvInternal::RootCoroutine = HalvInternal::RootTime->GetCoroutineManager();
}

}  // namespace

HalvStartup::IOCShell::IOCShell() {
  _ioc->Set<IAppDomainLoader>().ToSingleInstance(std::make_shared<BasicAppDomainLoader>());
  _ioc->Set<IStartupOptionsLoader>().ToSingleInstance(std::make_shared<EmptyStartupOptionsLoader>());
  _ioc->Set<IAppDomainInitializer>().ToSingleInstance(std::make_shared<HalvDomainInitializer>());
}

void HalvStartup::Configure(const Action<IOCShellPtr>& action) {
  if (action) action(Shell());
}

Task<> HalvStartup::Run(HalvConfigPtr config) {
  if (HalvInternal::IOC) co_return;
  Lumora::Corla::Pellix::AddTypeResolver(std::make_shared<HalvPellixTypeResolver>());
  Lumora::Corla::LMJsonSerializer::SerializeHandlers.push_back(std::make_shared<HalvSerializeHandler>());
  HalvInternal::IOC = Shell()->IOC();
  InitGameRoot();
  Bridging::HalvBridge::SetSceneSource(&SWorld::CurrentScene);
  SWorld::Initialize();
  if (config->mainAssemblyName.IsBlank()) co_return;
  const HalvDomainPtr domain = co_await HalvDomain::LoadAsync(config->mainAssemblyName);
  if (domain && config->mainAssemblyAutoRun) co_await domain->RunStartup(nullptr);
}

void HalvStartupConfigureExtensions::SetAppDomainLoader(const Shell& shell, std::shared_ptr<IAppDomainLoader> loader) {
  Install(shell, loader ? std::move(loader) : std::make_shared<BasicAppDomainLoader>());
}

void HalvStartupConfigureExtensions::SetCrossLoadingAppDomainLoader(const Shell& shell,
                                                                    std::shared_ptr<IDaemonAppDomainLoader> loader) {
  if (loader) Install(shell, std::move(loader));
  else shell->IOC()->Remove<IDaemonAppDomainLoader>();
}

void HalvStartupConfigureExtensions::SetAppDomainInitializer(const Shell& shell,
                                                             std::shared_ptr<IAppDomainInitializer> initializer) {
  Install(shell, initializer ? std::move(initializer) : std::make_shared<HalvDomainInitializer>());
}

void HalvStartupConfigureExtensions::SetStartupOptionsLoader(const Shell& shell,
                                                             std::shared_ptr<IStartupOptionsLoader> loader) {
  Install(shell, loader ? std::move(loader) : std::make_shared<EmptyStartupOptionsLoader>());
}

}  // namespace Brannock
