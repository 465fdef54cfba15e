#include "host/hotcode/startup/halv_startup.h"

#include <gmock/gmock.h>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "host/base/installation.h"
#include "host/hotcode/domains/basic_app_domain_loader.h"
#include "host/hotcode/domains/domain_fixture.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/world/halv_time.h"
#include "host/services/fidi/bootstrapper.h"
#include "support/turns.h"

namespace Brannock {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

class Startup : public testing::Test {
 protected:
  Startup() {
    ConsoleLog::Register();
    Pivra::Bootstrapper::AddBootstrapper("FiDi", std::make_shared<Pivra::Impl::FiDi::Bootstrapper>());
    Pivra::Bootstrapper::AddBootstrapper("Cast", std::make_shared<Pivra::Impl::Cast::Bootstrapper>());
    static const Bytes tools = CompileHot(R"(
      class HotfixStartup {
        public static int runs;
        static void Run(string name, object options) => runs += options == null ? 1 : 100;
      })");
    app.Install("base.apk", {{"assets/corla.cfg", "[app]\nhalv_dll_load_mode = 1\n"},
                             {"assets/Halv/Assemblies/tools/Debug.dll", ViewOf(tools)},
                             {"assets/Halv/config.json", R"({"mainAssemblyName": "tools"})"}});
  }
  static HalvConfigPtr With(const char* mainAssembly, bool autoRun = true) {
    return std::make_shared<HalvConfig>(HalvConfig{.mainAssemblyName = mainAssembly, .mainAssemblyAutoRun = autoRun});
  }
  static Value Runs() {
    const ITypeShellPtr startup = HalvDomain::GetDomain("tools")->ILDomain()->GetType("HotfixStartup");
    return ILReflectCache::GetField(startup, "runs", true)->Get({});
  }

  ConsoleLines console;
  Installation app;
};

TEST_F(Startup, GivesHotCodeItsClockAndTheMainAssembly) {
  EXPECT_EQ(HalvDomain::LoadAsync("tools").Result(), nullptr) << "there is no loader before the start";
  HalvStartup::Run(With("tools")).Wait();
  EXPECT_EQ(Runs(), Value(1));
  const Ref<SceneObject> root = HalvInternal::RootGO;
  EXPECT_EQ(root->Name(), "{Halv Root}");

  HalvStartup::Run(With("others")).Wait();
  EXPECT_EQ(HalvInternal::RootGO, root);
  const Ref<Scene> next = Scene::Create("next");
  const Ref<Scene> before = Scene::Active();
  Scene::SetActive(next);
  Scene::Unload(before);
  float time = 0;
  const auto owner = std::make_shared<SObjectInternal>();
  HalvInternal::RootTime->AddFrameLoop(owner, [&](float t) { time += t; });
  Frame::Step(0.5f);
  EXPECT_TRUE(root);
  EXPECT_FLOAT_EQ(time, 0.5f);
}

TEST_F(Startup, MayLeaveTheMainAssemblyToOthers) {
  HalvStartup::Run(With("tools", false)).Wait();
  EXPECT_EQ(Runs(), Value(0));
  console.Take();
  EXPECT_EQ(HalvDomain::LoadAsync("x").Result(), nullptr);
  EXPECT_THAT(console.Take(), ElementsAre("Error: The app package has no hot code at Halv/Assemblies/x/Debug.dll."));
}

TEST_F(Startup, ReadsItsOptionsFromTheAppPackage) {
  const Task<HalvConfigPtr> loading = DefaultConfigLoader().Load();
  ASSERT_TRUE(RunUntil([&] { return loading.IsCompleted(); }));
  const HalvConfigPtr config = loading.Result();
  EXPECT_EQ(config->mainAssemblyName, "tools");
  EXPECT_TRUE(config->mainAssemblyAutoRun && !config->secs->managedSceneSwitching);
  app.Install("base.apk", {{"assets/corla.cfg", ""}});
  EXPECT_EQ(DefaultConfigLoader().Load().Result(), nullptr);
}

TEST_F(Startup, TakesStrategiesAtAnyTime) {
  struct Daemon : IDaemonAppDomainLoader {
    bool IsAsyncLoader() const override { return false; }
    IDomainShellPtr Load() override { return nullptr; }
    Task<IDomainShellPtr> LoadAsync() override { throw NotImplementedException(); }
  };
  using Extensions = HalvStartupConfigureExtensions;
  HalvStartup::Run(std::make_shared<HalvConfig>()).Wait();
  EXPECT_THAT(HalvDomain::Domains(), IsEmpty());
  EXPECT_FALSE(HalvInternal::Resolve<IDaemonAppDomainLoader>());
  HalvStartup::Configure([](const HalvStartup::IOCShellPtr& shell) {
    Extensions::SetCrossLoadingAppDomainLoader(shell, std::make_shared<Daemon>());
    Extensions::SetStartupOptionsLoader(shell, nullptr);
    Extensions::SetAppDomainInitializer(shell, nullptr);
    Extensions::SetAppDomainLoader(shell, nullptr);
  });
  EXPECT_TRUE(HalvInternal::Resolve<IDaemonAppDomainLoader>());
  EXPECT_TRUE(std::dynamic_pointer_cast<BasicAppDomainLoader>(HalvInternal::Resolve<IAppDomainLoader>()));
  HalvStartup::Configure([](const auto& shell) { Extensions::SetCrossLoadingAppDomainLoader(shell, nullptr); });
  EXPECT_FALSE(HalvInternal::Resolve<IDaemonAppDomainLoader>());
}

}  // namespace
}  // namespace Brannock
