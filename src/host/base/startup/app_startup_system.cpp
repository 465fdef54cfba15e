#include "host/base/startup/app_startup_system.h"

#include "engine/core/guarded.h"
#include "host/base/reflection/reflection_util.h"
#include "host/base/startup/app_startupster.h"
#include "host/base/startup/corla.h"

namespace Lumora::Corla {

using namespace Engine;

namespace {

constexpr const char* kClass = "AppStartup";

std::atomic<AppStartupSystem::StateValue> state{AppStartupSystem::StateValue::NotStarted};

/// Never ends: an app without its start-up can't go on, and whoever looks at its log later must see why.
Task<> Complain(std::string error) {
  while (true) {
    co_await Delay(1);
    Console::Error(error);
  }
}

Task<> Start() {
  using StateValue = AppStartupSystem::StateValue;
  Console::Info("AppStartup");
  state = StateValue::Starting;
  co_await CORLA::Starter()->ExecuteAsync();

  const TypeInfo* type = ReflectionUtil::FindType(AppStartupSystem::MAIN_SCRIPT_ASSEMBLY, kClass);
  if (!type) co_await Complain(fmt::format("[FATAL!!!]找不到AppBoot具体实现类{}，无法进行项目初始化！", kClass));
  const TypeInfo& base = TypeOf<AppStartupster>();
  if (!base.Accepts(*type)) {
    co_await Complain(fmt::format("{}并未实现Lumora.Nimbra.IAppBoot类,无法进行初始化！", kClass));
  }

  std::shared_ptr<AppStartupster> startup;
  Guarded([&] { startup = type->Create().As<std::shared_ptr<AppStartupster>>(); });
  Console::Info("AppStartup.Run");
  if (!startup) co_await Complain(fmt::format("{}并未实现{}类,无法进行初始化！", kClass, base.FullName()));
  co_await startup->Run();

  state = StateValue::Started;
  AppStartupSystem::StartupContext()->Complete();
}

}  // namespace

void AppStartupSystem::StartProcess() {
  if (state != StateValue::NotStarted) return Console::Error("No Need To Startup Again");
  Forget(Start());
}

AppStartupSystem::StateValue AppStartupSystem::State() { return state; }

std::shared_ptr<AppStartupContext> AppStartupSystem::StartupContext() {
  static const auto& context = *new auto(std::make_shared<AppStartupContext>());
  return context;
}

}  // namespace Lumora::Corla
