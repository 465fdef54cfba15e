/*
 * Checks that asking Sys for one service reports on the console all three that are still unset,
 * whichever was asked for, and that installing one takes it off the report. The module has to be
 * registered before the first read.
 */
#include "host/services/sys/sys.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/console_lines.h"
#include "support/modules.h"

using namespace Pivra;

TEST(Sys, ReportsWhatIsNotInstalled) {
  struct Perf : Sys::IPerf {
    Sys::PerfLevel Computing() const override { return Overall(); }
    Sys::PerfLevel Graphics() const override { return Overall(); }
    Sys::PerfLevel IO() const override { return Overall(); }
    Sys::PerfLevel Memory() const override { return Overall(); }
    Sys::PerfLevel Overall() const override { return Sys::PerfLevel::Good; }
    void Evaluate() override {}
  };
  ConsoleLines console;
  RegisterModule("Sys");
  EXPECT_FALSE(Sys::Perf());
  // Drops what the first read printed, so that the next Take() holds only the lines caused by
  // Info().
  console.Take();
  auto missing = [](std::string label) {
    return "Error: Sys模块虽已经初始化完毕，但是" + label + "的值依然是Null，请检查!";
  };
  EXPECT_FALSE(Sys::Info());
  EXPECT_THAT(console.Take(), testing::ElementsAre(missing("Perf"), missing("Info"), missing("Misc")));
  Sys::SetInstance(std::make_shared<Perf>());
  EXPECT_EQ(Sys::Perf()->Memory(), Sys::PerfLevel::Good);
  EXPECT_THAT(console.Take(), testing::ElementsAre(missing("Info"), missing("Misc")));
}
