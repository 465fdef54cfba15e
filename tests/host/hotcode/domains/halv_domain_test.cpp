/*
 * Checks the life of a hot code domain: registering, starting, ending and loading through a
 * loader. The sub-app kToys writes each event into its Diary, which the tests read back by
 * reflection to see what happened inside and in which order. Registering prepares the domain and
 * connects its bridge, RunStartup then calls the sub-app's Run, and unregistering runs its
 * clean-up before the domain is disposed. Domains are kept in one static list, so a name must be
 * given up before it can be registered again.
 */
#include "host/hotcode/domains/halv_domain.h"

#include "engine/scene/component.h"
#include "host/hotcode/domains/basic_app_domain_loader.h"
#include "host/hotcode/domains/domain_fixture.h"
#include "host/hotcode/domains/il_reflect_cache.h"
#include "host/hotcode/domains/interpreter_shells.h"

namespace Brannock {
namespace {

using namespace Engine;
using Pivra::Cast;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::ThrowsMessage;

/// A sub-app that writes down what happens to it.
constexpr const char* kToys = R"(
using System;
using System.Threading.Tasks;
using Brannock;
using Brannock.Bridging;

public static class Diary { public static string Text = ""; }

class HotfixStartup {
  static TaskCompletionSource<int> opening = new TaskCompletionSource<int>();
  static Task _startupTask;
  static object Run(string name, object options) {
    Diary.Text += $"run {name} {options} {HalvTunnel.Bridge.Caster != null};";
    switch (options as string) {
      case "fail": throw new InvalidOperationException("closed today");
      case "fall": return Fall(0);
      case "task": return opening.Task;
      case "field": _startupTask = opening.Task; break;
    }
    return null;
  }
  static int Fall(int depth) => Fall(depth + 1) + 1;
  static void Open() => opening.SetResult(1);
  public static void Cleanup() {
    Diary.Text += "cleanup;";
    throw new Exception("untidy");
  }
}
namespace Brannock {
  static class HalvTunnel {
    public static HalvBridge Bridge;
    static void SetBridge(HalvBridge bridge) {
      Bridge = bridge;
      Diary.Text += bridge != null ? $"bridge {bridge.Domain.GetType("Diary").CLRType.Name};" : "no bridge;";
    }
  }
  static class HalvC { public static Version Version => new Version(1, 2, 3, 4); }
  abstract class SScene { public bool IsReady => true; }
}
)";

// Compiled once and shared by the tests. Each registration still makes its own domain, with its
// own static fields.
const Bytes& Toys() {
  static const Bytes assembly = CompileHot(kToys);
  return assembly;
}

class Domains : public HotLayer {
 protected:
  // Text is static, so no instance is passed. It can only be read while the domain lives.
  static Text Diary(const HalvDomainPtr& domain) {
    const ITypeShellPtr diary = domain->ILDomain()->GetType("Diary");
    return ILReflectCache::GetField(diary, "Text", true)->Get({}).As<Text>();
  }
  struct Options : IStartupOptionsLoader {
    explicit Options(Value given) : value(std::move(given)) {}
    Value Load(const Text&) override { return value; }
    Value value;
  };
};

TEST_F(Domains, AreKnownByTheirNameInSmallLetters) {
  const HalvDomainPtr first = HalvDomain::RegisterAppDomain("Main", Toys());
  EXPECT_THAT(console.Take(), ElementsAre("Info: appDomain:main 注册成功."));
  EXPECT_EQ(first->Name(), "main");
  // Only the key is put in small letters; the domain beneath keeps its name as given. GetDomain
  // compares exactly, so "Main" finds nothing, while registering and unregistering convert the
  // name first.
  EXPECT_EQ(first->ILDomain()->Raw()->name, "Main");
  EXPECT_EQ(HalvDomain::GetDomain("main"), first);
  EXPECT_EQ(HalvDomain::GetDomain("Main"), nullptr);

  const IDomainShellPtr second = InterpreterDomainShell::Load("main", Toys(), 0);
  EXPECT_THAT([&] { HalvDomain::RegisterAppDomain("main", second); },
              ThrowsMessage<ArgumentException>(HasSubstr("重复的appDomain key")));
  // A refused shell is disposed by the registration, so the caller doesn't have to clean up, and
  // the first domain keeps its place.
  EXPECT_TRUE(second->Raw()->IsDisposed());
  EXPECT_THAT(HalvDomain::Domains(), ElementsAre(first));

  HalvDomain::UnRegisterAppDomain("MAIN");
  EXPECT_TRUE(first->Destroyed() && first->ILDomain()->Raw()->IsDisposed());
  EXPECT_THAT(HalvDomain::Domains(), IsEmpty());
  // Ending a domain twice, by name or by pointer, does nothing.
  HalvDomain::UnRegisterAppDomain("main");
  HalvDomain::UnRegisterAppDomain(first);
}

TEST_F(Domains, WaitForWhatTheirStartUpLeavesToWaitFor) {
  struct {
    Value options;
    // A start-up can leave its task in two ways: Run returns it, or stores it in the field
    // _startupTask. With neither, it is complete as soon as Run returns.
    bool waits;
  } const cases[] = {{"task", true}, {"field", true}, {"none", false}, {nullptr, false}};
  for (const auto& [options, waits] : cases) {
    const HalvDomainPtr domain = HalvDomain::RegisterAppDomain("Toys", Toys());
    const Cast::ICasterPtr caster = Cast::Get("owner");
    const Task<> startup = domain->RunStartup(std::make_shared<Options>(options), caster);
    EXPECT_EQ(startup.IsCompleted(), !waits);
    // Open completes the task that the sub-app waits for; without it Wait would never end. The
    // other cases never use that task.
    if (waits) ILReflectCache::Invoke(domain->ILDomain()->GetType("HotfixStartup"), nullptr, "Open");
    startup.Wait();
    EXPECT_EQ(Diary(domain), "bridge Diary;run toys " + (options ? options.ToText() : "") + " True;");
    EXPECT_EQ(domain->Bridge()->Caster(), caster);
    // Frees the name for the next round.
    HalvDomain::UnRegisterAppDomain(domain);
  }

  const HalvDomainPtr domain = HalvDomain::RegisterAppDomain("toys", Toys());
  EXPECT_THAT([&] { domain->RunStartup(std::make_shared<Options>("fail"), nullptr).Wait(); },
              ThrowsMessage<InvalidOperationException>(HasSubstr("closed today")));
  // The sub-app calls itself without end. This must surface as an exception that native code can
  // catch, with the domain still usable on the next line.
  EXPECT_THROW(domain->RunStartup(std::make_shared<Options>("fall")).Wait(), StackOverflowException);
  // Without a given caster the domain uses one named after itself.
  EXPECT_EQ(domain->Bridge()->Caster(), Cast::Get("[Halv]toys", false));
}

TEST_F(Domains, EndWithTheirCleanUpWhateverFails) {
  const HalvDomainPtr domain = HalvDomain::RegisterAppDomain("toys", Toys());
  Text told;
  // This handler throws before the next one runs. Neither it nor the failing Cleanup may keep the
  // later handler from being called or the domain from being disposed.
  HalvDomain::Ending() += [](const IDomainShellPtr&) { throw Exception("clumsy"); };
  HalvDomain::Ending() +=
      [&](const IDomainShellPtr& ending) { told = ending == domain->ILDomain() ? Diary(domain) : ""; };
  // Drops the message of the registration, so that only those of the ending are compared.
  console.Take();
  HalvDomain::UnRegisterAppDomain(domain);
  EXPECT_THAT(console.Take(), ElementsAre("Exception: untidy", "Exception: clumsy"));
  EXPECT_EQ(told, "bridge Diary;cleanup;");
  EXPECT_EQ(initializer->prepared, 0);
  EXPECT_TRUE(domain->ILDomain()->Raw()->IsDisposed());
}

TEST_F(Domains, TellOfTheContractThatTheyWereCompiledWith) {
  const HalvDomainPtr toys = HalvDomain::RegisterAppDomain("toys", Toys());
  EXPECT_EQ(toys->HalvCVersion(), "1.2.3.4");
  EXPECT_EQ(toys->SSceneType()->CLRType().FullName(), "Brannock.SScene");
  console.Take();

  // Close to the expected shape, but not the same: Run is inherited and public, SetBridge is
  // public, and Version is a string. None of them is used, so their exceptions never appear. The
  // bridge is reported as missing, the version falls back to the legacy one, and the start-up
  // completes without doing anything.
  const HalvDomainPtr other = HalvDomain::RegisterAppDomain("other", CompileHot(R"(
    class Base { public static void Run(string name, object options) => throw new System.Exception(); }
    class HotfixStartup : Base {}
    namespace Brannock {
      static class HalvC { public static string Version => "1.0"; }
      static class HalvTunnel { public static void SetBridge(Bridging.HalvBridge bridge) => throw new System.Exception(); }
    })"));
  EXPECT_THAT(console.Take(), ElementsAre("Error: 无法接通联通Halv的桥隧系统！1", "Info: appDomain:other 注册成功."));
  EXPECT_EQ(other->HalvCVersion(), HalvDomain::LEGACY_VERSION);
  EXPECT_EQ(other->SSceneType(), nullptr);
  other->RunStartup(nullptr).Wait();

  // Without a HalvTunnel class both messages appear, first 0 and then 1. The domain is registered
  // all the same, for a sub-app may do without the bridge.
  HalvDomain::RegisterAppDomain("bare", CompileHot("class Nothing {}"))->RunStartup(nullptr).Wait();
  EXPECT_THAT(console.Take(), ElementsAre("Error: 无法接通联通Halv的桥隧系统！0",
                                          "Error: 无法接通联通Halv的桥隧系统！1", "Info: appDomain:bare 注册成功."));
}

TEST_F(Domains, LeaveNothingWhenTheyCantBeRegistered) {
  std::weak_ptr<Hot::Domain> failed;
  // A failed domain may be freed or merely disposed; either will do. The weak pointer keeps the
  // test itself from holding it alive.
  const auto isGone = [&] { return failed.expired() || failed.lock()->IsDisposed(); };
  initializer->prepare = [](Hot::Domain&) { throw InvalidOperationException("unprepared"); };
  const IDomainShellPtr unprepared = InterpreterDomainShell::Load("toys", Toys(), 0);
  failed = unprepared->Raw();
  EXPECT_THROW(HalvDomain::RegisterAppDomain("toys", unprepared), InvalidOperationException);
  EXPECT_TRUE(isGone());
  initializer->prepare = nullptr;

  // A missing SetBridge is only logged, but one that throws makes the registration fail, and its
  // exception reaches the caller.
  const IDomainShellPtr unconnected = InterpreterDomainShell::Load(
      "toys", CompileHot(R"(
    namespace Brannock {
      static class HalvTunnel { static void SetBridge(Bridging.HalvBridge bridge) => throw new System.Exception("collapsed"); }
    })"),
      0);
  failed = unconnected->Raw();
  EXPECT_THAT(
      [&] { HalvDomain::RegisterAppDomain("toys", unconnected); }, ThrowsMessage<Exception>(HasSubstr("collapsed")));
  EXPECT_TRUE(isGone());

  // Half of the bytes is not a readable assembly.
  const std::string damaged(ViewOf(Toys()).substr(0, ViewOf(Toys()).size() / 2));
  EXPECT_THROW(HalvDomain::RegisterAppDomain("toys", BytesOf(damaged)), Exception);
  EXPECT_THAT(HalvDomain::Domains(), IsEmpty());
  // None of the failures has kept the name, so it can be registered now.
  EXPECT_TRUE(HalvDomain::RegisterAppDomain("toys", Toys()));
}

// Load throws, so a test can tell which path was taken. LoadAsync hands out a task that stays open
// until the test completes it through `source`.
struct Loader : IAppDomainLoader {
  bool IsAsyncLoader() const override { return isAsync; }
  HalvDomainPtr Load(const Text&) override { throw InvalidOperationException("sync"); }
  Task<HalvDomainPtr> LoadAsync(Text) override { return source.Get(); }
  bool isAsync = true;
  TaskSource<HalvDomainPtr> source;
};

TEST_F(Domains, AreLoadedByTheLoaderThatIsGivenOrByTheLayers) {
  // A blank name and a missing loader are logged and give null; they don't throw.
  EXPECT_EQ(HalvDomain::LoadAsync("  ").Result(), nullptr);
  EXPECT_EQ(HalvDomain::LoadAsync("toys").Result(), nullptr);
  EXPECT_THAT(
      console.Take(), ElementsAre("Error: codeName不能为空！", "Error: 无法解析Loader，可能Halv并未初始化完毕！"));

  const auto loader = std::make_shared<Loader>();
  const HalvDomainLoadInfoPtr info = HalvDomain::Load("toys", loader);
  int resumed = 0;
  // Callbacks wait until the result is there and then all run within SetResult. One added
  // afterwards runs at once, which takes the count from 2 to 3.
  for (int i = 0; i < 2; ++i) info->OnCompleted([&] { ++resumed; });
  EXPECT_TRUE(info->KeepWaiting());
  const HalvDomainPtr toys = HalvDomain::RegisterAppDomain("toys", Toys());
  loader->source.SetResult(toys);
  EXPECT_EQ(resumed, 2);
  info->OnCompleted([&] { ++resumed; });
  EXPECT_EQ(resumed, 3);
  EXPECT_TRUE(info->Done() && !info->KeepWaiting() && !info->IsError());
  EXPECT_EQ(info->GetResult(), toys);

  const auto failing = std::make_shared<Loader>();
  // Used when no loader is given in the call.
  Install<IAppDomainLoader>(failing);
  const Task<HalvDomainPtr> failed = HalvDomain::LoadAsync("toys");
  console.Take();
  failing->source.SetError(std::make_shared<Exception>("lost"));
  // A failed asynchronous load ends as a null result and a logged error, so whoever waits must
  // check for null.
  EXPECT_EQ(failed.Result(), nullptr);
  EXPECT_THAT(console.Take(), ElementsAre("Error: lost"));
  // The exception of a synchronous loader isn't turned into null but reaches the caller.
  failing->isAsync = false;
  EXPECT_THROW(HalvDomain::LoadAsync("toys").Wait(), InvalidOperationException);
}

}  // namespace
}  // namespace Brannock
