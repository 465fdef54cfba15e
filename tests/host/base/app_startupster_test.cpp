/*
 * Runs startup sections and compares the console's report line by line. Each test adds sections to
 * one object, and Run gives turns until the task is complete, then returns the lines with the
 * measured seconds masked, so that timing can't change the result. The tests settle the order of
 * sections, what an error does to the rest, and how neighbouring batch sections form one group.
 */
#include "host/base/startup/app_startupster.h"

#include <barrier>
#include <regex>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/base/installation.h"
#include "support/console_lines.h"
#include "support/turns.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

namespace {

struct Sections : AppStartupster {};

// Offers both ways to execute. The asynchronous one throws, so the line "plain" proves that
// Execute is preferred, even when the object is added as IAsyncAppStartup.
struct Named : IAppStartup, IAsyncAppStartup, IReportableStartup, AppStartupster::INamedDelegateStartup {
  void Execute() override { Console::Info("plain"); }
  Task<> ExecuteAsync() override { throw NotSupportedException(); }
  Text GetReport() override { return "all well"; }
  Text Name() const override { return "own name"; }
};

struct AppStartupsterTest : testing::Test {
  /// The console's lines, with "#" for every figure.
  std::vector<std::string> Run() {
    Task<> run = sections.Run();
    EXPECT_TRUE(RunUntil([&] { return run.IsCompleted(); }));
    // Errors of sections go to the console; the task of the whole run still succeeds.
    EXPECT_EQ(run.Error(), nullptr);
    auto lines = console.Take();
    for (std::string& line : lines) line = std::regex_replace(line, std::regex("[0-9]+\\.[0-9]{3}"), "#");
    return lines;
  }

  ConsoleLines console;
  // A debug build, since the lines about time are missing in a release build.
  Installation app{true};
  Sections sections;
};

}  // namespace

TEST_F(AppStartupsterTest, RunsOneSectionAfterTheOther) {
  sections.AddSection([] { Console::Info("first"); }, "First");
  sections.AddSection(
      [&]() -> Task<> {
        // Added during the run, this goes to the end of the list, behind the named one. The null
        // name leaves two spaces in its line.
        sections.AddSection([] { Console::Info("late"); }, nullptr);
        co_await Yield();
        throw InvalidOperationException("broken");
      },
      "Second");
  sections.AddSection(std::static_pointer_cast<IAsyncAppStartup>(std::make_shared<Named>()));
  // An empty action is dropped without a line.
  sections.AddSection(Action<>(), "nothing");
  EXPECT_THAT(Run(), ElementsAre("Info: AppStartup开始运行！", "Info: first", "Info: 步骤 First 消耗了: #秒",
                                 "Exception: broken", "Info: 步骤 Second 消耗了: #秒", "Info: plain",
                                 "Info: 步骤 own name 消耗了: #秒; 详细报告如下：\nall well", "Info: late",
                                 "Info: 步骤  消耗了: #秒", "Info: AppStartup处理完毕！总计消耗了：#秒！"));
  // The first run used up the sections, so a second finds none.
  EXPECT_THAT(Run(), ElementsAre("Info: AppStartup开始运行！", "Info: AppStartup处理完毕！总计消耗了：#秒！"));
}

TEST_F(AppStartupsterTest, RunsABatchSideBySide) {
  // A can't finish before B has run, so a batch that awaited A first would hang.
  TaskSource<> second;
  std::barrier both(2);  // nobody gets past it alone
  sections.AddBatchSection([&]() -> Task<> { co_await second.Get(); }, "A");
  sections.AddBatchSection(
      [&]() -> Task<> {
        second.SetResult();
        throw InvalidOperationException("B is broken");
        // Makes the lambda a coroutine, so the exception ends up in its task instead of leaving
        // the call.
        co_return;
      },
      "B");
  sections.AddBatchSection(
      [&] {
        // C and D block their threads until both have arrived, so they must run on two threads at
        // once.
        both.arrive_and_wait();
        throw InvalidOperationException("C is broken");
      },
      "C");
  sections.AddBatchSection([&] { both.arrive_and_wait(); }, "D");
  sections.AddSection([] {}, "Between");
  sections.AddBatchSection([] {}, "E");
  // Of the two errors only that of B is logged, and the report lists just the steps that
  // succeeded. "Between" splits the batch, so E gets a report of its own.
  EXPECT_THAT(Run(), ElementsAre("Info: AppStartup开始运行！", "Exception: B is broken",
                                 "Info: 本次批量步骤执行消耗了: #秒; 详细报告如下：\n  - 步骤：A "
                                 "消耗了：#秒\n  - 步骤：D 消耗了：#秒",
                                 "Info: 步骤 Between 消耗了: #秒",
                                 "Info: 本次批量步骤执行消耗了: #秒; 详细报告如下：\n  - 步骤：E 消耗了：#秒",
                                 "Info: AppStartup处理完毕！总计消耗了：#秒！"));
  EXPECT_THROW(sections.AddBatchSection(Action<>(), "none"), ArgumentNullException);
}

TEST_F(AppStartupsterTest, ReleaseBuildsReportOnlyErrors) {
  // Configured after the fixture's debug installation, so this one counts.
  Installation release(false);
  sections.AddSection([] { throw InvalidOperationException("broken"); }, "First");
  EXPECT_THAT(Run(), ElementsAre("Exception: broken"));
}
