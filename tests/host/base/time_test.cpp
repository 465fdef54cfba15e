#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/base/time/stopwatch.h"
#include "host/base/time/time_util.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;
using testing::MatchesRegex;

TEST(TimeUtil, CountsUnsignedSecondsSince1970) {
  DateTime epoch = DateTime::UnixEpoch();
  auto after = [&](double seconds) {
    return epoch + TimeSpan{static_cast<int64_t>(seconds * TimeSpan::kTicksPerSecond)};
  };
  struct {
    DateTime date;
    uint32_t stamp;
  } cases[] = {
      {after(1), 1},
      {after(0.9), 0},
      {after(-0.9), 0},
      {after(-1), 4294967295},
      {DateTime(1901, 12, 13, 20, 45, 52, DateTime::Kind::Universal), 2147483648},
      {DateTime(), 2147483648},
      {DateTime(2200, 1, 1), 4294967295},
  };
  for (auto [date, stamp] : cases) EXPECT_EQ(TimeUtil::ToTimeStamp(date), stamp) << date.ToText().View();

  EXPECT_EQ(TimeUtil::TimeStampToString(epoch), "0");
  EXPECT_EQ(TimeUtil::FromTimeStamp(0).ToUniversal(), epoch);
  EXPECT_EQ(TimeUtil::FromTimeStamp(0).GetKind(), DateTime::Kind::Local);
  EXPECT_EQ(TimeUtil::TimeStampFromString(" 4000000000 "), TimeUtil::FromTimeStamp(4000000000));
  EXPECT_THROW(TimeUtil::TimeStampFromString("-5"), OverflowException);
  EXPECT_THROW(TimeUtil::TimeStampFromString("5s"), FormatException);
}

TEST(Stopwatch, LogsAndReportsItsScope) {
  ConsoleLines console;
  auto reporter = std::make_shared<StopwatchReporter>("Start");
  {
    Stopwatch quick("quick", reporter, 1'000'000);
  }
  {
    Stopwatch silent("silent", reporter, true, 0);
  }
  EXPECT_THAT(console.Take(), ElementsAre());
  {
    Stopwatch named("named", reporter, 0);
  }
  {
    Stopwatch unnamed(nullptr, reporter, 0);
  }
  EXPECT_THAT(console.Take(),
              ElementsAre(MatchesRegex(R"(Info: named: \([0-9.E-]+\) ms)"), MatchesRegex(R"(Info: \([0-9.E-]+\) ms)")));
  EXPECT_THAT(reporter->ReportString().String(),
              MatchesRegex("Start Stopwatch Report:\nquick .* count: 1\nsilent .* count: 1\nnamed .* count: 1\n"));
}

TEST(StopwatchReporter, SumsUpAndForgets) {
  StopwatchReporter reporter("Load");
  reporter.AddInfo("a", 10);
  reporter.AddInfo("b", 0.1f);
  reporter.AddInfo("a", 20);
  EXPECT_EQ(reporter.ReportString(),
            "Load Stopwatch Report:\na | total: 30 | avg: 15 | count: 2\n"
            "b | total: 0.1 | avg: 0.1 | count: 1\n");
  EXPECT_EQ(reporter.ReportString(), "Load Stopwatch Report:\n");
}
