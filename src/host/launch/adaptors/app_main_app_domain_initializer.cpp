#include "host/launch/adaptors/app_main_app_domain_initializer.h"

#include "engine/hot/domain.h"
#include "engine/hot/scene_adaptors.h"
#include "host/launch/adaptors/adaptors.h"
#include "host/launch/adaptors/log_bindings.h"
#include "host/services/bootstrapper.h"
#include "host/services/log/log.h"
#include "host/services/save/save.h"

namespace App::Main {
namespace {

// Programs that run on the console may derive from these, too, and the packer has to know them.
const Engine::Hot::CommonAdaptor adaptors[] = {
    Engine::Hot::CommonAdaptor(Engine::Hot::AdaptorKind::Of<DestroyableAdaptor, Lumora::Corla::Destroyable>()),
    Engine::Hot::CommonAdaptor(
        Engine::Hot::AdaptorKind::Of<GoBackManagerAdaptor, Pivra::Impl::Scene::Nimbra::GoBackManager>()),
    Engine::Hot::CommonAdaptor(Engine::Hot::AdaptorKind::Of<AppMainGoBackManagerAdapter, AppMainGoBackManager>())};

}  // namespace

void AppMainAppDomainInitializer::OnAppDomainLoaded(Engine::Hot::Domain& domain) {
  HalvDomainInitializer::OnAppDomainLoaded(domain);
  domain.RegisterAllDelegates();
  domain.RegisterAdaptor<IDestroyableAdapter, Lumora::Corla::IDestroyable>();
  for (const Function& function : std::vector(_extraFns)) {
    try {
      function(domain);
    } catch (...) {
      Pivra::Log::Exception();
    }
  }
  Brannock::RegisterLogBindings(domain);
}

void AppMainAppDomainInitializer::OnAppDomainUnloaded(Engine::Hot::Domain& domain) {
  const auto regions = Pivra::Bootstrapper::Has("Save") ? Pivra::Save::Provider() : nullptr;
  if (regions) regions->Release([&](const Engine::Value& value) { return domain.Owns(value); });
  HalvDomainInitializer::OnAppDomainUnloaded(domain);
}

}  // namespace App::Main
