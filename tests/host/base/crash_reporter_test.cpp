/*
 * Lets errors go unhandled and checks what reaches the report handlers. Errors of all threads are
 * collected and handed out one a second as frames pass, so ReportedIn steps simulated time and
 * returns what the good handler got. A second handler throws at each report, which mustn't keep
 * the first from hearing it. The reporter is shared by the process, so the fixture takes its
 * handlers out again.
 */
#include "host/base/crash/crash_reporter.h"

#include <latch>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/guarded.h"
#include "engine/scene/frame.h"
#include "engine/tasks/main_thread.h"
#include "engine/tasks/workers.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

struct CrashReporterTest : testing::Test {
  struct Handler : ICrashReportHandler {
    void Report(const ErrorPtr& ex) override {
      // Noted before the throw, so a failing handler has the report as well.
      reported.push_back(ex->Message().String());
      if (fails) throw InvalidOperationException("no network");
    }
    std::vector<std::string> reported;
    bool fails = false;
  };

  CrashReporterTest() {
    CrashReporter::Initialize();
    // Registered ahead of the good handler, so its exception comes before the other's turn.
    CrashReporter::RegisterReportHandler(broken);
    CrashReporter::RegisterReportHandler(handler);
    broken->fails = true;
  }
  ~CrashReporterTest() override {
    CrashReporter::UnregisterReportHandler(broken);
    CrashReporter::UnregisterReportHandler(handler);
  }

  std::vector<std::string> ReportedIn(int seconds) {
    // Four steps of 0.25 make a second without rounding, as 0.25 is exact in binary.
    for (int i = 0; i < seconds * 4; ++i) Frame::Step(0.25f);
    return std::exchange(handler->reported, {});
  }

  ConsoleLines console;
  std::shared_ptr<Handler> broken = std::make_shared<Handler>(), handler = std::make_shared<Handler>();
};

TEST_F(CrashReporterTest, HearsErrorsOfEveryThread) {
  std::latch heard(1);
  Action<ErrorPtr> listener = [&](const ErrorPtr&) { heard.count_down(); };
  UnhandledError() += listener;
  Workers::Post([] { throw InvalidOperationException("on a worker"); });
  // Waits for the worker's error to be announced, so that it comes ahead of the one from the task.
  heard.wait();
  // The listener refers to the local latch, so it has to go before the test returns.
  UnhandledError() -= listener;
  Forget(Task<>::Failed(InvalidOperationException("in a task").Share()));

  CrashReporter::Initialize();  // neither counts twice
  CrashReporter::RegisterReportHandler(handler);
  // One second brings one report, though two errors are waiting.
  EXPECT_THAT(ReportedIn(1), ElementsAre("on a worker"));
  EXPECT_THAT(ReportedIn(1), ElementsAre("in a task"));
  EXPECT_THAT(
      console.Take(),
      ElementsAre("Exception: on a worker", "Error: UnhandledException added:1", "Exception: in a task",
                  "Error: UnhandledException added:2", "Error: LMCrashReport: unable to send data",
                  "Exception: no network", "Error: LMCrashReport: unable to send data", "Exception: no network"));
}

TEST_F(CrashReporterTest, KeepsTheLatestOfABurst) {
  for (int i = 1; i <= 13; ++i) ReportUnhandled(Exception(std::to_string(i)).Share());
  // Of 13 errors the oldest two are dropped and 11 remain. They take 11 of the 20 seconds, so the
  // rest of the time shows that nothing more comes.
  EXPECT_THAT(ReportedIn(20), ElementsAre("3", "4", "5", "6", "7", "8", "9", "10", "11", "12", "13"));
}

TEST_F(CrashReporterTest, CustomInformationGoesToTheSetter) {
  CrashReporter::SetCustomInfo("Scene", "map");
  // This line appears as long as no setter was set. Null is refused below, so SetInfoSetter can't
  // bring that state back.
  EXPECT_THAT(console.Take(), ElementsAre("Info: LMCrashReport: InfoSetter is not been set!"));

  struct Setter : ICrashReportInfoSetter {
    void SetCustomInfo(const Text& key, const Text& value) override { last = key + "=" + value; }
    std::string last;
  };
  auto setter = std::make_shared<Setter>();
  CrashReporter::SetInfoSetter(setter);
  CrashReporter::SetCustomInfo("Scene", "map");
  EXPECT_EQ(setter->last, "Scene=map");
  EXPECT_THROW(CrashReporter::SetInfoSetter(nullptr), ArgumentNullException);
  EXPECT_THROW(CrashReporter::RegisterReportHandler(nullptr), ArgumentNullException);
}
