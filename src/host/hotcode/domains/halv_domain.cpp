#include "host/hotcode/domains/halv_domain.h"

#include "engine/core/slow_assert.h"
#include "engine/core/unicode.h"
#include "host/hotcode/domains/contract.h"
#include "host/hotcode/domains/halv_internal.h"
#include "host/hotcode/domains/halv_util.h"
#include "host/hotcode/domains/interpreter_shells.h"
#include "host/services/log/log.h"

namespace Brannock {

using namespace Engine;
using Pivra::Cast;
using Pivra::Log;

namespace {

Dictionary<Text, HalvDomainPtr>& Registry() {
  ENGINE_ASSERT_SLOW(MainThread::IsCurrent());
  static auto& domains = *new Dictionary<Text, HalvDomainPtr>();
  return domains;
}

Text KeyOf(const Text& name) {
  if (name == nullptr) throw ArgumentNullException("name");
  return Unicode::ToLower(name);
}

/// Part of a domain's end: an error is logged, and the end goes on.
template <class Step>
void Finally(Step step) {
  try {
    step();
  } catch (...) {
    Log::Exception();
  }
}

}  // namespace

HalvDomain::HalvDomain(Text name, IDomainShellPtr domainShell)
    : _name(std::move(name)), _ilDomain(domainShell), _bridge(std::make_shared<Bridging::HalvBridge>(domainShell)) {
  _bridge->ConnectToTunnel();
}

HalvDomainPtr HalvDomain::RegisterAppDomain(const Text& name, const Bytes& appDomainBytes, int jitFlags) {
  return RegisterAppDomain(name, InterpreterDomainShell::Load(name, appDomainBytes, jitFlags));
}

HalvDomainPtr HalvDomain::RegisterAppDomain(const Text& name, const IDomainShellPtr& domainShell) {
  Hot::Domain& interpreter = *domainShell->Raw();
  try {
    const Text key = KeyOf(name);
    if (Registry().Has(key)) throw ArgumentException("重复的appDomain key");
    if (const auto initializer = HalvInternal::Resolve<IAppDomainInitializer>()) {
      initializer->OnAppDomainLoaded(interpreter);
    }
    const HalvDomainPtr domain(new HalvDomain(key, domainShell));
    if (!Registry().Add(key, domain)) throw ArgumentException("重复的appDomain key");
    Console::Info("appDomain:" + key + " 注册成功.");
    return domain;
  } catch (...) {
    // Its code may have the shell already, through the bridge, so letting go of it wouldn't do.
    interpreter.Dispose();
    throw;
  }
}

void HalvDomain::UnRegisterAppDomain(const Text& name) {
  const Text key = KeyOf(name);
  const HalvDomainPtr domain = Registry().Get(key);
  if (!domain || domain->Destroyed()) return;
  domain->Dispose();
  Registry().Remove(key);
}

void HalvDomain::UnRegisterAppDomain(const HalvDomainPtr& domain) {
  if (domain && Registry().Get(domain->Name()) == domain) UnRegisterAppDomain(domain->Name());
}

HalvDomainPtr HalvDomain::GetDomain(const Text& name) { return name == nullptr ? nullptr : Registry().Get(name); }

std::vector<HalvDomainPtr> HalvDomain::Domains() {
  std::vector<HalvDomainPtr> domains;
  for (const auto& [name, domain] : Registry()) domains.push_back(domain);
  return domains;
}

Event<IDomainShellPtr>& HalvDomain::Ending() {
  static auto& ending = *new Event<IDomainShellPtr>();
  return ending;
}

void HalvDomain::OnDispose() {
  const std::shared_ptr<Hot::Domain> interpreter = _ilDomain->Raw();
  Finally([&] {
    const ITypeShellPtr startup = _ilDomain->GetType(StartupClassName);
    const MethodInfo* cleanup = startup ? Contract::FindStatic(startup, "Cleanup", 0) : nullptr;
    if (cleanup) interpreter->Invoke(*cleanup, {});
  });
  if (const auto listeners = Ending().Snapshot()) {
    for (const auto& listener : *listeners) Finally([&] { listener(_ilDomain); });
  }
  Finally([&] {
    if (const auto initializer = HalvInternal::Resolve<IAppDomainInitializer>()) {
      initializer->OnAppDomainUnloaded(*interpreter);
    }
  });
  interpreter->Dispose();
}

ITypeShellPtr HalvDomain::SSceneType() {
  if (!_ssceneType) _ssceneType = _ilDomain->GetType(HalvUtil::GetClassFullName("SScene"));
  return _ssceneType;
}

Text HalvDomain::HalvCVersion() const {
  const ITypeShellPtr halvC = _ilDomain->GetType(HalvUtil::GetClassFullName("HalvC"));
  if (!halvC) return LEGACY_VERSION;
  for (const PropertyInfo& property : halvC->CLRType().properties) {
    if (property.name != "Version" || !property.isStatic || !property.isPublic) continue;
    const Value version = property.Get({});
    if (version && version.Type()->FullName() == "System.Version") return version.ToText();
  }
  return LEGACY_VERSION;
}

Task<> HalvDomain::RunStartup(std::shared_ptr<IStartupOptionsLoader> loader) {
  return RunStartupInternal(std::move(loader));
}

Task<> HalvDomain::RunStartup(std::shared_ptr<IStartupOptionsLoader> loader, Cast::ICasterPtr caster) {
  _bridge->SetCaster(caster ? std::move(caster) : Cast::Get("[Halv]" + _name));
  return RunStartupInternal(std::move(loader));
}

Task<> HalvDomain::RunStartupInternal(std::shared_ptr<IStartupOptionsLoader> loader) {
  if (!loader) loader = HalvInternal::Resolve<IStartupOptionsLoader>();
  const ITypeShellPtr startup = _ilDomain->GetType(StartupClassName);
  const MethodInfo* run = startup ? Contract::FindStatic(startup, "Run", 2) : nullptr;
  if (!run) co_return;

  const Value result = _ilDomain->Raw()->Invoke(*run, {}, {_name, loader ? loader->Load(_name) : Value()});
  Task<> task = Contract::TaskIn(result);
  if (!task) {
    for (const FieldInfo& field : startup->CLRType().fields) {
      if (field.name == "_startupTask" && field.isStatic && !field.isPublic) task = Contract::TaskIn(field.Get({}));
    }
  }
  if (task) co_await task;
}

namespace {

Task<> LoadAsyncWithInfo(Text codeName, HalvDomainLoadInfoPtr info, std::shared_ptr<IAppDomainLoader> loader) {
  HalvDomainPtr domain;
  try {
    domain = co_await loader->LoadAsync(codeName);
  } catch (...) {
    info->SetFailed(CurrentError()->Message());
    co_return;
  }
  info->SetResult(domain);
}

}  // namespace

HalvDomainLoadInfoPtr HalvDomain::Load(const Text& codeName, std::shared_ptr<IAppDomainLoader> loader) {
  if (codeName.IsBlank()) {
    Console::Error("codeName不能为空！");
    return nullptr;
  }
  if (!loader) loader = HalvInternal::Resolve<IAppDomainLoader>();
  if (!loader) {
    Console::Error("无法解析Loader，可能Halv并未初始化完毕！");
    return nullptr;
  }
  auto info = std::make_shared<HalvDomainLoadInfo>();
  if (loader->IsAsyncLoader()) Forget(LoadAsyncWithInfo(codeName, info, std::move(loader)));
  else info->SetResult(loader->Load(codeName));
  return info;
}

Task<HalvDomainPtr> HalvDomain::LoadAsync(Text codeName, std::shared_ptr<IAppDomainLoader> loader) {
  const HalvDomainLoadInfoPtr info = Load(codeName, std::move(loader));
  if (!info) co_return nullptr;
  TaskSource<> done;
  info->OnCompleted([done] { done.SetResult(); });
  co_await done.Get();
  if (info->IsError()) Log::Error(info->ErrorMessage());
  co_return info->Domain();
}

}  // namespace Brannock
