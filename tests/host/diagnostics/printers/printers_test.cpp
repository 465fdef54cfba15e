/*
 * Prints texts and subtitles through the log and reads back what the scene shows of them. The
 * fixture installs a test device, saving, cheats and a log module whose screen output goes to
 * `printer`. The tests then change settings either on the printer itself or by tapping the debug
 * panel, so both ways must lead to the same state. Texts printed while their output is off or
 * filtered out are expected to wait, and much of the checking concerns which of them appear later
 * and in what order.
 */
#include "engine/application/app.h"
#include "host/diagnostics/cheats/bootstrapper.h"
#include "host/diagnostics/printers/nimbra_screen_printer.h"
#include "host/services/cheat/cheat.h"
#include "host/services/save/bootstrapper.h"
#include "host/services/save/save.h"
#include "support/built_in_package.h"
#include "support/console_lines.h"
#include "support/console_log.h"
#include "support/panel_user.h"
#include "support/test_device.h"

namespace Pivra::Impl::Log::NimbraPrintScreen {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;
using Type = Log::PrintScreenType;
using Lines = std::vector<std::string>;

class Printers : public testing::Test {
 protected:
  // The members below are built before this body runs, so the paths, the device and the printer
  // already exist here. The build kind is set before the log and the cheats are set up.
  explicit Printers(bool isDebugBuild = true) {
    App::Configure({.package = package.Path(), .data = folder.Path()});
    device->isDebugBuild = isDebugBuild;
    Bootstrapper::AddBootstrapper("Save", std::make_shared<Save::Bootstrapper>());
    Bootstrapper::AddBootstrapper("Cheat", std::make_shared<Cheat::Bootstrapper>());
    RegisterModule("Log", [this] {
      Log::SetInstance(std::static_pointer_cast<Log::ILoggerFactory>(std::make_shared<ConsoleLog>()));
      Log::SetInstance(printer);
    });
    Log::DefaultLogger();
    NimbraScreenPrinter::AddCheats();
  }

  static void Print(std::string_view text, int32_t filter = 1) {
    Log::PrintScreen({.content = text, .filter = filter});
  }
  static void PrintSubtitle(std::string_view text, float seconds = 0) {
    Log::PrintScreen({.content = text, .type = Type::Subtitle, .timeout = seconds});
  }
  static Lines Numbered(int from, int to) {
    Lines lines;
    for (int i = from; i != to; i += from < to ? 1 : -1) lines.push_back(fmt::format("{}", i));
    return lines;
  }
  // Gives no lines for a missing object as well as for an empty one, so a test that cares about
  // the difference has to look for the object itself.
  static Lines Shown(const char* printer = "LogPrinter") {
    return SceneObject::Find(printer) ? PanelUser::Texts(printer) : Lines();
  }
  int32_t SavedFilter() { return (*::Pivra::Save::Regions())[".nimbra"]->IntValue()[NimbraScreenPrinter::SAVE_KEY]; }

  BuiltInPackage package;
  TemporaryFolder folder;
  ConsoleLines console;
  std::shared_ptr<TestDevice> device = TestDevice::Install();
  std::shared_ptr<NimbraScreenPrinter> printer = std::make_shared<NimbraScreenPrinter>();
  PanelUser user;
};

TEST_F(Printers, TheNewestTextsWaitForTheLog) {
  // Prints 25 texts, 0 to 24, while the log is off. Twelve of them fit, so 0 to 12 are gone when
  // it is switched on.
  for (const std::string& line : Numbered(0, 25)) Print(line);
  EXPECT_THAT(Shown(), IsEmpty());
  user.Tap("DebugTab");
  user.Tap("屏显日志开关");
  user.Tap("Close");
  EXPECT_THAT(Shown(), ElementsAreArray(Numbered(24, 12)));
  Print("25");
  EXPECT_THAT(Shown(), ElementsAreArray(Numbered(25, 13))) << "the lowest line made room";
  Print("a long line: " + std::string(200, 'w'));
  user.Frames();
  EXPECT_THAT(console.Take(), IsEmpty());

  // Clearing has to drop the waiting texts along with the visible ones, or switching the log off
  // and on would bring some back.
  printer->Clear(Type::Log);
  printer->SetEnable(Type::Log, false);
  printer->SetEnable(Type::Log, true);
  user.Frames();
  EXPECT_THAT(Shown(), IsEmpty()) << "nothing was left to wait";
}

TEST_F(Printers, TheLogShowsTheChosenChannels) {
  // The filter is a bit mask. 7 holds the bits 1, 2 and 4, so a text on channel 8 waits, while one
  // with filter 0 passes at once.
  EXPECT_EQ(SavedFilter(), 7);
  printer->SetEnable(Type::Log, true);
  Print("common");
  Print("orvane", 8);
  Print("any", 0);
  EXPECT_THAT(Shown(), ElementsAre("any", "common"));
  user.Tap("DebugTab");
  user.Tap("屏显日志设置");
  user.Tap("Orvane");
  // The held text goes on top although it was printed before "any": lines are ordered by when they
  // appear.
  EXPECT_THAT(Shown(), ElementsAre("orvane", "any", "common"));
  EXPECT_EQ(SavedFilter(), 15);
  // Takes bit 1 away, 15 becoming 14. Lines already shown stay, and just the new text on that
  // channel is held back.
  user.Tap("一般信息");
  Print("more");
  EXPECT_THAT(Shown(), ElementsAre("orvane", "any", "common"));
  EXPECT_EQ(SavedFilter(), 14);
}

TEST_F(Printers, ATextWithoutChannelWaitsForALogWithoutFilter) {
  // Unlike in the test before, the text comes while the log is off. Once it waits, a filter of 7
  // does not let it out, but a filter of 0 does.
  Print("any", 0);
  printer->SetEnable(Type::Log, true);
  EXPECT_THAT(Shown(), IsEmpty());
  printer->SetLogFilter(Type::Log, 0);
  EXPECT_THAT(Shown(), ElementsAre("any"));
}

TEST_F(Printers, ASubtitleHasItsTime) {
  // Just one subtitle can wait, so the later one replaces the earlier.
  PrintSubtitle("early");
  PrintSubtitle("late");
  user.Tap("DebugTab");
  user.Tap("显示字幕");
  user.Tap("Close");
  const auto shown = [] { return Shown("SubtitlePrinter"); };
  EXPECT_THAT(shown(), ElementsAre("late"));
  // With the game time stopped, the subtitle can run out only if it is timed by the real length of
  // the frames.
  Time::SetScale(0);
  Frame::Step(1);
  PrintSubtitle("Which of the animals says moo?", 0);
  user.Frames();
  Frame::Step(2.5f);
  EXPECT_THAT(shown(), ElementsAre("Which of the animals says moo?"))
      << "for three seconds, unless it says something else";
  Frame::Step(0.5f);
  EXPECT_THAT(shown(), IsEmpty()) << "though the game stands still";
  PrintSubtitle("again", 9);
  EXPECT_THAT(shown(), ElementsAre("again"));
  // Switching off must take the subtitle away by the next frame, long before its nine seconds are
  // over.
  printer->SetEnable(Type::Subtitle, false);
  Frame::Step(0.02f);
  EXPECT_THAT(shown(), IsEmpty());
  // The time scale is shared state and would otherwise stay at zero after this test.
  Time::SetScale(1);
}

struct ReleasedPrinters : Printers {
  ReleasedPrinters() : Printers(false) {}
};

// In a release build `SetEnable` has no effect, and neither printer creates its scene object.
TEST_F(ReleasedPrinters, ShowNothing) {
  Print("lost");
  PrintSubtitle("lost");
  printer->SetEnable(Type::Log, true);
  printer->SetEnable(Type::Subtitle, true);
  Print("lost, too");
  EXPECT_FALSE(printer->GetEnable(Type::Log));
  EXPECT_FALSE(SceneObject::Find("LogPrinter"));
  EXPECT_FALSE(SceneObject::Find("SubtitlePrinter"));
}

}  // namespace
}  // namespace Pivra::Impl::Log::NimbraPrintScreen
