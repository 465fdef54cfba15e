/*
 * Installs packages with a given corla.cfg and checks how its text is split, converted, logged and
 * refused. Load clears the console between installing and reloading, so a later Take shows the
 * lines of the reload alone. Each reload replaces the shared configuration, while views handed out
 * earlier keep their values.
 */
#include "host/base/config/corla_cfg.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/base/config/corla_cfg_loader.h"
#include "host/base/installation.h"
#include "support/console_lines.h"

using namespace Engine;
using namespace Lumora::Corla;
using testing::ElementsAre;

namespace {

struct CorlaCfgTest : testing::Test {
  void Load(const Text& text) {
    // Two files of the same name: CorlaCfg reads the first, DefaultCorlaCfgLoader the one under
    // bin/resources.
    app.Install("base.apk", {{"assets/corla.cfg", text}, {"assets/bin/resources/corla.cfg", "built in"}});
    console.Take();
    CorlaCfg::Reload();
  }

  ConsoleLines console;
  Installation app;
};

}  // namespace

TEST_F(CorlaCfgTest, ConvertsValues) {
  // Spaces around names and values go, as does a comment behind a value, and the first "=" splits
  // the line, so `path` is "a=b". "[App]" is a section apart from "[app]"; a repeated one would be
  // an error.
  Load(
      "top = 1\n; a comment\n[ app ]\n mode =  1 ; one\nempty=\npath = a=b\nyes = "
      "TRUE\nno=yes\nhalf=0.5\n[App]\n");
  auto cfg = CorlaCfg::App();
  EXPECT_EQ(cfg.GetInt("mode"), 1);
  EXPECT_EQ(cfg.GetString("path"), "a=b");
  EXPECT_EQ(cfg.GetFloat("half"), 0.5f);
  EXPECT_TRUE(cfg.GetBool("yes"));
  EXPECT_TRUE(cfg.Has("empty"));
  EXPECT_EQ(cfg["empty"], "");
  EXPECT_THROW(cfg.GetBool("no"), FormatException);
  // A key without a value fails to convert, whereas a missing key gives 0.
  EXPECT_THROW(cfg.GetInt("empty"), FormatException);

  EXPECT_FALSE(cfg.Has("Mode"));
  EXPECT_EQ(cfg.GetString("top"), nullptr);
  EXPECT_EQ(cfg.GetInt("none"), 0);
  EXPECT_FALSE(cfg.GetBool("none"));
  EXPECT_EQ(DefaultCorlaCfgLoader().Load(), "built in");
}

TEST_F(CorlaCfgTest, AnEarlierViewKeepsItsValues) {
  Load("[app]\ncode_name=old");
  auto old = CorlaCfg::App();
  Load("[app]\ncode_name=new");
  EXPECT_EQ(CorlaCfg::App().GetString("code_name"), "new");
  EXPECT_EQ(old.GetString("code_name"), "old");
  // Asking for a missing section adds it, as the next line shows.
  EXPECT_TRUE(CorlaCfg::ConfClass(CorlaCfg::RawFile(), "more").Raw().IsEmpty());
  EXPECT_TRUE(CorlaCfg::RawFile()->sections.Has("more"));
}

TEST_F(CorlaCfgTest, LogsWhatItReads) {
  Load("[app]\nproject_code=x\ncode_name=y");
  EXPECT_THAT(console.Take(), ElementsAre("Info: config.ini:\n[app]\nproject_code=x\ncode_name=y", "Info: sections:1",
                                          "Info: entries:2"));
  // Without the file the error is logged and the configuration is empty.
  app.Install("base.apk", {{"assets/other", ""}});
  console.Take();
  CorlaCfg::Reload();
  EXPECT_THAT(console.Take(), ElementsAre("Exception: File not found", "Info: sections:0", "Info: no entries"));
}

TEST_F(CorlaCfgTest, AnswersOtherThreadsWhileItLogs) {
  Load("[app]\ncode_name=y");
  Console::MessageReceived() = [](Text, Text, Console::Level) {
    // The join would never return if Reload held a lock that App needs while it logs.
    std::thread([] { EXPECT_EQ(CorlaCfg::App().GetString("code_name"), "y"); }).join();
  };
  CorlaCfg::Reload();
  Console::MessageReceived() = nullptr;
}

TEST_F(CorlaCfgTest, OneWrongLineEmptiesAll) {
  // In turn: a key twice, a section twice, no "=", no key, no section name, no closing bracket,
  // and text behind it. Each also costs the two good sections before it.
  for (const char* wrong : {"a=1\na=2", "[app]\n[app]", "a=1\nnonsense", "=1", "[]", "[app", "[app] x"}) {
    Load(Text("[first]\nkey=1\n[second]\n") + wrong);
    EXPECT_THAT(console.Take(), ElementsAre(testing::_, testing::StartsWith("Exception: Line "), "Info: sections:0",
                                            "Info: no entries"))
        << wrong;
  }
}
