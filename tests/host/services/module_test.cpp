/*
 * Checks how a Module starts its service: the first use runs the bootstrapper registered under the
 * module's name, which is expected to install an instance. The tests go through Greeter, whose
 * static calls reach the module by Install, Use and Touched. They cover bootstrappers that are
 * missing, fail, install nothing or call their own service, and then starts that involve several
 * threads. The last test is about GlobalObj and stands apart.
 */
#include "host/services/module.h"

#include <latch>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/scene/frame.h"
#include "host/services/global_obj.h"
#include "support/console_lines.h"
#include "support/modules.h"
#include "support/turns.h"

using namespace Engine;
using namespace Pivra;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A service as all of them are made. Every test has its own, since nothing resets one.
template <int Test>
struct Greeter {
  struct GreeterModule : Module {
    GreeterModule() : Module(Name()) {}
    Replaceable<std::string> greeting;
    // The text given here is the name that the report of an empty field shows.
    void CheckFields() const override { CheckNull(greeting, "_greeting"); }
  };

  // The number keeps the registrations apart: Greeter<2> registers and is reported as Greeter2.
  static Text Name() { return "Greeter" + std::to_string(Test); }
  static void SetInstance(std::shared_ptr<std::string> greeting) {
    Install(&GreeterModule::greeting, std::move(greeting));
  }
  static std::string Greet() {
    auto greeting = Use(&GreeterModule::greeting);
    return greeting ? *greeting : "";
  }

  // Reaches the field by Touched instead of Use, which lets a test check that this way in waits
  // for the start too.
  static bool IsInstalled() { return Touched<GreeterModule>().greeting.Get() != nullptr; }

  static void Register(Action<> start) { RegisterModule(Name(), std::move(start)); }
  static void RegisterGreeting(const char* greeting) {
    Register([greeting] { SetInstance(std::make_shared<std::string>(greeting)); });
  }
};

}  // namespace

TEST(Module, ServiceStartsWithTheFirstCallAfterItsRegistration) {
  ConsoleLines console;
  using Service = Greeter<0>;
  const std::string missing = "Error: 无法找到名为Greeter0的bootstrapper!";
  EXPECT_EQ(Service::Greet(), "");
  EXPECT_THAT(console.Take(), ElementsAre(missing, missing));  // the first use, and the call
  EXPECT_EQ(Service::Greet(), "");
  EXPECT_THAT(console.Take(), ElementsAre(missing));

  Service::RegisterGreeting("never run");
  // Until the service starts, a later registration replaces the earlier one; after the start it
  // changes nothing, as "too late" shows.
  Service::RegisterGreeting("hello");
  EXPECT_EQ(Service::Greet(), "hello");
  Service::RegisterGreeting("too late");
  EXPECT_EQ(Service::Greet(), "hello");
  Service::SetInstance(std::make_shared<std::string>("good morning"));
  EXPECT_EQ(Service::Greet(), "good morning");
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST(Module, FailingBootstrapperRunsAgain) {
  ConsoleLines console;
  using Service = Greeter<1>;
  Service::Register([] { throw InvalidOperationException("no disk"); });
  EXPECT_EQ(Service::Greet(), "");
  // Twice, because the first use and the call itself each run the bootstrapper. A throw leaves the
  // module unstarted, so the next registration still counts.
  EXPECT_THAT(console.Take(), ElementsAre("Exception: no disk", "Exception: no disk"));
  Service::RegisterGreeting("hello");
  EXPECT_EQ(Service::Greet(), "hello");
}

TEST(Module, MissingInstanceIsReportedAtEveryCall) {
  ConsoleLines console;
  using Service = Greeter<2>;
  Service::Register([] {});
  EXPECT_EQ(Service::Greet(), "");
  // Drops the first call's output, so that the check below sees the second call alone.
  console.Take();
  EXPECT_EQ(Service::Greet(), "");
  EXPECT_THAT(console.Take(), ElementsAre("Error: Greeter2模块虽已经初始化完毕，但是_greeting的值依然是Null，请检查!"));
}

TEST(Module, BootstrapperMayReachItsOwnService) {
  ConsoleLines console;
  using Service = Greeter<3>;
  int runs = 0;
  std::vector<std::string> heard;
  Service::Register([&] {
    ++runs;
    // The service is in the middle of its start here. The call must return without an instance,
    // neither waiting for itself nor running the bootstrapper again.
    heard.push_back(Service::Greet());
    Service::SetInstance(std::make_shared<std::string>("hello"));
    heard.push_back(Service::Greet());
  });
  EXPECT_EQ(Service::Greet(), "hello");
  EXPECT_EQ(runs, 1);
  EXPECT_THAT(heard, ElementsAre("", "hello"));
  EXPECT_THAT(console.Take(), IsEmpty());
}

TEST(Module, InstallingCountsAsFirstUse) {
  using Service = Greeter<4>;
  Service::RegisterGreeting("default");
  // The registered bootstrapper has to run before this instance goes in. If it ran only at Greet,
  // "default" would overwrite "mine".
  Service::SetInstance(std::make_shared<std::string>("mine"));
  EXPECT_EQ(Service::Greet(), "mine");
}

TEST(Module, OtherThreadsWaitForItsStart) {
  using Service = Greeter<5>;
  // The threads join when the vector goes at the end of the test, so their expectations are
  // checked before it is over.
  std::vector<std::jthread> others;
  Service::Register([&] {
    others.emplace_back([] { EXPECT_EQ(Service::Greet(), "hello"); });
    others.emplace_back([] { EXPECT_TRUE(Service::IsInstalled()); });
    // Leaves the threads time to arrive while the instance is still missing.
    RunFor(0.05);
    Service::SetInstance(std::make_shared<std::string>("hello"));
  });
  EXPECT_EQ(Service::Greet(), "hello");
}

TEST(Module, BootstrapperMayWaitForAThreadThatStartsAnotherOne) {
  using Outer = Greeter<6>;
  using Inner = Greeter<7>;
  Inner::RegisterGreeting("hello");
  Outer::Register([] {
    auto greeting = std::make_shared<std::string>();
    // Outer's start waits here for a thread that starts Inner. One lock shared by all starts would
    // hang both.
    std::thread([&] { *greeting = Inner::Greet(); }).join();
    Outer::SetInstance(greeting);
  });
  EXPECT_EQ(Outer::Greet(), "hello");
}

TEST(Module, TwoThreadsMayStartTwoThatUseEachOther) {
  using Left = Greeter<8>;
  using Right = Greeter<9>;
  // Lets neither bootstrapper go on until both are running, so each does use the other in
  // mid-start.
  std::latch bothRun(2);
  Left::Register([&] {
    bothRun.arrive_and_wait();
    Left::SetInstance(std::make_shared<std::string>("left" + Right::Greet()));
  });
  Right::Register([&] {
    bothRun.arrive_and_wait();
    // The side that comes up empty gets "" from Greet. If that is Left, it becomes "left" and
    // Right becomes "rightleft".
    Right::SetInstance(std::make_shared<std::string>("right" + Left::Greet()));
  });
  const std::jthread other(&Right::Greet);
  const std::string left = Left::Greet();
  // As on one thread: one of them finds the other without its instance.
  EXPECT_THAT(left + " " + Right::Greet(), testing::AnyOf("left rightleft", "leftright right"));
}

TEST(GlobalObj, ComesBackWhenDestroyed) {
  Ref<SceneObject> first = GlobalObj::Ins();
  EXPECT_EQ(GlobalObj::Ins(), first);
  Destroy(first);
  // No frame passes between the Destroy and this call.
  Ref<SceneObject> second = GlobalObj::Ins();
  EXPECT_EQ(second->Name(), "{Pivra}");
  Destroy(second);
  Frame::Step(0);
}
