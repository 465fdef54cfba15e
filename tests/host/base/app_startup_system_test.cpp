/*
 * Starts the app in child processes and compares what the console said. Provide registers a class
 * under the name the system looks for, which has to happen before StartAndShow starts the process.
 * StartAndShow then runs turns until the awaited line has come, prints every line and the final
 * state to stderr and exits. The parent matches that stderr and the exit code, where 1 means that
 * RunUntil gave up.
 */
#include "host/base/startup/app_startup_system.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/described.h"
#include "host/base/installation.h"
#include "host/base/startup/app_startupster.h"
#include "support/console_lines.h"
#include "support/turns.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::HasSubstr;

namespace {

/// Makes `T` known as the app's class "AppStartup".
template <class T>
void Provide(bool derives = true) {
  // The type data is static, so it outlives this call, and each `T` gets a set of its own.
  static const BaseInfo base{&TypeOf<AppStartupster>(), &Describing::Upcast<T, AppStartupster>};
  static MethodInfo constructor{};
  constructor.isPublic = true;
  constructor.result = &StorageOf<std::shared_ptr<AppStartupster>>();
  constructor.thunk = [](const MethodInfo&, void*, void* const*, void* result) {
    // Builds the pointer in the raw storage of the caller. It has to be a pointer to the base, the
    // type declared as the result above.
    new (result) std::shared_ptr<AppStartupster>(std::make_shared<T>());
  };
  // With `derives` false the list of bases has length 0, so the type shows no base although `T`
  // has one in C++.
  static const TypeInfo type{
      .fullName = "AppStartup",
      .kind = TypeKind::Class,
      .bases = {&base, derives ? 1u : 0u},
      .constructors = {&constructor, 1}};
  static const TypeInfo* const types[] = {&type};
  static const Assembly assembly{.name = AppStartupSystem::MAIN_SCRIPT_ASSEMBLY, .types = types};
  Types::Add(assembly);
}

/// An app starts once in a process, so each of these tests has a process of its own. Ends it as soon as the console has
/// said `last`, and shows all that was said.
[[noreturn]] void StartAndShow(std::string_view last, int times = 1) {
  ConsoleLines console;
  Installation app;
  Engine::MakeArchive(app.folder / "base.apk", {{"assets/corla.cfg", ""}});
  AppStartupSystem::StartProcess();
  // The repeated call provokes "No Need To Startup Again", which two of the tests expect.
  AppStartupSystem::StartProcess();
  std::string all;
  bool isDone = RunUntil([&] {
    for (const std::string& line : console.Take()) {
      all += line + "\n";
      // The comparison counts as 1 or 0: with `times` 2, the second line equal to `last` ends the
      // wait.
      times -= line == last;
    }
    return times == 0;
  });
  fmt::print(stderr, "{}State: {}\n", all, static_cast<int>(AppStartupSystem::State()));
  // Leaves without running static destructors or exit handlers.
  std::_Exit(isDone ? 0 : 1);
}

struct AppStartupSystemTest : testing::Test {
  // This style runs the test binary anew for the child instead of carrying on in a fork of the
  // parent.
  AppStartupSystemTest() { GTEST_FLAG_SET(death_test_style, "threadsafe"); }
};

}  // namespace

TEST_F(AppStartupSystemTest, StartsOnce) {
  struct Startup : AppStartupster {
    Startup() {
      AddSection(
          []() -> Task<> {
            auto context = AppStartupSystem::StartupContext();
            // The wait is taken while the section still runs and asked again on completion, where
            // it must have ended.
            context->OnCompleted([wait = context->Yield()] {
              Console::Info(wait->KeepWaiting() ? "too early" : "started");
              // Registered when the context is already complete, and must still be called.
              AppStartupSystem::StartupContext()->OnCompleted([] { Console::Info("late"); });
            });
            co_await Yield();
            Console::Info(context->Yield()->KeepWaiting() ? "waiting" : "too early");
            Console::Info(KelvaneLoader::FileExists("corla.cfg") ? "package" : "no package");
          },
          "Section");
    }
  };
  EXPECT_EXIT(
      {
        Provide<Startup>();
        StartAndShow("Info: late");
      },
      testing::ExitedWithCode(0),
      HasSubstr("Info: AppStartup.Run\nError: No Need To Startup Again\nInfo: waiting\nInfo: package\nInfo: started\n"
                "Info: late\nState: 2\n"));
}

// These wait for real seconds: that the line comes again every second is what they are about.
TEST_F(AppStartupSystemTest, ComplainsForEverWithoutTheClass) {
  const std::string line = "Error: [FATAL!!!]找不到AppBoot具体实现类AppStartup，无法进行项目初始化！";
  // The two lines must follow each other directly, so nothing else may be logged between them.
  EXPECT_EXIT(StartAndShow(line, 2), testing::ExitedWithCode(0), HasSubstr(line + "\n" + line + "\nState: 1\n"));
}

TEST_F(AppStartupSystemTest, ComplainsOfAClassWithoutSections) {
  struct Startup : AppStartupster {};
  const std::string line = "Error: AppStartup并未实现Lumora.Nimbra.IAppBoot类,无法进行初始化！";
  EXPECT_EXIT(
      {
        Provide<Startup>(false);
        StartAndShow(line);
      },
      testing::ExitedWithCode(0), HasSubstr(line + "\nState: 1\n"));
}

TEST_F(AppStartupSystemTest, ComplainsOfAClassThatCannotBeMade) {
  struct Startup : AppStartupster {
    // Thrown inside the constructor thunk. The expected lines put the second StartProcess before
    // the failure, so the object is made after both calls.
    Startup() { throw InvalidOperationException("no memory"); }
  };
  const std::string line = "Error: AppStartup并未实现Lumora.Corla.AppStartupster类,无法进行初始化！";
  EXPECT_EXIT(
      {
        Provide<Startup>();
        StartAndShow(line);
      },
      testing::ExitedWithCode(0),
      HasSubstr("Info: AppStartup.Run\nError: No Need To Startup Again\n" + line + "\nState: 1\n"));
}
