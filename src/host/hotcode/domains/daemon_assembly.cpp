#include "host/hotcode/domains/daemon_assembly.h"

#include "host/hotcode/domains/contract.h"
#include "host/hotcode/domains/halv_internal.h"
#include "host/services/log/log.h"

namespace Brannock {

using namespace Engine;
using Pivra::Log;
using Pivra::Scene;

namespace {

IDomainShellPtr& Assembly() {
  static auto& assembly = *new IDomainShellPtr();
  return assembly;
}

Scene::ISwitchSceneAnimationPtr& Animation() {
  static auto& animation = *new Scene::ISwitchSceneAnimationPtr();
  return animation;
}

Scene::ISwitchSceneAnimationPtr MakeLoadingAnimation() {
  if (!Assembly()) return nullptr;
  const IObjectShellPtr made = Assembly()->CreateInstance("CrossLoading.LoadingAnimation");
  const Value object = made ? Hot::HostSide(made->Target()) : Value();
  return object.Is<Scene::ISwitchSceneAnimationPtr>() ? object.As<Scene::ISwitchSceneAnimationPtr>() : nullptr;
}

}  // namespace

IDomainShellPtr DaemonAssembly::Current() { return Assembly(); }

Task<> DaemonAssembly::TryLoadAssembly() {
  const auto loader = HalvInternal::Resolve<IDaemonAppDomainLoader>();
  if (!loader) co_return;
  try {
    Assembly() = loader->IsAsyncLoader() ? co_await loader->LoadAsync() : loader->Load();
  } catch (...) {
    Log::Exception();
  }
  const IDomainShellPtr assembly = Assembly();
  if (!assembly) co_return;

  if (const auto initializer = HalvInternal::Resolve<IAppDomainInitializer>()) {
    initializer->OnAppDomainLoaded(*assembly->Raw());
  }
  const ITypeShellPtr startup = assembly->GetType("DaemonStartup");
  if (!startup) {
    Log::Error("Daemon程序集缺少DaemonStartup类，无法初始化！");
    co_return;
  }
  const MethodInfo* run = Contract::FindStatic(startup, "Run", 0, false);
  if (!run) {
    Log::Error("Daemon程序集的DaemonStartup类缺少Run方法，无法初始化！");
    co_return;
  }
  assembly->Raw()->Invoke(*run, {});
  Log::Info("DaemonAssembly加载完毕");
}

Scene::ISwitchSceneAnimationPtr CrossLoading::CurrentSwitchAnimation() { return Animation(); }

void CrossLoading::Initialize(const Scene::ISwitchSceneAnimationPtr& defaultAnim) {
  if (const auto own = MakeLoadingAnimation()) {
    Animation() = own;
    Scene::SetDefaultSwitchSceneAnimation(own);
    Log::Info("CrossLoading转场动画加载成功！，当前实例为：" + Value(own).ToText());
  } else {
    Animation() = defaultAnim ? defaultAnim : Scene::DefaultSwitchSceneAnimation();
  }
}

}  // namespace Brannock
